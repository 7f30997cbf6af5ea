/*
 * Buys, prays and gives away through the shop's pages, and reads the outcome from the player's
 * goods and from the widgets. Seasons are set before the game starts, because the pages are to
 * find them open and, in two tests, see them end. Waiting for a prayer or for the next day is
 * replaced by a change on the host.
 */
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineCity.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/recharge/RechargeMgr.h"
#include "app/models/shop/PrayMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "engine/base/VirtualDay.h"
#include "host/core/Due.h"
#include "host/event/Calendar.h"
#include "tests/game/TestScreen.h"
#include "tests/world/Friends.h"

using namespace std::chrono_literals;

namespace {

std::int64_t owned(int object)
{
    return playerMgr().GetGoodsCount(object);
}

}

TEST_CASE("savings cost gold once and bring some every day")
{
    calendar::openNow(Season::GrowthPlan);
    TestScreen game;
    game.give(objectCateID::GOLD, 1'000);
    const auto gold = owned(objectCateID::GOLD);
    game.open("GrowthPlanController");
    // Rows are named after the id of their plan, so the first plan in the list tells which buttons
    // to tap.
    const int plan = int(shopMgr().GetGrowPlanList().front().shopid());
    const std::string row = "row_" + std::to_string(plan);
    game.tap(row + "/btn_buy");
    game.wait(1s);
    // The purchase may ask for confirmation first; the test goes on either way and judges by the
    // gold.
    if (game.shows("btn_sure"))
        game.tap("btn_sure");
    game.wait(1s);
    CHECK(owned(objectCateID::GOLD) < gold);
    const auto left = owned(objectCateID::GOLD);
    // Puts the last payment a day back, so another one is due. The gold was counted after the
    // price had been paid, so what is above that count is the daily share.
    game.onHost([](Request& request) { request.db().run("UPDATE growth_plan SET lastDay = lastDay - 1"); });
    functionCommon::popToMain();
    game.open("GrowthPlanController");
    game.tap(row + "/btn_get");
    game.wait(1s);
    CHECK(owned(objectCateID::GOLD) > left);
}

TEST_CASE("an open page sells savings until their season is over")
{
    // The game begins one minute before 21 full days are over. The page is opened while the button
    // still works, and the minute waited below brings the end.
    const engine::VirtualDay lastOfSeason{21 * 24h - 1min};
    TestScreen game;
    game.open("GrowthPlanController");
    const std::string buy = "row_" + std::to_string(shopMgr().GetGrowPlanList().front().shopid()) + "/btn_buy";
    CHECK(game.reachable(buy));
    game.wait(1min);
    CHECK_FALSE(game.reachable(buy));
}

TEST_CASE("when the goblin goes, his open shop is empty and says why")
{
    const engine::VirtualDay whenHeIsAway{std::chrono::days{9}};
    // The end lies between two whole seconds, and the 25 seconds waited go well past it.
    calendar::openNow(Season::GoblinShop, 20'300ms);
    TestScreen game;
    game.open("ExchangeShopController");
    // The reason may not stand there from the start, while the shop still has its goods.
    CHECK(game.text("lab_empty").empty());
    game.wait(25s);
    CHECK(game.text("lab_empty") == textOf("goblin_shop_close"));
}

TEST_CASE("a hero prays and comes back wiser, with gifts for all friends")
{
    TestScreen game;
    joinFriends(game);
    game.open("PrayController");
    game.tap("btn_pray");
    game.wait(2s);
    CHECK(game.shows("btn_speedup"));
    // The result of the search is used at once, so the prayer must be in the host's queue already;
    // the button for speeding it up has shown that.
    game.onHost([](Request& request) { due::finish(request, *due::findKind(request, QueueType::MoonBayProQue)); });
    game.tap("btn_getReward");
    game.wait(1s);
    CHECK(heroMgr().GetHeroListByState(HeroState::Pray).empty());
    game.tap("btn_right");
    game.tap("gifts/btn_act_1");
    game.wait(1s);
    // One tap has to hand over all the gifts of the friends, so none may be left.
    CHECK(prayMgr().giftsToTake() == 0);
}

TEST_CASE("a coupon fills a bag, the chat tells of it, and whoever is quick takes some")
{
    TestScreen game;
    // This coupon is owned from the start and the one further down is not, so both ways of filling
    // a bag are taken.
    game.give(GoodsID::RedBagCouponA, 1);
    game.open("RedbagControllers");
    game.tap("btn_right");
    game.tap("row_123028/btn_get");
    game.tap("btn_send");
    game.wait(2s);
    CHECK(owned(GoodsID::RedBagCouponA) == 0);
    game.tap("btn_sure");

    // One that is bought first goes out as well, and nothing but that is told.
    game.tap("btn_right");
    game.tap("row_123026/btn_get");
    game.tap("btn_send");
    game.wait(2s);
    // Bought and used up in one go: the count is back at 0, and a coupon that stayed in the bag
    // would show here.
    CHECK(owned(GoodsID::RedBagCouponB) == 0);
    game.tap("btn_sure");
    // If a second window had come along with the first, its button would still be there after this
    // tap.
    CHECK_FALSE(game.shows("btn_sure"));

    functionCommon::popToMain();
    // Counted after both bags have gone out, so only the share taken through the link can raise
    // it.
    const auto gold = owned(objectCateID::GOLD);
    game.open("ChatController");
    game.tap("link");
    game.wait(2s);
    CHECK(game.shows("panel_won"));
    CHECK(owned(objectCateID::GOLD) > gold);

    // Others are quick while he looks at his share.
    game.onHost([](Request& request) { request.db().run("UPDATE red_bag_share SET player = ? WHERE player = 0 AND place = 2", request.player + 1); });
    game.tap("btn_sure");  // the bought coupon is shown above
    game.tap("btn_info");
    game.wait(1s);
    // Two of ten shares are gone: the player's own, and the one just given to the next player id.
    CHECK(game.text("lab_note") == textOf("redbag_title_6", {{"value", 2}, {"all", 10}}));
}

TEST_CASE("from a coupon's form the way back leads to the coupons, and the cross out of everything")
{
    TestScreen game;
    game.give(GoodsID::RedBagCouponA, 1);
    game.open("ChatController");
    game.tap("btn_redbag");
    const auto fillIn = [&] {
        game.tap("btn_right");
        game.tap("row_123028/btn_get");
    };
    // The form is filled in twice because it is left in two ways. Returning leads to the list,
    // from where it can be opened again; the cross takes the chat beneath away too, which leaves
    // no layer at all.
    fillIn();
    game.tap("btn_return");
    CHECK(game.shows("row_123028"));
    fillIn();
    game.tap("btn_close");
    CHECK(gNavigationController->GetLayerLength() == 0);
}

TEST_CASE("the main screen offers what can still be bought")
{
    TestScreen game;
    const auto first = rechargeMgr().offer();
    REQUIRE(first);
    // Nine purchases of the product on offer, with receipts 0 to 8 and no gold, use up what may be
    // bought of it. The game has to ask for its list again before it can offer something else.
    game.onHost([&](Request& request) {
        for (int i = 0; i < 9; ++i)
            request.db().run("INSERT INTO purchase (receipt, player, product, gold, time) VALUES (?, ?, ?, 0, ?)", std::to_string(i), request.player,
                             first->product, request.now.count());
    });
    rechargeMgr().ReqRechargeList();
    game.wait(1s);
    REQUIRE(rechargeMgr().offer());
    CHECK(rechargeMgr().offer()->product != first->product);
    game.tap("btn_gold");
    game.wait(1s);
    game.back();
    game.wait(2s);
    // The button can be reached only if no window lies over the main screen.
    CHECK(game.reachable("btn_gold"));  // nobody follows with an invitation
}
