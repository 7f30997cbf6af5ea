#pragma once

#include "app/views/WindowView/MoreInformation.h"

// What raises a kind of troops, and what each hero of the city adds to that.
class TroopInfoLayer final : public MoreInformation {
public:
    explicit TroopInfoLayer(int troop);
};
