/*
 * Plays the wheel, the roulette, the chests and the daily gifts through their own pages. A test
 * gives what the game costs, taps widgets by name and waits in game time while answers come and
 * animations run. Where hours or days would have to pass, the host's rows are changed instead and
 * the page is brought to ask again. Prizes count as told once a name with gain_ stands in the tree
 * of the screen.
 */
#include "app/constant/LoginBonus.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/chest/ChestLogic.h"
#include "app/models/chest/ChestsMgr.h"
#include "app/models/shop/RouletteMgr.h"
#include "engine/base/VirtualDay.h"
#include "host/chest/Chests.h"
#include "host/event/Calendar.h"
#include "tests/game/TestScreen.h"

using namespace std::chrono_literals;

namespace {

std::int64_t owned(int object)
{
    return playerMgr().GetGoodsCount(object);
}

// Any such name in the whole tree will do, so a test that asks twice has to close the first window
// in between.
bool tellsOfGains(const TestScreen& game)
{
    return game.tree().find("gain_") != std::string::npos;
}

// One is drawn, and begins to turn.
void turnWheel(TestScreen& game)
{
    // The first tap on the hub draws a wheel, which has 15 seconds to come to rest; the second
    // spins that wheel and has to be confirmed. The helper returns while it turns, so each test
    // decides how long to wait.
    game.give(objectCateID::GOLD, 5'000);
    game.open("WheelController");
    game.tap("btn_hub");
    game.wait(15s);
    game.tap("btn_hub");
    game.tap("btn_sure");  // to spin has another price than to choose
}

}

TEST_CASE("the strips show the wheels around the drawn one")
{
    const auto shown = [](int wheels, int drawn) {
        std::string ids;
        for (int strip = 0; strip < 6; ++strip)
            ids += std::to_string(WheelLogic::GetWheelID(wheels, drawn, 6, strip)) + " ";
        return ids;
    };
    // With 0 no wheel is drawn: the ids run from 1 at strip 0 and start again after the last.
    CHECK(shown(10, 0) == "1 2 3 4 5 6 ");
    CHECK(shown(4, 0) == "1 2 3 4 1 2 ");
    // A drawn wheel stands at strip 3 with three before it. For wheel 1 of 10, strip 0 would be 1
    // - 3 = -2, which goes round to 8.
    CHECK(shown(10, 1) == "8 9 10 1 2 3 ");
    CHECK(shown(10, 10) == "7 8 9 10 1 2 ");
    // With fewer wheels than strips they repeat, and strip 3 still has the drawn one.
    CHECK(shown(2, 1) == "2 1 2 1 2 1 ");
}

TEST_CASE("before a wheel is chosen, the prizes of all pass over the disc")
{
    calendar::openNow(Season::GoblinWheel);
    TestScreen game;
    game.open("WheelController");
    game.wait(1s);
    const auto passing = [&] { return game.text("strip_4/lab_point"); };
    const std::string first = passing();
    CHECK(game.shows("prize_1/icon"));
    game.wait(2s);
    CHECK(passing() != first);
}

TEST_CASE("the wheel comes to rest at what the host has drawn, and only then tells of it")
{
    calendar::openNow(Season::GoblinWheel);
    TestScreen game;
    turnWheel(game);
    // This look falls into the turning, when the result must not be given away yet. The one ten
    // seconds later comes after the rest.
    game.wait(1s);
    CHECK(!tellsOfGains(game));
    game.wait(10s);
    CHECK(tellsOfGains(game));
    CHECK(game.text("lab_left") == textOf("wheel_left", {{"num", 9}}));
}

TEST_CASE("who walks away from the turning wheel is told of his prize all the same")
{
    calendar::openNow(Season::GoblinWheel);
    TestScreen game;
    turnWheel(game);
    // Too short for the wheel to stop, so the page goes while it turns and the prize has to be
    // told without it.
    game.wait(500ms);
    functionCommon::popToMain();
    game.wait(100ms);  // the screen goes at the end of a frame
    game.wait(1s);
    CHECK(tellsOfGains(game));
}

TEST_CASE("the light of the roulette stops where the host says, and a card brings what was won")
{
    TestScreen game;
    game.give(objectCateID::CHIP_COIN, 500);
    game.open("RouletteController");
    game.tap("btn_lucky");
    game.wait(6s);
    const int drawn = rouletteMgr().getRouletteData()->index();
    // All 18 cells are looked at, so a light that stays on at a cell it has passed fails as well
    // as a missing one.
    for (int cell = 1; cell <= 18; ++cell)
        CHECK(game.shows("cell_" + std::to_string(cell) + "/img_select") == (cell == drawn));
    CHECK(tellsOfGains(game));
    game.back();

    game.tap("btn_gold");
    game.wait(6s);
    REQUIRE(game.shows("card_3"));
    // The flag says that a card is still to be chosen. The tap on card 3 has to put it down and
    // mark that card, but not card 1.
    CHECK(rouletteMgr().getRouletteData()->rewardflag());
    game.tap("card_3");
    game.wait(1s);
    CHECK(game.shows("card_3/img_won"));
    CHECK(!game.shows("card_1/img_won"));
    CHECK(!rouletteMgr().getRouletteData()->rewardflag());
}

TEST_CASE("a chest brought home is opened after some hours, or at once for gold")
{
    TestScreen game;
    // Two of the same kind: the first is opened when its time is over, the second is paid for
    // while its time still runs.
    game.onHost([](Request& request) {
        for (int i = 0; i < 2; ++i)
            chests::add(request, ChestLogic::chestOf(1, ChestLogic::Copper));
    });
    game.open("ChestsViewController");
    game.tap("place_1");
    game.wait(1s);
    game.tap("btn_act");
    game.wait(1s);
    // A chest whose hours run has an end above 0, and that is moved to now; the other one is left
    // alone. The game learns of it through the request that follows.
    game.onHost([](Request& request) { request.db().run("UPDATE chest SET until = ? WHERE until > 0", request.now.count()); });
    chestsMgr().ReqChestsData();
    game.wait(2s);
    CHECK(game.text("place_1/lab_text") == textOf("lab_open_get"));
    game.tap("place_1");
    game.wait(2s);  // until all has come out of it
    CHECK(tellsOfGains(game));
    game.back();
    CHECK(game.text("place_1/lab_title") == textOf("box_empty"));

    game.tap("place_2");
    game.wait(1s);
    game.tap("btn_act");
    game.wait(1s);
    game.tap("place_2");
    game.wait(1s);
    game.tap("btn_pay");
    game.wait(1s);
    game.tap("btn_sure");  // where it said "Start"
    game.wait(1s);
    CHECK(tellsOfGains(game));
}

TEST_CASE("each day has one gift, and the next day another")
{
    TestScreen game;
    game.open("BonusController");
    CHECK(game.text("btn_get") == textOf("txt_receive_1"));
    functionCommon::popToMain();
    // The host sees a new day when the last login lies one day further back; no clock has to be
    // moved. The page is closed before this and opened again after it.
    game.onHost([](Request& request) { request.db().run("UPDATE daily_login SET lastDay = lastDay - 1"); });
    // Read before the gift is taken, so the difference is the gift alone: 80 gold on the second
    // day.
    const auto gold = owned(objectCateID::GOLD);
    game.open("BonusController");
    game.wait(1s);
    game.tap("btn_get");
    game.wait(1s);
    CHECK(owned(objectCateID::GOLD) == gold + 80);
}

TEST_CASE("the troops that join with the last of the first gifts stand among what it brings")
{
    TestScreen game;
    // One short of the full number of days, so the gift taken next is the last of them.
    game.onHost([](Request& request) { request.db().run("UPDATE daily_login SET lastDay = lastDay - 1, days = ?", LoginBonus::days - 1); });
    game.open("BonusController");
    game.wait(1s);
    game.tap("btn_get");
    game.wait(3s);
    const std::string gain = "gain_" + std::to_string(LoginBonus::troop);
    REQUIRE(game.shows(gain));
    // The troops stand in the list of gains under their own id, with the words for the unlocking
    // in place of a number.
    CHECK(game.text(gain + "/lab_count") == textOf("troop_unlock"));
}

TEST_CASE("when the goblin takes his wheels away, the page that is open says so and offers nothing")
{
    // Set before the season is opened, so its 20 seconds run on this day. The 25 seconds waited
    // below go past its end while the page stays open.
    const engine::VirtualDay whenHeIsAway{std::chrono::days{10}};
    calendar::openNow(Season::GoblinWheel, 20s);
    TestScreen game;
    game.open("WheelController");
    CHECK(game.shows("btn_select"));
    game.wait(25s);
    CHECK_FALSE(game.shows("btn_select"));
    CHECK(game.text("lab_left") == textOf("goblin_shop_close"));
}
