#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/CityMonsterMgr.h"
#include "app/models/city/CityPlaces.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/TaskLogic.h"

#include <algorithm>

// What of the city's tasks can be begun this minute.
namespace {

// Whatever else is missing, goods and places: busy builders are another matter.
bool mayBegin(const CityItem& city, ObjectId building)
{
    const OperateState state = BuildingLogic::IsCanUpgradeBuilding(city, building).state;
    return state == OperateState::NotCond || state == OperateState::QueueFull;
}

bool mayBuildNew(const CityItem& city, int kind)
{
    return CityPlaces::free(kind) && BuildingLogic::checkOnlyOne(city, kind) && mayBegin(city, {kind, 0});
}

bool isBuilding(int object)
{
    return ItemLibClassify::GetCateIDOID(object) == objectCateID::BUILDING;
}

// One that is being built or raised already is on its way.
const TaskCheck levels{TaskClass::EVENT_LEVEL, [](const TaskTarget& target) {
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return false;
    const int kind = BuildingLogic::GetBuildtoRebuild(*city, target.object);
    const auto buildings = city->all();
    const bool isUnderWay = std::ranges::any_of(buildings, [&](const BuildingItem* building) {
        return plainKind(building->GetObjectID()) == plainKind(kind) && building->lv() + 1 >= target.targetNum && isRunning(building->timeInfo());
    });
    if (isUnderWay)
        return false;
    const BuildingItem* const lower = city->GetBuildingLessThanLv(kind, static_cast<int>(target.targetNum));
    return lower ? !isRunning(lower->timeInfo()) && mayBegin(*city, lower->id()) : mayBuildNew(*city, kind);
}, isBuilding};

const TaskCheck counts{TaskClass::BUILDING_COUNT, [](const TaskTarget& target) {
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return false;
    const int kind = BuildingLogic::GetBuildtoRebuild(*city, target.object);
    const auto buildings = city->all();
    const auto begun = std::ranges::count(buildings, plainKind(kind), [](const BuildingItem* building) { return plainKind(building->GetObjectID()); });
    return begun < target.targetNum && mayBuildNew(*city, kind);
}};

double powerOf(int troop, int lv, double count)
{
    return count * static_cast<double>(TroopLT::GetPower(troop, lv).value_or(0));
}

// Nobody is sent into a fight that he can't win yet.
const TaskCheck squatters{TaskClass::KILL_MONSTER, [](const TaskTarget& target) {
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const ResultList* const guards = BuildLT::GetCityMonsterList(target.object);
    if (!city || !guards || cityMonsterMgr().GetMonsterData().empty() || cityMonsterMgr().isWinByMonsterID(target.object) ||
        BuildingLogic::checkBuildingCond(*city, BuildLT::GetMonsterBattleCond(target.object)).state != OperateState::NotCond)
        return false;
    double theirs = 0;
    for (const auto& [troop, lv, count] : *guards)
        theirs += powerOf(troop, static_cast<int>(lv), count);
    double own = 0;
    for (const int troop : TroopLT::TroopIDList())
        own += powerOf(troop, 1, static_cast<double>(gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(troop)));
    constexpr double sureToWin = 1.5;  // whatever arms he has
    return own > sureToWin * theirs;
}, [](int object) { return ItemLibClassify::GetCateIDOID(object) == objectCateID::CITYMONSTER; }};

} // namespace
