#pragma once

#include "Exchanges.h"

#include "app/logic/battle/RoundBattle.h"

#include <optional>
#include <vector>

// How the best army that a castle of level 20 sends out fares, alone or as one of several. The spoils are shared by men.
struct Victory {
    Basket losses;     // of one army, as what it costs to raise and heal them
    double lostShare;  // of all men
    double load;       // that those who are left carry
};
std::optional<Victory> victoryOver(std::vector<RoundBattle::Troops> enemies, int armies = 1);
