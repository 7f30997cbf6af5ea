#pragma once

#include "app/constant/StateDefine.h"

#include <cstdint>
#include <map>

// Soldiers and traps by kind.
using Soldiers = std::map<int, std::int64_t>;

// A player's soldiers to the rules, which don't care whether the client or the host asks.
class TroopView {
public:
    virtual ~TroopView() = default;
    virtual int troopLevel(int troop) const = 0;  // 0 while the kind is locked
    virtual Soldiers troopsIn(TroopState state) const = 0;  // in the city
};
