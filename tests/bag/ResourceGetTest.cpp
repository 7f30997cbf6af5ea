/*
 * Takes a new city through the window for short resources: it opens baskets of food, first several
 * and then the last, and afterwards buys wood for gold. Taps drive the screen, and the stock is
 * read from PlayerMgr.
 */
#include "tests/game/TestScreen.h"

#include "app/constant/objectCateID.h"

using namespace std::chrono_literals;

TEST_CASE("whoever runs short of a resource opens his baskets or buys some")
{
    constexpr int basketOfFood = 90001;
    TestScreen game({.city = FirstCity::New});
    auto& player = gModuleMgr.sharedMgr<PlayerMgr>();
    game.give(basketOfFood, 3);
    game.give(objectCateID::GOLD, 1000);
    game.wait(5s);

    game.tap("Button_food");
    game.wait(1s);
    auto food = player.GetGoodsCount(objectCateID::FOOD);
    game.tap("row_90001/btn_use");
    game.wait(500ms);
    // Makes it two baskets instead of one, so that 3 - 2 = 1 is left and the next tap finds the
    // last.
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
    CHECK(player.GetGoodsCount(objectCateID::WOOD) > wood);
    CHECK(player.GetGoodsCount(objectCateID::GOLD) < 1200);
}
