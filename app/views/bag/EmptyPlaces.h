#pragma once

#include "engine/base/Signal.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <functional>
#include <vector>

struct ItemOffer;

// Whoever uses the last of a thing and taps once more must not open what has moved up: its place stays empty while he
// goes on with buttons, and closes when he touches anything else.
class EmptyPlaces {
public:
    explicit EmptyPlaces(std::function<void()> redraw) : redraw_(std::move(redraw)) {}

    void keep(std::vector<ItemOffer>& offers);  // whenever they are shown
    void forget();                              // other ones come

private:
    std::function<void()> redraw_;
    std::vector<int> shown_;
    Listener lifted_;
};
