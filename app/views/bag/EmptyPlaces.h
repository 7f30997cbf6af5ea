#pragma once

#include "engine/base/Signal.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <functional>
#include <vector>

struct ItemOffer;

// An empty place is left by the last of a thing, so that one more tap doesn't open what would have moved up. It stays while the
// player goes on with buttons, and closes when he touches anything else.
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
