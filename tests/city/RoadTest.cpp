/*
 * Follows orders for buildings from the tap to their effect: upgrading, building, tearing down and
 * mending, each with its price, its refusal or its way back. Most cases go through the screen,
 * compare the texts shown with the tables or the player's stock, and then look at the city or the
 * queue of jobs. Two cases give their orders to CityMgr directly, to see what the host does
 * without a screen in front. Handlers on the test server stand in for the host where a refusal or
 * a certain answer is wanted.
 */
#include "app/models/base/ModuleMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "tests/game/TestScreen.h"

#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/StateDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "host/city/Construction.h"

#include <fmt/chrono.h>

using namespace std::chrono_literals;

namespace {

constexpr const char* barracksPlace = "btn_ground_29";

// Gives -1 for a building that isn't there, which keeps it apart from 0, the level of one still
// being built.
int levelOf(ObjectId building)
{
    const BuildingItem* const item = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem()->GetBuilding(building);
    return item ? item->lv() : -1;
}

// The result of the lookup is dereferenced at once, so the building must have a level above its
// present one. After an upgrade the same call gives the row one higher; take the reference before
// the order.
const BuildingLevelRow& nextOf(ObjectId building)
{
    return *BuildLT::GetBaseInfo(building.ObjectID, levelOf(building) + 1);
}

std::int64_t stoneFor(const BuildingLevelRow& level)
{
    return std::int64_t(level.BuildCond.value(objectCateID::STONE));
}

std::int64_t owned(int object)
{
    return playerMgr().GetGoodsCount(object);
}

// The ring has to unfold before its button can be tapped, and the page has to open before the
// caller reads it, hence a second after each tap.
void openUpgrade(TestScreen& game, const char* place)
{
    game.tap(place);
    game.wait(1s);
    game.tap("ring/btn_upgrade");
    game.wait(1s);
}

// What the last tap does depends on the building: on one that stands quietly it opens the choice
// of ways to tear it down, on one being torn down it calls the builders back.
void openDemolition(TestScreen& game)
{
    game.tap(barracksPlace);
    game.wait(1s);
    game.tap("ring/btn_details");
    game.wait(1s);
    game.tap("btn_delete");
    game.wait(1s);
}

}

TEST_CASE("an upgrade takes what the screen showed, and lasts as long as it said")
{
    TestScreen game;
    const int level = levelOf(game.barracks);
    const BuildingLevelRow& next = nextOf(game.barracks);
    openUpgrade(game, barracksPlace);
    CHECK(game.text("lab_build_level") == "Level " + std::to_string(level));
    CHECK(game.text("lab_level_next") == std::to_string(level + 1));
    // The row prints its number with separators, so the expected number is grouped the same way.
    CHECK(game.text("row_359/lab_count") == grouped(std::to_string(stoneFor(next))));
    CHECK(game.text("lab_upgrade_time") == fmt::format("{:%H:%M:%S}", next.NeedTime));

    const std::int64_t stone = owned(objectCateID::STONE);
    game.tap("btn_upgrade");
    game.wait(1s);
    CHECK(gNavigationController->GetLayerLength() == 0);  // back in the city, where the builders have begun
    // A relative tolerance of a thousandth: where 100,000 is expected, about 100 more or less
    // passes.
    CHECK(owned(objectCateID::STONE) == doctest::Approx(double(stone - stoneFor(next))).epsilon(0.001));

    const auto jobs = QueueLogic::GetBuildingTimeQueue();
    REQUIRE(jobs.size() == 1);
    // A second has passed since the tap, so the job may have up to two seconds less than the full
    // time.
    CHECK(jobs.front().timeInfo->remaining() >= next.NeedTime.count() - 2);
}

TEST_CASE("gold pays for missing goods too, and leaves the player at the next level")
{
    TestScreen game;
    const int level = levelOf(game.barracks);
    // Gives the difference, which brings the stock to exactly 1000 whatever it was: with 5000
    // owned it gives -4000.
    game.give(objectCateID::STONE, double(1000 - owned(objectCateID::STONE)));
    openUpgrade(game, barracksPlace);
    CHECK(game.shows("row_359/btn_getresource"));
    game.tap("btn_upgrade");  // dull: nothing happens
    CHECK(levelOf(game.barracks) == level);
    // The stock changes twice while the page stays open, so the row must follow in both directions
    // without being opened again.
    game.give(objectCateID::STONE, 20000);
    game.wait(1s);
    CHECK_FALSE(game.shows("row_359/btn_getresource"));  // a cart has come
    game.give(objectCateID::STONE, -20000);
    game.wait(1s);
    CHECK(game.shows("row_359/btn_getresource"));

    const std::int64_t gold = owned(objectCateID::GOLD);
    // Read before the tap, because the page stays open and then belongs to the next level, with a
    // price of its own.
    const std::string price = game.text("btn_upgrade_now/lab_gold");
    game.tap("btn_upgrade_now");
    game.wait(1s);
    CHECK(levelOf(game.barracks) == level + 1);
    CHECK(std::to_string(gold - owned(objectCateID::GOLD)) == price);
    // Unlike an upgrade that takes its time, one paid with gold doesn't lead back to the city.
    CHECK(game.text("lab_build_level") == "Level " + std::to_string(level + 1));
}

TEST_CASE("a refusal is told, and the player can go on")
{
    TestScreen game;
    // Waiting and paying send the same command, so one handler can refuse both.
    for (const char* button : {"btn_upgrade", "btn_upgrade_now"}) {
        CAPTURE(button);
        bool refuses = true;
        game.server.on<tutorial::BuildingDataPB>(CTS_UPGRADE_BUILDING, [&](tutorial::BuildingDataPB& wish) {
            if (!refuses)
                return;
            // The wish itself goes back as the answer, with nothing changed but the error.
            wish.set_err(ErrDefine::Err_Building_Queue_Is_Full);
            game.server.push(CMD_CITY_MODULE, answerOf(CTS_UPGRADE_BUILDING), wish);
        });
        openUpgrade(game, barracksPlace);
        game.tap(button);
        game.wait(1s);
        CHECK(game.text("lab_tip") == textOf("tip_error_buildqueue_is_full"));
        game.tap("btn_sure");
        game.wait(1s);
        // The refusal left the upgrade page open; leaving it by the usual button shows that the
        // game isn't stuck.
        game.tap("btn_return");
        game.wait(1s);
        CHECK(gNavigationController->GetLayerLength() == 0);
    }
}

TEST_CASE("a new building is chosen among those that fit, rises by itself, and grows for nothing when it takes but a minute")
{
    TestScreen game;
    const CityItem& city = *gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    game.tap("btn_ground_23");
    game.wait(1s);
    game.tap("cell_20006");
    game.wait(1s);
    CHECK(game.shows("new_20006"));
    game.tap("btn_build");
    game.wait(1s);
    game.tap("btn_upgrade");
    game.wait(1s);
    CHECK(gNavigationController->GetLayerLength() == 0);
    // Found by its place, since the id of a new building isn't known beforehand. The pointer is
    // used to the end, and its level changes under it from 0 to 2.
    const BuildingItem* const villa = city.onTag(game.find("btn_ground_23").tag());
    REQUIRE(villa);
    CHECK(villa->lv() == 0);
    // The new building reaches level 1 without another tap, once its time is up.
    game.wait(12s);
    CHECK(villa->lv() == 1);

    openUpgrade(game, "btn_ground_23");
    CHECK(game.shows("lab_free"));
    // The button that otherwise costs gold carries out the free upgrade here, at once and without
    // leaving the page.
    game.tap("btn_upgrade_now");
    game.wait(1s);
    CHECK(villa->lv() == 2);
    CHECK(game.text("lab_build_level") == "Level 2");
}

TEST_CASE("builders take a building apart, unless they are called back")
{
    TestScreen game;
    const CityItem& city = *gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    openDemolition(game);
    game.tap("btn_deconstruct");
    game.wait(1s);
    // The building still stands while the builders are at work; what changes is its state.
    CHECK(city.GetBuilding(game.barracks)->blockState() == BlockState::Demolishing);
    openDemolition(game);  // the same button stops them, without a question
    CHECK(city.GetBuilding(game.barracks)->blockState() == BlockState::Normal_State);
    CHECK(game.text("lab_delete") == textOf("de_deconstruct"));
}

TEST_CASE("a tap on a house that is being torn down leads to the way back, however little is left to do")
{
    TestScreen game;
    const char* const place = "btn_ground_3";
    // Moves the land first, so that this place comes within reach of a tap.
    game.drag("scroll_ground", {0, -500});
    game.wait(1s);
    game.tap(place);
    game.wait(1s);
    game.tap("ring/btn_details");
    game.wait(1s);
    game.tap("btn_delete");
    game.wait(1s);
    game.tap("btn_deconstruct");
    game.wait(1s);
    game.tap(place);
    game.wait(1s);
    game.tap("ring/btn_details");
    game.wait(1s);
    // The label shows that the button now stops the work. The text comes from the table, so the
    // check holds when the wording changes.
    CHECK(game.text("lab_delete") == textOf("btn_title_cancel"));
}

TEST_CASE("a damaged building tells what is missing, and is mended at once for goods")
{
    TestScreen game;
    const CityItem& city = *gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    // Builds by hand the message with which the host would report damage, since nothing in this
    // case causes any. It names the city and one changed building.
    tutorial::CityDataPB damage;
    setObjectId(damage.mutable_cityid(), gModuleMgr.sharedMgr<CityMgr>().id());
    auto& building = *damage.add_buildinglist();
    building.set_operation("CHANGE");
    setObjectId(building.mutable_buildingid(), game.barracks);
    *building.mutable_mapblock() = city.GetBuilding(game.barracks)->mapBlock();
    // The block was copied whole from the building, so its place and other data stay as they are
    // and the state alone differs.
    building.mutable_mapblock()->set_blockstate(BlockState::Paralysis);
    // 900 is a mark chosen here: the handler below expects the same number in the player's
    // request.
    building.mutable_timeinfo()->set_timeid(900);
    building.mutable_timeinfo()->set_queuecate(QueueType::ParalysisProQue);
    building.mutable_timeinfo()->set_interval(600);
    building.mutable_timeinfo()->set_remaining(600);
    game.server.push(CMD_CITY_MODULE, STC_UPDATE_BUILDING_DATA, damage);
    game.wait(1s);

    game.tap(barracksPlace);
    game.wait(1s);
    // Mending brings back the 1,400 of these barracks, and the total grows by just as much: 1,200
    // + 1,400 = 2,600.
    CHECK(game.text("fact_1/lab_now") == "0");    // of these barracks
    CHECK(game.text("fact_1/lab_next") == "1,400");
    CHECK(game.text("fact_2/lab_now") == "1,200");  // of all
    CHECK(game.text("fact_2/lab_next") == "2,600");

    // Has to be in place before the button is tapped. The check of the time id runs when the
    // request arrives.
    game.server.on<tutorial::BuildingDataPB>(CTS_END_PARALYSIS, [&](tutorial::BuildingDataPB& wish) {
        CHECK(wish.timeinfo().timeid() == 900);
        game.server.push(CMD_CITY_MODULE, answerOf(CTS_END_PARALYSIS), wish);
    });
    game.tap("btn_conform");
    game.wait(1s);
    CHECK(gNavigationController->GetLayerLength() == 0);
}

TEST_CASE("the countdown of a slowed castle leads to what mends it")
{
    TestScreen game;
    game.onHost([&](Request& request) { city::slow(request, game.castle, 0.25, 1h); });
    game.wait(1s);
    game.tap("time_queues/row_1/btn_state");
    game.wait(1s);
    // Slowed by 0.25, the castle works at 1 - 0.25 = 75%.
    CHECK(game.text("fact_1/lab_now") == "75%");
    game.tap("btn_conform");
    game.wait(1s);
    CHECK(gNavigationController->GetLayerLength() == 0);
    // The countdown must vanish together with the slowing; otherwise it would lead to a page with
    // nothing to mend.
    CHECK_FALSE(game.shows("time_queues/row_1"));
}

TEST_CASE("a farm tells when its store is full")
{
    TestScreen game;
    game.open("FarmViewController");
    CHECK(game.text("lab_rule").empty());
    // The page is open already, so the rule has to appear through the change of the stock alone.
    game.give(objectCateID::FOOD, 1'000'000);
    game.wait(1s);
    CHECK_FALSE(game.text("lab_rule").empty());
}

TEST_CASE("a new level of the castle brings its reward, once")
{
    TestScreen game;
    CHECK_FALSE(shopMgr().hasCastleReward(9));  // it came with the city
    // The castle starts at level 9, so this one order brings it to 10, whose reward is waited for
    // next.
    gModuleMgr.sharedMgr<CityMgr>().UpgradeBuilding(game.castle, ProductionMode::PM_Instant);
    game.wait(4s);
    const int reward = 125009;
    const ResultList& gifts = *ShopLT::GetResult(ShopID{objectCateID::CITY_LV_REWARD_SHOP_ITEM}, GoodID{reward});
    // Read after the upgrade, so that the difference comes from the gift and not from what the
    // upgrade cost.
    const std::int64_t before = owned(gifts.front().key);
    game.tap("img_bottom_get");
    game.wait(1s);
    CHECK(owned(gifts.front().key) == before + std::int64_t(gifts.front().value));
    // The reward and the button for it must both be gone, which leaves no way to take it twice.
    CHECK_FALSE(shopMgr().hasCastleReward(10));
    CHECK_FALSE(game.shows("img_bottom_get"));
}

TEST_CASE("a demolition charge is bought with the first tap and used with the second")
{
    TestScreen game;
    openDemolition(game);
    // The same button first buys, which leaves the building standing with one charge owned, and
    // then uses that charge.
    game.tap("btn_destroy");
    game.wait(1s);
    CHECK(game.text("lab_own") == "Owned: 1");
    game.tap("btn_destroy");
    game.wait(1s);
    CHECK_FALSE(gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem()->GetBuilding(game.barracks));
}

TEST_CASE("whoever lacks the gold is told so, and can still wait")
{
    TestScreen game;
    // Brings the gold to exactly 10, whatever the player had.
    game.give(objectCateID::GOLD, double(10 - owned(objectCateID::GOLD)));
    openUpgrade(game, barracksPlace);
    game.tap("btn_upgrade_now");
    game.wait(1s);
    // Stops the case if no window came, because back() would then close the upgrade page and the
    // steps below would miss their button.
    REQUIRE(game.shows("panel_window"));
    game.back();
    game.wait(1s);
    game.tap("btn_upgrade");
    game.wait(1s);
    CHECK(QueueLogic::GetBuildingTimeQueue().size() == 1);
}

TEST_CASE("the host lets go what the screen lets go")
{
    TestGame game;
    auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    constexpr ObjectId smithy{Build_Cate::Build_Smithy, 1};
    constexpr ObjectId bunker{Build_Cate::Build_Bunker, 1};
    // The bunker goes first, while the builders are still free. After the smithy it could be
    // turned down for want of a builder, which would prove nothing about the bunker itself.
    for (const ObjectId building : {bunker, smithy}) {
        cityMgr.DemolishBuilding(building, ProductionMode::PM_Resources);
        game.advance(1s);
    }
    CHECK(cityMgr.GetCurrentCityItem()->GetBuilding(bunker)->blockState() == BlockState::Normal_State);
    CHECK(cityMgr.GetCurrentCityItem()->GetBuilding(smithy)->blockState() == BlockState::Demolishing);
}

TEST_CASE("a mine fills while the player looks on, and keeps its gold when it rises")
{
    TestGame game;
    auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    constexpr ObjectId mine{Build_Cate::Build_Gold, 1};
    const auto waiting = [&] { return cityMgr.GetCurrentCityItem()->GetBuilding(mine)->GetResource(objectCateID::GOLD); };
    // At two an hour 5 h 40 min make about 11.3, of which the player knows what was there at 5 h
    // 30 min, that is 11. So at least 10 is expected here.
    game.advance(5h + 40min);  // two an hour, of which he is told every half hour
    const double before = waiting();
    CHECK(before >= 10);
    cityMgr.UpgradeBuilding(mine, ProductionMode::PM_Instant);
    game.advance(1s);
    CHECK(levelOf(mine) == 6);
    CHECK(waiting() >= before);
    // The upper bound shows that the rise kept the gold without adding to it: 11 may grow to 12,
    // but not double.
    CHECK(waiting() <= 12);
}

TEST_CASE("the long page of an upgrade shows all that it takes, and leads back as far as the player can't go on")
{
    TestScreen game;
    // Plenty of each, so that goods can't be what stops the upgrade.
    for (const int resource : {objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::FOOD, objectCateID::SILVER})
        game.give(resource, 1e7);
    // Opens two pages on each other, so that a layer length of 0 after the order proves that both
    // were closed.
    game.open("BuildingDetailController");
    game.open("BuildingUpgradeViewController");
    const int level = levelOf(game.barracks);
    CHECK(game.text("lab_cur_level").starts_with(std::to_string(level) + "/"));
    CHECK(game.text("row_359/lab_count").ends_with(" / " + grouped(std::to_string(stoneFor(nextOf(game.barracks))))));
    game.tap("btn_upgrade");
    game.wait(1s);
    // Two levels on the barracks need a higher castle.
    CHECK(gNavigationController->GetLayerLength() == 0);
    // The job is needed for the rest of the case, which watches it and then calls it off.
    REQUIRE(QueueLogic::GetBuildingTimeQueue().size() == 1);

    // The head of a building's own screen tells how far the builders are, and sends them home.
    game.open("BuildingTitleLayer");
    game.wait(80s);
    CHECK(game.shows("image_upgrade_mark"));
    game.tap("btn_cancel");
    game.wait(500ms);
    // Calling the builders off is asked about first, and the queue stays as it is until the window
    // is confirmed.
    game.tap("panel_window/btn_sure");
    game.wait(1s);
    CHECK(QueueLogic::GetBuildingTimeQueue().empty());
    // With the job gone, the head offers to tear the building down again.
    CHECK(game.shows("btn_deconstruct"));
}
