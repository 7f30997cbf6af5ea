/*
 * Serves tasks, the indexes that refer to them, timed quests and solo events from configuration
 * tables. Each table is a static in a function, loaded at its first use, and the pointers returned
 * lead into it and stay valid while the program runs. Questions about a single task go through
 * GetTaskByTaskID and those about a quest through findQuest; both log an unknown number and return
 * null, which the getters pass on as null or an empty optional.
 */
#include "app/config/task/TaskLT.h"

#include <memory>

#include "app/config/task/TaskTexts.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Log.h"

namespace {

const Table<TaskRow>& tasks()
{
    static const Table<TaskRow> table{"L_Task", &TaskRow::TaskID};
    return table;
}

// Puts the three kinds of quest into one table, so a quest is found by its number alone, without
// knowing its kind.
const Table<QuestRow>& quests()
{
    static const auto table = [] {
        auto all = std::make_unique<Table<QuestRow>>(&QuestRow::Index);
        all->add(std::vector<std::string>{"L_DailyQuest", "L_AllianceQuest", "L_OnlineQuest"});
        return all;
    }();
    return *table;
}

const QuestRow* findQuest(int quest)
{
    const QuestRow* row = quests().find(quest);
    if (!row)
        engine::logWarning("there is no quest {}", quest);
    return row;
}

} // namespace

TaskRow TaskRow::read(const TableRow& row)
{
    TaskRow task{
        .TaskID = row.integer("TaskID"),
        .Type = row.integer("Type"),
        .PTID = row.integer("PTID"),
        .Target = taskTargets(row, "Target"),
        .Prize = {},
        .BuildID = row.integerOrNone("BuildID"),
        .Lv = row.integerOrNone("Lv").value_or(0),
    };
    // taskPrizes gives single pairs, while GetTaskReward hands out a PairList, so the list is
    // filled here pair by pair.
    for (const Pair& prize : taskPrizes(row, "Prize"))
        task.Prize.set(prize.key, prize.value);
    return task;
}

// Serves both index tables. A row without Cate gets 0 instead of failing.
TaskIndexRow TaskIndexRow::read(const TableRow& row)
{
    return {
        .Index = row.integer("Index"),
        .TaskID = row.integer("TaskID"),
        .BuildID = row.text("BuildID"),
        .Lv = row.integer("Lv"),
        .Cate = row.has("Cate") ? row.integer("Cate") : 0,
    };
}

QuestRow QuestRow::read(const TableRow& row)
{
    return {.Index = row.integer("Index"), .NeedTime = row.seconds("NeedTime"), .Result = row.pairs("Result")};
}

QuestRefreshRow QuestRefreshRow::read(const TableRow& row)
{
    return {
        .Index = row.integer("Index"),
        .Cond = row.pairs("Cond"),
        .NeedTime = row.seconds("NeedTime"),
        .BaseCount = row.integer("BaseCount"),
    };
}

const std::deque<TaskRow>& TaskLT::Task()
{
    return tasks().rows();
}

const TaskRow* TaskLT::GetTaskByTaskID(int task)
{
    const TaskRow* row = tasks().find(task);
    if (!row)
        engine::logWarning("there is no task {}", task);
    return row;
}

// Nothing for an unknown task, so it can't be mistaken for a type.
std::optional<int> TaskLT::GetTaskType(int task)
{
    const TaskRow* row = GetTaskByTaskID(task);
    return row ? std::optional(row->Type) : std::nullopt;
}

const PairList* TaskLT::GetTaskReward(int task)
{
    const TaskRow* row = GetTaskByTaskID(task);
    return row ? &row->Prize : nullptr;
}

const std::deque<TaskIndexRow>& TaskLT::TaskIndex()
{
    static const Table<TaskIndexRow> table{"L_TaskIndex"};
    return table.rows();
}

const std::deque<TaskIndexRow>& TaskLT::BattleTask()
{
    static const Table<TaskIndexRow> table{"L_BattleTaskIndex"};
    return table.rows();
}

// Searches the general index only, not the battle tasks, and returns the first row that names the
// task. A task without a row gives null and no warning.
const TaskIndexRow* TaskLT::GetTaskIndexByTaskID(int task)
{
    for (const TaskIndexRow& row : TaskIndex())
        if (row.TaskID == task)
            return &row;
    return nullptr;
}

const std::deque<QuestRow>& TaskLT::Quests()
{
    return quests().rows();
}

std::optional<std::chrono::seconds> TaskLT::GetQuestNeedTime(int quest)
{
    const QuestRow* row = findQuest(quest);
    return row ? std::optional(row->NeedTime) : std::nullopt;
}

const PairList* TaskLT::GetQuestReward(int quest)
{
    const QuestRow* row = findQuest(quest);
    return row ? &row->Result : nullptr;
}

// The table knows the kinds by its own numbers, 0 for daily and 1 for alliance quests. Other
// kinds, online quests included, are logged and give null.
const QuestRefreshRow* TaskLT::GetQuestRefresh(int cate)
{
    static const Table<QuestRefreshRow> table{"L_QuestRefresh", &QuestRefreshRow::Index};
    if (cate == objectCateID::DAILY_TASK)
        return table.find(0);
    if (cate == objectCateID::ALLIANCE_TASK)
        return table.find(1);
    engine::logWarning("quests of kind {} are not drawn anew", cate);
    return nullptr;
}

const PairList* TaskLT::GetRefreshCond(int cate)
{
    const QuestRefreshRow* row = GetQuestRefresh(cate);
    return row ? &row->Cond : nullptr;
}

// Returns only the activation points among a task's prizes. Nothing is returned for an unknown
// task, which is logged, and for a task without such a prize, which is not.
std::optional<int> TaskLT::GetSoloEventReward(int task)
{
    struct SoloEventRow {
        int TaskID;
        std::optional<int> points;

        static SoloEventRow read(const TableRow& row)
        {
            SoloEventRow event{row.integer("TaskID"), std::nullopt};
            // Prizes with other keys are dropped. If several have this key, the last one counts;
            // they are not added up.
            for (const Pair& prize : taskPrizes(row, "Prize"))
                if (prize.key == objectCateID::ACTIVATION)
                    event.points = static_cast<int>(prize.value);
            return event;
        }
    };
    static const Table<SoloEventRow> table{"L_SoloEvent", &SoloEventRow::TaskID};
    const SoloEventRow* row = table.find(task);
    if (!row)
        engine::logWarning("there is no solo event task {}", task);
    return row ? row->points : std::nullopt;
}
