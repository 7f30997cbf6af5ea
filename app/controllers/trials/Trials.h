#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine {
class Label;
}

// Where the trials begin for all others.

void openZoneWindow(int zone);  // of the hero trials, over the map of its chapter
std::string whatOpens(int chapter);  // of the hero trials: the first thing that it still waits for
void openVitalityWindow();      // the three free meals, and what can be bought
void showStamina(engine::Label& label, int kind, int most);  // what is full has the colour of a full store

// Buying more of what fights cost. Without an active VIP it leads there, and beyond the day's limit it says so.
struct BuyPortion {
    enum What { HeroStamina, TroopStamina, Tries } what;
    int zone = 0;  // whose tries
};
void openBuyWindow(const BuyPortion& portion);
bool mayBuyMore(int made, int limit);  // today
void refuseMore(std::string_view withoutVip);  // leads to a VIP level that may, if there is one
