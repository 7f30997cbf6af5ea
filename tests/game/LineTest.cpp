/*
 * Gives numbered orders before and during a thousand short cuts and one long one, then compares
 * the rows on the host with the number asked.
 */
#include "tests/game/TestGame.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

TEST_CASE("a thousand cuts in a running game lose no order and give none twice")
{
    TestGame game;
    auto& player = playerMgr();
    int asked = 0;
    for (int cut = 0; cut < 1000; ++cut) {
        // Adds 0, 1 or 2 orders before the cut, 999 in all; with one during each cut that makes
        // 1999.
        for (int i = 0; i < cut % 3; ++i)
            player.SetPushData(++asked, false);
        game.advance((cut % 5) * 20ms);
        game.cutLine();
        player.SetPushData(++asked, false);
        game.advance(33ms);
        game.mendLine();
        game.advance(150ms);
    }
    game.cutLine();
    game.advance(20s);
    game.mendLine();
    game.advance(1s);
    CHECK(gModuleMgr.getObject<GameTop>().CheckLNState());
    CHECK(game.host().db().value<int>("SELECT count(*) FROM push_setting WHERE player = ?", playerMgr().GetPlayerid()) == asked);
    CHECK_FALSE(player.GetPushState(asked));
}
