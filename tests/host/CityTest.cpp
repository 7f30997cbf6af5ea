/*
 * Plays a city through its orders and through time: upgrades, speed-ups, ruins, takeovers,
 * production and storage. Cases send an order as a client would, move the clock with turn(), and
 * then look at the city through a HostCity made for one request. States that would take long to
 * reach are written straight into the database or set through the host's own functions. The last
 * case sends random orders and then recomputes the city's power from its parts to see that the
 * books still balance.
 */
#include "TestCity.h"

#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ObjectId.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/hero/HeroPower.h"
#include "host/city/Construction.h"
#include "host/city/HostCity.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "host/trials/HeroZones.h"
#include "host/troop/Troops.h"
#include "proto/BuildPB.pb.h"
#include "proto/StoreHouse.pb.h"
#include "tests/TemporaryFolder.h"

#include <doctest/doctest.h>

#include <random>

using namespace std::chrono_literals;

namespace {

constexpr ObjectId barracks{Build_Cate::Build_Barrack, 1};
constexpr ObjectId mine{Build_Cate::Build_Gold, 1};
constexpr ObjectId camp{Build_Cate::Build_Loggingfield, 1};

struct City : TestCity {
    // Sends one order about a building and returns the answer. tag travels as the x of the block's
    // position and names the place for a new building. The packets heard before are dropped, so
    // whatever all() finds afterwards was caused by this order.
    tutorial::BuildingDataPB order(int question, ObjectId building, int mode = ProductionMode::PM_Resources, int tag = 0)
    {
        tutorial::BuildingDataPB wish;
        setObjectId(wish.mutable_buildingid(), building);
        wish.set_productionmode(mode);
        wish.mutable_mapblock()->mutable_posinfo()->set_x(tag);
        player.heard.clear();
        return player.ask<tutorial::BuildingDataPB>(CMD_CITY_MODULE, question, wish);
    }
    tutorial::BuildingDataPB upgrade(ObjectId building, int mode = ProductionMode::PM_Resources)
    {
        return order(CTS_UPGRADE_BUILDING, building, mode);
    }

    // Runs look on a fresh view of the city. The HostCity is a temporary that ends with the call,
    // so look has to hand back values and not pointers or references into it.
    template <class Look>
    auto look(Look&& look)
    {
        return ask([&](Request& request) { return look(HostCity{request}); });
    }
    // The building must exist, as the pointer from find() is used without a check.
    int level(ObjectId building)
    {
        return look([&](const HostCity& city) { return city.find(building)->lv; });
    }
};

} // namespace

TEST_CASE("a higher castle opens the chapter of the trials that waits for it")
{
    City city;
    constexpr ObjectId castle{Build_Cate::Build_Castle, 1};
    city.give(objectCateID::GOLD, 1'000'000);
    city.host->perform(city.player.id, [](Request& request) {
        // The castle starts at level 8 so that the single instant upgrade below takes it to 9.
        request.db().run("UPDATE building SET lv = 8 WHERE player = ? AND kind = ?", request.player, Build_Cate::Build_Castle);
        // Marks the 72 zones from 340000 to 340071 as won once, which leaves the castle's level as
        // the thing that the next chapter waits for.
        for (int zone = 340000; zone < 340072; ++zone)
            heroZones::keep(request, zone, {.wins = 1});
    });
    REQUIRE(city.upgrade(castle, ProductionMode::PM_Instant).err() == 0);
    const auto told = city.player.all<tutorial::ChapterListPB>(answerOf(CTS_REQUEST_PVEHERO_ZONEDATA));
    // Exactly one list is pushed by the upgrade, without the client asking. Index 4 in it is the
    // fifth chapter.
    REQUIRE(told.size() == 1);
    CHECK(told.front().chapterlist(4).open());
}

TEST_CASE("an upgrade costs its price at once and ends after its time")
{
    City city;
    const int lv = city.level(barracks);
    const double food = city.owned(objectCateID::FOOD);
    // Price and time are read from the tables for the next level, so the case holds when the
    // balance of the game changes.
    const double price = BuildLT::GetBuildCond(barracks.ObjectID, lv + 1)->value(objectCateID::FOOD);
    const std::chrono::seconds time{BuildLT::GetNeedTime(barracks.ObjectID, lv + 1)};

    CHECK(city.upgrade(barracks).err() == 0);
    CHECK(city.owned(objectCateID::FOOD) == doctest::Approx(food - price).epsilon(0.001));
    const auto pushes = city.player.all<tutorial::CityDataPB>(STC_UPDATE_BUILDING_DATA);
    REQUIRE(pushes.size() == 1);
    CHECK(pushes[0].buildinglist(0).timeinfo().remaining() == time.count());
    // The building first, then the resources, then the answer: open screens redraw on the resources.
    REQUIRE(city.player.heard.size() == 3);
    CHECK(city.player.heard[1].Action() == STC_UPDATE_CITY_RESOURCE_DATA);

    // The queue is full for both orders, yet the barracks already at work get the state error: a
    // building's own state is looked at before the queue.
    CHECK(city.upgrade({Build_Cate::Build_Barrack, 2}).err() == ErrDefine::Err_Building_Queue_Is_Full);
    CHECK(city.upgrade(barracks).err() == ErrDefine::Err_Building_State);

    // doctest runs the case from its start for each subcase, so both begin with a new city and an
    // upgrade in progress.
    SUBCASE("while somebody looks")
    {
        city.player.heard.clear();
        // Five seconds short of the end nothing has risen yet; the next five seconds complete the
        // time exactly.
        city.turn(time - 5s);
        CHECK(city.level(barracks) == lv);
        city.turn(5s);
        CHECK(city.level(barracks) == lv + 1);
        city.player.listen();
        const auto risen = city.player.all<tutorial::CityDataPB>(STC_UPDATE_BUILDING_DATA).back().buildinglist(0);
        CHECK(risen.mapblock().lv() == lv + 1);
        CHECK_FALSE(risen.has_timeinfo());
    }
    SUBCASE("or cancelled, for half of the price")
    {
        tutorial::TimeInfoPB wish;
        wish.set_timeid(pushes[0].buildinglist(0).timeinfo().timeid());
        CHECK(city.player.ask<tutorial::TimeInfoPB>(CMD_TIMEUPDATE_MODULE, CTS_TIME_CANCEL, wish).err() == 0);
        // The full price was taken at the start and half of it comes back, so food ends at its old
        // amount less half the price.
        CHECK(city.owned(objectCateID::FOOD) == doctest::Approx(food - price / 2).epsilon(0.001));
        // The time of the cancelled work goes by as well, to show that nothing is left behind that
        // still raises the level.
        city.turn(time);
        CHECK(city.level(barracks) == lv);
    }
}

TEST_CASE("a speed-up item ends the work sooner, and a free finish ends its last minutes")
{
    City city;
    const int lv = city.level(barracks);
    city.upgrade(barracks);
    const auto timeID = city.player.all<tutorial::CityDataPB>(STC_UPDATE_BUILDING_DATA)[0].buildinglist(0).timeinfo().timeid();
    const auto finishFree = [&] { return city.order(CTS_BUING_SPEED_UP_BY_VIP, barracks).err(); };
    // A free finish is refused while the whole building time is still ahead.
    CHECK(finishFree() == ErrDefine::Err_Building_State);

    const auto speedUp = [&](int item, int count) {
        tutorial::SpeedUpPB wish;
        wish.mutable_timeinfo()->set_timeid(timeID);
        wish.mutable_speeditem()->set_objectid(item);
        wish.set_count(count);
        return city.player.ask<tutorial::SpeedUpPB>(CMD_TIMEUPDATE_MODULE, CTS_TIME_SPEED_UP, wish);
    };
    CHECK(speedUp(GoodsID::SpeedUp1Hour, 1000).err() == ErrDefine::Err_Not_Enough);
    // Gold is owned in some amount but is no speed-up item, so it's refused like an item that is
    // missing.
    CHECK(speedUp(objectCateID::GOLD, 1).err() == ErrDefine::Err_Not_Enough);
    const auto answer = speedUp(GoodsID::SpeedUp1Hour, 1);
    CHECK(answer.err() == 0);
    CHECK(answer.timeinfo().remaining() <= BuildLT::GetNeedTime(barracks.ObjectID, lv + 1) - 3600);

    // Runs the clock until two minutes are left. The building hasn't risen by itself at that
    // point, so the step to the next level comes from the free finish.
    city.turn(std::chrono::seconds{answer.timeinfo().remaining()} - 2min);
    CHECK(city.level(barracks) == lv);
    CHECK(finishFree() == 0);
    CHECK(city.level(barracks) == lv + 1);
}

TEST_CASE("what ends while the host is down has ended in its own time")
{
    // The world lies in a file, so that the second host finds what the first one left. Locals are
    // destroyed in reverse order, which keeps the folder in place until the host is gone.
    const TemporaryFolder folder;
    TestHost host{folder.path / "world.db"};
    TestPlayer anna{host, "anna"};
    REQUIRE(anna.login() == 0);
    tutorial::BuildingDataPB wish;
    setObjectId(wish.mutable_buildingid(), mine);
    REQUIRE(anna.ask<tutorial::BuildingDataPB>(CMD_CITY_MODULE, CTS_UPGRADE_BUILDING, wish).err() == 0);
    // The host is destroyed before the clock moves, so the upgrade's end falls into a time when
    // nobody could handle it.
    host.host.reset();
    host.time.advance(24h);
    host.restart();
    host.turn();
    host.host->perform(anna.id, [](Request& request) {
        const HostCity city{request};
        const Building* building = city.find(mine);
        REQUIRE(building);
        CHECK(building->lv == 6);
        // storedSince has to be the moment when the upgrade ended. Had the restart set it, the
        // difference would be near zero instead of more than 20 of the 24 hours.
        CHECK(request.now - building->storedSince > 20h);  // since then it makes more
    });
    CHECK(anna.login() == 0);
}

TEST_CASE("buildings of another people are never built anew, and count with the plain ones")
{
    City city;
    city.give(objectCateID::GOLD, 1e6);
    city.give(102030, 100);
    // The number in the id is 0, as the building doesn't exist yet; the tag says where it is to
    // stand.
    const auto build = [&](int kind, int tag) { return city.order(CTS_CREATE_BUILDING, {kind, 0}, ProductionMode::PM_Instant, tag).err(); };
    for (const int kind : {Build_Cate::Build_Castle_Orc, Build_Cate::Build_Orca_Barrack, Build_Cate::Build_Dwarf_Castle})
        CHECK(build(kind, 1001) == ErrDefine::Err_Not_Found_Building);

    city.host->perform(city.player.id, [](Request& request) {
        // Eight orc barracks are placed past the rules that refuse them to a player. The order for
        // a plain one then meets the maximum, so both kinds share one count.
        for (int place = 0; place < 8; ++place)
            city::place(request, Build_Cate::Build_Orca_Barrack, 1, 1100 + place);
    });
    CHECK(build(Build_Cate::Build_Barrack, 1001) == ErrDefine::Err_Building_MaxCount);
}

TEST_CASE("barracks that another people take over keep their level")
{
    TestCity city;
    const std::int64_t row = city.ask([](Request& request) {
        const HostCity own{request};
        const std::int64_t place =
            std::ranges::find(own.all(), int{Build_Cate::Build_Barrack}, [](const Building& each) { return each.id.ObjectID; })->row;
        // The job holds the building's row, and the building holds the job and the kind it is to
        // become. Both sides are set by hand here to stand in for a takeover that is under way.
        const std::int64_t job = due::begin(request, QueueType::BuildingProQue, 1min, place);
        request.db().run("UPDATE building SET lv = 9, state = ?, job = ?, target = ? WHERE row = ?", int{BlockState::Rebuilding}, job,
                         int{Build_Cate::Build_Orca_Barrack}, place);
        return place;
    });
    city.turn(2min);
    const auto [kind, lv] = city.ask([&](Request& request) {
        const HostCity own{request};
        // Looked up by row, because the kind is part of the id and the takeover changes it.
        const Building& changed = *own.findRow(row);
        return std::pair{changed.id.ObjectID, changed.lv};
    });
    CHECK(kind == Build_Cate::Build_Orca_Barrack);
    CHECK(lv == 9);
}

TEST_CASE("ruins make nothing, give nothing and add nothing until they are mended")
{
    City city;
    const auto inMine = [&] { return city.look([](const HostCity& view) { return view.storedNow(*view.find(mine)); }); };
    const auto defence = [&] {
        return city.look([](const HostCity& view) { return view.additionPercentage(PropertyAdditionID::TroopAndTrapDefense); });
    };
    const double whole = defence();
    city.turn(6h);
    const double before = inMine();
    // Twelve in six hours means that this mine makes 2 an hour, the rate behind the numbers
    // further down.
    CHECK(before == doctest::Approx(12));
    city.host->perform(city.player.id, [](Request& request) {
        city::ruin(request, mine, 5h);
        for (const int number : {1, 2})
            city::ruin(request, {Build_Cate::Build_Barrack, number}, 5h);
    });
    CHECK(defence() < whole);
    // Four of the five hours of ruin have passed: the store stands still at 12, and collecting is
    // refused.
    city.turn(4h);
    CHECK(inMine() == doctest::Approx(before));
    CHECK(city.order(CTS_COLLECT_GOLD, mine).err() == ErrDefine::Err_Building_Paralysis);
    city.turn(90min);
    CHECK(defence() == whole);
    // 4 hours and 90 minutes are half an hour more than the ruin lasts. At 2 an hour that adds 1,
    // so the mine counts from its mending and not from the blow.
    CHECK(inMine() == doctest::Approx(before + 1));
    CHECK(city.order(CTS_COLLECT_GOLD, mine).err() == 0);
    city.turn(15min);
    // The collection emptied the store, and a quarter of an hour at 2 an hour makes 0.5.
    CHECK(inMine() == doctest::Approx(0.5).epsilon(0.01));
}

TEST_CASE("a camp makes the fairy wood that its page promises, for elves alone")
{
    City city;
    const auto wood = [&] { return city.look([](const HostCity& view) { return view.storedNow(*view.find(camp)); }); };
    city.turn(5h);
    CHECK(wood() == 0);
    city.host->perform(city.player.id, [](Request& request) {
        // The same camp made nothing for five hours under the plain castle. Turning the castle
        // into the fairy kind makes the player one of the elves.
        request.db().run("UPDATE building SET kind = ? WHERE kind = ? AND player = ?", Build_Cate::Build_Fairy_Castle, Build_Cate::Build_Castle,
                         request.player);
        request.db().run("UPDATE building SET lv = 30 WHERE kind = ? AND player = ?", camp.ObjectID, request.player);
        request.db().run("INSERT OR REPLACE INTO technology (player, id, lv, state, job) VALUES (?, 52001, 10, 0, 0)", request.player);
    });
    city.turn(5h);
    const auto promised = city.look([](const HostCity& view) { return BuildingLogic::GetFieldWoodData(view, camp.PrivateID).outPut; });
    // The promise lies above the plain table value for level 30, thanks to the technology set
    // above.
    CHECK(promised > BuildLT::GetFairyReward(30)->value(objectCateID::FAIRY_WOOD));
    // The page shows a whole number, so the true rate may lie up to one above it. With 100
    // promised, five hours would have to bring at least 500 and less than 505.
    CHECK(wood() >= double(promised * 5));
    CHECK(wood() < double((promised + 1) * 5));
}

TEST_CASE("resources grow to the capacity and no further")
{
    City city;
    const double before = city.owned(objectCateID::WOOD);
    city.turn(1h);
    const double grown = city.owned(objectCateID::WOOD);
    CHECK(grown > before);
    // A month is long enough to fill the store. A second month then changes nothing, and the
    // amounts can be compared exactly because both are the capacity.
    city.turn(24h * 30);
    const double full = city.owned(objectCateID::WOOD);
    city.turn(24h * 30);
    CHECK(city.owned(objectCateID::WOOD) == full);
    CHECK(full > 200000);
}

TEST_CASE("random orders for a simulated month never make something out of nothing")
{
    City city;
    city.host->perform(city.player.id, [](Request& request) { Goods{request}.change(objectCateID::GOLD, 1e6); });
    // A fixed seed gives the same orders in each run, so a failure can be repeated.
    std::mt19937 random{3};
    const int questions[] = {CTS_UPGRADE_BUILDING, CTS_CREATE_BUILDING, CTS_DEMOLISH_BUILDING, CTS_BUING_SPEED_UP_BY_VIP, CTS_COLLECT_GOLD};
    int granted = 0;
    for (int i = 0; i < 1500; ++i) {
        const int question = questions[random() % std::size(questions)];
        // Draws a place from 1001 to 1027 or from 2001 to 2018.
        const int tag = random() % 2 ? 1001 + static_cast<int>(random() % 27) : 2001 + static_cast<int>(random() % 18);
        const int mode = static_cast<int>(random() % 4);
        const auto& kinds = BuildLT::GetBuildIDList();
        ObjectId building{kinds[random() % kinds.size()], 0};
        // Only a new building may be of any kind. The other orders pick one that stands in the
        // city, since a random kind would mostly be refused as not found.
        if (question != CTS_CREATE_BUILDING)
            building = city.look([&](const HostCity& view) { return view.all()[random() % view.all().size()].id; });
        granted += city.order(question, building, mode, tag).err() == 0;
        // 0 to 59 minutes a step, 29.5 on average, make about 737 hours over 1500 steps, or some
        // 31 days.
        city.turn(std::chrono::minutes{random() % 60});
    }
    // Without enough granted orders the checks below would look at a city that hardly changed.
    CHECK(granted > 50);
    // The recorded power also covers troops and heroes, so their share is worked out first and the
    // buildings are added to it.
    const double others = city.ask([](Request& request) {
        double power = 0;
        for (const auto& [troop, count] : troops::in(request, troops::home))
            power += static_cast<double>(count) * TroopLT::GetPower(troop, troops::level(request, troop)).value_or(0);
        for (const Hero& hero : heroes::all(request))
            power += static_cast<double>(HeroPower::leaderPower(hero.base().equipmentpow(), hero.lv()));
        return power;
    });
    const bool sound = city.look([others](const HostCity& view) {
        std::set<int> tags;
        double power = others;
        for (const Building& building : view.all()) {
            // insert() reports false for a tag that is already in the set, which means two
            // buildings on one place.
            CHECK(tags.insert(building.tag).second);
            CHECK(building.lv <= BuildLT::GetBuildingMaxLevel(building.id.ObjectID));
            // A locked building stands in the list but gives no power yet.
            if (building.state != BlockState::BuildingLock)
                power += BuildLT::GetPower(building.id.ObjectID, building.lv);
        }
        // Power is kept as a running total through all the orders. Comparing it with a sum made
        // anew shows a change that was booked twice or forgotten.
        CHECK(view.ownedCount({objectCateID::POWER, 0}) == power);
        for (const int resource : {objectCateID::GOLD, objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE})
            CHECK(view.ownedCount({resource, 0}) >= 0);
        return true;
    });
    CHECK(sound);
}
