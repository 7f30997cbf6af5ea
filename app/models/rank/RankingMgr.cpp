/*
 * Asks the host for rankings and keeps the latest answers, telling listeners by a module event
 * when one has come. Both requests end in ReqActivityRankingList, where a plain ranking goes as
 * activity 0. Until an answer has come, and again after Refresh, the getters give null.
 */
#include "app/models/rank/RankingMgr.h"

#include "app/constant/WholeDefineActivity.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"
#include "engine/base/LookUp.h"

namespace {

const StartRequest firstTen(StartStep::Rankings, [] {
    for (const int kind : {RankingListType::RL_SOLO_EVENT, RankingListType::RL_ALLIANCE_EVENT, RankingListType::RL_AllianceMemberEvent,
                           RankingListType::RL_AchievementPoint})
        rankingMgr().ReqRankingList(kind, {0, 9});
});

}

void RankingMgr::Refresh()
{
    lists_.clear();
    ofActivities_.clear();
}

void RankingMgr::ReqRankingList(int kind, Range range)
{
    ReqActivityRankingList(kind, 0, range);
}

void RankingMgr::ReqActivityRankingList(int kind, std::int64_t activity, Range range)
{
    tutorial::RankingListPB request;
    request.set_rankingtype(kind);
    request.set_start(range.start);
    request.set_stop(range.stop);
    request.set_extraid(activity);
    const auto take = [this](const std::shared_ptr<tutorial::RankingListPB>& reply) {
        // Filed under the reply's own kind, whatever its activity: after replies for activities 5
        // and 6, the list by kind alone is that of 6. A reply replaces the earlier list whole, so
        // asking for places 0 to 9 drops a longer one.
        lists_[reply->rankingtype()] = reply;
        ofActivities_[{reply->rankingtype(), reply->extraid()}] = reply;
        dispatchModuleEvent({reply->rankingtype()});
    };
    CmdPB::ask<tutorial::RankingListPB>(CMD_RANK_MODULE, CTS_REQUEST_RANKING_LIST, request, take);
}

RankingMgr::List RankingMgr::GetRankList(int kind) const
{
    return engine::lookUp(lists_, kind, nullptr);
}

RankingMgr::List RankingMgr::GetRankList(int kind, std::int64_t activity) const
{
    return engine::lookUp(ofActivities_, {kind, activity}, nullptr);
}

RankingMgr& rankingMgr()
{
    return gModuleMgr.sharedMgr<RankingMgr>();
}
