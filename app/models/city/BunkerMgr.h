#pragma once

#include "app/models/base/Svrconn.h"

#include <memory>

namespace tutorial {
class BunkerDataPB;
}

// The soldiers who hide in the bunker, and for how long.
class BunkerMgr {
public:
    explicit BunkerMgr(Svrconn& svrconn);
    void Refresh() { protectMsg_.reset(); }

    void ReqProtectTroop();
    const std::shared_ptr<tutorial::BunkerDataPB>& getProtectTroopMsg() const { return protectMsg_; }

private:
    void requestProtectTroopRsp(const std::shared_ptr<tutorial::BunkerDataPB>& reply);
    void getProtectTroopRsp(const std::shared_ptr<tutorial::BunkerDataPB>& reply);

    std::shared_ptr<tutorial::BunkerDataPB> protectMsg_;
    CommandCallbacks callbacks_;
};
