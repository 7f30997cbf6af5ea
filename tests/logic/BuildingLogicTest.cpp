/*
 * Tests the rules of building and producing on a city made by hand. TestCity answers the questions
 * of CityView from plain fields, so a case sets levels, goods, bonuses and buffs and hands the
 * city to the functions of BuildingLogic. Several cases change the same city step by step, so the
 * order of their checks matters. No host or database takes part.
 */
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/city/ResourceGrowth.h"

#include <doctest/doctest.h>

#include <map>
#include <set>

using namespace std::chrono_literals;
using namespace BuildingLogic;

namespace {

// Whatever isn't set reads as 0 or false. The four basic goods start with a million each, so that
// payment is no obstacle unless a case makes it one.
struct TestCity final : CityView {
    std::vector<BuildingView> all;
    std::map<int, double> goods{{objectCateID::FOOD, 1e6}, {objectCateID::WOOD, 1e6}, {objectCateID::STONE, 1e6}, {objectCateID::ORE, 1e6}};
    std::map<int, double> additions;
    std::set<int> buffs;
    double eaten = 0;
    // Serves zones and monsters alike: a number in here counts as a passed zone and also as a
    // beaten monster.
    std::set<int> beaten;

    // The reference points into the vector and may become invalid with the next add(), so it has
    // to be used before that.
    BuildingView& add(int kind, int lv, int instance = 1) { return all.emplace_back(BuildingView{.id = {kind, instance}, .lv = lv}); }

    const std::vector<BuildingView>& buildings() const override { return all; }
    double storedIn(ObjectId, int) const override { return 0; }
    double ownedCount(ObjectId object) const override { return valueIn(goods, object.ObjectID); }
    double additionPercentage(int addid) const override { return valueIn(additions, addid); }
    bool hasBuff(int addid) const override { return buffs.contains(addid); }
    double troopUpKeep() const override { return eaten; }
    bool isZonePassed(int zone) const override { return beaten.contains(zone); }
    bool isMonsterBeaten(int monster) const override { return beaten.contains(monster); }

    static double valueIn(const std::map<int, double>& map, int key)
    {
        // Searches instead of using [], which would insert missing keys and isn't possible on a
        // const map.
        const auto entry = map.find(key);
        return entry == map.end() ? 0 : entry->second;
    }
};

} // namespace

TEST_CASE("a missing building is told before a short payment, and that before a full queue")
{
    TestCity city;
    city.add(Build_Cate::Build_Castle, 5);
    BuildingView& barracks = city.add(Build_Cate::Build_Barrack, 3);
    // Copied, because the next add() may move the buildings.
    const ObjectId id = barracks.id;
    // NotCond is the answer when nothing stands in the way. From here on each step adds an
    // obstacle and leaves the earlier ones in place, so the state shows which one is told first.
    CHECK(IsCanUpgradeBuilding(city, id).state == OperateState::NotCond);

    BuildingView& busy = city.add(Build_Cate::Build_Wall, 2);
    busy.remaining = 60;
    busy.endTime = "2026-01-05 10:00:00";
    CHECK(IsCanUpgradeBuilding(city, id).state == OperateState::QueueFull);
    city.goods[objectCateID::FOOD] = 0;
    const UpgradeCheck poor = IsCanUpgradeBuilding(city, id);
    CHECK(poor.state == OperateState::ResourceLack);
    // The end of the running work is reported even though the lack of food is what gets told.
    CHECK(poor.EndTime == "2026-01-05 10:00:00");
    // Reaches the castle by its index, since it was added first, and makes it too low for the
    // barracks.
    city.all[0].lv = 3;
    CHECK(IsCanUpgradeBuilding(city, id).state == OperateState::PrepositionLack);
}

TEST_CASE("food lasts as long as the stores, with those who come and without what they cost")
{
    TestCity city;
    city.goods[objectCateID::FOOD] = 10000;
    // With nobody eating there is no end to tell, so the result is empty rather than some large
    // number.
    CHECK_FALSE(foodLasts(city));
    city.eaten = 1000;
    CHECK(foodLasts(city) == std::chrono::hours{10});
    // The newcomers eat 1000 more and 4000 is spent beforehand: (10000 - 4000) / (1000 + 1000) = 3
    // hours.
    CHECK(foodLasts(city, 1000, 4000) == std::chrono::hours{3});
    // A cost above the stock gives zero, not a negative time.
    CHECK(foodLasts(city, 0, 20000) == std::chrono::hours{0});
}

TEST_CASE("there is one building queue, and a second while its buff lasts")
{
    struct Case {
        bool hasBuff;
        int running;
        OperateState state;
        // While a queue is free, this is the number of the one to be used, so one running work
        // with the buff gives 2. When all are taken it is the number of works running.
        int count;
        const char* end;
    };
    for (const Case& c : {Case{false, 0, OperateState::NotCond, 1, ""}, Case{false, 1, OperateState::QueueFull, 1, "09"},
                          Case{false, 2, OperateState::QueueFull, 2, "08"}, Case{true, 0, OperateState::NotCond, 1, ""},
                          Case{true, 1, OperateState::NotCond, 2, ""}, Case{true, 2, OperateState::QueueFull, 2, "08"}}) {
        CAPTURE(c.hasBuff);
        CAPTURE(c.running);
        TestCity city;
        // The work added second ends first. Expecting 08 with two running thus shows that the
        // earliest end is reported, not the first one found.
        const char* ends[] = {"09", "08"};
        for (int i = 0; i < c.running; ++i) {
            BuildingView& building = city.add(Build_Cate::Build_Farm, 1, i + 1);
            building.remaining = 10;
            building.endTime = ends[i];
        }
        // Has time remaining but is paralysed, so it must not take up a queue. Otherwise the cases
        // with nothing running would already count one.
        BuildingView& paralysed = city.add(Build_Cate::Build_Farm, 1, 9);
        paralysed.remaining = 10;
        paralysed.blockState = BlockState::Paralysis;
        if (c.hasBuff)
            city.buffs.insert(PropertyAdditionID::ExConstructQue);
        const QueueResult queue = checkQueue(city);
        CHECK(queue.state == c.state);
        CHECK(queue.Count == c.count);
        CHECK(queue.EndTime == c.end);
    }
}

TEST_CASE("a building of another people stands for the plain one")
{
    TestCity city;
    city.add(Build_Cate::Build_Castle_Orc, 5);
    CHECK(GetRace(city) == Race::Orca);
    CHECK(checkBuildingCond(city, {{Build_Cate::Build_Castle, 5}}).state == OperateState::NotCond);
    // The castle is one level short, and the building reported is the one that stands in the city,
    // not the plain one asked for.
    CHECK(checkBuildingCond(city, {{Build_Cate::Build_Castle, 6}}).Preposition.begin()->first == Build_Cate::Build_Castle_Orc);
    CHECK_FALSE(checkOnlyOne(city, Build_Cate::Build_Castle));

    // doctest runs the case anew for each subcase, so both begin with just the castle of level 5.
    SUBCASE("also on its way to a third one")
    {
        city.all[0].blockState = BlockState::Rebuilding;
        CHECK(GetRace(city) == Race::Orca);
        CHECK(GetClastInfo(city).lv == 5);
    }
    SUBCASE("and of several the best one counts")
    {
        city.add(Build_Cate::Build_Barrack, 3);
        city.add(Build_Cate::Build_Orca_Barrack, 6);
        // The plain barracks of level 3 would fail the demand for 5; the other one of level 6
        // meets it.
        const CondResult check = checkBuildingCond(city, {{Build_Cate::Build_Barrack, 5}});
        CHECK(check.state == OperateState::NotCond);
        CHECK(check.Preposition.contains(Build_Cate::Build_Orca_Barrack));
    }
}

TEST_CASE("what belongs to a people is shown once its own building stands")
{
    struct Entry {
        int ID;
        int RaceType;
    };
    const Entry forAll{1, 0}, ofOrcs{2, Race::Orca}, ofElves{3, Race::Fairy};
    // The orcs' entry comes before the common one, so a result that keeps this order can be told
    // from one that puts the common entry first.
    const std::vector<const Entry*> entries{&ofOrcs, &forAll, &ofElves};
    using Seen = std::vector<const Entry*>;
    // Plays the part of the unlocked troops: entry 3 counts as known whatever people the city
    // belongs to.
    const auto knowsElves = [](int id) { return id == 3; };

    TestCity city;
    city.add(Build_Cate::Build_Castle, 9);
    city.add(Build_Cate::Build_Barrack, 9);
    CHECK(GetBuildDataByOid(city, entries, Build_Cate::Build_Institute) == Seen{&forAll});

    // Changes the castle in place. Belonging to the orcs isn't enough yet; their entry appears
    // once their own institute stands.
    city.all[0].id.ObjectID = Build_Cate::Build_Castle_Orc;
    CHECK(GetBuildDataByOid(city, entries, Build_Cate::Build_Institute) == Seen{&forAll});
    city.add(Build_Cate::Build_Orca_Institute, 9);
    CHECK(GetBuildDataByOid(city, entries, Build_Cate::Build_Institute) == Seen{&forAll, &ofOrcs});

    // A plain barracks beside that of the orcs changes nothing, and unlocked troops stay.
    CHECK(GetBarrackDataByOid(city, entries, Build_Cate::Build_Barrack, knowsElves) == Seen{&forAll, &ofElves});
    city.add(Build_Cate::Build_Orca_Barrack, 1);
    // Here the order of the list is kept, while GetBuildDataByOid puts the common entry in front.
    CHECK(GetBarrackDataByOid(city, entries, Build_Cate::Build_Barrack, knowsElves) == entries);
}

TEST_CASE("a bonus shortens the work to the next whole second")
{
    TestCity city;
    city.additions[PropertyAdditionID::Construction] = 0.25;
    // The time is divided by one plus the bonus: 1000 / 1.25 = 800. For 1001 that makes 800.8,
    // which is rounded up to 801.
    CHECK(GetRealTime(city, 1000s) == 800s);
    CHECK(GetRealTime(city, 1001s) == 801s);
}

TEST_CASE("damaged producers give less, but hold as much")
{
    TestCity city;
    const int farm = Build_Cate::Build_Farm;
    const double rate = BuildLT::GetProductReward(farm, 5)->value(objectCateID::FOOD);
    const int capacity = BuildLT::GetCapacity(farm, 5);
    // A city without farms can already hold this much; farms add to it.
    CHECK(GetResourceInfo(city, objectCateID::FOOD).TotalCapacity == 200000);

    city.add(farm, 5, 1);
    city.add(farm, 5, 2).blockState = BlockState::Paralysis;
    BuildingView& slowed = city.add(farm, 5, 3);
    // The slowness stands in beforeBlockState, while blockState keeps its default, and it still
    // has to reduce the output.
    slowed.beforeBlockState = BlockState::Slow;
    slowed.deBuff = 0.3;
    city.add(farm, 0, 4);
    city.additions[PropertyAdditionID::FoodProduction] = 0.1;

    const ResourceInfo info = GetResourceInfo(city, objectCateID::FOOD);
    // In farms: 1 from the sound one, 0 from the paralysed, 0.7 from the slowed and nothing at
    // level 0, so 1.7, with the bonus of a tenth on top. The cast cuts off fractions.
    CHECK(info.TotalOutPut == static_cast<std::int64_t>(rate * 1.7 * 1.1));
    // Damage doesn't lessen what a farm holds, so three count in full; the one of level 0 adds
    // nothing.
    CHECK(info.TotalCapacity == 200000 + 3 * capacity);
    const FarmInfo third = GetFarmInfo(city, {farm, 3});
    CHECK(third.OutPut == static_cast<std::int64_t>(rate * 1.1));
    // The damaged output is given without the bonus, the undamaged one above with it.
    CHECK(third.slowOutPut == static_cast<std::int64_t>(rate * 0.7));
    // What all would give without damage: three farms with the bonus.
    CHECK(third.OldtotalOutput == static_cast<std::int64_t>(rate * 3 * 1.1));
}

TEST_CASE("stocks grow to the capacity, and what lies above stays")
{
    struct Case {
        double amount, perHour, hours, after;
    };
    // In order: plain growth, 1900 cut to the capacity of 1000, a stock above the capacity that
    // neither grows nor shrinks, a loss that applies above the capacity too, and a loss that stops
    // at 0 instead of going to -900.
    for (const Case& c :
         {Case{0, 100, 2, 200}, Case{900, 100, 10, 1000}, Case{1500, 100, 10, 1500}, Case{1500, -100, 10, 500}, Case{100, -100, 10, 0}})
        CHECK(grownAmount(c.amount, c.perHour, 1000, c.hours * 3600) == doctest::Approx(c.after));
}

TEST_CASE("the list of new buildings begins with what can be built")
{
    TestCity city;
    city.add(Build_Cate::Build_Castle, 6);
    for (const bool inner : {true, false}) {
        const auto choices = GetCreateBuildingList(city, inner);
        // An empty list would pass the loop below without a check.
        REQUIRE_FALSE(choices.empty());
        bool ended = false;
        for (const BuildingChoice& choice : choices) {
            CHECK((BuildLT::GetOnlyOne(choice.BuildID) <= 1) == inner);
            CHECK(choice.BuildID != Build_Cate::Build_Castle);
            // Tested before the flag is updated, so it fails as soon as a building that can be
            // built follows one that can't.
            CHECK_FALSE((ended && choice.isCanCreate));
            ended |= !choice.isCanCreate;
        }
    }
}
