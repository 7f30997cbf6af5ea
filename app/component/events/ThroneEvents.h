#pragma once

#include "proto/ArmyPB.pb.h"

#include <vector>

// A guardian's men, as scouts have seen them.
struct event_guardian_investigate {
    std::vector<tutorial::ArmyTroopPB> troopList;
};
