#pragma once

#include "app/views/city/BuildingPlace.h"

#include <vector>

struct Company {
    int troop;
    int men;  // that are shown
};

// Companies side by side in ranks, for a BuildingPlace. They stand closer together where the room between both edges is short.
std::vector<BuildingPlace::Person> inRanks(const std::vector<Company>& companies, float left, float right, float foot, float scale);

int shownOf(std::int64_t count, std::int64_t most, int mostMen);  // the share that is seen; one at least
int companyOf(std::int64_t count, std::int64_t most, int mostMen);  // of those who are chosen: a few are several men already

// Whoever is at home, before the barracks: the largest companies, each with its share.
void showGarrison(BuildingPlace& place);
