/*
 * Works out the player's VIP from what he owns: the level is a count of goods, and it is active
 * while a buff's time runs. rights() joins both, and `vipShare` hands the resulting bonus to the
 * buffs.
 */
#include "app/models/vip/OwnVip.h"

#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/player/PlayerMgr.h"

namespace {

const BuffMgr::Adds vipShare{AdditionSource::Vip, [](int addid, auto) { return ownVip::rights().GetVipAddition(addid); }};

}

int ownVip::level()
{
    return static_cast<int>(playerMgr().GetGoodsCount(objectCateID::VIP_LV));
}

bool ownVip::IsVipActive()
{
    return GetActiveTime() != nullptr;
}

TimeInfoPtr ownVip::GetActiveTime()
{
    const Buff buff = buffMgr().GetBuff(PropertyAdditionID::VipActiveBuff);
    const TimeInfoPtr time = buff ? TimeInfoPtr{buff, buff->mutable_timeinfo()} : nullptr;
    return isRunning(time) ? time : nullptr;
}

VipLogic ownVip::rights()
{
    return {level(), IsVipActive()};
}
