/*
 * Makes the player a member of an alliance that takes everybody and checks what he gains by it:
 * help with building, shared research, two shops and deeds for his friends. Member applies in its
 * constructor and insists on the result, so a case never runs without an alliance. The cases act
 * through the client's pages and managers, wait for the host, and read the outcome from the
 * client; where research is concerned, the host's own figure is compared as well.
 */
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/player/People.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "host/alliance/Alliances.h"
#include "host/core/Additions.h"
#include "native/NativeLogin.h"
#include "tests/game/TestScreen.h"

using namespace std::chrono_literals;

namespace {

constexpr std::int64_t friends = people::playersOfServer + people::firstAlliance + 1;  // they take everybody

struct Member : TestScreen {
    Member()
    {
        allianceBaseMgr().ApplyAlliance(friends);
        // The answer to the application comes later; without this wait the number of the alliance
        // wouldn't have arrived.
        wait(2s);
        REQUIRE(allianceBaseMgr().GetAllianceID() == friends);
    }

    // Works out on the host the same addition that speed reads on the client, so the two can be
    // held against each other.
    double speedOnHost()
    {
        return onHost([](Request& request) { return additionPercentage(request, PropertyAdditionID::Construction); });
    }
    static double speed() { return buffMgr().GetAdditionPercentage(PropertyAdditionID::Construction); }
};

}

TEST_CASE("a builder's friends are asked with one tap, and come")
{
    Member game;
    auto& cities = cityMgr();
    cities.UpgradeBuilding(
        BuildingLogic::GetBuildingPrivateID(*cities.GetCurrentCityItem(), Build_Cate::Build_Farm).id, ProductionMode::PM_Resources);
    game.wait(2s);
    auto queues = QueueLogic::GetBuildingTimeQueue();
    REQUIRE(queues.size() == 1);
    REQUIRE(queues.front().isHelp);
    const std::int64_t work = queues.front().timeInfo->timeid(), before = queues.front().timeInfo->remaining();
    game.tap("time_queues/row_1/btn_state");
    game.wait(1s);
    CHECK(allianceExtMgr().TimeInfoInRequestHelpList(work));
    CHECK_FALSE(QueueLogic::GetBuildingTimeQueue().front().isHelp);
    game.wait(10s);
    // About 11 seconds pass by themselves between the two readings, so a difference of 70 or more
    // can't come from waiting alone: the friends have taken off the rest.
    CHECK(before - QueueLogic::GetBuildingTimeQueue().front().timeInfo->remaining() >= 60 + 10);
}

TEST_CASE("what an alliance learns counts alike for client and host, whoever comes, goes or logs in again")
{
    Member game;
    const double before = Member::speed();
    game.open("AllianceTechController");
    game.tap("tech_49215");
    game.wait(1s);
    // The 16 gifts do two things that are checked below: they bring the technology to +1%, and
    // they earn 16 * 30 = 480 points of loyalty.
    for (int i = 0; i < 16; ++i) {
        game.tap("btn_goods");
        game.wait(500ms);
    }
    CHECK(game.text("lab_now") == "+1%");
    game.back();
    game.back();
    CHECK(Member::speed() == doctest::Approx(before + 0.01));
    CHECK(Member::speed() == doctest::Approx(game.speedOnHost()));

    auto& alliances = allianceBaseMgr();
    // The addition belongs to membership: it goes when he leaves and is back when he returns, on
    // both sides.
    alliances.Quit();
    game.wait(2s);
    CHECK(Member::speed() == doctest::Approx(before));
    CHECK(Member::speed() == doctest::Approx(game.speedOnHost()));
    alliances.ApplyAlliance(friends);
    game.wait(2s);
    CHECK(Member::speed() == doctest::Approx(before + 0.01));
    CHECK(allianceExtMgr().GetAllianceGiftList().empty());

    // Read after leaving and joining again, so the points must have outlived that, and they have
    // to outlive the new login too.
    const std::int64_t loyalty = playerMgr().GetGoodsCount(objectCateID::LOYAL_POINT);
    CHECK(loyalty == 16 * 30);
    nativeLogin().Logout();
    game.wait(5s);
    game.tap("btn_enter_game");
    game.wait(8s);
    CHECK(Member::speed() == doctest::Approx(before + 0.01));
    CHECK(Member::speed() == doctest::Approx(game.speedOnHost()));
    CHECK(playerMgr().GetGoodsCount(objectCateID::LOYAL_POINT) == loyalty);
}

TEST_CASE("who looks for a number that nobody can have needn't wait for an answer")
{
    Member game;
    game.open("AllianceApplicationController");
    game.type("edit_player", "9999999999999999");
    // Nothing is waited for after typing, so the tip can't be an answer of the host.
    CHECK_FALSE(game.shows("waiting"));
    CHECK(game.shows("lab_tip"));
}

TEST_CASE("a member marks what he wants, and buys it when the leader has stocked it")
{
    Member game;
    game.give(objectCateID::LOYAL_POINT, 5000);
    game.open("AllianceCatalogueController");
    game.tap("row_124004");
    game.wait(500ms);
    game.tap("btn_mark");
    game.wait(1s);
    CHECK(game.text("row_124004/lab_plate") == "1");
    game.back();
    game.open("AllianceShopController");
    game.tap("row_121009");
    game.wait(500ms);
    game.tap("btn_buy");
    game.wait(1s);
    // The row disappears with the purchase, and the 5000 points given at the start are used up to
    // the last one.
    CHECK_FALSE(game.shows("row_121009"));
    CHECK(playerMgr().GetGoodsCount(47400) == 1);
    CHECK(playerMgr().GetGoodsCount(objectCateID::LOYAL_POINT) == 0);
}

TEST_CASE("a portrait is sold once")
{
    Member game;
    game.give(objectCateID::MEDAL_OF_HONOR, 500);
    game.open("AllianceShopController");
    game.tap("btn_2");
    // Waits first, so that a purchase just made can arrive, then scrolls up to 12 times until the
    // row can be tapped, and opens it.
    const auto buy = [&] {
        game.wait(1s);
        for (int i = 0; i < 12 && !game.reachable("row_121086"); ++i)
            game.drag("list", {0, -400});
        game.tap("row_121086");
        game.wait(500ms);
    };
    buy();
    CHECK(game.text("lab_buy_num") == "1 / 1");
    game.tap("btn_buy");
    buy();
    CHECK_FALSE(game.shows("btn_buy"));
    CHECK(game.text("lab_have_num") == textOf("props_all_owned"));
}

TEST_CASE("whoever is to build something for his friends may choose what, and is left in his city")
{
    Member game;
    // Starts the deed from its page and returns the tip he reads in the city. The tip has to be
    // read before it is confirmed, and by then no page may lie over the city.
    const auto go = [&] {
        game.open("AlliancePayController");
        game.tap("deed_64000/btn_go");
        game.wait(1s);
        CHECK(gNavigationController->GetLayerLength() == 0);
        const std::string tip = game.text("lab_tip");
        game.tap("btn_sure");
        game.wait(1s);
        return tip;
    };
    CHECK(go() == textOf("tip_up_building"));
    // The upgrade occupies the queue, so the same deed now leads to a different tip.
    cityMgr().UpgradeBuilding(game.castle, ProductionMode::PM_Resources);
    game.wait(1s);
    CHECK(go() == textOf("tip_error_buildqueue_is_full"));
}
