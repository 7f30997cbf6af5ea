/*
 * Plays eight random evenings with cut lines, host restarts, time in the background, servers in
 * maintenance and presses of buttons, then checks that a few more presses lead into the city. Each
 * evening seeds its generator with its own number, so the number that CAPTURE reports is enough to
 * draw the same steps again.
 */
#include "app/constant/WholeDefineSystem.h"
#include "app/models/platform/sdkmodule.h"
#include "host/login/Zones.h"
#include "tests/game/TestScreen.h"

#include <array>
#include <random>

using namespace std::chrono_literals;

namespace {

// Does what a player would: closes what is on top, else enters the game.
void pressOn(TestScreen& game)
{
    try {
        // The order matters: a dialog's buttons come before the one that enters the game, and one
        // press ends the call.
        for (const char* button : {"btn_sure", "btn_cancel", "btn_enter_game"})
            if (game.shows(button))
                return game.tap(button);
    } catch (const engine::PlayError&) {
        // Something lies over it for the moment.
    }
}

void setServers(TestScreen& game, int status)
{
    for (const Zone& zone : zones::all(game.host().db()))
        zones::setStatus(game.host().db(), zone.id, status);
}

void somethingHappens(TestScreen& game, std::mt19937& random)
{
    constexpr std::array waits{50ms, 200ms, 1000ms, 3000ms, 10000ms, 40000ms};
    const auto wait = [&] { game.wait(waits[random() % waits.size()]); };
    // The values 5 to 7 go to default, so three steps in eight press a button. A cut line is
    // mended within its own step.
    switch (random() % 8) {
    case 0:
        game.cutLine();
        wait();
        game.mendLine();
        break;
    case 1: game.restartHost(); break;
    case 2:
        sdkmodule::enterBackgroundCallBack();
        wait();
        sdkmodule::enterForegroundCallBack();
        break;
    case 3: setServers(game, random() % 2 ? svStatus::maintain : svStatus::normal); break;
    case 4: game.back(); break;
    default: pressOn(game);
    }
    wait();
}

} // namespace

TEST_CASE("whatever happens in an evening, a few taps later the player is in his city")
{
    for (unsigned evening = 0; evening < 8; ++evening) {
        CAPTURE(evening);
        TestScreen game;
        std::mt19937 random{evening};
        for (int i = 0; i < 25; ++i)
            somethingHappens(game, random);

        // The servers' status is the one disturbance that can outlast its step, so it is put right
        // before the count of taps begins.
        setServers(game, svStatus::normal);
        game.wait(45s);
        const auto isIn = [&] {
            return app::currentScene() == "MainScene" && !game.shows("btn_sure") && gModuleMgr.getObject<GameTop>().CheckLNState();
        };
        for (int tap = 0; tap < 10 && !isIn(); ++tap) {
            pressOn(game);
            game.wait(6s);
        }
        INFO(gModuleMgr.getObject<GameTop>().getGameTopState(), " ", int(global.gameStatus), " ", app::currentScene(), "\n", game.tree());
        CHECK(isIn());
    }
}
