#include "app/models/city/BunkerMgr.h"

#include "app/command/citybuildingcmd.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/time/TimerItem.h"

namespace {

const ModuleMgr::StartsWithGame<BunkerMgr> asks{&BunkerMgr::ReqProtectTroop};

}

BunkerMgr::BunkerMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_CITY_MODULE, STC_REQUEST_PROTECT_TROOP_BACK, this, &BunkerMgr::requestProtectTroopRsp},
        {CMD_CITY_MODULE, STC_GET_PROTECT_TROOP_BACK, this, &BunkerMgr::getProtectTroopRsp},
    });
}

void BunkerMgr::ReqProtectTroop()
{
    citybuildingcmd::sendGetProtectTroop(gModuleMgr.sharedMgr<CityMgr>().id());
}

void BunkerMgr::requestProtectTroopRsp(const std::shared_ptr<tutorial::BunkerDataPB>& reply)
{
    if (reply->err() == ErrDefine::Err_None)
        return;
    ErrHandle::Handle(reply->err(), {{ErrDefine::Err_Protect_Queue_Is_Full, "tip_error_protect_queue_is_full"},
                                     {ErrDefine::Err_Protect_OverSize, "tip_error_protect_oversize"},
                                     {ErrDefine::Err_No_Timeval, "tip_error_no_timeval"},
                                     {ErrDefine::Err_TroopEmpty, "tip_error_troop_empty"},
                                     {ErrDefine::Err_NoEnough_Troop, "tip_error_no_enough_troop"}});
}

// The time that is left runs as long as anybody keeps the record.
void BunkerMgr::getProtectTroopRsp(const std::shared_ptr<tutorial::BunkerDataPB>& reply)
{
    struct Stay {
        std::shared_ptr<tutorial::BunkerDataPB> record;
        TimerItem timer;
    };
    const auto stay = std::make_shared<Stay>();
    stay->record = reply;
    if (reply->timeinfo().remaining() > 0)
        stay->timer.start(TimeInfoPtr{reply, reply->mutable_timeinfo()});
    protectMsg_ = {stay, reply.get()};
    gViewEvent.dispatchEvent(event_bunker_protectTroop_update{protectMsg_});
}
