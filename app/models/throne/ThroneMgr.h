#pragma once

#include "app/models/base/Svrconn.h"

#include <cstdint>

namespace tutorial {
class ThroneDataPB;
}

// The throne, for a player: he looks who holds its sites, moves his armies between them, and as king gives titles
// and takes taxes.
class ThroneMgr {
public:
    explicit ThroneMgr(Svrconn& svrconn);
    void Refresh() {}

    bool checkThroneKingdom() const;  // is the player king?
    void ReqThroneArmyInfo(int throneID);
    void reqThroneDetect(int throneId);
    void reqGuardianDetect(int throneId);
    void reqMoveToOtherThrone(int throneId, std::int64_t armyId, int otherThroneId);
    void ReqThroneWarTitleList();
    void ReqConferThroneWarTitle(std::int64_t playerId, int titleId);
    void ReqThroneWarTax(std::int64_t playerId);

private:
    void tellGarrison(const tutorial::ThroneDataPB& reply);

    CommandCallbacks callbacks_;
};

ThroneMgr& throneMgr();
