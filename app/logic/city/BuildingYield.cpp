/*
 * Turns the amounts and periods of the BuildLT tables into output per hour, capacity and stores
 * for a city. The `producers` table ties a resource to the kind that makes it and to the addition
 * that raises it. totalOf adds up the buildings of one kind with a rate that the caller supplies,
 * once in full and once after damage; the public functions then apply the bonus and round down.
 * Wood of the elves takes the same path with a table of its own.
 */
#include "app/logic/city/BuildingLogic.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"

#include <algorithm>
#include <array>
#include <cmath>

// What buildings make in an hour, and how much of it has room.
namespace BuildingLogic {

namespace {

struct Producer {
    int resource;
    int kind;
    int addition;  // 0: nothing raises it
};
// Both look-ups take the first match, so a resource or a kind should have one row. GetProducer
// gives 0 for a resource without a row.
constexpr std::array producers{
    Producer{objectCateID::FOOD, Build_Cate::Build_Farm, PropertyAdditionID::FoodProduction},
    Producer{objectCateID::WOOD, Build_Cate::Build_Loggingfield, PropertyAdditionID::WoodProduction},
    Producer{objectCateID::STONE, Build_Cate::Build_Quarry, PropertyAdditionID::StoneProduction},
    Producer{objectCateID::ORE, Build_Cate::Build_Ore, PropertyAdditionID::OreProduction},
    Producer{objectCateID::SILVER, Build_Cate::Build_Villa, PropertyAdditionID::SliverProduction},
    Producer{objectCateID::GOLD, Build_Cate::Build_Gold, 0},
};

// Every city can hold this much without any building.
constexpr std::int64_t baseCapacity = 200000;

// A share to be added to 1, so 0 leaves the output as it is. The check for addition 0 keeps gold
// from being asked about at all.
double bonusOf(const CityView& city, int kind)
{
    const auto producer = std::find_if(producers.begin(), producers.end(), [&](const Producer& p) { return p.kind == kind; });
    return producer == producers.end() || producer->addition == 0 ? 0 : city.additionPercentage(producer->addition);
}

// The table gives an amount per period in seconds: 50 in 600 seconds make 300 an hour. A period of
// 0 means no output and must not reach the division.
double hourly(double amount, int kind, int lv)
{
    const int period = BuildLT::GetProductTime(kind, lv);
    return period > 0 ? amount * 3600 / period : 0;
}

// Adds the values whatever their keys, so it suits lists that hold one resource. A missing list
// gives 0.
double sum(const PairList* list)
{
    double total = 0;
    for (const Pair& pair : list ? *list : PairList::none)
        total += pair.value;
    return total;
}

// Ruins come first, since they make nothing even if they were slowed before. Slowed with a
// `deBuff` of 0.3 leaves 0.7.
double shareLeft(const BuildingView& building)
{
    if (building.blockState == BlockState::Paralysis)
        return 0;
    return building.beforeBlockState == BlockState::Slow ? 1 - building.deBuff : 1;
}

// Rounds down, so that no more is shown than is made.
std::int64_t whole(double value)
{
    return static_cast<std::int64_t>(std::floor(value));
}

// All buildings of a kind together, with what each makes in an hour.
struct Total {
    double full = 0;
    double damaged = 0;
    std::int64_t capacity = 0;
};

// `rate` takes a level and returns the hourly output without bonus or damage. Just this exact kind
// counts, from level 1 on.
template <class Rate>
Total totalOf(const CityView& city, int kind, Rate&& rate)
{
    Total total;
    for (const BuildingView& building : city.buildings()) {
        if (building.id.ObjectID != kind || building.lv <= 0)
            continue;
        const double full = rate(building.lv);
        total.full += full;
        total.damaged += full * shareLeft(building);
        // Damage lowers the output but not the room: a ruin adds its full capacity.
        total.capacity += BuildLT::GetCapacity(kind, building.lv);
    }
    return total;
}

}  // namespace

int GetProducer(int resource)
{
    const auto found = std::find_if(producers.begin(), producers.end(), [&](const Producer& p) { return p.resource == resource; });
    return found == producers.end() ? 0 : found->kind;
}

ResourceInfo GetResourceInfo(const CityView& city, int resource)
{
    ResourceInfo info{.TotalCapacity = baseCapacity, .TotalOutPut = 0, .TotalOwn = 0};
    // The stock is rounded up, while output is rounded down.
    info.TotalOwn = static_cast<std::int64_t>(std::ceil(city.ownedCount({resource, 0})));
    const int kind = GetProducer(resource);
    // A resource that no building makes has the basic room and no output.
    if (kind == 0)
        return info;
    const Total total = totalOf(city, kind, [&](int lv) { return hourly(sum(BuildLT::GetProductReward(kind, lv)), kind, lv); });
    info.TotalCapacity += total.capacity;
    // Rounded once, after adding up and the bonus: two farms of 100.6 with 25 % give 251.5, so
    // 251, where rounding each first would give 250.
    info.TotalOutPut = whole(total.damaged * (1 + bonusOf(city, kind)));
    return info;
}

FarmInfo GetFarmInfo(const CityView& city, ObjectId id)
{
    FarmInfo info;
    const auto building = GetBuilding(city, id);
    // All fields stay 0 for a building that isn't there, even the basic capacity.
    if (!building)
        return info;
    const int kind = id.ObjectID;
    const auto rate = [&](int lv) { return hourly(sum(BuildLT::GetProductReward(kind, lv)), kind, lv); };
    const double bonus = bonusOf(city, kind);
    // Without damage, so OutPut shows what the building makes when whole; the loss shows in
    // slowOutPut and TotalOutPut.
    const double own = rate(building->lv);
    const Total total = totalOf(city, kind, rate);

    info.Capacity = total.capacity + baseCapacity;
    info.OutPut = whole(own * (1 + bonus));
    // A building slowed by a share of 0 keeps slowOutPut at 0, as if it weren't slowed.
    if (building->beforeBlockState == BlockState::Slow && building->deBuff != 0)
        info.slowOutPut = whole(own * (1 - building->deBuff));
    info.TotalOutPut = whole(total.damaged * (1 + bonus));
    info.OldtotalOutput = whole(total.full * (1 + bonus));
    info.UpKeep = city.troopUpKeep();
    if (const PairList* const benefits = BuildLT::GetBenefits(kind, building->lv))
        info.Benefits = *benefits;
    return info;
}

FieldWoodData GetFieldWoodData(const CityView& city, int instance)
{
    constexpr int kind = Build_Cate::Build_Loggingfield;
    FieldWoodData data;
    const auto building = GetBuilding(city, {kind, instance});
    if (!building)
        return data;
    // The amount comes from the fairy table, but the period is that of the logging field itself.
    const auto rate = [&](int lv) { return hourly(sum(BuildLT::GetFairyReward(lv)), kind, lv); };
    const double bonus = bonusOf(city, kind);
    // Rounded before the bonus, unlike in GetFarmInfo: a rate of 10.8 with 50 % gives 10 * 1.5 =
    // 15, not 16.
    const std::int64_t own = whole(rate(building->lv));
    const Total total = totalOf(city, kind, rate);

    data.outPut = whole(static_cast<double>(own) * (1 + bonus));
    if (building->beforeBlockState == BlockState::Slow && building->deBuff != 0)
        data.slowOutPut = whole(static_cast<double>(own) * (1 - building->deBuff));
    data.totalOutput = whole(total.damaged * (1 + bonus));
    data.oldtotalOutput = whole(total.full * (1 + bonus));
    data.fairyCapacity = BuildLT::GetFairyCapacity(building->lv);
    data.curWood = city.storedIn(building->id, objectCateID::FAIRY_WOOD);
    return data;
}

GoldOreData GetGoldOreData(const CityView& city, int instance)
{
    const ObjectId id{Build_Cate::Build_Gold, instance};
    const auto building = GetBuilding(city, id);
    // A mine that isn't there is looked up at level 0; a missing harvest row gives 0.
    const int lv = building ? building->lv : 0;
    const PairList* const harvest = BuildLT::GetProductReward(id.ObjectID, lv);
    return {.curGold = city.storedIn(id, objectCateID::GOLD),
            .goldhour = harvest ? harvest->value(objectCateID::GOLD) : 0,
            .limit = BuildLT::GetCapacity(id.ObjectID, lv)};
}

std::vector<OwnStore> GetOwnStores(const CityView& city)
{
    const bool areElves = GetRace(city) == Race::Fairy;
    std::optional<double> bonus;  // asked for only where there are camps
    std::vector<OwnStore> stores;
    for (const BuildingView& building : city.buildings()) {
        const int kind = building.id.ObjectID;
        const bool isMine = kind == Build_Cate::Build_Gold;
        // Mines count for any people, logging fields just for elves.
        if (building.lv <= 0 || (!isMine && !(areElves && kind == Build_Cate::Build_Loggingfield)))
            continue;
        // One value serves all camps, since they are of one kind. It is filled before the line
        // below reads it, which happens for camps alone.
        if (!isMine && !bonus)
            bonus = bonusOf(city, kind);
        const PairList* const harvest = isMine ? BuildLT::GetProductReward(kind, building.lv) : BuildLT::GetFairyReward(building.lv);
        // Ruins stay in the list with 0 an hour, because what they hold can still matter to the
        // caller. The rate isn't rounded here.
        stores.push_back({.building = building.id,
                          .perHour = hourly(sum(harvest), kind, building.lv) * shareLeft(building) * (isMine ? 1 : 1 + *bonus),
                          .limit = isMine ? BuildLT::GetCapacity(kind, building.lv) : BuildLT::GetFairyCapacity(building.lv)});
    }
    return stores;
}

}
