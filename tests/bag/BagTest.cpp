/*
 * Plays the bag, the shop and the windows they open as a player would, then compares the labels on
 * screen with the player's stock or with the host's own reckoning. Every case starts its own
 * TestScreen, so stock and bonuses don't carry over from one to the next. Stock is set up with
 * give or, on the host's side, through onHost; views open by a tap or by a wish handed to
 * functionCommon::openFor. The waits between steps let windows open and the host's answers arrive,
 * so a check placed before its wait would look at the old state.
 */
#include "tests/game/TestScreen.h"
#include "tests/world/Friends.h"

#include "app/config/DescriptionLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/Wishes.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/views/bag/ItemActions.h"
#include "app/views/bag/ItemUse.h"
#include "app/views/bag/UseItemCell.h"
#include "host/alliance/Alliances.h"
#include "host/bag/Items.h"
#include "host/buff/Buffs.h"
#include "host/core/Additions.h"
#include "host/core/Due.h"
#include "host/vip/MonthlyVip.h"

#include <set>

using namespace std::chrono_literals;

TEST_CASE("whoever runs short of a resource opens his baskets or buys some")
{
    constexpr int basketOfFood = 90001;
    TestScreen game({.city = FirstCity::New});
    auto& player = playerMgr();
    game.give(basketOfFood, 3);
    game.give(objectCateID::GOLD, 1000);
    game.wait(5s);

    game.tap("Button_food");
    game.wait(1s);
    auto food = player.GetGoodsCount(objectCateID::FOOD);
    game.tap("row_90001/btn_use");
    game.wait(500ms);
    // One tap raises the chosen number from 1 to 2. Two of the three baskets are then opened,
    // which leaves the 1 that lab_own must show.
    game.tap("btn_up");
    game.tap("window/resource_use_cell/btn_use");
    game.wait(1s);
    CHECK(player.GetGoodsCount(objectCateID::FOOD) >= food + 20000);
    CHECK(game.text("row_90001/lab_own").find('1') != std::string::npos);

    // The last one goes at once, and with it the row, for nobody sells these.
    game.tap("row_90001/btn_use");
    game.wait(1s);
    CHECK_FALSE(game.shows("row_90001"));

    game.tap("btn_2");
    const auto wood = player.GetGoodsCount(objectCateID::WOOD);
    game.tap("row_91000/btn_buy");
    game.wait(500ms);
    game.tap("window/resource_use_cell/btn_use");
    game.wait(1s);
    game.tap("btn_sure");  // the last window there wanted no gold
    game.wait(1s);
    CHECK(player.GetGoodsCount(objectCateID::WOOD) > wood);
    // This bound is a fixed amount, not a comparison with a stored one as for wood. It rests on
    // the 1000 given above plus whatever a new city starts with, so a change to that start can
    // upset it.
    CHECK(player.GetGoodsCount(objectCateID::GOLD) < 1200);
}

TEST_CASE("whoever taps on after the last of a thing doesn't open what stood below it")
{
    constexpr int basketOfFood = 90001, sackOfFood = 90002;
    TestScreen game;
    game.give(basketOfFood, 1);
    game.give(sackOfFood, 1);
    game.tap("Button_food");
    game.wait(1s);
    // The place is taken once, before the first tap, because the basket's row goes away with the
    // last basket. The later taps must land on the same spot, whatever stands there by then.
    const Vec2 middle = game.find("row_90001/btn_use").worldBox().middle();
    for (int i = 0; i < 3; ++i) {
        // The box and the tap count y from opposite edges of the screen: on a screen 1000 high, a
        // middle at 300 is tapped at 700.
        game.tapAt({middle.x, engine::screen().size().height - middle.y});
        game.wait(1400ms);
    }
    CHECK(playerMgr().GetGoodsCount(basketOfFood) == 0);
    CHECK(playerMgr().GetGoodsCount(sackOfFood) == 1);
}

TEST_CASE("the bag uses what can be used from it, and the shop fills it")
{
    constexpr int basketOfFood = 90001, truce = 42001;
    TestScreen game;
    game.give(basketOfFood, 1);
    game.give(truce, 1);
    game.tap("btn_items");
    game.wait(1s);
    game.tap("row_42001/btn_use");
    game.wait(1500ms);
    CHECK(game.tree().find("At work: Long Truce") != std::string::npos);  // its row is gone
    game.tap("bag_shelves/btn_3");
    // The case gives no 46200 itself, so this row depends on what a fresh game brings along.
    CHECK(game.shows("row_46200"));
    CHECK_FALSE(game.shows("row_46200/btn_use"));  // that's done beside the job
    CHECK(game.shows("row_46200/lab_hint"));
    game.tap("bag_shelves/btn_2");
    CHECK(game.shows("row_90001"));

    auto& player = playerMgr();
    const auto gold = player.GetGoodsCount(objectCateID::GOLD);
    const auto hourglasses = player.GetGoodsCount(46200);
    game.tap("sides/btn_2");
    game.tap("shop_shelves/btn_3");
    // Rows of the shop carry the number of the offer, not of the thing sold: offer 120061 adds one
    // to the stock of 46200.
    game.tap("row_120061/btn_buy");
    game.wait(500ms);
    game.tap("window/resource_use_cell/btn_use");
    game.wait(1s);
    CHECK(player.GetGoodsCount(objectCateID::GOLD) < gold);
    CHECK(player.GetGoodsCount(46200) == hourglasses + 1);
}

TEST_CASE("whoever still chooses how many can't choose what has gone meanwhile")
{
    constexpr int invitation = 98000;
    TestScreen game;
    game.give(invitation, 10);
    game.open("ShopBagviewController");
    game.tap("row_98000/btn_use");
    game.wait(500ms);
    CHECK(game.text("window/lab_num") == "1/10");
    // A negative amount takes things away while the window stays open. 10 - 6 leaves 4, so the
    // limit must fall to 4 with no tap; the next step takes the rest, and a window with nothing to
    // choose has to close.
    game.give(invitation, -6);
    game.wait(500ms);
    CHECK(game.text("window/lab_num") == "1/4");
    game.give(invitation, -4);
    game.wait(1s);
    CHECK_FALSE(game.shows("window"));
}

TEST_CASE("whoever lacks a plan for a building is led to the shop that sells it")
{
    constexpr int plan = 102017;
    TestScreen game;
    auto& player = playerMgr();
    const auto before = player.GetGoodsCount(plan);
    // The wish names the plan that is lacking, while the row tapped next bears the offer's number,
    // 126700. No gold is given here, so the price has to be covered by what a fresh game owns.
    functionCommon::openFor(PropWish{plan});
    game.wait(1s);
    game.tap("row_126700/btn_buy");
    game.wait(500ms);
    game.tap("window/resource_use_cell/btn_use");
    game.wait(1s);
    CHECK(player.GetGoodsCount(plan) == before + 1);
}

TEST_CASE("everything in the bag can be used, or says where")
{
    TestScreen game;
    game.give(objectCateID::GOLD, 100000);
    const std::set<int> bag{
        objectCateID::ITEM,
        objectCateID::BUFF_ITEM,
        objectCateID::SEEP_UP_ITEM,
        objectCateID::EXPEDITION_ITEM,
        objectCateID::FOOD_PACKAGE,
        objectCateID::WOOD_PACKAGE,
        objectCateID::STONE_PACKAGE,
        objectCateID::ORE_PACKAGE,
        objectCateID::SLIVER_PACKAGE,
        objectCateID::GOLD_PACKAGE,
        objectCateID::ANOTHER_PACKAGE,
        objectCateID::HOLIDAY_BOX,
        objectCateID::ALLIANCE_GIFT_PACKAGE,
        objectCateID::CASINO_TOKEN_PACKAGE};
    int used = 0;
    constexpr int ids = 212000;
    for (int item = 0; item < ids; ++item) {
        const bool isItem = ObjectLT::GetResult(item) && bag.contains(ItemLibClassify::GetCateIDOID(item));
        const bool isOnlyGiven = ObjectLT::GetNeedTime(item) && !ObjectLT::GetCond(item);  // a bonus that nobody carries about
        // Whatever has an ItemUse of its own is left out, as are the bonuses that are only given.
        // What remains has to be usable straight from the bag, on the screen and on the host
        // alike.
        if (!isItem || ItemUse::of(item) || isOnlyGiven)
            continue;
        CAPTURE(item);
        CHECK(isUsedFromBag(item));
        game.onHost([&](Request& request) {
            // The stock can't be taken for zero, since boxes used earlier in the loop may have
            // held this very item. With 2 there already, the count goes from 2 to 3 and must come
            // back to 2.
            const double before = Goods{request}.ownedCount(item);  // out of another chest
            Goods{request}.change(item, 1);
            CHECK(items::use(request, item, 1) == 0);
            CHECK(Goods{request}.ownedCount(item) == before);
        });
        ++used;
    }
    // Guards against a loop that skips everything, for instance because the tables came up empty:
    // it would pass without a single check.
    CHECK(used > 100);
}

TEST_CASE("cards give the player and his city other names, and a portal takes the city anywhere")
{
    constexpr int wanderingPortal = 102003;
    constexpr int nameForPlayer = 102007;
    constexpr int nameForCity = 102025;
    TestScreen game;
    for (const int item : {wanderingPortal, nameForPlayer, nameForCity})
        game.give(item, 1);
    auto& player = playerMgr();
    // Looks the city up anew at each call and returns a copy. That is why the point kept in before
    // stays the old one after the city has moved.
    const auto city = [&] { return *otherMgr().getCityPoint(player.GetPlayerid()); };
    const auto rename = [&](int card, const std::string& name) {
        game.tap("row_" + std::to_string(card) + "/btn_use");
        game.wait(500ms);
        game.type("window/field_name", name);
        engine::input().keyPressed(engine::Key::Return);
        game.wait(1s);
    };
    game.tap("btn_items");
    game.wait(1s);
    // The space at the end is there on purpose: the name must arrive without it.
    rename(nameForPlayer, "Ada Dawn ");
    CHECK(player.GetName() == "Ada Dawn");
    rename(nameForCity, "Dawnhold");
    CHECK(city().name == "Dawnhold");

    const auto before = city().point;
    game.tap("row_102003/btn_use");
    game.wait(500ms);
    game.tap("window/btn_sure");
    game.wait(2s);
    CHECK(player.GetGoodsCount(wanderingPortal) == 0);
    // A jump may change just one coordinate, so either difference is enough. The inner parentheses
    // are needed because doctest can't take apart an expression with || in it.
    CHECK((city().point.x() != before.x() || city().point.y() != before.y()));
}

TEST_CASE("another look of the city is seen on the map")
{
    constexpr int newRoofs = 42017;
    TestScreen game;
    // Reads the look from the data the map keeps about cities, not from the bonus itself, so the
    // checks cover the whole way from the host to the map.
    const auto look = [] {
        const auto player = playerMgr().GetPlayerid();
        return otherMgr().GetCityData(player, cityMgr().id())->surface();
    };
    const int ownWalls = look();
    // If the city wore these roofs from the start, the check after using the item would prove
    // nothing, so the case stops here.
    REQUIRE(ownWalls != newRoofs);
    game.onHost([](Request& request) {
        Goods{request}.change(newRoofs, 1);
        CHECK(items::use(request, newRoofs, 1) == 0);
    });
    game.wait(1s);
    CHECK(look() == newRoofs);
    // A second look, for 5 seconds, comes on top of the one from the item. When it ends, the city
    // must fall back to its own walls and not to newRoofs.
    game.onHost([](Request& request) { buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::CityAppearance, newRoofs + 1}}, 5s); });
    game.wait(1s);
    // Together with the second before it this makes 7 seconds, enough for the bonus of 5 to end
    // and for the news to arrive.
    game.wait(6s);
    CHECK(look() == ownWalls);
}

TEST_CASE("a look of the city that was bought for a short time is the same as for a long one, and both times add up")
{
    constexpr int domes = 42024;
    TestScreen game;
    game.give(objectCateID::GOLD, 10'000);
    game.give(domes, 1);
    functionCommon::openFor(AdditionWish{PropertyAdditionID::CityAppearance});
    game.wait(1s);
    game.tap("look_42024");
    game.wait(2s);
    const auto gold = [] { return playerMgr().GetGoodsCount(objectCateID::GOLD); };
    const auto before = gold();
    game.tap("btn_short");
    game.wait(1s);
    CHECK(gold() == before - 900);
    const auto city = [] { return otherMgr().GetCityData(playerMgr().GetPlayerid(), cityMgr().id()); };
    CHECK(city()->surface() == domes);

    // The player still has the one domes item given at the start, so this button uses that up and
    // the gold stays at before - 900. As the same look is already at work, a question comes first.
    game.tap("btn_long");  // his own
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(gold() == before - 900);
    CHECK(playerMgr().GetGoodsCount(domes) == 0);
    constexpr std::int64_t day = 86'400;
    // Counted in seconds: 19 * 86,400 = 1,641,600. The remaining time must include both the short
    // one that was bought and the long one that was owned.
    CHECK(timeOfBonus(domes)->remaining() > 19 * day);
    CHECK(game.shows("lab_time"));
}

TEST_CASE("whoever adds to what a player can, the game shows what the host reckons with")
{
    TestScreen game;
    // Has to come before the changes on the host, because the research rows below are stored under
    // the alliance that alliances::of finds for this player.
    joinFriends(game);
    game.onHost([](Request& request) {
        Goods goods{request};
        goods.change(objectCateID::VIP_EXP, 50'000);
        for (const int item : {41000, 42011, 44000, 45000, 42017}) {
            goods.change(item, 1);
            CHECK(items::use(request, item, 1) == 0);
        }
        request.db().run("INSERT OR REPLACE INTO throne_title (kingdom, title, player) VALUES (1, 914, ?)", request.player);  // a mocked one
        constexpr int quickLook = 8003;
        goods.change(quickLook, 1);
        // An UPDATE only touches rows that exist, so the look must have been given before it can
        // be marked as used.
        request.db().run("UPDATE march_look SET isUsed = 1 WHERE player = ?", request.player);
        for (const int research : {49202, 49215, 49219, 49222})
            request.db().run("INSERT OR REPLACE INTO alliance_research (aid, technology, lv, exp) VALUES (?, ?, 5, 0)",
                             alliances::of(request.db(), request.player), research);
        goods.change(objectCateID::CITY_BOOM, -45);
        monthlyVip::add(request, 5000);
        // Stands last, after the items, the title, the research and the rest: rows written by
        // plain SQL announce nothing themselves.
        buffs::tell(request);
    });
    game.wait(2s);
    armyMgr().ReqArmyViewInfoList();
    game.wait(2s);
    int raised = 0;
    // Walks every number from the first constant to the last, both included. An addition numbered
    // outside this range isn't compared until the bounds are moved.
    for (int addition = PropertyAdditionID::TrainSpeed; addition <= PropertyAdditionID::AchievementPower; ++addition) {
        const double onHost = game.onHost([&](Request& request) { return additionPercentage(request, addition); });
        CAPTURE(DescriptionLT::GetName(addition));
        CHECK(buffMgr().GetAdditionPercentage(addition) == doctest::Approx(onHost));
        raised += onHost != 0;
    }
    // Where both sides say 0 the comparison passes without showing much. Counting what is not 0 on
    // the host makes sure that the sources above really raised something.
    CHECK(raised > 18);
}

TEST_CASE("a bonus that still works isn't ended without a question")
{
    constexpr int quarterMarch = 41000;
    constexpr int halfMarch = 41001;
    TestScreen game;
    // Three, so that two are left after the first use and the row stays to show its lab_time.
    game.give(quarterMarch, 3);
    game.give(halfMarch, 1);
    auto& player = playerMgr();
    const auto bonus = [] { return buffMgr().GetAdditionPercentage(PropertyAdditionID::MarchAmountAdd); };
    const double before = bonus();
    game.tap("btn_items");
    game.wait(1s);
    game.tap("row_41000/btn_use");
    game.wait(1s);
    // Comparing with == works out here because 0.25 and 0.5 have exact binary forms; a bonus of
    // 0.1 would call for doctest::Approx.
    CHECK(bonus() == before + 0.25);
    CHECK(game.shows("row_41000/lab_time"));

    game.tap("row_41001/btn_use");
    game.wait(1s);
    CHECK(player.GetGoodsCount(halfMarch) == 1);
    game.tap("btn_cancel");
    game.wait(1s);
    CHECK(bonus() == before + 0.25);
    game.tap("row_41001/btn_use");
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(1s);
    // The new bonus replaces the old one instead of joining it: before + 0.5, not before + 0.75.
    CHECK(bonus() == before + 0.5);
    CHECK(player.GetGoodsCount(halfMarch) == 0);
}

TEST_CASE("while somebody chooses how many speed-ups he wants, the job goes on, and may end")
{
    TestScreen game;
    constexpr int minute = 46000;
    // Far more than the job should need, so that the limit in the window comes from the time left
    // and not from the stock, which wouldn't shrink by waiting.
    game.give(minute, 500);
    auto& city = cityMgr();
    city.UpgradeBuilding(game.barracks, ProductionMode::PM_Resources);
    game.wait(1s);
    const auto job = QueueLogic::GetAllTimeQueue().front();
    functionCommon::openFor(SpeedUpWish{.timeInfo = job.timeInfo, .cateid = objectCateID::SEEP_UP_ITEM, .owner = game.barracks});
    game.wait(1s);
    game.tap("row_46000/btn_use");
    game.wait(500ms);
    CHECK(game.shows("resource_use_cell"));
    // Cuts off the first two characters, so "1/12" gives 12. This holds while the chosen number
    // has one digit, as it does here, where nobody changes it.
    const auto most = [&game] { return std::stoi(game.text("lab_num").substr(2)); };
    const int before = most();
    game.wait(5min);
    CHECK(most() == before - 5);
    // Ends the job on the host, looked up by the id that the app knows it by. The window must then
    // close by itself, for there is nothing left to speed up.
    game.onHost([&](Request& request) { due::finish(request, *due::find(request, job.timeInfo->timeid())); });
    game.wait(1s);
    CHECK_FALSE(game.shows("resource_use_cell"));
}

TEST_CASE("the speed-up that is advised is the shortest after which a building is finished for nothing")
{
    TestScreen game;
    constexpr int minute = 46000;
    game.give(minute, 1);
    cityMgr().UpgradeBuilding(game.barracks, ProductionMode::PM_Resources);
    game.wait(1s);
    const auto job = QueueLogic::GetAllTimeQueue().front();
    functionCommon::openFor(SpeedUpWish{.timeInfo = job.timeInfo, .cateid = objectCateID::SEEP_UP_ITEM, .owner = game.barracks});
    // Finds the button again at each call, since the row may be rebuilt between the checks. The
    // cast to a reference throws if something other than a Button bears that name.
    const auto isMinuteAdvised = [&] { return dynamic_cast<engine::Button&>(game.find("row_46000/btn_use")).isMain(); };
    const std::int64_t free = QueueLogic::freeBuildingTime();
    REQUIRE(free > 0);
    // Leaves 90 seconds more than the free time. With 1000 remaining and 300 free, it waits 610
    // and 390 remain; a minute's speed-up would bring that to 330, still 30 too many.
    game.wait(std::chrono::seconds{job.timeInfo->remaining() - free - 90});
    CHECK_FALSE(isMinuteAdvised());
    // Now about 50 seconds lie above the free time, and one minute covers them.
    game.wait(40s);
    CHECK(isMinuteAdvised());
}

TEST_CASE("what a player owns stands above what he could buy")
{
    TestScreen game;
    constexpr int threeHours = 46400;
    game.give(threeHours, 1);
    const auto offers = offersOf(objectCateID::SEEP_UP_ITEM);
    CHECK(std::ranges::find(offers, threeHours, &ItemOffer::item)->owned > 0);
    // Partitioned means that no offer with owned > 0 comes after one without, whatever the order
    // within the two groups.
    CHECK(std::ranges::is_partitioned(offers, [](const ItemOffer& offer) { return offer.owned > 0; }));

    // The last one leaves its row where it was.
    std::vector<int> places;
    // The first call gets an empty list and fills it with the order of the rows. The second gets
    // that same list back, which is how the order outlives the change of stock.
    offersInPlace(objectCateID::SEEP_UP_ITEM, places);
    const auto before = places;
    // Takes away all there are, not just the one given, as a fresh game may hold some of its own.
    game.onHost([](Request& request) { Goods{request}.change(threeHours, -Goods{request}.ownedCount(threeHours)); });
    game.wait(1s);
    offersInPlace(objectCateID::SEEP_UP_ITEM, places);
    CHECK(places == before);
}
