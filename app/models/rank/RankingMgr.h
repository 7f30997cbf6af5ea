#pragma once

#include "app/component/ModuleEvent.h"
#include "proto/RankingListPB.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <utility>

struct RankingEvent {
    int rankingType;
};

// Places from 0; the last one belongs to it.
struct RankingRange {
    int start = 0;
    int stop = 149;
};

// The rankings (RankingListType) as the host told them last.
class RankingMgr final : public ModuleEvent<RankingEvent> {
public:
    using Range = RankingRange;
    using List = std::shared_ptr<const tutorial::RankingListPB>;  // nothing before the first answer

    void Refresh();

    void ReqRankingList(int kind, Range range = {});
    List GetRankList(int kind) const;

    // Of one event.
    void ReqActivityRankingList(int kind, std::int64_t activity, Range range = {0, 9});
    List GetRankList(int kind, std::int64_t activity) const;

private:
    std::map<int, List> lists_;
    std::map<std::pair<int, std::int64_t>, List> ofActivities_;
};

RankingMgr& rankingMgr();
