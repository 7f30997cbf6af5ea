/*
 * Covers the windows that show what was won and those that sell and use a single prop. Gains reach
 * the first kind either as an event sent straight to gViewEvent or by opening a box from the bag;
 * the second is opened directly or by a renaming that lacks its card. Stock, names and the windows
 * still open are then checked.
 */
#include "tests/game/TestScreen.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/objectCateID.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/Windows.h"
#include "app/views/bag/PropWindow.h"
#include "app/views/bag/RewardWindow.h"

using namespace std::chrono_literals;

TEST_CASE("what was won opens over any screen, page by page; the first tap shows all, the next closes")
{
    TestScreen game;
    game.open("ShopBagviewController");
    std::vector<Gain> gains;
    // Nineteen different items, 46000 to 46018, are too many for one page but fit on two.
    for (int i = 0; i < 19; ++i)
        gains.push_back({46000 + i, 1});
    gViewEvent.dispatchEvent(event_item_notify_show{gains, 1});
    game.wait(500ms);
    REQUIRE(game.shows("show_item"));
    CHECK(game.text("lab_page") == "1/2");
    CHECK_FALSE(game.shows("btn_before"));

    gViewEvent.dispatchEvent(event_item_notify_show{{{46000, 2}}, 1});  // more of the same, in the same window
    // 1 from the first event and 2 from this one make 3. No wait stands between, so the window
    // must take in the event while it is dispatched.
    CHECK(game.text("gain_46000/lab_count") == "x 3");
    game.tap("btn_next");
    CHECK(game.text("lab_page") == "2/2");
    CHECK_FALSE(game.shows("btn_next"));

    game.tap("show_item/btn_sure");
    CHECK(game.shows("show_item"));
    game.tap("show_item/btn_sure");
    CHECK_FALSE(game.shows("show_item"));
}

TEST_CASE("what a box held by chance waits to be looked at; what was known before flies into the bag")
{
    constexpr int gemBox = 97500;
    constexpr int basketOfFood = 90001;
    TestScreen game;
    game.give(gemBox, 1);
    game.give(basketOfFood, 1);
    game.tap("btn_items");
    game.tap("bag_shelves/btn_2");
    game.tap("row_90001/btn_use");
    game.wait(1s);
    CHECK_FALSE(game.shows("show_item"));
    game.tap("bag_shelves/btn_4");
    game.tap("row_97500/btn_use");
    game.wait(1s);
    CHECK(game.shows("show_item"));
}

TEST_CASE("a prop is bought by whoever has none, and then used")
{
    TestScreen game;
    auto& player = playerMgr();
    int uses = 0;
    // The window calls use when the prop is used, and the lambda counts those calls. Buying alone
    // must leave the count at 0.
    const auto open = [&] {
        openWindow<PropWindow>({.item = SpecialItem::TOWN_PORTIAL, .use = [&] { ++uses; }});
        game.wait(500ms);
    };
    const auto gold = player.GetGoodsCount(objectCateID::GOLD);
    open();
    game.tap("btn_buy_new");
    game.wait(1s);
    CHECK(player.GetGoodsCount(objectCateID::GOLD) < gold);
    CHECK(uses == 0);
    CHECK_FALSE(game.shows("btn_buy_new"));
    game.tap("shi_yong_dao_ju/btn_use");
    CHECK(uses == 1);
}

TEST_CASE("who lacks a name card gets it on the spot, or the way to the gold for it")
{
    TestScreen game;
    auto& player = playerMgr();
    const auto rename = [&] {
        game.open("HeroRenameController");
        game.type("field_name", "Bob");
        game.tap("window/btn_confirm");
        game.wait(500ms);
        game.tap("btn_buy_new");
        game.wait(1s);
    };
    rename();
    game.tap("shi_yong_dao_ju/btn_use");
    game.wait(1s);
    CHECK(heroMgr().GetSelfHeroItemListByType(HeroLine::Leader).front()->name() == "Bob");
    CHECK_FALSE(game.shows("window"));

    // Takes exactly what is there, so that the card can't be paid for. The same steps then end in
    // a question, and its btn_sure leads on to the gold.
    game.give(objectCateID::GOLD, -double(player.GetGoodsCount(objectCateID::GOLD)));
    rename();
    game.tap("btn_sure");
    game.wait(1s);
    CHECK_FALSE(game.shows("window"));  // nothing hides the gold that is sold
}
