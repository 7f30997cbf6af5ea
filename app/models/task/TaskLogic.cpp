#include "app/models/task/TaskLogic.h"

#include "app/config/city/BuildLT.h"
#include "app/config/task/TaskLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/QueueLogic.h"

#include <algorithm>
#include <vector>

namespace {

struct Check {
    TaskClass kind;
    TaskCheck::CanBegin canBegin;
    TaskCheck::IsMeant isMeant;
};

std::vector<Check>& checks()
{
    static std::vector<Check> all;
    return all;
}

double powerOf(int troop, int lv, double count)
{
    return count * static_cast<double>(TroopLT::GetPower(troop, lv).value_or(0));
}

// Nobody is sent into a fight that he can't win yet.
bool canBeBeaten(const CityItem& city, int monster)
{
    const ResultList* const guards = BuildLT::GetCityMonsterList(monster);
    if (!guards || BuildingLogic::checkBuildingCond(city, BuildLT::GetMonsterBattleCond(monster)).state != OperateState::NotCond)
        return false;
    double theirs = 0;
    for (const auto& [troop, lv, count] : *guards)
        theirs += powerOf(troop, static_cast<int>(lv), count);
    double own = 0;
    for (const int troop : TroopLT::TroopIDList())
        own += powerOf(troop, 1, static_cast<double>(gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(troop)));
    return own > theirs;
}

bool isPending(const CityItem& city, const TaskTarget& target)
{
    const int cate = ItemLibClassify::GetCateIDOID(target.object);
    if (target.targetClass == TaskClass::EVENT_LEVEL && cate == objectCateID::BUILDING)
        return BuildingLogic::GetBuildingLevel(city, BuildingLogic::GetBuildtoRebuild(city, target.object)) < target.targetNum;
    const auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    return target.targetClass == TaskClass::KILL_MONSTER && cate == objectCateID::CITYMONSTER && !cityMgr.GetMonsterData().empty() &&
           !cityMgr.isWinByMonsterID(target.object) && canBeBeaten(city, target.object);
}

} // namespace

TaskCheck::TaskCheck(TaskClass kind, CanBegin canBegin, IsMeant isMeant)
{
    checks().push_back({kind, canBegin, isMeant});
}

bool TaskLogic::canBegin(const TaskTarget& target)
{
    return std::ranges::any_of(checks(), [&](const Check& check) {
        return check.kind == target.targetClass && (!check.isMeant || check.isMeant(target.object)) && check.canBegin(target);
    });
}

const TaskRow* TaskLogic::GetRecommendTask()
{
    const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    if (!city)
        return nullptr;
    const bool areBuildersFree = QueueLogic::CheckQueue(QueueType::BuildingProQue);
    const TaskRow* first = nullptr;
    for (const TaskIndexRow& entry : TaskLT::TaskIndex()) {
        const TaskRow* const task = TaskLT::GetTaskByTaskID(entry.TaskID);
        if (!task || task->Target.empty() || !isPending(*city, task->Target.front()))
            continue;
        if (areBuildersFree || entry.Cate != EmpireTaskType::BuildTask)
            return task;
        if (!first)
            first = task;
    }
    return first;
}

bool TaskLogic::mustWait(int task)
{
    const TaskIndexRow* const entry = TaskLT::GetTaskIndexByTaskID(task);
    return entry && entry->Cate == EmpireTaskType::BuildTask && !QueueLogic::CheckQueue(QueueType::BuildingProQue);
}
