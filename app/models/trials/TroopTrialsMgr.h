#pragma once

#include "app/models/base/Svrconn.h"

#include <cstdint>
#include <map>

// The troop trials as the host told them last.
class TroopTrialsMgr {
public:
    explicit TroopTrialsMgr(Svrconn& svrconn);
    void Refresh() {}

    void fight(int zone, const std::map<int, std::int64_t>& troops, bool isSweep);
    bool CheckZoneIsCross(int) const { return false; }  // won once
    int nextZone() const;  // the first that hasn't been won, 0 when all have
};
