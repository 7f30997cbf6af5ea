#include "app/component/Guide.h"
#include "app/config/city/BuildLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/CityMonsterMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/world/BattleLogic.h"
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

bool isAnybodyHome()
{
    return !BattleLogic::GetCutCityIdleTroop().empty();
}

// One army at a time: whoever follows the strip keeps somebody at home.
bool mayMarch()
{
    return cityMgr().GetBuildCastleLv() >= CastleLevel::opensWorldMap && armyMgr().armiesOut() == 0 && isAnybodyHome();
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

// Beside a castle a monster is hard to see, and harder to tap.
bool standsClear(const NearbyMgr::Found& place)
{
    const tutorial::MapPointPB at = place.block->point();
    for (int dx = -1; dx <= 1; ++dx)
        for (int dy = -1; dy <= 1; ++dy)
            if (const BlockPtr block = worldMapMgr().GetPointData(Tile{at.kingdom(), at.x() + dx, at.y() + dy});
                block && block->GetBlockCate() == MapBlockCate::Block_City)
                return false;
    return true;
}

Found nearestWeakMonster()
{
    auto monsters = nearbyMgr().getMonsterList();
    std::erase_if(monsters, [](const auto& monster) {
        const auto row = WorldMapLT::Monster().find(monster.block->blockid());
        return row == WorldMapLT::Monster().end() || !isThereStill(monster) || !BattleLogic::WinsEasily(row->second.Troop);
    });
    const auto clear = std::ranges::find_if(monsters, standsClear);
    return clear != monsters.end() ? Found{*clear} : monsters.empty() ? Found{} : monsters.front();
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
const ToDo marches(
    todoCate::march, "todo_march_title", "good_route",
    [] {
        const auto armies = functionCommon::getTroopArmyMax();
        const bool isOpen = cityMgr().GetBuildCastleLv() >= CastleLevel::opensWorldMap && isAnybodyHome();
        const auto queues = QueueLogic::GetTimeQueue(QueueType::MarchQue);
        return ToDo::State{isOpen ? std::max(armies.max - armies.out, 0) : 0, queues.empty() ? nullptr : queues.front().timeInfo};
    },
    [] {
        functionCommon::gotoWorldMap();
        guide().lead({"btn_search_around"});  // all that an army could do lies there
    });

const TaskCheck harvest(TaskClass::PICK_RES, [](const TaskTarget& target) { return mayMarch() && (isFirstHarvest(target) || nearestField(target)); });
// Nobody is sent into a fight that he can't win yet.
const TaskCheck squatters(
    TaskClass::KILL_MONSTER,
    [](const TaskTarget& target) {
        const CityItem* const city = cityMgr().GetCurrentCityItem();
        const ResultList* const guards = BuildLT::GetCityMonsterList(target.object);
        if (!city || !guards || cityMonsterMgr().GetMonsterData().empty() || cityMonsterMgr().isWinByMonsterID(target.object) ||
            BuildingLogic::checkBuildingCond(*city, BuildLT::GetMonsterBattleCond(target.object)).state != OperateState::NotCond)
            return false;
        return BattleLogic::WinsEasily(*guards);
    },
    [](int object) { return ItemLibClassify::GetCateIDOID(object) == objectCateID::CITYMONSTER; });
const TaskCheck roads{TaskClass::KILL_MONSTER, [](const TaskTarget&) { return mayMarch() && nearestWeakMonster(); }, isAnyMonster};

const TaskWay toFields(TaskClass::PICK_RES, [](const TaskTarget& target) {
    if (isFirstHarvest(target))
        worldMapMgr().reqCreateNewResource();
    show(nearestField(target));
    return march(fmt::format("field_{}_*", target.goods), "resource_info/btn_occupied");
});
const TaskWay toMonsters(
    TaskClass::KILL_MONSTER,
    [](const TaskTarget&) {
        const Found monster = nearestWeakMonster();
        show(monster);
        const int lv = monster ? WorldMapLT::GetMLV(monster->block->blockid()).value_or(1) : 1;
        return march(fmt::format("monster_lv{}_*", lv), "monster_info/btn_attack");
    },
    isAnyMonster);

} // namespace
