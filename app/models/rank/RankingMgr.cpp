#include "app/models/rank/RankingMgr.h"

#include "app/constant/globalcmd.h"

RankingMgr::RankingMgr(Svrconn& svrconn)
{
    answering_ = svrconn.addcmdcallback<tutorial::RankingListPB>(
        CMD_RANK_MODULE, STC_REQUEST_RANKING_LIST_BACK, [this](const std::shared_ptr<tutorial::RankingListPB>& reply) {
            lists_[reply->rankingtype()] = reply;
            dispatchModuleEvent({reply->rankingtype()});
        });
}

void RankingMgr::ReqRankingList(int kind, int start, int stop)
{
    tutorial::RankingListPB request;
    request.set_rankingtype(kind);
    request.set_start(start);
    request.set_stop(stop);
    CmdPB::sendpbtable(CMD_RANK_MODULE, CTS_REQUEST_RANKING_LIST, request);
}

std::shared_ptr<const tutorial::RankingListPB> RankingMgr::GetRankList(int kind) const
{
    const auto found = lists_.find(kind);
    return found == lists_.end() ? nullptr : found->second;
}
