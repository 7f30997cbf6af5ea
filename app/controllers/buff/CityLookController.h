#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

#include <vector>

class ChoiceTile;
struct ShopRow;

// The looks that a lord can buy for his city. It stands there in the one that he taps, at first in the one that it wears.
class CityLookController final : public SimpleControllerBase {
public:
    CityLookController();

private:
    struct Look {
        int number;
        std::vector<const ShopRow*> offers;  // the shortest time first
        ChoiceTile* tile;
    };

    void viewDidLoad() override;
    void refreshViewdata() override { refresh(); }
    void choose(std::size_t index);
    void refresh();
    void showCity();
    void showTime();
    void showOffer(engine::Button& button, const ShopRow& offer);

    std::vector<Look> looks_;
    std::size_t chosen_ = 0;
};
