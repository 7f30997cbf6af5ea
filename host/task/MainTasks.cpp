/*
 * Keeps each player's chain of main tasks in the table task and moves it on. Asking for the list
 * first opens what is missing, then tells what isn't claimed. At the end of a turn the watcher
 * looks at pending tasks again and pushes those that changed. A claim marks the task, pays its
 * prizes and opens its successors in the same answer. A stored task goes from PendingQuest to
 * FinishQuest to ClaimQuest, and only a claimed one leads on to the next.
 */
#include "app/config/object/ObjectLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/bag/Items.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "host/task/Deeds.h"
#include "proto/GameTask.pb.h"

#include <algorithm>

// The main tasks: one opens when the one before it is claimed. Kept are those that have ever been open.
namespace {

using State = EmpireTaskStates;

// The progress is that of the first target, capped at its number; the state depends on all
// targets.
struct OpenTask {
    const TaskRow* row;
    int state;
    std::int64_t progress;
};

const std::vector<const TaskRow*>& successorsOf(int task)
{
    // Built at the first call and kept, so that walking the chain doesn't search the whole table
    // of tasks for each step.
    static const auto byPredecessor = [] {
        std::map<int, std::vector<const TaskRow*>> all;
        for (const TaskRow& row : TaskLT::Task())
            all[row.PTID].push_back(&row);
        return all;
    }();
    static const std::vector<const TaskRow*> none;
    const auto found = byPredecessor.find(task);
    return found == byPredecessor.end() ? none : found->second;
}

std::map<int, OpenTask> known(const Request& request)
{
    std::map<int, OpenTask> tasks;
    // Stored tasks that the config doesn't know are left out.
    for (const auto& [taskID, state, progress] :
         rows<int, int, std::int64_t>(request, "SELECT task, state, progress FROM task WHERE player = ?", request.player))
        if (const TaskRow* const task = TaskLT::GetTaskByTaskID(taskID))
            tasks.emplace(task->TaskID, OpenTask{task, state, progress});
    return tasks;
}

void keep(const Request& request, const OpenTask& task)
{
    request.db().run("INSERT OR REPLACE INTO task (player, task, state, progress) VALUES (?, ?, ?, ?)", request.player, task.row->TaskID, task.state,
                     task.progress);
}

void describe(tutorial::TaskPB& record, const OpenTask& task, const Progress& progress)
{
    record.set_taskid(task.row->TaskID);
    record.set_status(task.state);
    for (const TaskTarget& target : task.row->Target) {
        auto& entry = *record.add_targetgroup();
        entry.set_targetnum(target.targetNum);
        // A finished task shows its full numbers even if what was looked up has fallen since.
        // Otherwise the number is capped: 12 of 10 shows as 10.
        entry.set_targetfinishnum(task.state == State::FinishQuest ? target.targetNum : std::min(progress.of(target), target.targetNum));
    }
}

OpenTask look(const TaskRow& row, const Progress& progress)
{
    // With a first target of 5 and a player at 8, 5 is stored. Without targets the progress is 0
    // and the task is finished at once.
    const std::int64_t first = row.Target.empty() ? 0 : std::min(progress.of(row.Target.front()), row.Target.front().targetNum);
    return {&row, progress.reaches(row.Target) ? State::FinishQuest : State::PendingQuest, first};
}

// Opens what the player has come to and not seen yet. What stands already then is passed over without a prize, or a grown
// city would begin with a hundred claims.
void openMissing(const Request& request, const Progress& progress)
{
    const auto tasks = known(request);
    // Starts from 0, the predecessor of tasks that have none.
    std::vector<int> claimed{0};
    while (!claimed.empty()) {
        const int before = claimed.back();
        claimed.pop_back();
        for (const TaskRow* const row : successorsOf(before)) {
            const auto found = tasks.find(row->TaskID);
            OpenTask task = found == tasks.end() ? look(*row, progress) : found->second;
            if (found == tasks.end()) {
                // If the first two tasks of a chain are already reached and the third isn't, the
                // first two are stored as claimed and the third as pending, all in one walk.
                if (task.state == State::FinishQuest)
                    task.state = State::ClaimQuest;
                keep(request, task);
            }
            // Pending and finished tasks end their branch here; what follows them opens with the
            // claim.
            if (task.state == State::ClaimQuest)
                claimed.push_back(row->TaskID);
        }
    }
}

void tellAll(Request& request)
{
    const Progress progress{request};
    openMissing(request, progress);
    tutorial::GroupTaskPB answer;
    // Read again, because openMissing may just have added rows.
    for (const auto& [id, task] : known(request))
        if (task.state != State::ClaimQuest)
            describe(*answer.add_taskgroup(), task, progress);
    request.reply(answer);
}

// A newcomer doesn't think of his bag: what the castle's first levels bring is unpacked for him.
bool isUnpacked(const TaskRow& task, int item)
{
    constexpr int lastLevel = 6;
    const int cate = ItemLibClassify::GetCateIDOID(item);
    return task.BuildID == Build_Cate::Build_Castle && task.Lv <= lastLevel &&
           (cate == objectCateID::FOOD_PACKAGE || cate == objectCateID::WOOD_PACKAGE || cate == objectCateID::STONE_PACKAGE ||
            cate == objectCateID::ORE_PACKAGE);
}

void claimTask(Request& request, const tutorial::TaskPB& wish)
{
    tutorial::GroupTaskPB answer;
    answer.set_taskid(wish.taskid());
    const auto tasks = known(request);
    const auto task = tasks.find(wish.taskid());
    // The lines below use the found task, so they rely on refuse leaving the handler.
    if (task == tasks.end() || task->second.state != State::FinishQuest)
        request.refuse(answer, ErrDefine::Task_Status_Error);

    const TaskRow& row = *task->second.row;
    // Once this is stored, a second claim of the same task fails the check above.
    keep(request, {&row, State::ClaimQuest, task->second.progress});
    Goods goods{request};  // of no source: a toast tells, not a window
    for (const Pair& prize : row.Prize) {
        const ResultList* const contents = isUnpacked(row, prize.key) ? ObjectLT::GetResult(prize.key) : nullptr;
        if (contents)
            items::unpack(goods, *contents, static_cast<std::int64_t>(prize.value));
        else
            goods.change(prize.key, prize.value);
    }
    // Made after the prizes are given, so the next tasks are measured with them included.
    const Progress progress{request};
    for (const TaskRow* const next : successorsOf(row.TaskID)) {
        // A successor already stored keeps its state and is not opened again. A new one that is
        // already reached stays finished here and can be claimed for its prize, unlike in
        // openMissing.
        if (tasks.contains(next->TaskID))
            continue;
        const OpenTask opened = look(*next, progress);
        keep(request, opened);
        describe(*answer.add_taskgroup(), opened, progress);
    }
    request.reply(answer);
}

void countTasks(Request& request, const Progress& progress)
{
    tutorial::GroupTaskPB push;
    for (const auto& [id, task] : known(request)) {
        // A finished task isn't looked at again, so it can't fall back to pending when a looked-up
        // number drops.
        if (task.state != State::PendingQuest)
            continue;
        const OpenTask now = look(*task.row, progress);
        // Neither written nor pushed when nothing moved, since this runs after turns that may have
        // nothing to do with tasks.
        if (now.state == task.state && now.progress == task.progress)
            continue;
        keep(request, now);
        describe(*push.add_taskgroup(), now, progress);
    }
    if (!push.taskgroup().empty())
        request.push(CMD_GAME_TASK, STC_SYN_CLIENT_TASK_PROCESS, push);
}
const DeedWatcher tasksWatch{countTasks};

const Feature mainTasks{R"(
    CREATE TABLE IF NOT EXISTS task (
        player INTEGER NOT NULL,
        task INTEGER NOT NULL,
        state INTEGER NOT NULL,
        progress INTEGER NOT NULL,
        PRIMARY KEY (player, task)) WITHOUT ROWID;
)",
                        {{{CMD_GAME_TASK, CTS_TASK_GET_TASK_LIST}, handle<tutorial::GroupTaskPB>(tellAll)},
                         {{CMD_GAME_TASK, CTS_TASK_CLAIM_PRIZE}, handle<tutorial::GroupTaskPB>(claimTask)}}};

} // namespace
