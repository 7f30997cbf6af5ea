#pragma once

#include "app/views/WindowView/WindowBase.h"

// Additions that raise a kind of troops, and what each hero of the city gives to them.
class TroopInfoLayer final : public WindowBase {
public:
    explicit TroopInfoLayer(int troop);
};
