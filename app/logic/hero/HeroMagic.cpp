/*
 * Keeps a hero's magic and his purchases of the day without a timer: the stored numbers are read
 * against the day of their last change, so a new day takes effect as soon as somebody asks.
 */
#include "app/logic/hero/HeroMagic.h"

#include "app/config/hero/HeroLT.h"

#include <algorithm>

namespace {

bool isOfToday(const tutorial::HeroPropertyPB& hero, std::int64_t now)
{
    constexpr std::int64_t day = 24 * 60 * 60;
    return hero.lasttime() / day == now / day;
}

void set(tutorial::HeroPropertyPB& hero, std::int64_t magic, std::int64_t bought, std::int64_t now)
{
    hero.set_magic(magic);
    hero.set_count(bought);
    hero.set_lasttime(now);
}

}

namespace HeroMagic {

std::int64_t owned(const tutorial::HeroPropertyPB& hero, std::int64_t now)
{
    // On a new day he is filled up to 30 but never cut down: 12 become 30, while 75 stay 75.
    return isOfToday(hero, now) ? hero.magic() : std::max<std::int64_t>(hero.magic(), eachDay);
}

std::int64_t bought(const tutorial::HeroPropertyPB& hero, std::int64_t now)
{
    return isOfToday(hero, now) ? hero.count() : 0;
}

std::int64_t price(std::int64_t bought)
{
    constexpr std::int64_t ofFirst = 100;
    // Grows with the square: 100, 400, then 900.
    return (bought + 1) * (bought + 1) * ofFirst;
}

std::int64_t costOf(const tutorial::HeroSkillDataPB& skill)
{
    return HeroLT::GetCdTimeAndLiveCound(skill.skillid(), skill.lv()).second.value_or(0);
}

// Both numbers are reckoned with the old time before set writes the new one; afterwards the day
// would count as begun.
void use(tutorial::HeroPropertyPB& hero, std::int64_t count, std::int64_t now)
{
    set(hero, owned(hero, now) - count, bought(hero, now), now);
}

void buy(tutorial::HeroPropertyPB& hero, std::int64_t now)
{
    set(hero, owned(hero, now) + perPurchase, bought(hero, now) + 1, now);
}

}
