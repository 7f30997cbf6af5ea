#pragma once

#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineHero.h"
#include "app/config/troop/TroopLT.h"
#include "app/logic/city/CityView.h"
#include "app/logic/troop/TroopView.h"

#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

// Soldiers: what they cost, eat, carry and are worth.
namespace BarracksLogic {

struct TrainingCheck {
    OperateState state = OperateState::NotCond;
    std::map<int, GeneralLogic::Amount> ResourceCond;
    std::int64_t RecruitTime = 0;              // seconds
    std::optional<std::int64_t> InstantCraft;  // gold for the time and for what is short; nothing when that can't be bought
};
TrainingCheck IsCanProductTroop(const CityView& city, const TroopView& troops, int troop, std::int64_t count);
bool CanSoldiersMade(const CityView& city, const TroopView& troops);

// The most of one order, whatever it costs: what the barracks take, or what the wall still has room for.
std::int64_t GetCanProductMaxSizeWithoutRes(const CityView& city, const TroopView& troops, int troop, std::optional<std::int64_t> maxCount = {});
std::int64_t GetCanProductMaxSize(const CityView& city, const TroopView& troops, int troop, std::optional<std::int64_t> maxCount = {});
// The most that the kind's special item pays for, resources aside.
std::int64_t GetCanProductMaxSizeByItem(const CityView& city, const TroopView& troops, int troop, std::optional<std::int64_t> maxCount = {});
std::int64_t checkQueue(const TroopView& troops);  // seconds that soldiers are still being trained

struct Inhibition {
    std::vector<int> Advantaged;  // arms types that it beats
    std::vector<int> Disadvantaged;
    double UpKeep = 0;
    int Cate = 0;  // its own arms type
};
Inhibition GetTroopInhibitInfo(int troop, int lv);

// Food an hour for soldiers; the city's works may lower it, never below 0.
double upKeepOf(const TroopView& troops, const Soldiers& soldiers);
double reducedUpKeep(double upKeep, double reduction);  // a whole number

struct TroopFigure {
    int ObjectID;
    std::int64_t count;
    double figure;
};
std::vector<TroopFigure> GetTroopTotalCountAndUpkeep(const CityView& city, const TroopView& troops);
std::vector<TroopFigure> GetTroopTotalCountAndLoad(const TroopView& troops);

// The largest army that a march takes, of at most six kinds; the highest come first.
struct Chosen {
    int troop;
    std::int64_t count;
};
std::vector<Chosen> GetMaxArmy(const TroopView& troops, std::int64_t people);
double GetTroopLoad(const TroopView& troops, std::int64_t people);
double getTroopPower(const TroopView& troops, std::span<const Soldiers> armies);

PairList GetBarrackPercentageList(const CityView& city);  // what the barracks add

// The kinds, in the order in which screens list them.
std::vector<int> GetTroopsList();
std::vector<const TroopTypeRow*> GetTroopsListWithRace();
std::vector<int> GetTrapTroopList(const CityView& city, const TroopView& troops);
std::vector<int> getSortByColor(const std::vector<int>& kinds);
std::vector<int> getSelectTroopList(const TroopView& troops, const std::vector<int>& kinds, int colorType, int kindType, int lockType);
Colors colourOf(int troop);

// A line about a kind: what it can do, and what the next level adds.
struct Property {
    int id;
    std::string name;
    std::string value{};         // none while it is locked
    std::string upgradeValue{};  // "+12", none without a gain
    int lockLv = 0;              // the level that brings it
};
std::optional<int> getBasePropertyValue(int property, int troop, int lv);
Property getBaseProperty(int property, int troop, int lv, bool needUpgradeValue);
std::vector<Property> getExPropertyAll(int troop, int lv, int maxlv, bool needUpgradeValue);

}
