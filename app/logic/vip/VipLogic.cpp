/*
 * Turns a VIP level and its active flag into rights and additions looked up in VIPLT.
 */
#include "app/logic/vip/VipLogic.h"

#include "app/config/vip/VIPLT.h"
#include "app/constant/WholeDefineTask.h"

#include <algorithm>

std::chrono::seconds VipLogic::GetBuildingSpeedUpTime() const
{
    // An inactive VIP is looked up as level 0, not refused, so what the table grants there still
    // holds.
    return std::chrono::seconds{VIPLT::GetVIPCount(Vip_cate::BuildingSpeedUp, isActive_ ? level_ : 0)};
}

double VipLogic::GetVipAddition(int addid) const
{
    const PairList* const benefits = isActive_ ? VIPLT::GetBenefits(level_) : nullptr;
    return benefits ? benefits->value(addid) : 0;
}

int VipLogic::count(int right) const
{
    // Negative counts in the table become 0.
    return isActive_ ? std::max(VIPLT::GetVIPCount(right, level_), 0) : 0;
}
