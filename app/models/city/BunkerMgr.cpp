/*
 * Asks the server which soldiers hide in the bunker and sends the wish to hide some. The answer to
 * the question replaces protectMsg_ and goes out as an event; sending a wish leaves protectMsg_ as
 * it is.
 */
#include "app/models/city/BunkerMgr.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/time/TimerItem.h"

namespace {

const ModuleMgr::StartsWithGame<BunkerMgr> bunkerAsks{&BunkerMgr::ReqProtectTroop};

}

BunkerMgr::BunkerMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_CITY_MODULE, answerOf(CTS_GET_PROTECT_TROOP), this, &BunkerMgr::getProtectTroop},
    });
}

void BunkerMgr::ReqProtectTroop()
{
    tutorial::BunkerDataPB wish;
    setObjectId(wish.mutable_cityid(), cityMgr().id());
    CmdPB::ask(CMD_CITY_MODULE, CTS_GET_PROTECT_TROOP, wish);
}

void BunkerMgr::protectTroop(int timeIndex, const std::vector<ArmyConfigRow>& troops, const PairList& price)
{
    tutorial::BunkerDataPB wish;
    setObjectId(wish.mutable_cityid(), cityMgr().id());
    wish.set_timeindex(timeIndex);
    for (const ArmyConfigRow& row : troops) {
        auto* troop = wish.add_trooplist();
        troop->set_key(row.troopID);
        troop->set_value(row.count);
    }
    for (const Pair& pair : price) {
        auto* paid = wish.add_resource();
        paid->set_key(pair.key);
        // Any fraction of a price is cut off here, not rounded.
        paid->set_value(static_cast<std::int64_t>(pair.value));
    }
    CmdPB::ask<tutorial::BunkerDataPB>(
        CMD_CITY_MODULE, CTS_REQUEST_PROTECT_TROOP, wish, {},
        {{ErrDefine::Err_Protect_Queue_Is_Full, "tip_error_protect_queue_is_full"},
         {ErrDefine::Err_Protect_OverSize, "tip_error_protect_oversize"},
         {ErrDefine::Err_No_Timeval, "tip_error_no_timeval"},
         {ErrDefine::Err_TroopEmpty, "tip_error_troop_empty"},
         {ErrDefine::Err_NoEnough_Troop, "tip_error_no_enough_troop"}});
}

// The time that is left runs as long as anybody keeps the record.
void BunkerMgr::getProtectTroop(const std::shared_ptr<tutorial::BunkerDataPB>& reply)
{
    // One owner for both, so that the record and its timer end together. The timer gets a pointer
    // that shares the reply, not this Stay, so the two can't keep each other alive.
    struct Stay {
        std::shared_ptr<tutorial::BunkerDataPB> record;
        TimerItem timer;
    };
    const auto stay = std::make_shared<Stay>();
    stay->record = reply;
    // With 0 left no timer starts, but the record is still kept and announced.
    if (reply->timeinfo().remaining() > 0)
        stay->timer.start(TimeInfoPtr{reply, reply->mutable_timeinfo()});
    // The pointer leads to the reply but owns the Stay, so whoever still holds it after Refresh
    // keeps the timer too.
    protectMsg_ = {stay, reply.get()};
    gViewEvent.dispatchEvent(event_bunker_protectTroop_update{protectMsg_});
}

BunkerMgr& bunkerMgr()
{
    return gModuleMgr.sharedMgr<BunkerMgr>();
}
