#pragma once

#include "app/models/march/WarMgr.h"

#include <cstdint>
#include <string>

// Whether the player can ride along in a friend's rally.
struct Joining {
    std::string state;  // what keeps him away, or how long he needs to get there
    bool isOn;
};
Joining joiningOf(const WarMgr::War& war);

bool mayLeaveHome();                          // which small castles forbid
std::int64_t roomIn(const WarMgr::War& war);  // how many more may come
