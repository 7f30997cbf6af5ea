#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/TimerItem.h"
#include "proto/AllianceLogic.pb.h"

#include <cstdint>
#include <memory>
#include <vector>

struct GoodsRequestEvent {};

// Goods requests among the members of the alliance.
class GoodsRequestMgr final : public ModuleEvent<GoodsRequestEvent> {
public:
    explicit GoodsRequestMgr(Svrconn& svrconn);
    void Refresh();

    void AllianceResList();
    void AlliancePlayerRequestResList(const std::vector<int>& kinds);
    using Request = std::shared_ptr<tutorial::ResourceHelpDataPB>;
    const std::vector<Request>& GetAllMemberResList() const { return resList_; }
    Request requestOf(std::int64_t player) const;  // nothing if he needs nothing

private:
    void takeRequests(tutorial::ResourceHelpListPB& reply);
    void takeAll(const std::shared_ptr<tutorial::ResourceHelpListPB>& reply);

    std::vector<Request> resList_;
    std::vector<std::unique_ptr<TimerItem>> resTimeList_;
    bool hasCome_ = false;     // what was asked for before the login is no news
    engine::Listener ending_;  // asks who still needs something
    engine::Listener moving_;  // to another alliance
    CommandCallbacks callbacks_;
};

GoodsRequestMgr& goodsRequestMgr();
