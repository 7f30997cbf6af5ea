/*
 * Sends the app to the background and back and checks whether the player stays in the game or is
 * led through EnterForegroundScene. Each case calls sdkmodule::listen() before the callbacks and
 * sdkmodule::forget() at its end. Each also sets the status to Home first, because global doesn't
 * belong to the TestGame.
 */
#include "app/component/global.h"
#include "app/models/platform/sdkmodule.h"
#include "tests/game/TestGame.h"
#include "tests/login/SeenScreens.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

// Another program covers the game, and meanwhile the line is gone.
void leave(TestGame& game, engine::Duration absence)
{
    sdkmodule::enterBackgroundCallBack();
    game.cutLine();
    game.advance(absence);
    game.mendLine();
    sdkmodule::enterForegroundCallBack();
    game.advance(1s);
}

} // namespace

TEST_CASE("a short absence changes nothing, a long one leads through the clouds")
{
    SeenScreens screens;
    TestGame game;
    sdkmodule::listen();
    global.gameStatus = gameStatusEnum::Home;

    leave(game, 20s);
    CHECK(screens.scenes.empty());
    CHECK(gModuleMgr.getObject<GameTop>().getGameTopState() == "gaming");

    // A device that sleeps doesn't even try to mend the line.
    sdkmodule::enterBackgroundCallBack();
    // This time the line is whole for five minutes and breaks just before the return, and it stays
    // cut. The status must change within the callback itself, while the scene may take up to a
    // second.
    game.advance(5min);
    game.cutLine();
    game.advance(100ms);
    sdkmodule::enterForegroundCallBack();
    CHECK(global.gameStatus == gameStatusEnum::EnterForeground);
    game.advance(1s);
    REQUIRE_FALSE(screens.scenes.empty());
    CHECK(screens.scenes.back() == "EnterForegroundScene");
    sdkmodule::forget();
}

TEST_CASE("whoever comes back after the line was given up isn't asked whether to try again")
{
    SeenScreens screens;
    TestGame game;
    sdkmodule::listen();
    global.gameStatus = gameStatusEnum::Home;

    leave(game, 5min);
    REQUIRE_FALSE(screens.scenes.empty());
    CHECK(screens.scenes.back() == "EnterForegroundScene");
    sdkmodule::forget();
}

TEST_CASE("coming back without having left does nothing")
{
    SeenScreens screens;
    TestGame game;
    sdkmodule::listen();
    global.gameStatus = gameStatusEnum::Home;
    game.cutLine();
    game.advance(100ms);
    // No enterBackgroundCallBack() came before, so even a cut line must leave the status at Home.
    sdkmodule::enterForegroundCallBack();
    CHECK(global.gameStatus == gameStatusEnum::Home);
    sdkmodule::forget();
}
