/*
 * Works out which notifications are due while the game is closed, and when. getPushListAndName
 * gathers them by kind from the queues, the buffs, fixed reminders and the functions that Reminder
 * objects have registered; QueueLogic::getPushData hands each kind to PushLogic::addPushBase, and
 * setPushData clears the same names again. A kind stays in the list even with no entries, because
 * its name is what removes older notifications. Forge and daily pushes have functions of their own
 * and aren't in that list. GiftNews stands apart and tells of new alliance gifts at once.
 */
#include "app/models/push/PushSchedule.h"

#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "engine/base/Scheduler.h"

#include <array>
#include <cmath>
#include <map>
#include <optional>

using namespace objectCateID;

namespace {

constexpr std::int64_t day = 86400;
constexpr std::int64_t tenOClock = 10 * 3600;

// The map lives inside the function so that it exists as soon as the first Reminder registers,
// even if that is a static object of another source file that is initialised earlier.
std::map<std::string, std::function<std::vector<PushEntry>()>>& reminders()
{
    static std::map<std::string, std::function<std::vector<PushEntry>()>> byName;
    return byName;
}

bool isOn(PushType kind)
{
    return playerMgr().GetPushState(kind);
}

std::int64_t secondOfDay(const std::tm& time)
{
    return time.tm_hour * 3600 + time.tm_min * 60 + time.tm_sec;
}

// Local time of the device, so ten o'clock means ten where the player is. localtime_r fills the
// caller's own struct instead of a shared one.
std::tm localNow()
{
    const std::time_t now = std::chrono::system_clock::to_time_t(engine::scheduler().clock().wall());
    std::tm local{};
    localtime_r(&now, &local);
    return local;
}

// One entry for each timed queue, due when the queue ends. A kind that is switched off still gets
// its entries, marked as not needed, and addPushBase then only removes the old ones.
template <class Text>
PushSchedule::Kind ofQueues(std::string name, QueueType kind, bool isWanted, Text text)
{
    PushSchedule::Kind pushes{std::move(name), {}};
    for (const Queue& queue : QueueLogic::GetTimeQueue(kind))
        pushes.entries.push_back({queue.timeInfo->remaining(), text(queue), isWanted});
    return pushes;
}

PushSchedule::Kind ofBuildings()
{
    PushSchedule::Kind pushes{"building", {}};
    for (const Queue& queue : QueueLogic::GetBuildingTimeQueue()) {
        const BuildingItem* const building = ownCity().GetBuilding({queue.ObjectID, queue.PrivateID});
        // A queue whose building isn't found counts as normal and is told of. Buildings that are
        // being demolished or are paralysed get an entry that isn't shown, whatever the settings
        // say.
        const int state = building ? building->blockState() : BlockState::Normal_State;
        const bool isGood = state != BlockState::Demolishing && state != BlockState::Paralysis;
        pushes.entries.push_back(
            {queue.timeInfo->remaining(), textOf("push_build_complete", {{"name", queue.Desc.back()}}), isGood && isOn(PushType::PushBuildFinish)});
    }
    return pushes;
}

std::string questText(const char* task)
{
    return textOf("push_task_complete", {{"task", textOf(task)}});
}

// A buff is told by its last addition.
void addBuffs(std::vector<PushSchedule::Kind>& kinds)
{
    PushSchedule::Kind protection{"protectbuff", {}};
    PushSchedule::Kind vip{"vipbuff", {}};
    PushSchedule::Kind other{"otherbuff", {}};
    for (const Buff& buff : buffMgr().GetBuffList()) {
        // Buffs in their last second are left out, and so are those without additions, for which
        // rbegin() below would have nothing to point to.
        if (buff->timeinfo().remaining() <= 1 || buff->addproperty().empty())
            continue;
        const int addition = buff->addproperty().rbegin()->addpropertyid();
        const std::string key = "buff_name_" + std::to_string(addition);
        // An addition without a text of its own isn't told. For addition 12 the key is
        // "buff_name_12".
        if (!hasText(key))
            continue;
        const std::int64_t remaining = buff->timeinfo().remaining();
        if (addition == allBuffType::buff_peace_time)
            protection.entries.push_back(
                {remaining, textOf("push_protect_expire_pushDesc", {{"buff", textOf(key)}}), isOn(PushType::PushProtectExpire)});
        else if (addition == allBuffType::buff_vip_activation)
            vip.entries.push_back({remaining, textOf("push_vip_effect_pushDesc"), isOn(PushType::PushVipExpire)});
        else
            other.entries.push_back({remaining, textOf("push_other_expire_pushDesc", {{"buff", textOf(key)}}), isOn(PushType::PushBenisonExpire)});
    }
    // All three go in, even when empty, so that a buff that has ended or been removed loses its
    // notification.
    kinds.insert(kinds.end(), {protection, vip, other});
}

// Until the first of the city's stores is full.
const PushSchedule::Reminder stores("stores", [] {
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    std::vector<PushEntry> first;
    // Without a city the loop has nothing to go through, and the empty result clears the older
    // reminder.
    for (const int resource : city ? std::vector{FOOD, WOOD, STONE, ORE, SILVER} : std::vector<int>{}) {
        const auto info = BuildingLogic::GetResourceInfo(*city, resource);
        // Output counts by the hour. Troops eat from the food alone, so with a large army its
        // balance can be zero or less.
        const double made = static_cast<double>(info.TotalOutPut) - (resource == FOOD ? city->troopUpKeep() : 0);
        const double room = static_cast<double>(info.TotalCapacity - info.TotalOwn);
        // A store that doesn't grow never fills, and one that is full already needs no reminder.
        // The check also keeps the division below from a zero.
        if (made <= 0 || room <= 0)
            continue;
        // With room for 500 and 200 made in an hour this is 2.5 hours, or 9000 seconds. Rounding
        // up keeps the reminder from coming before the store is full.
        const auto left = static_cast<std::int64_t>(std::ceil(room / made * 3600));
        // Replaces the whole list instead of adding to it, so at most one entry is left, that of
        // the store that fills first.
        if (first.empty() || left < first.front().remaining)
            first = {{left, textOf("push_resourceMadeLimit"), isOn(PushType::PushResourceMadeLimit)}};
    }
    return first;
});

// Gifts for the whole alliance come unasked.
class GiftNews {
public:
    // Forgets the count, so that the next list is taken as a starting point and not as news.
    void Refresh() { known_.reset(); }

private:
    void look()
    {
        // The first list after Refresh only sets the count. From 3 to 5 gifts is told once, from 5
        // to 2 is not, and the next rise is measured from 2.
        const std::size_t now = allianceExtMgr().GetAllianceGiftList().size();
        if (known_ && now > *known_)
            PushLogic::tell(PushType::PushGetAllianceGift, "push_getAllianceGift", "AllianceGiftController");
        known_ = now;
    }

    std::optional<std::size_t> known_;
    // Declared after known_ on purpose: the listener starts when the count exists, and ends before
    // it is gone.
    engine::Listener came_ = allianceExtMgr().addModuleEventListener([this](const AllianceExtEvent& event) {
        if (event.kind == AllianceExtEvent::Gifts)
            look();
    });
};
const ModuleMgr::StartsWithGame<GiftNews> giftNews;

} // namespace

// Seconds until ten o'clock local time, the given number of days from today. At 15:00 with one day
// this is 86400 + 36000 - 54000 = 68400, or 19 hours. With 0 days the result is negative once ten
// has passed, so the caller has to choose the day.
std::int64_t PushSchedule::secondsToReminder(int days, const std::tm& now)
{
    return days * day + tenOClock - secondOfDay(now);
}

// Both are seconds of the day. Only whole hours are compared: a slot at 18:00 seen at 20:00 is
// tomorrow's, 64800 - 72000 + 86400 = 79200 seconds away. Within its own hour it still counts as
// today's, so at 18:30 the result is -1800.
std::int64_t PushSchedule::secondsToSlot(std::int64_t begin, std::int64_t now)
{
    constexpr std::int64_t hour = 3600;
    return begin / hour < now / hour ? begin - now + day : begin - now;
}

// Registers by name; a second Reminder of the same name takes the place of the first.
PushSchedule::Reminder::Reminder(std::string name, std::function<std::vector<PushEntry>()> collect)
{
    reminders()[std::move(name)] = std::move(collect);
}

std::vector<PushSchedule::Kind> PushSchedule::getPushListAndName()
{
    // Two ways to make a text: detail builds it for each queue from the last part of its
    // description, fixed works it out once and gives it to all queues of the kind.
    const auto detail = [](const char* key) { return [key](const Queue& queue) { return textOf(key, {{"name", queue.Desc.back()}}); }; };
    const auto fixed = [](std::string text) { return [text = std::move(text)](const Queue&) { return text; }; };

    std::vector<Kind> kinds{
        ofBuildings(),
        ofQueues("Technology", QueueType::TechProQue, isOn(PushType::PushTechnologyFinish), detail("push_technology_complete")),
        ofQueues("dailytask", QueueType::DailyQuestProQue, true, fixed(questText("lab_queue_quest_daily_lower_case"))),
        ofQueues("alliancetask", QueueType::AllianceQuestProQue, true, fixed(questText("lab_queue_quest_alliance_lower_case"))),
        ofQueues("onlinetask", QueueType::OnlineQuestProQue, isOn(PushType::PushBoxRefresh), fixed(textOf("push_dailytask_complete"))),
        ofQueues("soldier", QueueType::ArmyProQue, isOn(PushType::PushArmyFinish), detail("push_troop_complete")),
        ofQueues("TrapTroop", QueueType::TrapProQue, isOn(PushType::PushTrapFinish), detail("push_traptroop_complete")),
        ofQueues("cure", QueueType::CureProQue, isOn(PushType::PushTreatFinish), fixed(textOf("push_treat_finish"))),
    };
    addBuffs(kinds);

    const std::tm now = localNow();
    // These three ask no setting. They count from now, so each new call moves them further into
    // the future.
    kinds.push_back({"oneday", {{secondsToReminder(1, now), textOf("push_oneday")}}});
    kinds.push_back({"threeday", {{secondsToReminder(3, now), textOf("push_threeday")}}});
    kinds.push_back({"sevenday", {{secondsToReminder(7, now), textOf("push_sevenday")}}});
    // The reward of the seventh day in a row is worth a reminder on its morning.
    constexpr int dayBefore = 6;
    // On other days the entry is there but not needed, which takes back a reminder that was set
    // before.
    const bool isDayBefore = playerMgr().GetSerialLoginDays() == dayBefore;
    kinds.push_back({"sevendayReward", {{secondsToReminder(1, now), textOf("push_sevenday_reward"), isDayBefore}}});
    for (const auto& [name, collect] : reminders())
        kinds.push_back({name, collect()});
    return kinds;
}

PushSchedule::Kind PushSchedule::getForgePush()
{
    return ofQueues("forge", QueueType::EquipMergeProQue, isOn(PushType::PushForgeFinish),
                    [](const Queue& queue) { return textOf("push_craft_complete", {{"name", queue.Desc.back()}}); });
}

PushSchedule::Kind PushSchedule::getDailyPushTime(bool isTrial)
{
    const std::tm now = localNow();
    // At 09:59 the push is due today in 60 seconds; at ten sharp it already goes to tomorrow,
    // 86400 seconds away. A trial ignores the clock and comes after a minute.
    const int days = secondOfDay(now) < tenOClock ? 0 : 1;
    return {"daily", {{isTrial ? 60 : secondsToReminder(days, now), textOf("push_daily")}}};
}

void QueueLogic::getPushData()
{
    if (global.gameStatus == gameStatusEnum::EnterLogin || !cityMgr().GetCurrentCityItem())
        return;  // at the login there is no city to tell of
    for (const PushSchedule::Kind& kind : PushSchedule::getPushListAndName())
        PushLogic::addPushBase(kind.entries, kind.name);
}

// Only the names matter here: each is handed over with no entries, and addPushBase then removes
// without adding. A kind missing from getPushListAndName would stay scheduled.
void QueueLogic::setPushData()
{
    for (const PushSchedule::Kind& kind : PushSchedule::getPushListAndName())
        PushLogic::addPushBase({}, kind.name);
}
