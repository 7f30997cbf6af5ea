/*
 * Asks the host about a lucky draw and keeps what it answers. The four requests share one private
 * ask(), which either replaces the two record lists or merges the reply into the stored state, and
 * then dispatches an event; after it the getters give the new state. Remaining times are kept as
 * moments on the scheduler's clock, so they count down without further requests.
 */
#include "app/models/event/TurnTableMgr.h"

#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"
#include "engine/base/Scheduler.h"

#include <algorithm>

namespace {

const ModuleMgr::StartsWithGame<TurnTableMgr> turntableStarts;
const StartRequest first{StartStep::Turntable, [] { turnTableMgr().ReqTurntableList(); }};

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
    ask(CTS_REQUEST_LUCKY_DRAW, TurnTableEvent::List);
}

void TurnTableMgr::ReqStartTurntable(int draws)
{
    ask(CTS_LUCKY_DRAW, TurnTableEvent::Spun, draws);
}

void TurnTableMgr::ReqRefreshTurnTable()
{
    ask(CTS_REFRESH_LUCKY_DRAW, TurnTableEvent::Renewed);
}

void TurnTableMgr::ReqGetRecordList()
{
    ask(CTS_GET_LUCKY_DRAW_RECORD, TurnTableEvent::Records);
}

void TurnTableMgr::ask(int question, TurnTableEvent::What what, int draws)
{
    tutorial::LuckyDrawPB wish;
    wish.set_drawtype(draws);
    const auto take = [this, what](const tutorial::LuckyDrawPB& reply) {
        if (what == TurnTableEvent::Records) {
            own_.assign(reply.record().rbegin(), reply.record().rend());
            all_.assign(reply.recordall().rbegin(), reply.recordall().rend());
        } else {
            setTurnTableData(reply);
        }
        // A spin that brings no prize is told as Refused, although its data has been merged by
        // then.
        const bool isWithoutPrize = what == TurnTableEvent::Spun && reply.prizeresult().empty();
        dispatchModuleEvent({isWithoutPrize ? TurnTableEvent::Refused : what});
    };
    CmdPB::ask<tutorial::LuckyDrawPB>(CMD_ROULETTE_MODULE, question, wish, take, [this](const tutorial::LuckyDrawPB& reply) {
        ErrHandle::Handle(reply.err());
        dispatchModuleEvent({TurnTableEvent::Refused});
    });
}

// What a reply leaves out stays as it was.
void TurnTableMgr::setTurnTableData(const tutorial::LuckyDrawPB& reply)
{
    // MergeFrom() appends to repeated fields, so a list that comes anew is emptied first: 8
    // entries here and 8 in the reply would make 16.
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
    // Rounded up, so that 0 appears only when the moment is reached: 0.2 seconds left give 1, and
    // 3 seconds past it give 0.
    const auto left = std::chrono::ceil<std::chrono::seconds>(moment - engine::scheduler().clock().now());
    return std::max<std::int64_t>(0, left.count());
}

TurnTableMgr& turnTableMgr()
{
    return gModuleMgr.sharedMgr<TurnTableMgr>();
}
