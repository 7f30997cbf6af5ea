/*
 * Decides for the current city whether a building task can be begun, either to reach a level or to
 * own a number of buildings. The two static TaskCheck objects enter themselves in the table that
 * TaskLogic searches, so nothing calls them by name. Both turn the target's object into a building
 * kind and end in mayBegin, which interprets the verdict of BuildingLogic. Without a current city
 * both answer no.
 */
#include "app/config/object/ObjectLT.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/CityPlaces.h"
#include "app/models/task/TaskLogic.h"

#include <algorithm>

// What of the city's tasks can be begun this minute.
namespace {

// Adds up what the owned crates would yield of one resource: three crates that hold 1000 each give
// 3000. The loop relies on the package categories being numbered without a gap from FOOD_PACKAGE
// to SLIVER_PACKAGE.
double inCrates(int resource)
{
    double sum = 0;
    for (int cate = objectCateID::FOOD_PACKAGE; cate <= objectCateID::SLIVER_PACKAGE; ++cate)
        for (const OwnedItem& crate : itemMgr().GetItemsByCateID(cate))
            if (const ResultList* const content = ObjectLT::GetResult(crate.objectid.ObjectID))
                for (const Result& each : *content)
                    if (each.key == resource)
                        sum += each.value * crate.count;
    return sum;
}

// Whatever else is missing, goods and places: busy builders are another matter. Nor does the castle wait for goods that lie in crates, or
// lesser things would eat what is in store, day after day.
bool mayBegin(const CityItem& city, ObjectId building)
{
    const auto check = BuildingLogic::IsCanUpgradeBuilding(city, building);
    return check.state == OperateState::NotCond || check.state == OperateState::QueueFull ||
           (check.state == OperateState::ResourceLack && building == BuildingLogic::GetClastInfo(city).id &&
            std::ranges::all_of(check.ResourceCond, [](const auto& cond) {
                // Each resource is judged alone. With 5000 needed and 3000 owned, crates worth
                // 2000 are enough and crates worth 1999 are not.
                const auto& [resource, amount] = cond;
                return amount.owned >= amount.needed || double(amount.owned) + inCrates(resource) >= double(amount.needed);
            }));
}

bool mayBuildNew(const CityItem& city, int kind)
{
    // A building that doesn't exist yet is asked for with level 0 in its id.
    return CityPlaces::free(kind) && BuildingLogic::checkOnlyOne(city, kind) && mayBegin(city, {kind, 0});
}

bool isBuilding(int object)
{
    return ItemLibClassify::GetCateIDOID(object) == objectCateID::BUILDING;
}

// The last argument, isBuilding, limits this check to targets whose object is a building, so that
// other features can register their own for the same class.
const TaskCheck levels(
    TaskClass::EVENT_LEVEL,
    [](const TaskTarget& target) {
        const CityItem* const city = cityMgr().GetCurrentCityItem();
        // What is already on its way to the level needs no second start.
        if (!city || TaskLogic::isBeingRaised(target))
            return false;
        const int kind = BuildingLogic::GetBuildtoRebuild(*city, target.object);
        const BuildingItem* const lower = city->GetBuildingLessThanLv(kind, static_cast<int>(target.targetNum));
        // If a building below the level exists, it alone decides, and not while work on it still
        // runs. Only when there is none does the question turn to a new building.
        return lower ? !isRunning(lower->timeInfo()) && mayBegin(*city, lower->id()) : mayBuildNew(*city, kind);
    },
    isBuilding);

const TaskCheck counts(TaskClass::BUILDING_COUNT, [](const TaskTarget& target) {
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return false;
    const int kind = BuildingLogic::GetBuildtoRebuild(*city, target.object);
    const auto buildings = city->all();
    // Both sides go through plainKind, so kinds that it maps to the same value count together. For
    // a target of 3, two buildings leave room for another and three end the matter.
    const auto begun =
        std::ranges::count(buildings, plainKind(kind), [](const BuildingItem* building) { return plainKind(building->GetObjectID()); });
    return begun < target.targetNum && mayBuildNew(*city, kind);
});

} // namespace
