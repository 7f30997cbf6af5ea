#pragma once

#include "engine/base/Signal.h"

#include <functional>

// A button that has cost nothing rests for a second before it costs gold, so that whoever taps on calmly sees the price.
class PriceRest {
public:
    // Asked when the button is shown: what it is for, and whether that has a price now. False: it rests, and `wake` follows.
    bool mayPay(int what, bool hasPrice, std::function<void()> wake);

private:
    int what_ = 0;
    bool hadPrice_ = true;
    engine::Listener pause_;
};
