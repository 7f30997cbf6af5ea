#include "app/models/task/TaskLogic.h"

#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/city/CityMgr.h"
#include "app/models/general/ModuleMgr.h"
#include "app/models/general/QueueLogic.h"

namespace {

bool isPending(const CityItem& city, const TaskTarget& target)
{
    const int cate = ItemLibClassify::GetCateIDOID(target.object);
    if (target.targetClass == TaskClass::EVENT_LEVEL && cate == objectCateID::BUILDING)
        return BuildingLogic::GetBuildingLevel(city, BuildingLogic::GetBuildtoRebuild(city, target.object)) < target.targetNum;
    const auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    return target.targetClass == TaskClass::KILL_MONSTER && cate == objectCateID::CITYMONSTER && !cityMgr.GetMonsterData().empty() &&
           !cityMgr.isWinByMonsterID(target.object);
}

} // namespace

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
