/*
 * Remembers which items the last call of keep showed and puts those now missing back as gone
 * offers, until a touch off the buttons calls redraw_.
 */
#include "app/views/bag/EmptyPlaces.h"

#include "app/component/global.h"
#include "app/views/bag/UseItemCell.h"
#include "engine/node/Input.h"

#include <algorithm>

void EmptyPlaces::keep(std::vector<ItemOffer>& offers)
{
    // With 7, 8, 9 shown and the last 8 used, offers 7, 9 become 7, gone 8, 9.
    for (std::size_t place = 0; place < shown_.size(); ++place)
        if (std::ranges::count(offers, shown_[place], &ItemOffer::item) == 0)
            offers.insert(offers.begin() + std::ptrdiff_t(std::min(place, offers.size())),
                          {.item = shown_[place], .owned = 0, .isUsedAtOnce = false, .isGone = true});
    if (std::ranges::all_of(offers, &ItemOffer::isGone))
        offers.clear();
    shown_.clear();
    for (const ItemOffer& offer : offers)
        shown_.push_back(offer.item);
    if (lifted_ || std::ranges::none_of(offers, &ItemOffer::isGone))
        return;
    lifted_ = input().lifted().connect([this](Vec2 point) {
        const std::vector<Node*> met = input().touchableAt(point);
        const bool isOnButton = !met.empty() && dynamic_cast<const Button*>(met.front());
        if (isOnButton || !global.btnStatus)  // or it was on one, which has sent its question
            return;
        // Forgetting goes first, or the redraw would bring the gone places back through keep.
        forget();
        redraw_();
    });
}

void EmptyPlaces::forget()
{
    shown_.clear();
    lifted_.end();
}
