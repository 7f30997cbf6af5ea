#include "app/models/event/TurnTableMgr.h"

#include "app/component/Screens.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"

#include <algorithm>

namespace {

const ModuleMgr::StartsWithGame<TurnTableMgr> starts;
const StartRequest first{StartStep::Turntable, [] { gModuleMgr.sharedMgr<TurnTableMgr>().ReqTurntableList(); }};

}

TurnTableMgr::TurnTableMgr(Svrconn& svrconn)
{
    for (const auto& [action, what] : {std::pair{STC_REQUEST_LUCKY_DRAW_BACK, TurnTableEvent::List},
                                       {STC_LUCKY_DRAW_BACK, TurnTableEvent::Spun},
                                       {STC_REQUEST_LUCKY_DRAW_RECORD_BACK, TurnTableEvent::Records},
                                       {STC_REFRESH_LUCKY_DRAW_BACK, TurnTableEvent::Renewed}})
        listeners_.push_back(svrconn.addcmdcallback<tutorial::LuckyDrawPB>(
            CMD_BLESSING_GIFTS_MODULE, action, [this, what = what](const std::shared_ptr<tutorial::LuckyDrawPB>& reply) { take(*reply, what); }));
}

void TurnTableMgr::Refresh()
{
    data_.Clear();
    ends_ = renews_ = {};
    own_.clear();
    all_.clear();
}

void TurnTableMgr::ReqTurntableList()
{
    CmdPB::sendpbtable(CMD_ROULETTE_MODULE, CTS_REQUEST_LUCKY_DRAW);
}

void TurnTableMgr::ReqStartTurntable(int draws)
{
    tutorial::LuckyDrawPB wish;
    wish.set_drawtype(draws);
    CmdPB::sendpbtable(CMD_ROULETTE_MODULE, CTS_LUCKY_DRAW, wish);
}

void TurnTableMgr::ReqRefreshTurnTable()
{
    CmdPB::sendpbtable(CMD_ROULETTE_MODULE, CTS_REFRESH_LUCKY_DRAW);
}

void TurnTableMgr::ReqGetRecordList()
{
    CmdPB::sendpbtable(CMD_ROULETTE_MODULE, CTS_GET_LUCKY_DRAW_RECORD);
}

void TurnTableMgr::take(const tutorial::LuckyDrawPB& reply, TurnTableEvent::What what)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None) {
        ErrHandle::Handle(reply.err());
        return dispatchModuleEvent({TurnTableEvent::Refused});
    }
    if (what == TurnTableEvent::Records) {
        own_.assign(reply.record().rbegin(), reply.record().rend());
        all_.assign(reply.recordall().rbegin(), reply.recordall().rend());
    } else {
        setTurnTableData(reply);
    }
    const bool isWithoutPrize = what == TurnTableEvent::Spun && reply.prizeresult().empty();
    dispatchModuleEvent({isWithoutPrize ? TurnTableEvent::Refused : what});
}

// What a reply leaves out stays as it was.
void TurnTableMgr::setTurnTableData(const tutorial::LuckyDrawPB& reply)
{
    if (!reply.drawlist().empty())
        data_.clear_drawlist();
    if (!reply.prizeresult().empty())
        data_.clear_prizeresult();
    data_.MergeFrom(reply);
    const auto now = engine::scheduler().clock().now();
    if (reply.has_remainingtime())
        ends_ = now + std::chrono::seconds{reply.remainingtime()};
    if (reply.has_refreshtime())
        renews_ = now + std::chrono::seconds{reply.refreshtime()};
}

std::int64_t TurnTableMgr::secondsTo(engine::Duration moment)
{
    const auto left = std::chrono::ceil<std::chrono::seconds>(moment - engine::scheduler().clock().now());
    return std::max<std::int64_t>(0, left.count());
}
