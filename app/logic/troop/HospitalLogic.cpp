/*
 * Reckons who can be healed, at what cost and in how much time. The injured come from TroopView
 * without the traps, and prices from TroopLT at the kind's level. GetTroopCureInfo prices any list
 * it is given without checking it against the stock; mostOf is what keeps a choice within the
 * resources. The functions ending in WithoutRes skip that limit and add the gold for what is
 * short.
 */
#include "app/logic/troop/HospitalLogic.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "engine/base/LookUp.h"

#include <algorithm>
#include <cmath>

namespace {

const PairList& cureCond(const TroopView& troops, int troop)
{
    // A locked kind has level 0 and is priced as level 1. A kind without a row costs nothing.
    const PairList* const cond = TroopLT::GetCureCond(troop, std::max(1, troops.troopLevel(troop)));
    return cond ? *cond : PairList::none;
}

std::int64_t numberOf(const Soldiers& soldiers, int troop)
{
    return engine::lookUp(soldiers, troop, 0);
}

void reserve(PairList& reserved, const PairList& cond, std::int64_t count)
{
    for (const Pair& pair : cond)
        reserved.add(pair.key, pair.value * static_cast<double>(count));
}

std::int64_t mostOf(const CityView& city, const TroopView& troops, int troop, std::int64_t injured, const PairList& reserved)
{
    // The scarcest resource sets the limit: 1000 owned, 200 reserved and 30 a head heal 26. Prices
    // of 0 are skipped, as they limit nobody and can't be divided by.
    for (const Pair& pair : cureCond(troops, troop))
        if (pair.value > 0)
            injured = std::min(injured, static_cast<std::int64_t>((city.ownedCount({pair.key, 0}) - reserved.value(pair.key)) / pair.value));
    // When more is reserved than owned the quotient may be negative, which counts as nobody.
    return std::max<std::int64_t>(0, injured);
}

Soldiers injured(const TroopView& troops)
{
    Soldiers soldiers = troops.troopsIn(TroopState::Troop_Injured);
    std::erase_if(soldiers, [](const auto& entry) { return DefenceLogic::isTrap(entry.first); });
    return soldiers;
}

} // namespace

namespace HospitalLogic {

HospitalInfo GetHospitalInfo(const CityView& city, const TroopView& troops)
{
    HospitalInfo info{.MarchSize = BuildingLogic::GetMarchSize(city, Build_Cate::Build_Hospital)};
    const Soldiers waiting = injured(troops);
    const Soldiers inCure = troops.troopsIn(TroopState::Troop_Cure);
    Soldiers all = waiting;
    // The union serves only for its kinds. insert keeps the waiting count where a kind is in both
    // maps, so both numbers are read from their own maps below.
    all.insert(inCure.begin(), inCure.end());
    for (const auto& [troop, count] : all) {
        info.troops.push_back({troop, numberOf(waiting, troop), numberOf(inCure, troop), std::max(1, troops.troopLevel(troop))});
        info.InjuredCount += info.troops.back().injured;
        info.CureCount += info.troops.back().inCure;
    }
    return info;
}

CureInfo GetTroopCureInfo(const CityView& city, const TroopView& troops, const Soldiers& list)
{
    CureInfo info{.CureList = list};
    double time = 0;
    for (const auto& [troop, count] : list) {
        reserve(info.ResourceCond, cureCond(troops, troop), count);
        // Healing takes a third of the time of training.
        time += TroopLT::GetRecruitTime(troop, std::max(1, troops.troopLevel(troop))).value_or(0) * static_cast<double>(count) / 3;
    }
    // The bonus is rounded to whole hundredths, so 0.254 counts as 0.25. Ten soldiers at 30
    // seconds make 100 seconds, and 75 with that bonus. The tiny 1e-9 keeps a rounding error just
    // above 75 from becoming 76, and a bonus above 1 ends at 0.
    const double bonus = std::floor(city.additionPercentage(PropertyAdditionID::TherapeutiCaddition) * 100 + 0.5) / 100;
    info.RecruitTime = std::max<std::int64_t>(0, static_cast<std::int64_t>(std::ceil(time * (1 - bonus) - 1e-9)));
    info.InstantCraft = GeneralLogic::GetMinGlod(info.RecruitTime);
    return info;
}

CureInfo GetAllTroopCureInfo(const CityView& city, const TroopView& troops)
{
    Soldiers list;
    PairList reserved;
    // What one kind takes is reserved before the next is reckoned: of 100 units, ten soldiers at 6
    // leave 40, enough for five at 8.
    for (const auto& [troop, count] : injured(troops))
        if (const std::int64_t healed = mostOf(city, troops, troop, count, reserved); healed > 0) {
            list[troop] = healed;
            reserve(reserved, cureCond(troops, troop), healed);
        }
    return GetTroopCureInfo(city, troops, list);
}

std::int64_t GetCanCureMaxSize(const CityView& city, const TroopView& troops, int troop, const PairList& reserved)
{
    return mostOf(city, troops, troop, numberOf(injured(troops), troop), reserved);
}

CureInfo GetTroopCureInfoWithoutRes(const CityView& city, const TroopView& troops, const Soldiers& list)
{
    CureInfo info = GetTroopCureInfo(city, troops, list);
    const auto payment = GeneralLogic::CheckCond(city, info.ResourceCond);
    // Without a complete payment there is no price at all. Otherwise the gold for the resources is
    // added to that for the time, while ResourceCond still names the full cost.
    if (!payment.complete)
        info.InstantCraft.reset();
    if (info.InstantCraft)
        *info.InstantCraft += payment.gold;
    return info;
}

CureInfo GetAllTroopCureInfoWithoutRes(const CityView& city, const TroopView& troops)
{
    return GetTroopCureInfoWithoutRes(city, troops, injured(troops));
}

std::int64_t GetCanCureMaxSizeWithoutRes(const TroopView& troops, int troop)
{
    return numberOf(injured(troops), troop);
}

}
