#pragma once

#include <vector>

#include "app/config/TableRow.h"

struct ExploreHeroReward {
    Pair reward;
    int level;  // of a gem; 0 for anything else
};

// Rewards that a hero may bring back from an adventure.
class ExploreHeroRewardLT {
public:
    // Gems first, then the city's goods with their packages, equipment, and the rest; the better ones of a kind first.
    static const std::vector<ExploreHeroReward>& getRewardList();

    static const ResultList& chances();  // each reward with its chance
};
