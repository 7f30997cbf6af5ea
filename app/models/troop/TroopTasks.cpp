#include "app/models/troop/TroopTasks.h"

#include "app/config/troop/TroopLT.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/logic/troop/HospitalLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/troop/BarracksMgr.h"

#include <algorithm>
#include <functional>

namespace {

const CityItem* city()
{
    return cityMgr().GetCurrentCityItem();
}

// A target names a kind, its arms, its colour, or nothing.
bool isMeant(int wanted, int troop)
{
    return wanted == 0 || wanted == troop || wanted == TroopLT::GetTroopType(troop) || wanted == BarracksLogic::colourOf(troop);
}

int trainable(const TaskTarget& target, const std::function<bool(int)>& isOfThese)
{
    if (!city())
        return 0;
    const auto& troops = TroopLT::TroopIDList();
    const auto found = std::ranges::find_if(troops, [&](int troop) {
        return isOfThese(troop) && isMeant(target.object, troop) && barracksMgr().CheckTroopLock(troop) &&
               BarracksLogic::GetCanProductMaxSize(*city(), barracksMgr(), troop) > 0;
    });
    return found == troops.end() ? 0 : *found;
}

// Which tasks about soldiers can be begun this minute, if nobody is busy.
const TaskCheck drills{TaskClass::PRODUCE_ARMY, [](const TaskTarget& target) { return TroopTasks::soldiersFor(target) != 0; }};
// The strip knows no queue of their own, so this one doesn't go without saying.
const TaskCheck defences(TaskClass::PRODUCE_TRAP, [](const TaskTarget& target) {
    return QueueLogic::CheckQueue(QueueType::TrapProQue) && TroopTasks::trapsFor(target) != 0;
});
const TaskCheck patients(TaskClass::CURE_ARMY, [](const TaskTarget&) {
    return city() && !HospitalLogic::GetAllTroopCureInfo(*city(), barracksMgr()).CureList.empty();
});

} // namespace

int TroopTasks::soldiersFor(const TaskTarget& target)
{
    return trainable(target, std::not_fn(DefenceLogic::isTrap));
}

int TroopTasks::trapsFor(const TaskTarget& target)
{
    return trainable(target, DefenceLogic::isTrap);
}
