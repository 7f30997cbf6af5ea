#pragma once

#include "app/config/PairList.h"
#include "app/models/base/Svrconn.h"
#include "app/models/city/ArmyConfigRow.h"

#include <memory>
#include <vector>

namespace tutorial {
class BunkerDataPB;
}

// The soldiers who hide in the bunker, and for how long.
class BunkerMgr {
public:
    explicit BunkerMgr(Svrconn& svrconn);
    void Refresh() { protectMsg_.reset(); }

    void ReqProtectTroop();
    void protectTroop(int timeIndex, const std::vector<ArmyConfigRow>& troops, const PairList& price);  // hides them for that time
    const std::shared_ptr<tutorial::BunkerDataPB>& getProtectTroopMsg() const { return protectMsg_; }

private:
    void getProtectTroop(const std::shared_ptr<tutorial::BunkerDataPB>& reply);

    std::shared_ptr<tutorial::BunkerDataPB> protectMsg_;
    CommandCallbacks callbacks_;
};

BunkerMgr& bunkerMgr();
