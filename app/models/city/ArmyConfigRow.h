#pragma once

#include "app/constant/ObjectId.h"

#include <cstdint>

// One line of an army that the player has put together: soldiers of one kind, and who leads them.
struct ArmyConfigRow {
    int troopID;
    std::int64_t count;
    ObjectId heroID{};
};
