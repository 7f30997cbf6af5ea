#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Svrconn.h"
#include "proto/RankingListPB.pb.h"

#include <map>
#include <memory>

struct RankingEvent {
    int rankingType;
};

// The rankings (RankingListType) as the host told them last.
class RankingMgr final : public ModuleEvent<RankingEvent> {
public:
    explicit RankingMgr(Svrconn& svrconn);
    void Refresh() { lists_.clear(); }

    void ReqRankingList(int kind, int start = 0, int stop = 149);  // both ends included
    std::shared_ptr<const tutorial::RankingListPB> GetRankList(int kind) const;  // nothing before the first answer

private:
    std::map<int, std::shared_ptr<const tutorial::RankingListPB>> lists_;
    engine::Listener answering_;
};
