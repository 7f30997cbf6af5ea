/*
 * Answers questions about buildings: which kind stands in the current city, which queue it works
 * with, and how a city looks on the map. Kinds are plain numbers; the variants of one building lie
 * a fixed step apart, and most tests here rest on that.
 */
#include "app/util/Buildings.h"

#include "app/config/city/BuildLT.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"

#include <algorithm>

namespace functionCommon {

namespace {

constexpr int variantStep = 100;

// A distance of 150 fails, as it is no multiple of 100; one below 0 or above Race::UD steps fails
// too.
bool isVariant(int kind, int defaultKind)
{
    const int distance = kind - defaultKind;
    return distance >= 0 && distance <= Race::UD * variantStep && distance % variantStep == 0;
}

const CityItem* currentCity()
{
    return cityMgr().GetCurrentCityItem();
}

}

int getBuildingType(int kind)
{
    const CityItem* const city = currentCity();
    // Without a current city the kind comes back unchanged.
    return city ? BuildingLogic::GetBuildtoRebuild(*city, kind) : kind;
}

// The kind is translated first, then compared with each building's ObjectID. The pointers lead
// into the city's own buildings; without a city the list is empty.
std::vector<const BuildingItem*> getBuildingData(int kind)
{
    std::vector<const BuildingItem*> found;
    if (const CityItem* const city = currentCity()) {
        const int standing = getBuildingType(kind);
        for (const BuildingItem* const building : city->all())
            if (building->id().ObjectID == standing)
                found.push_back(building);
    }
    return found;
}

int getMainCityLv()
{
    return std::max(cityMgr().GetBuildCastleLv(), 1);
}

std::optional<Race> getMaincityIdtoRace(int castle)
{
    if (!Build_Cate::isCastle(castle))
        return {};
    // A castle 200 above Build_Castle gives 200 / 100, the race numbered 2.
    return Race{(castle - Build_Cate::Build_Castle) / variantStep};
}

bool getBuildCateIsBarrack(int kind)
{
    return isVariant(kind, Build_Cate::Build_Barrack);
}

bool getBuildCateIsSmithy(int kind)
{
    return isVariant(kind, Build_Cate::Build_Smithy);
}

bool getBuildCateIsInstitute(int kind)
{
    return isVariant(kind, Build_Cate::Build_Institute);
}

// Hospital and wall are compared exactly, the other three with all their variants. NoDefineQue
// means that the building has no queue.
QueueType getProductQueue(int kind)
{
    if (kind == Build_Cate::Build_Hospital)
        return QueueType::CureProQue;
    if (kind == Build_Cate::Build_Wall)
        return QueueType::TrapProQue;
    if (getBuildCateIsSmithy(kind))
        return QueueType::EquipMergeProQue;
    if (getBuildCateIsBarrack(kind))
        return QueueType::ArmyProQue;
    return getBuildCateIsInstitute(kind) ? QueueType::TechProQue : QueueType::NoDefineQue;
}

bool needProductScheduleLayer(int kind)
{
    return getProductQueue(kind) != QueueType::NoDefineQue;
}

bool needMovePosition(int kind)
{
    // The kind is tested first, so GetTimeQueue is never asked for NoDefineQue.
    return needProductScheduleLayer(kind) && !QueueLogic::GetTimeQueue(getProductQueue(kind)).empty();
}

std::string getCityLook(const CityLook& city)
{
    // The model table keeps the looks of the other peoples in the place of a level.
    constexpr int firstLook = 42027;
    // A face outside the known range gets one fixed look instead of a search in the table.
    if (city.surFace < CityModtype::Face_Default || city.surFace > CityModtype::Face_UD)
        return "30000_10";
    // The default face goes by the city's level. Any other takes a row from firstLook on: a
    // surFace of 2 gives 42027 + 2 - 1 = 42028.
    return BuildLT::GetModelID(city.cityID.ObjectID, city.surFace == CityModtype::Face_Default ? city.cityLv : firstLook + city.surFace - 1);
}

}
