// Achievements and what they unlock, go-to targets, and the new-player events.

#include "app/config/task/TaskTexts.h"
#include "app/constant/WholeDefineActivity.h"
#include "engine/base/Log.h"

namespace {

const Table<AchievementRow>& achievements()
{
    static const Table<AchievementRow> table{"L_Achievement", &AchievementRow::achievementID};
    return table;
}

// Two keys: Type picks the event and ID the stage in it. levels() takes the first alone.
const Table<NewEventRow>& newEvents()
{
    static const Table<NewEventRow> table{"L_NewEvent", &NewEventRow::Type, &NewEventRow::ID};
    return table;
}

// The goals of an event from lowest to highest. isReady matches them by position with the claimed
// flags, so the order matters. An event without rows gives an empty list.
std::vector<int> sortedValues(int type)
{
    std::vector<int> values;
    for (const NewEventRow* row : newEvents().levels(type))
        values.push_back(row->Value);
    std::sort(values.begin(), values.end());
    return values;
}

// The first reward that is neither claimed nor out of reach; `values` are in the order of the records.
bool isReady(const NewEventProgress& progress, const std::vector<int>& values)
{
    // Stops at the shorter of the two lists. With goals 10, 20, 30, only the first one claimed and
    // a value of 25, the second is ready; with a value of 15 none is.
    for (std::size_t i = 0; i < progress.receive.size() && i < values.size(); ++i)
        if (!progress.receive[i] && values[i] <= progress.value)
            return true;
    return false;
}

} // namespace

AchievementRow AchievementRow::read(const TableRow& row)
{
    return {
        .achievementID = row.integer("achievementID"),
        .PTID = row.integer("PTID"),
        .Target = taskTargets(row, "Target"),
        .Prize = taskPrizes(row, "Prize"),
        .Point = row.integer("Point"),
        .Other = row.integer("Other"),
        .Jump = row.integersOrNone("Jump"),
    };
}

AchievementSpecialRow AchievementSpecialRow::read(const TableRow& row)
{
    return {
        .SpecailID = row.integer("SpecailID"),
        .BuffID = row.integer("BuffID"),
        .AchievementID = row.integer("AchievementID"),
        .Cond = row.pairs("Cond"),
    };
}

GotoRow GotoRow::read(const TableRow& row)
{
    return {
        .Index = row.integer("Index"),
        .TaskID = row.integer("TaskID"),
        .BuildID = row.integer("BuildID"),
        .Lv = row.integer("Lv"),
    };
}

NewEventRow NewEventRow::read(const TableRow& row)
{
    return {
        .ID = row.integer("ID"),
        .Type = row.integer("Type"),
        .Stage = row.integers("Stage"),
        .Value = row.integer("Value"),
        .Reward = row.pairsOrNone("Reward"),
    };
}

// Troops are numbered by rank and, in the first one, by the barracks that they need.
bool NewEventRow::isReached(std::int64_t value) const
{
    return value >= Value;
}

const std::deque<AchievementRow>& TaskLT::Achievement()
{
    return achievements().rows();
}

const AchievementRow* TaskLT::GetAchievement(int achievement)
{
    return achievements().find(achievement);
}

// Returns a copy. An unknown achievement gives an empty list, and only the warning tells it from
// one without prizes.
std::vector<Pair> TaskLT::GetAchievementPriceByID(int achievement)
{
    const AchievementRow* row = GetAchievement(achievement);
    if (!row)
        engine::logWarning("there is no achievement {}", achievement);
    return row ? row->Prize : std::vector<Pair>{};
}

// Unlike the prizes, an unknown achievement gives no list at all here, so callers can tell it from
// an empty one.
std::optional<std::vector<TaskTarget>> TaskLT::GetAchievementTarget(int achievement)
{
    const AchievementRow* row = GetAchievement(achievement);
    if (!row)
        engine::logWarning("there is no achievement {}", achievement);
    return row ? std::optional(row->Target) : std::nullopt;
}

// An unknown achievement gives an empty list without a warning.
std::vector<int> TaskLT::GetAchievementTargetID(int achievement)
{
    const AchievementRow* row = GetAchievement(achievement);
    return row ? row->Jump : std::vector<int>{};
}

int TaskLT::GetAchievementPoints(int achievement)
{
    const AchievementRow* row = GetAchievement(achievement);
    return row ? row->Point : 0;
}

int TaskLT::GetAchievementOthers(int achievement)
{
    const AchievementRow* row = GetAchievement(achievement);
    return row ? row->Other : 0;
}

// Adds up the whole table, whatever the player has reached.
int TaskLT::GetAchievementTotalPoints()
{
    int points = 0;
    for (const AchievementRow& row : Achievement())
        points += row.Point;
    return points;
}

// The type is compared with the column Other. Rows with 10 points in type 1, 20 in type 2 and 5 in
// type 1 give 15 for type 1.
int TaskLT::GetAchievementTypePoints(int type)
{
    int points = 0;
    for (const AchievementRow& row : Achievement())
        points += row.Other == type ? row.Point : 0;
    return points;
}

// Searches backwards from prize to achievement: the first row in table order with a prize whose
// key is the look wins. The amount of the prize plays no part.
std::optional<int> TaskLT::GetAchievementIdByMarchIconId(int look)
{
    for (const AchievementRow& row : Achievement())
        for (const Pair& prize : row.Prize)
            if (prize.key == look)
                return row.achievementID;
    return std::nullopt;
}

const std::deque<AchievementSpecialRow>& TaskLT::AchievementSpecial()
{
    static const Table<AchievementSpecialRow> table{"L_AchievementSpecial"};
    return table.rows();
}

// An unknown power gives 0 without a warning, so callers must not take 0 for a bonus.
int TaskLT::GetAchievementSpecialBuffid(int power)
{
    for (const AchievementSpecialRow& row : AchievementSpecial())
        if (row.SpecailID == power)
            return row.BuffID;
    return 0;
}

const GotoRow* TaskLT::GetLimitedChallengeIndexByTaskID(int task)
{
    static const Table<GotoRow> table{"L_LimitedChallengeIndex", &GotoRow::TaskID};
    return table.find(task);
}

// Has the same row type as the limited challenges but a table of its own; the tag is compared with
// the column TaskID.
const GotoRow* TaskLT::GetNoticeIndexByTaskID(int tag)
{
    static const Table<GotoRow> table{"L_NoticeIndex", &GotoRow::TaskID};
    return table.find(tag);
}

std::vector<const NewEventRow*> TaskLT::NewEvent(int type)
{
    const auto rows = newEvents().levels(type);
    return {rows.begin(), rows.end()};
}

std::vector<int> TaskLT::GetNewEventPointValue(int type)
{
    // Comes before the fixed steps, so logins and changes also give an empty list when the table
    // has no rows for them.
    if (newEvents().levels(type).empty()) {
        engine::logWarning("there is no new-player event {}", type);
        return {};
    }
    // Logins and changes have fixed steps: the days, and the places of the values among each other.
    if (type == NewActivityType::NewEvent_Login)
        return {5, 10, 15, 20, 25, 30};
    if (type == NewActivityType::NewEvent_Change)
        return {1, 2, 3, 4, 5, 6, 7};
    return sortedValues(type);
}

// Null stands for an unknown stage as well as for a stage without a reward; only the first is
// logged.
const PairList* TaskLT::GetNewEventReward(int type, int id)
{
    const NewEventRow* row = newEvents().find(type, id);
    if (!row)
        engine::logWarning("new-player event {} has no stage {}", type, id);
    return row && !row->Reward.empty() ? &row->Reward : nullptr;
}

// Counts events with something to claim, not single rewards: each event adds at most 1, however
// many of its stages are ready.
int TaskLT::GetNewEventGetRewardNum(const std::function<NewEventProgress(int type)>& progressOf)
{
    int ready = 0;
    // Walks through the event types by number, so an event is counted only if its type lies
    // between these two, and `progressOf` must be able to answer for each number in between.
    for (int type = NewActivityType::NewEvent_Login; type <= NewActivityType::NewEvent_Change; ++type) {
        const NewEventProgress progress = progressOf(type);
        if (type == NewActivityType::NewEvent_Login) {
            // For logins the value is the day, and only that day's reward counts. A value of 0 is
            // raised to day 1, which keeps the index from falling below 0; day 3 looks at
            // receive[2]. A day beyond the list adds nothing.
            const auto day = static_cast<std::size_t>(std::max<std::int64_t>(progress.value, 1));
            ready += day <= progress.receive.size() && !progress.receive[day - 1];
        } else if (progress.endTime > 0) {
            // Events with an end time of 0 or less are left out; logins don't depend on it.
            // Changes are measured by their Values here, not by the steps 1 to 7 of
            // GetNewEventPointValue.
            ready += isReady(progress, sortedValues(type));
        }
    }
    return ready;
}
