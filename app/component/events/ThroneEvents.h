#pragma once

#include "proto/ArmyPB.pb.h"

#include <vector>

// What scouts have seen of a guardian's men.
struct event_guardian_investigate {
    std::vector<tutorial::ArmyTroopPB> troopList;
};
