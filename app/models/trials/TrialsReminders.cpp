/*
 * Works out how long it will take until a meal begins, the stamina is full or the skill points are
 * full, and hands each wait to the push schedule as an entry. The three reminders register
 * themselves as static objects, and their functions read the managers when they are called, not
 * when they are built. All of them end in after(), which drops waits that are already over.
 */
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/constant/objectCateID.h"
#include "app/models/city/CityMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/push/PushSchedule.h"
#include "app/models/trials/TrialsMgr.h"

#include <algorithm>

// What the heroes of the trials wait for while the player is away.
namespace {

std::vector<PushEntry> after(std::int64_t seconds, std::string_view text, PushType kind)
{
    // Zero or less means that there is nothing to wait for, so no entry is made; the callers rely
    // on this instead of checking themselves.
    if (seconds <= 0)
        return {};
    return {{seconds, textOf(text), playerMgr().GetPushState(kind)}};
}

// Meals are served by the host's clock, which knows no time zones.
const PushSchedule::Reminder meal("freeVitality", [] {
    constexpr std::int64_t day = 86400;
    const std::int64_t second = activityMgr().serverTime() % day;
    const auto& meals = WorldMapLT::L_FreePVEHeroVitalityReward();
    const auto next = std::ranges::find(meals, trialsMgr().getPVEVitalityIndex(), &FreeVitalityWindow::Index);
    // The manager's index may have no window in the config. The type is written out because both
    // returns of the lambda must agree.
    if (next == meals.end())
        return std::vector<PushEntry>{};
    return after(PushSchedule::secondsToSlot(next->beginSecond, second), "push_vitality_pushDesc", PushType::PushVitalityFree);
});

const PushSchedule::Reminder full("vitalityMax", [] {
    // A castle level below 1 is read as level 1.
    const int most = WorldMapLT::GetPVEVitalityMaxNum(std::max(1, cityMgr().GetBuildCastleLv()));
    const auto count = playerMgr().GetGoodsCount(objectCateID::PVE_HERO_VITALITY);
    // With room for 100, a stock of 97 and 300 seconds a point, the wait is 900. A stock at or
    // above the limit gives zero or less, and so no entry.
    return after((most - count) * WorldMapLT::GetPVEVitalityTimeVal(), "push_vitality_max_pushDesc", PushType::PushVitalityMax);
});

const PushSchedule::Reminder lessons("skillPoint", [] {
    constexpr std::int64_t eachPoint = 600;
    const auto points = heroMgr().getPveSkillPointData();
    // The next point comes in nextIn, each further one 600 seconds later: with 17 of 20 and nextIn
    // at 120, that is 120 + 2 * 600 = 1320. Without a running point the 0 makes after() return
    // nothing.
    return after(points.nextIn > 0 ? points.nextIn + (points.limit - points.count - 1) * eachPoint : 0, "push_skill_point_max_pushDesc",
                 PushType::PushSkillPointMax);
});

} // namespace
