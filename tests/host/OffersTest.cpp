/*
 * Checks what is sold or given for a time: shops, growth plans, the festival market, prayers,
 * gifts and bags of gold. Market adds the common shop requests to TestCity, and the tests move the
 * clock between them to see offers close, shares fall due and unclaimed gold return. Refusals are
 * often checked right before the same request succeeds, which shows that they used nothing up. The
 * state runs on through a test, so a check moved elsewhere may meet another error.
 */
#include "TestCity.h"

#include "app/config/shop/ShopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/objectCateID.h"
#include "host/event/Calendar.h"
#include "host/hero/Heroes.h"
#include "host/player/Players.h"
#include "host/shop/Shops.h"
#include "proto/BlessingGiftsPB.pb.h"
#include "proto/GrowPlanPB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/MoonBayPB.pb.h"
#include "proto/RoulettePB.pb.h"
#include "proto/ShopPB.pb.h"
#include "proto/WorldShopPB.pb.h"

#include <map>
#include <set>

using namespace std::chrono_literals;

namespace {

struct Market : TestCity {
    tutorial::ShopPB shop(int shop)
    {
        tutorial::ShopPB wish;
        wish.set_managerid(shop);
        return player.ask<tutorial::ShopPB>(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_DATA, wish);
    }
    // Asks for a single piece and gives back the error code, 0 when the purchase went through.
    int buy(int good)
    {
        tutorial::ShopPB wish;
        wish.set_shopid(good);
        wish.set_count(1);
        return player.ask<tutorial::ShopPB>(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, wish).err();
    }
    tutorial::GrowPlanListPB plan(int action, int plan = 0)
    {
        tutorial::GrowPlanData wish;
        wish.set_shopid(plan);
        // The answer to these actions comes under the number after the action, so that number is
        // passed as the one to wait for. The prayers below do the same.
        return player.ask<tutorial::GrowPlanListPB>(CMD_SHOP_MODULE, action, wish, action + 1);
    }
    // Time alone isn't a visit: the player also has to log in again after the span, and the test
    // ends here if he can't.
    void comeBackAfter(engine::Duration span)
    {
        turn(span);
        REQUIRE(player.login() == 0);
    }
};

}

TEST_CASE("what is always for sale costs much the same on every shelf")
{
    Market market;
    // The inner map goes from the price of one piece to a good that has it. It is sorted by price,
    // so its first entry is the cheapest and its last the dearest. Of two goods with the same
    // price the first one found is kept.
    std::map<std::pair<int, int>, std::map<double, int>> prices;  // of a thing in a coin, with the good
    for (const ShopID shop : ShopLT::ShopManager()) {
        const tutorial::ShopPB shelf = market.shop(static_cast<int>(shop));
        // Only plain trades can be compared: one kind of thing for one kind of coin, at a price
        // above zero and without limit data. Ten pieces for 500 count as 50 each.
        for (const auto& good : shelf.shopitem())
            if (const bool isAnOffer = good.has_limitdata();
                !isAnOffer && good.result_size() == 1 && good.cond_size() == 1 && good.cond(0).value() > 0)
                prices[{int(good.result(0).key()), int(good.cond(0).key())}].emplace(
                    double(good.cond(0).value()) / double(good.result(0).value()), good.shopid());
    }
    // Without this the loop below would pass just as well if no shop had answered with goods.
    CHECK(prices.size() > 100);
    for (const auto& each : prices) {
        const auto least = *each.second.begin(), most = *each.second.rbegin();
        // With 50 as the least price, 75 still passes and 76 doesn't. A thing that is sold once is
        // compared with itself and passes.
        CHECK_MESSAGE(most.first <= 1.5 * least.first, "good ", least.second, " is a bargain beside ", most.second);
    }
}

TEST_CASE("whoever has lost finds comfort for a day, and not more of it for losing twice")
{
    Market market;
    constexpr int foremansGift = 126104;  // once in an offer
    // Gives him gold beforehand, so that a refusal can't be blamed on an empty purse.
    market.give(objectCateID::GOLD, 10'000);
    CHECK(market.shop(objectCateID::PVPLOST_SHOP_ITEM).err() == ErrDefine::Err_Shop_Close);
    CHECK(market.buy(foremansGift) == ErrDefine::Err_Shop_Close);
    // Opens the shop directly on the server, as no battle is fought in this test.
    const auto lose = [&] {
        market.ask([](Request& request) {
            shops::openRevenge(request, objectCateID::PVPLOST_SHOP_ITEM);
            return true;
        });
    };
    lose();
    CHECK(market.shop(objectCateID::PVPLOST_SHOP_ITEM).shopitem_size() == 3);
    CHECK(market.buy(foremansGift) == 0);
    // The second loss falls within the first offer. The shop is open, but the gift that was bought
    // before still counts against the limit.
    market.pass(1min);
    lose();
    CHECK(market.buy(foremansGift) == ErrDefine::Err_Shop_Limit);
    // 25 hours lead past the day that the offer lasts. The loss after that opens a new offer, in
    // which the gift can be bought once more.
    market.comeBackAfter(25h);
    CHECK(market.buy(foremansGift) == ErrDefine::Err_Shop_Close);
    lose();
    CHECK(market.buy(foremansGift) == 0);
}

TEST_CASE("a growth plan gives its share on each day of visit, until it is empty")
{
    Market market;
    calendar::openNow(Season::GrowthPlan);
    constexpr int week = 255402, daily = 52, price = 300;
    market.give(objectCateID::GOLD, 1000);
    const double gold = market.owned(objectCateID::GOLD);
    CHECK(market.plan(CTS_GET_GROWPLAN_REWARD, week).err() == ErrDefine::Err_CanNot_Receive);
    CHECK(market.plan(CTS_REQUEST_ADD_PLAN, 255405).err() == ErrDefine::Err_Building_Lock);  // wants a higher castle
    CHECK(market.plan(CTS_REQUEST_ADD_PLAN, week).err() == 0);
    // While one plan runs, a second one is refused, even though it is another plan.
    CHECK(market.plan(CTS_REQUEST_ADD_PLAN, 255401).err() == ErrDefine::Err_Shop_Limit);
    // Each round takes one share and is refused a second on the same day. After the third share
    // the player is away for 72 hours instead of 24, so the seventh is taken eight days after the
    // first, and all seven are still paid.
    for (int day = 0; day < 7; ++day) {
        CHECK(market.plan(CTS_GET_GROWPLAN_REWARD, week).err() == 0);
        CHECK(market.plan(CTS_GET_GROWPLAN_REWARD, week).err() == ErrDefine::Err_CanNot_Receive);
        market.comeBackAfter(day == 2 ? 72h : 24h);  // who stays away loses nothing
    }
    CHECK(market.plan(CTS_GET_GROWPLAN_REWARD, week).err() == ErrDefine::Err_CanNot_Receive);
    // The plan costs 300 and pays 7 * 52 = 364, so he ends with 64 more than he had.
    CHECK(market.owned(objectCateID::GOLD) == gold - price + 7 * daily);
}

TEST_CASE("the festival market opens one branch at a time, and nobody has more than a quarter of what it sells")
{
    Market market;
    const auto list = [&] {
        return market.player.ask<tutorial::WorldShopListPB>(CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_WORLD_SHOP_LIST, tutorial::WorldShopPB{});
    };
    const auto buy = [&](TestPlayer& buyer, int good, int count) {
        tutorial::WorldShopPB wish;
        wish.set_shopid(good);
        wish.set_count(count);
        return buyer.ask<tutorial::WorldShopPB>(CMD_BLESSING_GIFTS_MODULE, CTS_BUY_WORLD_SHOP_ITEM, wish).err();
    };
    calendar::openNow(Season::LanternDays);
    const auto tabs = list();
    REQUIRE(tabs.shoplist_size() == 4);
    CHECK(std::ranges::count_if(tabs.shoplist(), [](const auto& tab) { return tab.use(); }) == 1);
    TestPlayer other{market, "bert"};
    REQUIRE(other.login() == 0);
    market.give(objectCateID::GOLD, 100'000);
    // market.give was used for the market's own player, so Bert's gold goes through the host with
    // his id.
    market.host->perform(other.id, [](Request& request) { Goods{request}.change(objectCateID::GOLD, 100'000); });
    for (const auto& tab : tabs.shoplist()) {
        const auto& good = tab.shopitem(0);
        const int most = static_cast<int>(good.limitdata().maxcount());
        // The closed branches are in the list too and show their goods, but buying there is
        // refused.
        if (!tab.use()) {
            CHECK(buy(market.player, good.shopid(), 1) == ErrDefine::Err_Shop_Close);
            continue;
        }
        // Rounds up, so that a small stock still allows one piece: 10 gives 3, and 1 gives 1.
        const int quarter = (most + 3) / 4;
        // One piece too many is refused as a whole and not cut down to the quarter. The full
        // quarter can be bought right after, so the refusal counted nothing.
        CHECK(buy(market.player, good.shopid(), quarter + 1) == ErrDefine::Err_Shop_Limit);
        CHECK(buy(market.player, good.shopid(), quarter) == 0);
        CHECK(buy(market.player, good.shopid(), 1) == ErrDefine::Err_Shop_Limit);
        const auto& after = list();
        // Copies the good out of the new list. The one in tabs is from before the purchase and
        // wouldn't show it.
        const auto seen = std::ranges::find_if(after.shoplist(), [](const auto& open) { return open.use(); })->shopitem(0);
        CHECK_FALSE(seen.canshop());
        CHECK(seen.limitdata().count() == quarter);
        // Leaves a single piece in stock, whoever bought the others. Bert has bought nothing so
        // far, yet two are too many for him and one is not. The update has no condition and
        // changes every row of the table.
        market.host->db().run("UPDATE world_shop SET count = ?", most - 1);  // others were quicker
        CHECK(buy(other, good.shopid(), 2) == ErrDefine::Err_Shop_Limit);
        CHECK(buy(other, good.shopid(), 1) == 0);
    }
}

TEST_CASE("a hero prays, comes back wiser, and a gift is there for his friends")
{
    Market market;
    market.give(objectCateID::GOLD, 1000);
    const auto ask = [&](int action, ObjectId hero, int activity) {
        tutorial::PrayPB wish;
        setObjectId(wish.mutable_heroid(), hero);
        setObjectId(wish.mutable_prayid(), {activity, 0});
        return market.player.ask<tutorial::MoonBayDataListPB>(CMD_HERO_MODULE, action, wish, action + 1);
    };
    const ObjectId hero = market.ask([](Request& request) { return heroes::all(request).front().id; });
    const auto state = [&] { return market.ask([&](Request& request) { return int(heroes::find(request, hero)->state()); }); };
    const auto wisdom = [&] {
        return market.ask([&](Request& request) {
            const auto found = heroes::find(request, hero);
            // Pairs compare the level first and the experience second, so level 2 with 50 is more
            // than level 1 with 900. Experience alone could seem to shrink when the hero rises.
            return std::pair{found->base().lv(), found->base().exp()};
        });
    };
    const auto before = wisdom();
    CHECK(ask(CTS_REQUEST_PRAY, hero, 9).err() == ErrDefine::Err_Pray_ID);
    // Same kind of hero, but with a private number that isn't his: both halves of the id have to
    // fit.
    CHECK(ask(CTS_REQUEST_PRAY, {hero.ObjectID, 77}, 1).err() == ErrDefine::Err_Not_Hero);
    CHECK(ask(CTS_REQUEST_PRAY, hero, 1).err() == 0);
    CHECK(state() == HeroState::Pray);
    CHECK(ask(CTS_REQUEST_PRAY, hero, 1).err() == ErrDefine::Err_Pray_Queue_Full);
    CHECK(ask(CTS_GET_PRAY_REWARD, hero, 1).err() == ErrDefine::Err_CanNot_Receive);
    // After two hours the prayer is done, but it keeps its place until the reward is taken. That
    // is why a new prayer now fails with another error than before.
    market.pass(2h);
    CHECK(ask(CTS_REQUEST_PRAY, hero, 1).err() == ErrDefine::Err_Not_Claimed_Reward);
    CHECK(ask(CTS_GET_PRAY_REWARD, hero, 1).err() == 0);
    CHECK(state() == HeroState::Idle);
    CHECK(wisdom() > before);
    CHECK(ask(CTS_GET_PRAY_REWARD, hero, 1).err() == ErrDefine::Err_CanNot_Receive);

    const auto gifts =
        market.player.ask<tutorial::BlessingGiftsListPB>(CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_BLESSING_GIFTS_LIST, tutorial::BlessingGiftsListPB{});
    REQUIRE(gifts.giftslist_size() == 1);
    const auto take = [&](TestPlayer& taker) {
        tutorial::BlessingGiftsPB wish;
        // The id comes from the list fetched once above, so the lord's second try and the
        // stranger's ask for the very same gift.
        wish.set_uniqueid(gifts.giftslist(0).uniqueid());
        return taker.ask<tutorial::BlessingGiftsPB>(CMD_BLESSING_GIFTS_MODULE, CTS_GET_BLESSING_GIFTS_REWARD, wish);
    };
    CHECK(take(market.player).rewardlist_size() == 1);
    CHECK(take(market.player).err() == ErrDefine::Err_CanNot_Receive);
    TestPlayer stranger{market, "bert"};
    REQUIRE(stranger.login() == 0);
    CHECK(take(stranger).err() == ErrDefine::Err_CanNot_Receive);
}

TEST_CASE("a lord is shown as many unopened gifts of the temple as he may open today")
{
    Market market;
    market.ask([](Request& request) {
        // Writes five gifts straight into the table, without five prayers. They last 24 hours from
        // now and belong to no alliance.
        for (int gift = 0; gift < 5; ++gift)
            request.db().run("INSERT INTO blessing (player, alliance, activity, until) VALUES (?, 0, 1, ?)", request.player,
                             (request.now + HostTime{24h}).count());
        return true;
    });
    const auto gifts = [&] {
        return market.player.ask<tutorial::BlessingGiftsListPB>(
            CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_BLESSING_GIFTS_LIST, tutorial::BlessingGiftsListPB{});
    };
    const auto shown = gifts();
    REQUIRE(shown.giftslist_size() == 3);
    for (const auto& gift : shown.giftslist()) {
        // The gift from the list is sent back as the wish, so it already carries the id that is
        // asked for.
        CHECK(market.player.ask<tutorial::BlessingGiftsPB>(CMD_BLESSING_GIFTS_MODULE, CTS_GET_BLESSING_GIFTS_REWARD, gift).err() == 0);
        // Opened gifts stay in the list. After the third only two of the five are unopened, so a
        // list of three couldn't be filled without them.
        CHECK(gifts().giftslist_size() == 3);
    }
}

TEST_CASE("a bag of gold is divided to the last coin, and what nobody takes comes home")
{
    Market market;
    market.ask([](Request& request) {
        // Adds the difference to what he has, which brings the level to exactly 5: from 1 it adds
        // 4, from 5 it adds 0.
        Goods{request}.changePlain({objectCateID::VIP_LV, 0}, 5 - Goods{request}.ownedCount(objectCateID::VIP_LV));
        Goods{request}.change(GoodsID::RedBagItem, 2);
        Goods{request}.change(GoodsID::RedBagCouponA, 1);
        Goods{request}.change(objectCateID::GOLD, 1000);
        return true;
    });
    const auto send = [&](int gold, int count, int coupon = 0, int channel = ChatType::COUNTRY_CHAT) {
        tutorial::RedPackSendPB wish;
        wish.set_coupon(coupon);
        wish.mutable_data()->set_totlemoney(gold);
        wish.mutable_data()->set_totlecount(count);
        wish.mutable_data()->set_type(channel);
        wish.mutable_data()->set_content("Here, catch");
        return market.player.ask<tutorial::RedPackSendPB>(CMD_ROULETTE_MODULE, CTS_SEND_RED_PACK, wish);
    };
    const double gold = market.owned(objectCateID::GOLD);
    // These five fail for different reasons: too little gold, more shares than coins, a negative
    // sum, a chat of an alliance that he doesn't have, and a coupon that he doesn't own. The check
    // after them shows that none took gold.
    CHECK(send(49, 5).err() != 0);
    CHECK(send(50, 51).err() != 0);
    CHECK(send(-50, 5).err() != 0);
    CHECK(send(50, 5, 0, ChatType::UNION_CHAT).err() == ErrDefine::Err_No_Alliance);
    CHECK(send(50, 5, GoodsID::RedBagCouponB).err() == ErrDefine::Err_Not_Enough);
    CHECK(market.owned(objectCateID::GOLD) == gold);

    const auto bag = send(500, 6);
    REQUIRE(bag.err() == 0);
    CHECK(market.owned(objectCateID::GOLD) == gold - 500);
    // One of the two bags is left, so the refused tries didn't use any up. The next line sends it
    // with the coupon, which puts in 200 although the wish says 0.
    CHECK(market.owned(GoodsID::RedBagItem) == 1);
    CHECK(send(0, 5, GoodsID::RedBagCouponA).data().totlemoney() == 200);

    std::int64_t taken = 0;
    const auto rob = [&](TestPlayer& taker) {
        tutorial::RedPackRobPB wish;
        wish.set_id(bag.redpackid());
        return taker.ask<tutorial::RedPackRobPB>(CMD_ROULETTE_MODULE, CTS_ROB_RED_PACK, wish);
    };
    // Three takers for six shares, so that something is left over to come home.
    for (const char* const name : {"bert", "cleo", "dora"}) {
        TestPlayer taker{market, name};
        REQUIRE(taker.login() == 0);
        const double had = market.owned(taker.id, objectCateID::GOLD);
        const auto got = rob(taker);
        CHECK(got.err() == 0);
        // The list holds the shares of all who have taken so far, with the newest last, so this
        // taker's own is at the end.
        const auto& share = got.data().data(got.data().data_size() - 1);
        CHECK(share.money() >= 1);
        CHECK(market.owned(taker.id, objectCateID::GOLD) == had + double(share.money()));
        // A second try is refused, and the line after it makes sure that it paid nothing either.
        CHECK(rob(taker).err() == ErrDefine::Err_CanNot_Receive);
        CHECK(market.owned(taker.id, objectCateID::GOLD) == had + double(share.money()));
        taken += share.money();
    }
    // Of another kingdom's bag nobody learns anything by guessing its number.
    TestPlayer stranger{market, "emil", 2};
    REQUIRE(stranger.login() == 0);
    const auto refused = rob(stranger);
    CHECK(refused.err() == ErrDefine::Err_Not_Member);
    CHECK_FALSE(refused.has_data());
    // One minute more than a day, so that the bags are surely over when the sender looks.
    market.comeBackAfter(24h + 1min);
    CHECK(rob(market.player).err() == ErrDefine::Err_Red_Pack_Had_Over);
    tutorial::MailList page;
    page.set_start(1);
    const auto letters = market.player.ask<tutorial::MailList>(CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_LIST, page);
    std::set<std::int64_t> home;
    for (const auto& letter : letters.mail())
        if (letter.messagetype() == MessageType::MAIL_RED_PACK_TIME_OUT)
            home.insert(letter.item(0).value());
    // Two letters bring gold back: all 200 of the coupon's bag, which nobody touched, and the rest
    // of the first. Had the three taken 90, 60 and 110, that would be 240. A set is used because
    // the order of the letters doesn't matter, and it holds one entry on both sides should the two
    // sums be equal.
    CHECK(home == std::set<std::int64_t>{200, 500 - taken});
}
