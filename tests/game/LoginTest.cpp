/*
 * A new TestGame must already have its player in the game, with an id and some gold, and a gift
 * made through the game must show in the player's own count.
 */
#include "tests/game/TestGame.h"

#include "app/models/player/PlayerMgr.h"
#include "app/constant/objectCateID.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

TEST_CASE("a player gets in and sees what is owned")
{
    TestGame game;
    auto& player = playerMgr();
    CHECK(gModuleMgr.getObject<GameTop>().getGameTopState() == "gaming");
    CHECK(player.GetPlayerid() >= 1000000);
    const auto gold = player.GetGoodsCount(objectCateID::GOLD);
    CHECK(gold > 0);
    game.give(objectCateID::GOLD, 100);
    CHECK(player.GetGoodsCount(objectCateID::GOLD) == gold + 100);
}
