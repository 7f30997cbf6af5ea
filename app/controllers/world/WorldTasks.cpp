#include "app/component/Guide.h"
#include "app/config/troop/TroopLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/NearbyMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/MarchRules.h"
#include "app/views/task/TaskPanel.h"
#include "app/views/task/TaskWay.h"
#include "app/views/task/ToDo.h"

#include <algorithm>
#include <optional>

#include <fmt/format.h>

// What tasks ask of the map: to bring something home, and to beat those who make its roads unsafe.
namespace {

using Found = std::optional<NearbyMgr::Found>;

double powerAtHome()
{
    double power = 0;
    for (const TroopItem* const troop : gModuleMgr.sharedMgr<BarracksMgr>().GetTroopsList())
        power += double(troop->count(TroopState::Troop_Idle)) * TroopLT::GetPower(troop->id().ObjectID, troop->troopLevel_).value_or(0);
    return power;
}

// One army at a time: whoever follows the strip keeps somebody at home.
bool mayMarch()
{
    return gModuleMgr.sharedMgr<CityMgr>().GetBuildCastleLv() >= CastleLevel::opensWorldMap &&
           gModuleMgr.sharedMgr<ArmyMgr>().armiesOut() == 0 && powerAtHome() > 0;
}

// As far as the map has been seen since somebody searched it.
bool isThereStill(const NearbyMgr::Found& place)
{
    const BlockPtr known = worldMapMgr().GetPointData(place.block->point());
    return !place.onTheWay && (!known || known->GetBlockID() == place.block->blockid());
}

// Rather one that holds all that is asked for.
Found nearestField(const TaskTarget& target)
{
    auto fields = nearbyMgr().getResourceList(target.goods);
    std::erase_if(fields, [](const auto& field) { return field.block->playerid() != 0 || !isThereStill(field); });
    const auto rich = std::ranges::find_if(fields, [&](const auto& field) {
        return !field.block->has_lastresource() || double(field.block->lastresource().value()) >= double(target.targetNum);
    });
    return rich != fields.end() ? Found{*rich} : fields.empty() ? Found{} : fields.front();
}

// A third more than they have: then nobody who follows the advice loses.
Found nearestWeakMonster()
{
    constexpr double safely = 1.3;
    const double own = powerAtHome();
    const auto monsters = nearbyMgr().getMonsterList();
    const auto weak = std::ranges::find_if(monsters, [own](const auto& monster) {
        const auto row = WorldMapLT::Monster().find(monster.block->blockid());
        if (row == WorldMapLT::Monster().end() || !isThereStill(monster))
            return false;
        double guards = 0;
        for (const auto& [troop, lv, count] : row->second.Troop)
            guards += count * TroopLT::GetPower(int(troop), int(lv)).value_or(0);
        return own >= safely * guards;
    });
    return weak == monsters.end() ? Found{} : *weak;
}

// The newcomer's first field lies beside his city, and is soon empty.
bool isFirstHarvest(const TaskTarget& target)
{
    return target.goods == objectCateID::FOOD && !guide().GuideIsFinish(guideID::op_Gather);
}

// The lesson has a way of its own, which begins in the city.
void show(const Found& place)
{
    if (place && !guide().isTeaching())
        gNavigationController->gotoWorldMapPos(place->block->point());
    else if (!isLedByHand())
        functionCommon::gotoWorldMap();
    nearbyMgr().lookAround();
}

Way march(std::string place, std::string order)
{
    return {"to_map/btn_home", std::move(place), std::move(order), "battle_prepare_page/btn_all", "battle_prepare_page/btn_march"};
}

bool isAnyMonster(int object)
{
    return object == 0;
}

// Every further army that could leave.
const ToDo marches{todoCate::march, "todo_march_title", "icon_world",
                   [] {
                       const auto armies = functionCommon::getTroopArmyMax();
                       const bool isOpen = gModuleMgr.sharedMgr<CityMgr>().GetBuildCastleLv() >= CastleLevel::opensWorldMap && powerAtHome() > 0;
                       const auto queues = QueueLogic::GetTimeQueue(QueueType::MarchQue);
                       return ToDo::State{isOpen ? std::max(armies.max - armies.out, 0) : 0, queues.empty() ? nullptr : queues.front().timeInfo};
                   },
                   [] { functionCommon::gotoWorldMap(); }};

const TaskCheck harvest{TaskClass::PICK_RES, [](const TaskTarget& target) {
    return mayMarch() && (isFirstHarvest(target) || nearestField(target));
}};
const TaskCheck roads{TaskClass::KILL_MONSTER, [](const TaskTarget&) { return mayMarch() && nearestWeakMonster(); }, isAnyMonster};

const TaskWay toFields{TaskClass::PICK_RES, [](const TaskTarget& target) {
    if (isFirstHarvest(target))
        worldMapMgr().reqCreateNewResource();
    show(nearestField(target));
    return march(fmt::format("field_{}_*", target.goods), "resource_info/btn_occupied");
}};
const TaskWay toMonsters{TaskClass::KILL_MONSTER, [](const TaskTarget&) {
    const Found monster = nearestWeakMonster();
    show(monster);
    const int lv = monster ? WorldMapLT::GetMLV(monster->block->blockid()).value_or(1) : 1;
    return march(fmt::format("monster_lv{}_*", lv), "monster_info/btn_attack");
}, isAnyMonster};

} // namespace
