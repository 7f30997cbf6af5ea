/*
 * Picks the main task to recommend, the next one of a given kind and the finished one to claim.
 * Candidates come from the task index in its order, are narrowed to those that TaskMgr lists as
 * pending, and are then put to the TaskCheck registered for the class of their first target.
 * Features register these checks through static objects. No choice is remembered: each call looks
 * afresh at the tasks, the current city and the queues.
 */
#include "app/models/task/TaskLogic.h"

#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/CityPlaces.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/task/TaskMgr.h"

#include <algorithm>

namespace {

// One registered check. A null isMeant accepts whatever object the target has.
struct Check {
    TaskClass kind;
    TaskCheck::CanBegin canBegin;
    TaskCheck::IsMeant isMeant;
};

std::vector<Check>& checks()
{
    // Static objects in other source files add to this list, and their order of construction is
    // not fixed. A static inside the function exists as soon as the first of them needs it.
    static std::vector<Check> all;
    return all;
}

const Check* checkOf(const TaskTarget& target)
{
    // The first match wins. Two checks for one class must therefore exclude each other through
    // isMeant, or the order of registration would decide between them.
    const auto found = std::ranges::find_if(checks(), [&](const Check& check) {
        return check.kind == target.targetClass && (!check.isMeant || check.isMeant(target.object));
    });
    return found == checks().end() ? nullptr : &*found;
}

bool isPending(int task)
{
    // A task that isn't listed is not pending, whether it was claimed, is not yet reached or the
    // list has not come.
    const tutorial::TaskPB* const open = taskMgr().mainTask(task);
    return open && open->status() == EmpireTaskStates::PendingQuest;
}

bool timeQueueIsIdle(int cate)
{
    switch (cate) {
    case EmpireTaskType::BuildTask: return QueueLogic::CheckQueue(QueueType::BuildingProQue);
    case EmpireTaskType::ProductTroop: return QueueLogic::CheckQueue(QueueType::ArmyProQue);
    case EmpireTaskType::Technology: return QueueLogic::CheckQueue(QueueType::TechProQue);
    // Other kinds occupy no queue here, so they never have to wait for one.
    default: return true;
    }
}

// Needs a task that exists and has a target, since front() on an empty list is undefined. Entries
// from pendingInOrder fulfil this.
const TaskTarget& targetOf(const TaskIndexRow& entry)
{
    return TaskLT::GetTaskByTaskID(entry.TaskID)->Target.front();
}

// All that only wait for somebody to begin them.
std::vector<const TaskIndexRow*> pendingInOrder()
{
    std::vector<const TaskIndexRow*> pending;
    // The test for an empty target list must stay before targetOf, which reads the first one.
    for (const TaskIndexRow& entry : TaskLT::TaskIndex())
        if (isPending(entry.TaskID) && !TaskLT::GetTaskByTaskID(entry.TaskID)->Target.empty() && !TaskLogic::isBeingRaised(targetOf(entry)))
            pending.push_back(&entry);
    return pending;
}

// Villas against want of silver; farms and the fields outside against want of food.
bool relieves(const TaskIndexRow* entry)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const TaskTarget& target = targetOf(*entry);
    const bool isBuilt = target.targetClass == TaskClass::EVENT_LEVEL || target.targetClass == TaskClass::BUILDING_COUNT;
    const bool bringsSilver = isBuilt && target.object == Build_Cate::Build_Villa;
    const bool bringsFood =
        (isBuilt && target.object == Build_Cate::Build_Farm) || (target.targetClass == TaskClass::PICK_RES && target.goods == objectCateID::FOOD);
    if (!city || (!bringsSilver && !bringsFood))
        return false;
    constexpr double aNight = 8;
    const int resource = bringsSilver ? objectCateID::SILVER : objectCateID::FOOD;
    const auto anHour = static_cast<double>(BuildingLogic::GetResourceInfo(*city, resource).TotalOutPut);
    const double lost = bringsSilver ? anHour : city->troopUpKeep() - anHour;
    // For food, an upkeep of 500 an hour against an output of 300 loses 200 an hour, so the limit
    // is 8 * 200 = 1600: with 1500 in store a farm is moved forward, with 1700 it is not. If the
    // output covers the upkeep, nothing is urgent.
    return lost > 0 && city->ownedCount({resource, 0}) < aNight * lost;
}

// A building that is only too low tells on its page what it lacks; a new one may have no place yet.
bool stands(const TaskTarget& target)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return city && target.targetClass == TaskClass::EVENT_LEVEL &&
           city->GetBuildingLessThanLv(BuildingLogic::GetBuildtoRebuild(*city, target.object), static_cast<int>(target.targetNum));
}

bool hasPlace(const TaskTarget& target)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // A building that stands already has its place, so a free one is needed only for a new
    // building.
    return stands(target) || (city && CityPlaces::free(BuildingLogic::GetBuildtoRebuild(*city, target.object)));
}

// Nobody can save for a higher castle or a victory. The castle's own page leads to whatever it lacks.
bool canBeSavedFor(const TaskTarget& target)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // For the castle this answers yes whenever there is a city, and so passes over the test for
    // missing prerequisites below.
    if (!city || target.object == Build_Cate::Build_Castle)
        return city;
    const int kind = BuildingLogic::GetBuildtoRebuild(*city, target.object);
    const BuildingItem* const lower = stands(target) ? city->GetBuildingLessThanLv(kind, static_cast<int>(target.targetNum)) : nullptr;
    // Asks about the building that would be raised, or about level 0 of the kind if none stands.
    // Only a missing prerequisite rules the target out; a lack of resources does not, as those can
    // be gathered.
    return BuildingLogic::IsCanUpgradeBuilding(*city, lower ? lower->id() : ObjectId{kind, 0}).state != OperateState::PrepositionLack;
}

} // namespace

TaskCheck::TaskCheck(TaskClass kind, CanBegin canBegin, IsMeant isMeant)
{
    // Runs while static objects are being built. The checks are kept as plain function pointers,
    // so a lambda passed here can't capture anything.
    checks().push_back({kind, canBegin, isMeant});
}

bool TaskLogic::canBegin(const TaskTarget& target)
{
    const Check* const check = checkOf(target);
    // A class without a registered check can't be begun as far as this module knows, which keeps
    // it out of the advice.
    return check && check->canBegin(target);
}

bool TaskLogic::isBeingRaised(const TaskTarget& target)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city || target.targetClass != TaskClass::EVENT_LEVEL || ItemLibClassify::GetCateIDOID(target.object) != objectCateID::BUILDING)
        return false;
    const int kind = plainKind(BuildingLogic::GetBuildtoRebuild(*city, target.object));
    const auto buildings = city->all();
    return std::ranges::any_of(buildings, [&](const BuildingItem* building) {
        // Work in progress counts as one level more. For a target of 5, a building of level 4
        // under work is enough, while one of level 3 will only reach 4 and leaves the task open.
        return plainKind(building->GetObjectID()) == kind && building->lv() + 1 >= target.targetNum && isRunning(building->timeInfo());
    });
}

// Works with two lists: known holds pending tasks that have a check, ready those of them that can
// be begun now. The choice falls on the first ready task whose queue is free, then on a building
// to prepare for, then on the first ready task that waits for its queue. It is null if all of
// these are empty.
const TaskRow* TaskLogic::GetRecommendTask()
{
    std::vector<const TaskIndexRow*> known = pendingInOrder();
    std::erase_if(known, [](const TaskIndexRow* entry) { return !checkOf(targetOf(*entry)); });
    std::vector<const TaskIndexRow*> ready = known;
    std::erase_if(ready, [](const TaskIndexRow* entry) { return !canBegin(targetOf(*entry)); });
    // Tasks that ease a shortage move to the front, and both groups keep the order of the index:
    // from A, B, C, where only C relieves, comes C, A, B.
    std::stable_partition(ready.begin(), ready.end(), relieves);

    // True only if ready holds a building task and its queue is free. That task then satisfies the
    // search below, so holding back BattleTrialPVE can't leave the search without a result.
    const bool areBuildersIdle = timeQueueIsIdle(EmpireTaskType::BuildTask) &&
                                 std::ranges::any_of(ready, [](const TaskIndexRow* entry) { return entry->Cate == EmpireTaskType::BuildTask; });
    const auto now = std::ranges::find_if(ready, [&](const TaskIndexRow* entry) {
        return timeQueueIsIdle(entry->Cate) && (entry->Cate != EmpireTaskType::BattleTrialPVE || !areBuildersIdle);
    });
    // A building that can't be raised yet is named before idle builders wait: its screen leads to what is missing.
    std::erase_if(known, [](const TaskIndexRow* entry) {
        // From here on known holds only buildings to prepare for. The narrowing has to come after
        // ready was copied from it.
        return entry->Cate != EmpireTaskType::BuildTask || !hasPlace(targetOf(*entry)) || !canBeSavedFor(targetOf(*entry));
    });
    // While the builders are busy, a ready task that merely waits for its queue goes before a
    // building that still lacks something. With idle builders, or nothing ready, the building is
    // named.
    const bool mayPrepare = !known.empty() && (ready.empty() || timeQueueIsIdle(EmpireTaskType::BuildTask));
    const TaskIndexRow* const next = now != ready.end() ? *now : mayPrepare ? known.front() : !ready.empty() ? ready.front() : nullptr;
    return next ? TaskLT::GetTaskByTaskID(next->TaskID) : nullptr;
}

const TaskRow* TaskLogic::GetTodoBuildTask()
{
    return nextTask(EmpireTaskType::BuildTask);
}

const TaskRow* TaskLogic::nextTask(int kind)
{
    std::vector<const TaskIndexRow*> open = pendingInOrder();
    // Queues play no part here; a caller who cares about them asks mustWait about the result.
    std::erase_if(open, [kind](const TaskIndexRow* entry) { return entry->Cate != kind || !checkOf(targetOf(*entry)); });
    auto next = std::ranges::find_if(open, [](const TaskIndexRow* entry) { return canBegin(targetOf(*entry)); });
    // The second choice is a level task whose building stands and lacks no prerequisite. A new
    // building is never offered this way, because stands demands an existing one.
    if (next == open.end())
        next = std::ranges::find_if(open, [](const TaskIndexRow* entry) { return stands(targetOf(*entry)) && canBeSavedFor(targetOf(*entry)); });
    return next == open.end() ? nullptr : TaskLT::GetTaskByTaskID((*next)->TaskID);
}

bool TaskLogic::mustWait(int task)
{
    const TaskIndexRow* const entry = TaskLT::GetTaskIndexByTaskID(task);
    // A task that the index doesn't know never waits.
    return entry && !timeQueueIsIdle(entry->Cate);
}

const tutorial::TaskPB* TaskLogic::GetrEecommendFinishTask()
{
    const auto& tasks = taskMgr().mainTasks();
    const auto isFinished = [](const tutorial::TaskPB& task) { return task.status() == EmpireTaskStates::FinishQuest; };
    // The order of the index decides first. Finished tasks that it doesn't list come after, in the
    // order of TaskMgr's list. The result points into that list, so it must not be kept beyond the
    // next change.
    for (const TaskIndexRow& entry : TaskLT::TaskIndex())
        if (const tutorial::TaskPB* const task = taskMgr().mainTask(entry.TaskID); task && isFinished(*task))
            return task;
    const auto other = std::ranges::find_if(tasks, isFinished);
    return other == tasks.end() ? nullptr : &*other;
}

std::vector<tutorial::TaskPB> TaskLogic::GetFinishedTask()
{
    constexpr std::size_t FinishTaskNum = 5;
    std::vector<tutorial::TaskPB> finished;
    // Takes the first five in the order of the list, as copies that stay valid when TaskMgr
    // changes its own.
    for (const tutorial::TaskPB& task : taskMgr().mainTasks())
        if (task.status() == EmpireTaskStates::FinishQuest && finished.size() < FinishTaskNum)
            finished.push_back(task);
    return finished;
}

std::vector<tutorial::TaskPB> TaskLogic::oneOfEachKind(int except)
{
    const TaskRow* const advised = GetRecommendTask();
    const auto& tasks = taskMgr().mainTasks();
    std::vector<tutorial::TaskPB> shown;
    // Counts through the enumerators, so the kinds between construction and copytrain must be
    // numbered without a gap. A kind without a pending task adds nothing.
    for (int kind = EmpireTaskKinds::construction; kind <= EmpireTaskKinds::copytrain; ++kind) {
        const auto isOne = [&](const tutorial::TaskPB& task) {
            return isPending(task.taskid()) && TaskLT::GetTaskType(task.taskid()) == kind && task.taskid() != except;
        };
        // The recommended task is tried first, but must still pass isOne. If 12 and 15 are pending
        // in one kind and 15 is recommended, 15 is shown; with 15 as the exception, it is 12.
        auto one =
            std::ranges::find_if(tasks, [&](const tutorial::TaskPB& task) { return advised && task.taskid() == advised->TaskID && isOne(task); });
        if (one == tasks.end())
            one = std::ranges::find_if(tasks, isOne);
        if (one != tasks.end())
            shown.push_back(*one);
    }
    return shown;
}
