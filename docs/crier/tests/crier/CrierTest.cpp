/*
 * Listens twice, a second apart, and compares the gold with what was there before, so the amount
 * at the start doesn't matter.
 */
#include "app/constant/objectCateID.h"
#include "app/models/player/PlayerMgr.h"
#include "tests/game/TestScreen.h"

TEST_CASE("whoever listens to the crier gets a coin, once a day")
{
    TestScreen game;
    const auto gold = [] { return playerMgr().GetGoodsCount(objectCateID::GOLD); };
    const auto before = gold();
    game.open("CrierController");
    for (int i = 0; i < 2; ++i) {
        game.tap("btn_listen");
        game.wait(std::chrono::seconds{1});
    }
    CHECK(gold() == before + 1);
}
