/*
 * Reckons a captive's ransom from his level, and what a hero keeps when he is called back:
 * keptShare reads a share from the altar, and calledBack turns a share into a level and the
 * experience left within it.
 */
#include "app/logic/hero/HeroFates.h"

#include "app/config/city/BuildLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/BuildCate.h"
#include "app/logic/city/BuildingLogic.h"

#include <algorithm>
#include <cmath>

namespace HeroFates {

std::int64_t ransom(int lv)
{
    constexpr std::int64_t goldForALevel = 20;
    return goldForALevel * lv;
}

Learned calledBack(const Learned& before, double share)
{
    std::int64_t left = std::llround(static_cast<double>(HeroLT::GetHeroExpByLv(before.lv) + before.exp) * std::clamp(share, 0.0, 1.0));
    Learned after{.lv = 1, .exp = left};
    // The loop stops at his former level even when more experience is left; the rest stays in exp.
    while (after.lv < before.lv && after.exp >= HeroLT::GetHeroExp(after.lv))
        after.exp -= HeroLT::GetHeroExp(after.lv++);
    return after;
}

double keptShare(const CityView& city)
{
    constexpr int altar = Build_Cate::Build_HeroExpAltar;
    const int lv = BuildingLogic::GetBuildingPrivateID(city, altar).lv;
    return BuildLT::GetInheritExp(altar, lv) * (BuildingLogic::isOutOfOrder(city, altar) ? BuildLT::GetParalysisReduce(altar, lv) : 1);
}

}
