#pragma once

#include "app/views/WindowView/WindowBase.h"

// What raises a kind of troops, and what each hero of the city adds to that.
class TroopInfoLayer final : public WindowBase {
public:
    explicit TroopInfoLayer(int troop);
};
