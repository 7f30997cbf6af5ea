#pragma once

#include "app/views/city/BuildingPlace.h"

#include <cstdint>
#include <string>
#include <vector>

struct MarchTroop;

struct Company {
    int troop;
    int men;  // that are shown
};

// Companies side by side in ranks, for a BuildingPlace. They stand closer together where the room between both edges is short.
std::vector<BuildingPlace::Person> inRanks(const std::vector<Company>& companies, float left, float right, float foot, float scale);

int shownOf(std::int64_t count, std::int64_t most, int mostMen);  // the share that is seen; one at least
int companyOf(std::int64_t count, std::int64_t most, int mostMen);  // of those who are chosen: a few are several men already

// The garrison before the barracks: the largest companies at home, each with its share.
void showGarrison(BuildingPlace& place);

// One side before a battle. From the front: its leader, riders, who fights close, shooters, engines.
struct ArmyInField {
    struct Kind {
        int troop;
        std::int64_t count;
    };
    std::vector<Kind> kinds;
    std::string leader{};  // his figure, half as large again; empty: none
    int monster = 0;       // whose robbers they are
};
int menSeen(std::int64_t soldiers);  // so that one sees who is more: 100 are 10, 2,600 are 25
ArmyInField armyOf(const std::vector<MarchTroop>& chosen);  // behind the first of their heroes
// Both armies on a field of this size, each on its half, and a man as large on one side as on the other. The own side stands on
// the left, and its banner before anybody has come.
std::vector<People::Person> drawnUp(const ArmyInField& own, const ArmyInField& foe, Size field);

// A captain and six men round him, who look at him. Of several figures the men take turns.
constexpr float footInMeadow = 832, footInYard = 872;
std::vector<People::Person> groupOf(const std::string& captain, const std::vector<std::string>& men, float foot, bool looksLeft = false);
