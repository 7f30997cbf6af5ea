/*
 * Cuts the line between client and host during a login and during a running game, and checks that
 * the player either goes on or is told and led back to the login. Time is the game's own and moves
 * by advance, so a cut of 40 seconds costs no real waiting. The three lengths of cut stand on both
 * sides of the limit: 1 and 20 seconds can be survived, 40 cannot.
 */
#include "app/component/global.h"
#include "app/constant/objectCateID.h"
#include "tests/game/TestGame.h"
#include "tests/login/SeenScreens.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

std::string state()
{
    return std::string{gModuleMgr.getObject<GameTop>().getGameTopState()};
}

void startLogin()
{
    GameTop& gametop = gModuleMgr.getObject<GameTop>();
    gametop.SetServerPort("host", 1, 1);
    gametop.SetUserAccount("anna");
    gametop.StartGame();
}

struct Readiness {
    // The listener holds this object's address, so a Readiness must stay where it was made.
    Readiness() : listener(dataLoadMgr().GAMEDATAREADY.connect([this] { ++count; })) {}
    int count = 0;
    engine::Listener listener;
};

} // namespace

TEST_CASE("a line that is cut at any step of a login ends in the game, or in words and a way back")
{
    for (const engine::Duration cut : {1s, 20s, 40s}) {
        for (int step = 0; step < 40; ++step) {
            CAPTURE(cut.count());
            CAPTURE(step);
            SeenScreens screens;
            TestGame game{TestGame::Start::AtLogin};
            Readiness ready;
            startLogin();
            // The cut comes between 0 and 1287 milliseconds after the start, in steps of 33.
            game.advance(33ms * step);
            game.cutLine();
            game.advance(cut);
            game.mendLine();
            game.advance(30s);

            if (state() == "gaming") {
                // Even a login that was through before the cut must not survive 40 seconds without
                // a line.
                CHECK(cut < 40s);
                // Data that is loaded again after the cut must not be announced a second time.
                CHECK(ready.count == 1);
                CHECK_FALSE(screens.isShown("lab_server_tip_5"));
                continue;
            }
            CHECK(state() == "idle");
            REQUIRE(screens.shownTips() > 0);
            CHECK_FALSE(screens.isLoading);
            screens.pressButtons();
            REQUIRE(!screens.scenes.empty());
            CHECK(screens.scenes.back() == "LoginScene");
            // The signal may have come before the line was cut; from here on the second login
            // alone counts.
            ready.count = 0;
            startLogin();
            game.advance(10s);
            CHECK(state() == "gaming");
            CHECK(ready.count == 1);
        }
    }
}

TEST_CASE("a running game goes on after a short cut, and asks after a long one")
{
    SeenScreens screens;
    TestGame game;
    global.gameStatus = gameStatusEnum::Home;
    auto& player = playerMgr();
    const std::int64_t gold = player.GetGoodsCount(objectCateID::GOLD);

    for (const engine::Duration cut : {1s, 20s}) {
        game.cutLine();
        game.advance(cut);
        CHECK(screens.isShown("lab_server_tip_5"));
        player.ChangeName("Anna of the Gate");  // sent into the void
        game.mendLine();
        game.advance(1s);
        CHECK_FALSE(screens.isShown("lab_server_tip_5"));
        CHECK(state() == "gaming");
    }
    game.give(objectCateID::GOLD, 5);
    // The gift comes from the host, so its arrival shows that the mended line still carries
    // messages.
    CHECK(player.GetGoodsCount(objectCateID::GOLD) == gold + 5);

    game.cutLine();
    game.advance(40s);
    CHECK(state() == "idle");
    CHECK(screens.isShown("tip_disconnect"));
    game.mendLine();
    screens.pressButtons();
    CHECK(global.gameStatus == gameStatusEnum::Reconnect);
    CHECK(screens.scenes.back() == "LoginScene");
    game.login();
    // The new login fetches the same sum from the host: the gift is neither lost nor counted
    // twice.
    CHECK(player.GetGoodsCount(objectCateID::GOLD) == gold + 5);
}

TEST_CASE("a host that was restarted, however quickly, is no silent end")
{
    SeenScreens screens;
    TestGame game;
    global.gameStatus = gameStatusEnum::Home;
    game.restartHost();
    // The line itself is never cut here, so the client has to notice the restart by other means.
    game.advance(10s);
    CHECK(state() == "idle");
    CHECK(screens.isShown("tip_disconnect"));
}
