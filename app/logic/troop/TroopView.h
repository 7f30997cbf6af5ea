#pragma once

#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineCity.h"

#include <cstdint>
#include <map>

// Soldiers and traps by kind.
using Soldiers = std::map<int, std::int64_t>;

// An order of soldiers who are being trained, built or healed. Recruits are nobody until their training ends.
struct TroopOrder {
    Soldiers soldiers;
    std::int64_t remaining = 0;  // seconds
};

// A player's soldiers to the rules, which don't care whether the client or the host asks.
class TroopView {
public:
    virtual ~TroopView() = default;
    virtual int troopLevel(int troop) const = 0;            // 0 while the kind is locked
    virtual Soldiers troopsIn(TroopState state) const = 0;  // in the city
    virtual TroopOrder order(QueueType kind) const = 0;     // training, traps or healing; there is one of each at a time
};
