#pragma once

#include "engine/widget/Button.h"
#include "engine/using.h"

#include <functional>

namespace functionCommon {

// A page or window opens, and nothing behind it has the keys any more. While it is there, the return key taps what it asks for:
// now, and if a finger could do so, too.
void tapOnReturn(Node& page, std::function<Node*()> answer);
// The same for as long as the handle is kept, without a page.
[[nodiscard]] Listener tappedOnReturn(std::function<Node*()> answer);

// The button that a window or page asks for: its "OK", the one main button in reach, or the only button with words that it has
// outside of its lists. One without any button only wants to be read, and closed.
Node* questionOf(Node& page, Node* close = nullptr);

// Once a tap, and on and on while the button is held.
void onTapOrHold(Button& button, std::function<void()> action);

}
