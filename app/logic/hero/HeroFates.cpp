#include "app/logic/hero/HeroFates.h"

#include "app/config/hero/HeroLT.h"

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
    std::int64_t left =
        std::llround(static_cast<double>(HeroLT::GetHeroExpByLv(before.lv) + before.exp) * std::clamp(share, 0.0, 1.0));
    Learned after{.lv = 1, .exp = left};
    while (after.lv < before.lv && after.exp >= HeroLT::GetHeroExp(after.lv))
        after.exp -= HeroLT::GetHeroExp(after.lv++);
    return after;
}

}
