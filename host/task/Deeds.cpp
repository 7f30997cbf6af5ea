/*
 * Adds up what players do, one row of the table deed for each player, class, goods and object, and
 * tells how far a player is towards a target. Counting writes the row and then calls the
 * listeners; at the end of a turn the watchers share one Progress. That object reads counted
 * classes from the table and asks the city, the research or the passed zones for the rest. It
 * remembers what it has read, so make a new one after further deeds.
 */
#include "host/task/Deeds.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "host/technology/HostResearch.h"

#include <algorithm>
#include <cmath>

namespace {

// A target names one object, or all of a colour or an arms type.
bool isObjectMeant(int wanted, int object)
{
    // The target holds a single number for all three readings: the exact object is tried first,
    // then its colour, then its troop type. Zero fits every object.
    if (wanted == 0 || wanted == object)
        return true;
    const ItemRange* const range = ItemLibClassify::GetRangeOID(object);
    return (range && range->color == wanted) || (TroopLT::GetTroopType(object) == wanted);
}

const BuildingRisen risen{[](Request& request, ObjectId building, int) {
    deeds::count(request, TaskClass::BUILDING_RISEN, 1, 0, building.ObjectID);
}};

const TechnologyLearned learned{[](Request& request, int technology) { deeds::count(request, TaskClass::TECHNOLOGY_LEARNED, 1, 0, technology); }};

// Gold counts when it is spent: a change of -300 is counted as 300, while a gain of 300 arrives as
// -300 and is dropped by count.
const GoodsKind gold(objectCateID::GOLD, [](Request& request, Goods& goods, ObjectId object, double count) {
    deeds::count(request, TaskClass::COLLECT_GOOD, -count, objectCateID::GOLD);
    goods.changePlain(object, count);
});

const TurnEnd lookAtTotals{[](Request& request) {
    const Progress progress{request};
    for (const DeedWatcher* watcher : DeedWatcher::all())
        watcher->look(request, progress);
}};

const Feature deedFeature{R"(
    CREATE TABLE IF NOT EXISTS deed (
        player INTEGER NOT NULL,
        class INTEGER NOT NULL,
        goods INTEGER NOT NULL,
        object INTEGER NOT NULL,
        total REAL NOT NULL,
        PRIMARY KEY (player, class, goods, object)) WITHOUT ROWID;
)",
                          {}};

} // namespace

void deeds::count(const Request& request, TaskClass kind, double number, int goods, int object)
{
    if (number <= 0)
        return;
    // The primary key makes a repeated deed meet its old row: a total of 20 and 5 more become 25.
    request.db().run("INSERT INTO deed (player, class, goods, object, total) VALUES (?, ?, ?, ?, ?) "
                     "ON CONFLICT DO UPDATE SET total = total + excluded.total",
                     request.player, int{kind}, goods, object, number);
    // Listeners want a Request they may change, so they get a copy. They run after the write, so a
    // total they read afresh includes this deed.
    Request told = request;
    for (const DeedListener* listener : DeedListener::all())
        listener->hear(told, {kind, goods, object, number});
}

void deeds::count(const Request& request, CountedDeed deed, double number)
{
    // Here the goods column holds the CountedDeed and the object stays 0.
    count(request, TaskClass::FINISH_COUNT, number, static_cast<int>(deed));
}

bool deeds::isMeant(const TaskTarget& target, const Deed& deed)
{
    return target.targetClass == deed.kind && (target.goods == 0 || target.goods == deed.goods) && isObjectMeant(target.object, deed.object);
}

Progress::Progress(const Request& request) : request_(request) {}
Progress::~Progress() = default;

const HostCity& Progress::city() const
{
    if (!city_)
        city_ = std::make_unique<HostCity>(request_);
    return *city_;
}

double Progress::total(const TaskTarget& target) const
{
    const auto [entry, isNew] = totals_.try_emplace(target.targetClass);
    // The entry exists even if no row is found, so a class is queried once at most, and its other
    // targets are summed from memory.
    if (isNew)
        for (const auto& [goods, object, number] : rows<int, int, double>(
                 request_, "SELECT goods, object, total FROM deed WHERE player = ? AND class = ?", request_.player, target.targetClass))
            entry->second.push_back({static_cast<TaskClass>(target.targetClass), goods, object, number});
    double sum = 0;
    for (const Deed& deed : entry->second)
        if (deeds::isMeant(target, deed))
            sum += deed.number;
    return sum;
}

bool Progress::isDeed(const TaskTarget& target)
{
    switch (target.targetClass) {
    case TaskClass::KILL_MONSTER: return target.object == 0;
    case TaskClass::EVENT_LEVEL:
    case TaskClass::EVENT_UNLOCK:
    case TaskClass::BUILDING_COUNT: return false;
    default: return true;
    }
}

std::int64_t Progress::of(const TaskTarget& target) const
{
    // Rounded down, so that 2.7 does not reach a target of 3.
    if (isDeed(target))
        return static_cast<std::int64_t>(std::floor(total(target)));
    switch (target.targetClass) {
    case TaskClass::EVENT_LEVEL:
        if (ItemLibClassify::GetCateIDOID(target.object) == objectCateID::BUILDING) {
            const auto [level, isNew] = levels_.try_emplace(target.object);
            if (isNew)
                level->second = BuildingLogic::GetHighestLevel(city(), target.object);
            return level->second;
        }
        return technology::level(request_, target.object);
    case TaskClass::BUILDING_COUNT: return BuildingLogic::GetCount(city(), target.object);
    // EVENT_UNLOCK and KILL_MONSTER with a named object end up here.
    default: return city::hasPassed(request_, target.object);
    }
}

bool Progress::reaches(const std::vector<TaskTarget>& targets) const
{
    // An empty list of targets counts as reached.
    return std::ranges::all_of(targets, [this](const TaskTarget& target) { return of(target) >= target.targetNum; });
}
