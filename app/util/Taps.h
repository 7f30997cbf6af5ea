#pragma once

#include "app/constant/WholeDefineSound.h"
#include "engine/widget/Button.h"
#include "engine/using.h"

#include <functional>
#include <string_view>

// A tap of the game is the engine's onTap: it clicks, and counts only while the game isn't waiting for an answer.
namespace functionCommon {

void guardTaps();  // makes it so; once for every screen of the program
void setTapSound(Node& widget, std::string_view sound);  // in place of the click; empty: silence

using Tap = std::function<void()>;

// For what is no button and doesn't show by itself that it was touched: it answers with a short flash.
void addUIWidgetTouchEventListener(Node& widget, Tap tap, std::string_view sound = Sound::BUTTON_COMMON);

// A ripple wherever a finger is lifted, for as long as the layer lives.
void addTouchEffect(Node& layer);

}
