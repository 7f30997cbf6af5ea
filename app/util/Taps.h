#pragma once

#include "app/constant/WholeDefineSound.h"
#include "engine/widget/Button.h"
#include "engine/using.h"

#include <cstdint>
#include <functional>
#include <string_view>

// A tap of the game is the engine's onTap: it clicks, and counts only while the game isn't waiting for an answer.
namespace functionCommon {

// Makes it so; once for every screen of the program. `page` tells which one is open.
void guardTaps(std::function<Node*()> page = {});

// The price of a tap, written on the button: into this label and "img_price", or into new ones. 0: nothing.
// Where that price is new under the finger, since something else lay there before, the tap asks first. So every button
// that takes something says so here, each time when it is shown.
enum class Asks : std::uint8_t { WhereNew, Always };
void setPrice(Node& button, int good, std::int64_t amount, std::string_view label = "lab_price", Asks asks = Asks::WhereNew);

// `askOnlyIf()`: whoever can't have it whatever he pays isn't asked about the price; the tap itself tells him why.
void askOnlyIf(Node& button, std::function<bool()> canBe);

// The same for a button that uses up the thing beside it: that is its price, and nothing has to be written on it. 0: nothing.
void setUsed(Node& button, int item);

// A window that opens keeps whatever takes something away from the finger that has opened it, and so the answers that are
// named here. Told is how far the panel has to move up, or down.
void keepFromFinger(Node& answer);
float wayFromFinger(const Node& panel, float room);

void setTapSound(Node& widget, std::string_view sound);  // in place of the click; empty: silence

using Tap = std::function<void()>;

// For what is no button and doesn't show by itself that it was touched: it answers with a short flash.
void addUIWidgetTouchEventListener(Node& widget, Tap tap, std::string_view sound = Sound::BUTTON_COMMON);

// A ripple wherever a finger is lifted, for as long as the layer lives.
void addTouchEffect(Node& layer);

}
