#pragma once

#include "app/config/PairList.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/logic/city/CityView.h"

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <vector>

// Buildings: which may be built, what they take and what they bring.
namespace BuildingLogic {

using GeneralLogic::Amount;

struct UpgradeCheck {
    OperateState state = OperateState::NotCond;
    std::optional<std::int64_t> InstantCraft;  // gold that finishes it at once, shortfalls included
    std::map<int, Amount> ResourceCond;        // what has to be paid
    std::chrono::seconds OriginalTime{};
    std::chrono::seconds RealTime{};           // with the construction bonus
    std::map<int, Amount> Preposition;         // what has to be there; 1 or -1 for a zone or a monster
    std::string EndTime;                       // when the queue is free again, if it is full
    PairList Reward;
    int Count = 1;                             // of which queue this is about
};

// The next level of a building, or the first of a new one (`PrivateID` 0). With `old` it is about turning that building
// into this kind.
UpgradeCheck IsCanUpgradeBuilding(const CityView& city, ObjectId building, ObjectId old = {});
// Until nothing is left to eat, with so many more eaters and after a price; nothing: the fields feed them all.
constexpr std::chrono::hours aNight{8};  // in which nobody looks after them
std::optional<std::chrono::seconds> foodLasts(const CityView& city, double moreEaten = 0, double price = 0);

bool IsCanCreateBuilding(const CityView& city, int kind);
bool checkOnlyOne(const CityView& city, int kind);

// Payments for reaching a level: its costs, and the plans among its conditions. The rest only has to be there.
PairList GetPayments(int kind, int lv);

struct CondResult {
    OperateState state = OperateState::NotCond;
    std::map<int, Amount> Preposition;
};
CondResult checkBuildingCond(const CityView& city, const PairList& prerequisites);

struct QueueResult {
    OperateState state = OperateState::NotCond;
    std::string EndTime;
    int Count = 1;
};
QueueResult checkQueue(const CityView& city);
std::chrono::seconds GetRealTime(const CityView& city, std::chrono::seconds time);

struct BuildingChoice {
    int BuildID;
    bool isCanCreate;
};
std::vector<BuildingChoice> GetCreateBuildingList(const CityView& city, bool inner);

GeneralLogic::CondCheck Paralysiscount(const CityView& city, ObjectId building);
GeneralLogic::CondCheck Slowcount(const CityView& city, ObjectId building);

PairList GetBuildingUpgradeReward(int kind, int lv);  // of the next level, or of the top one

struct BuildingInfo {
    int level;
    int max_level;
    int next_level;
};
BuildingInfo GetBuildingInfo(const CityView& city, ObjectId building);

std::optional<BuildingView> GetBuilding(const CityView& city, ObjectId building);
int GetBuildingLevel(const CityView& city, int kind);  // the highest of exactly this kind
int GetOpenLevel(const CityView& city, int kind);      // the same without what is still locked: nobody works there
BuildingView GetBuildingPrivateID(const CityView& city, int kind);  // the highest building; level 0 when none stands

// Buildings change their kind with the people of the city.
Race GetRace(const CityView& city);
int GetBuildtoRebuild(const CityView& city, int kind);  // the kind or its variant, whichever stands
int GetHighestLevel(const CityView& city, int kind);    // of a kind, whatever its people
int GetCount(const CityView& city, int kind);           // those that stand, whatever their people
bool IsMaxCount(const CityView& city, int kind);        // no more of them may be built; those in work count

// Places for people in all buildings of a kind, whatever its people: barracks, hospitals, bunkers, the wall. Ruins have none, nor
// has what is still locked.
int GetMarchSize(const CityView& city, int kind);
// Every building of a kind, whatever its people, lies in ruins: nothing is done there until one is mended.
bool isOutOfOrder(const CityView& city, int kind);
// A building's addition to the city: 0.25 is 25 %. Ruins add nothing; the altar of deeds keeps a share.
double GetBenefit(const BuildingView& building, int addid);

BuildingView GetClastInfo(const CityView& city);  // the castle, whatever its people
std::int64_t GetBuildPower(const CityView& city);

// Does the building of the city's own people stand? Nobody but people of their own has them.
bool ownVariantStands(const CityView& city, int kind);

// Rows that everybody sees, then those of the city's own people.
template <class Row>
std::vector<const Row*> GetBuildDataByOid(const CityView& city, const std::vector<const Row*>& rows, int kind);
// The troops that a barracks shows; those that the player has unlocked stay, whoever lives in the castle.
template <class Row, class IsUnlocked>
std::vector<const Row*> GetBarrackDataByOid(const CityView& city, const std::vector<const Row*>& rows, int kind, IsUnlocked isUnlocked);

// Output and stores.
struct ResourceInfo {
    std::int64_t TotalCapacity;
    std::int64_t TotalOutPut;  // an hour
    std::int64_t TotalOwn;
};
ResourceInfo GetResourceInfo(const CityView& city, int resource);

struct FarmInfo {
    std::int64_t Capacity = 0;
    std::int64_t OutPut = 0;
    std::int64_t slowOutPut = 0;      // while slowed, without the bonus; else 0
    std::int64_t TotalOutPut = 0;     // of all buildings of this kind, damage taken into account
    std::int64_t OldtotalOutput = 0;  // the same without damage
    double UpKeep = 0;
    PairList Benefits;
};
FarmInfo GetFarmInfo(const CityView& city, ObjectId building);

struct FieldWoodData {
    std::int64_t outPut = 0;
    std::int64_t slowOutPut = 0;
    std::int64_t totalOutput = 0;
    std::int64_t oldtotalOutput = 0;
    int fairyCapacity = 0;
    double curWood = 0;
};
FieldWoodData GetFieldWoodData(const CityView& city, int instance);

struct GoldOreData {
    double curGold;
    double goldhour;
    int limit;
};
GoldOreData GetGoldOreData(const CityView& city, int instance);

// A store in a building that waits until somebody comes for it: a mine's gold, and the wood that elves alone know how to get.
struct OwnStore {
    ObjectId building;
    double perHour;  // with bonus and damage
    std::int64_t limit;
};
std::vector<OwnStore> GetOwnStores(const CityView& city);

int GetProducer(int resource);  // the kind that makes it; 0 for none

}

template <class Row>
std::vector<const Row*> BuildingLogic::GetBuildDataByOid(const CityView& city, const std::vector<const Row*>& rows, int kind)
{
    std::vector<const Row*> seen;
    const auto add = [&](int race) {
        for (const Row* row : rows)
            if (row->RaceType == race)
                seen.push_back(row);
    };
    add(Race::Default);
    if (ownVariantStands(city, kind))
        add(GetRace(city));
    return seen;
}

template <class Row, class IsUnlocked>
std::vector<const Row*> BuildingLogic::GetBarrackDataByOid(const CityView& city, const std::vector<const Row*>& rows, int kind, IsUnlocked isUnlocked)
{
    const int race = GetRace(city);
    const bool ownStands = ownVariantStands(city, kind);
    std::vector<const Row*> seen;
    for (const Row* row : rows)
        if (row->RaceType == Race::Default || (row->RaceType == race && ownStands) || isUnlocked(row->ID))
            seen.push_back(row);
    return seen;
}
