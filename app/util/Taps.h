#pragma once

#include "app/constant/WholeDefineSound.h"
#include "engine/widget/Button.h"
#include "engine/using.h"

#include <functional>
#include <string_view>

// Every tap of the game: it clicks, blinks, and counts only while the game isn't waiting for an answer.
namespace functionCommon {

using Tap = std::function<void()>;

void addUIWidgetTouchEventListener(Node& widget, Tap tap, std::string_view sound = Sound::BUTTON_COMMON);
// The same without the blink: rows, areas, whatever is no button.
void addWidgetTouchEventListener(Node& widget, Tap tap, std::string_view sound = Sound::BUTTON_COMMON);
void registerButtonEvent(Button& button, Tap tap, std::string_view sound = Sound::BUTTON_COMMON);

// A ripple wherever a finger leaves the layer. What lies below feels its touches all the same.
void addTouchEffect(Node& layer);

}
