#include "tests/game/TestScreen.h"

#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "engine/widget/Button.h"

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

TEST_CASE("the bag uses what can be used from it, and the shop fills it")
{
    constexpr int basketOfFood = 90001;
    TestScreen game;
    game.give(basketOfFood, 1);
    game.tap("btn_items");
    game.wait(1s);
    game.tap("bag_shelves/btn_3");
    CHECK(game.shows("row_46200"));
    CHECK_FALSE(dynamic_cast<engine::Button&>(game.find("row_46200/btn_use")).isEnabled());  // that's done beside the job
    game.tap("bag_shelves/btn_2");
    CHECK(game.shows("row_90001"));

    auto& player = gModuleMgr.sharedMgr<PlayerMgr>();
    const auto gold = player.GetGoodsCount(objectCateID::GOLD);
    const auto hourglasses = player.GetGoodsCount(46200);
    game.tap("sides/btn_2");
    game.tap("shop_shelves/btn_3");
    game.tap("row_120061/btn_buy");
    game.wait(500ms);
    game.tap("window/resource_use_cell/btn_use");
    game.wait(1s);
    CHECK(player.GetGoodsCount(objectCateID::GOLD) < gold);
    CHECK(player.GetGoodsCount(46200) == hourglasses + 1);
}

TEST_CASE("whoever lacks a plan for a building is led to the shop that sells it")
{
    constexpr int plan = 102017;
    TestScreen game;
    auto& player = gModuleMgr.sharedMgr<PlayerMgr>();
    const auto before = player.GetGoodsCount(plan);
    functionCommon::openFor(PropWish{plan});
    game.wait(1s);
    game.tap("row_126700/btn_buy");
    game.wait(500ms);
    game.tap("window/resource_use_cell/btn_use");
    game.wait(1s);
    CHECK(player.GetGoodsCount(plan) == before + 1);
}
