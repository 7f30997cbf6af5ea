#include "app/config/troop/TroopLT.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/logic/troop/HospitalLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/time/QueueLogic.h"
#include "app/models/troop/BarracksMgr.h"

#include <algorithm>

// Which tasks about soldiers can be begun this minute.
namespace {

const BarracksMgr& barracks()
{
    return gModuleMgr.sharedMgr<BarracksMgr>();
}

const CityItem* city()
{
    return gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
}

// A target names a kind, its arms, its colour, or nothing.
bool isMeant(int wanted, int troop)
{
    return wanted == 0 || wanted == troop || wanted == TroopLT::GetTroopType(troop) || wanted == BarracksLogic::colourOf(troop);
}

bool canTrain(const TaskTarget& target, bool traps)
{
    if (!city() || !QueueLogic::CheckQueue(traps ? QueueType::TrapProQue : QueueType::ArmyProQue))
        return false;
    return std::ranges::any_of(TroopLT::TroopIDList(), [&](int troop) {
        return DefenceLogic::isTrap(troop) == traps && isMeant(target.object, troop) && barracks().CheckTroopLock(troop) &&
               BarracksLogic::GetCanProductMaxSize(*city(), barracks(), troop) > 0;
    });
}

const TaskCheck drills{TaskClass::PRODUCE_ARMY, [](const TaskTarget& target) { return canTrain(target, false); }};
const TaskCheck traps{TaskClass::PRODUCE_TRAP, [](const TaskTarget& target) { return canTrain(target, true); }};
const TaskCheck patients{TaskClass::CURE_ARMY, [](const TaskTarget&) {
    return city() && QueueLogic::CheckQueue(QueueType::CureProQue) && !HospitalLogic::GetAllTroopCureInfo(*city(), barracks()).CureList.empty();
}};

} // namespace
