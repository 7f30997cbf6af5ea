/*
 * Brings the player's soldiers to his notice through constants that enter themselves while the
 * program starts. The to-dos, the pressing needs and the sign at the hospital hand over functions
 * that look at the city and the queues afresh when they are asked, so nothing is remembered here.
 * Apart from the sign, they also bring a function that leads to the place where something can be
 * done.
 */
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/troop/HospitalLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/views/city/scene/BuildingsLayer.h"
#include "app/views/main/ResourceBarLayer.h"
#include "app/views/task/PressingNeed.h"
#include "app/views/task/ToDo.h"

#include <algorithm>

// What waits for the player with his soldiers: barracks that stand idle, a wall with room for traps, the wounded.
namespace {

// Null while there is no current city; the functions below test it before they use it.
const CityItem* cityIfAny()
{
    return cityMgr().GetCurrentCityItem();
}

// Only the first job of the queue gives its time, and an empty queue gives null.
TimeInfoPtr firstOf(QueueType kind)
{
    const auto jobs = QueueLogic::GetTimeQueue(kind);
    return jobs.empty() ? nullptr : jobs.front().timeInfo;
}

// CheckTroopLock() is true for a kind that is open, so a single open trap is enough.
bool knowsTraps()
{
    const auto traps = barracksMgr().GetTroopsList(objectCateID::TRAP_ARMY);
    return std::ranges::any_of(traps, [](const TroopItem* trap) { return barracksMgr().CheckTroopLock(trap->ObjectID_); });
}

// Without a city nobody is wounded.
int wounded()
{
    return cityIfAny() ? static_cast<int>(HospitalLogic::GetHospitalInfo(*cityIfAny(), barracksMgr()).InjuredCount) : 0;
}

const ToDo drillsToDo(
    todoCate::barrack, "todo_barrack_title", "attack_sword_steel",
    [] {
        // One idle barracks queue counts as one thing to do, however many barracks stand. While it
        // is busy the count is 0 and the time of the running job is passed on.
        const bool stands = cityIfAny() && BuildingLogic::GetMarchSize(*cityIfAny(), Build_Cate::Build_Barrack) > 0;
        return ToDo::State{stands && QueueLogic::CheckQueue(QueueType::ArmyProQue) ? 1 : 0, firstOf(QueueType::ArmyProQue)};
    },
    [] { functionCommon::openBuildingFromToDoMgr(Build_Cate::Build_Barrack); });

const ToDo trapsToDo(
    todoCate::defence, "todo_defence_title", "icon_shield_steel",
    [] {
        // With a wall for 500, 499 idle traps leave room and 500 do not. The list of traps is
        // walked last, only if room and queue allow an order.
        const bool hasRoom = cityIfAny() && barracksMgr().GetIdleTroopTotalCount(objectCateID::TRAP_ARMY) <
                                                BuildingLogic::GetMarchSize(*cityIfAny(), Build_Cate::Build_Wall);
        const bool mayBegin = hasRoom && QueueLogic::CheckQueue(QueueType::TrapProQue) && knowsTraps();
        return ToDo::State{int{mayBegin}, firstOf(QueueType::TrapProQue)};
    },
    [] { functionCommon::openBuildingFromToDoMgr(Build_Cate::Build_Wall); });

const ToDo patientsToDo(
    todoCate::hospital, "todo_hospital_title", "icon_herb_bag",
    [] { return ToDo::State{QueueLogic::CheckQueue(QueueType::CureProQue) ? wounded() : 0, firstOf(QueueType::CureProQue)}; },
    [] { functionCommon::openBuildingFromToDoMgr(Build_Cate::Build_Hospital); });

const PressingNeed hunger(
    1, objectCateID::FOOD,
    [] {
        constexpr std::chrono::minutes aMeal{15};
        const auto left = cityIfAny() ? BuildingLogic::foodLasts(*cityIfAny()) : std::nullopt;
        // An empty text means no need: the food lasts the night or does not run out. Below that,
        // 14 minutes give the urgent text and exactly 15 the milder one.
        if (!left || *left >= BuildingLogic::aNight)
            return std::string{};
        return textOf(*left < aMeal ? "need_food" : "need_food_soon");
    },
    [] { functionCommon::openFor(ResourceWish{objectCateID::FOOD}); });

const PressingNeed healing(
    2, Build_Cate::Build_Hospital,
    [] {
        constexpr int worthAWalk = 10;
        // Nine wounded are not yet worth a call, ten are. The city is tested first because the
        // cure list is read from it.
        const bool canHeal = cityIfAny() && wounded() >= worthAWalk && QueueLogic::CheckQueue(QueueType::CureProQue) &&
                             !HospitalLogic::GetAllTroopCureInfo(*cityIfAny(), barracksMgr()).CureList.empty();
        return canHeal ? textOf("need_healing", {{"n", wounded()}}) : std::string{};
    },
    [] { functionCommon::openBuildingFromToDoMgr(Build_Cate::Build_Hospital); });

// One wounded soldier is enough for the sign, and a running cure does not take it away, unlike in
// the two entries above.
const BuildingWaits signOfPatients{Build_Cate::Build_Hospital, [] { return wounded() > 0; }};

} // namespace
