/*
 * Uses items, buys in the shop, shows purchase receipts and lets timed goods run out, and compares
 * what the player owns before and after. Bag adds the two requests, use() and buy(), to TestCity,
 * while give(), ask() and turn() change the host without such a request. Several checks rest on
 * the ones before them in the same test, since goods, gold and time carry over from step to step.
 */
#include "TestCity.h"

#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "host/buff/Buffs.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/player/Players.h"
#include "host/web/WebPage.h"
#include "net/Customer.h"
#include "proto/RechargePB.pb.h"
#include "proto/ShopPB.pb.h"

#include <fmt/format.h>

using namespace std::chrono_literals;

namespace {

constexpr int foodPackage = 90000;     // 5000 food
constexpr int gemPackage = 96000;      // one gem of many
constexpr int giftBag = 99000;         // several things at once
constexpr int vipPoints = 98000;       // 1000
constexpr int quarterOfOre = 42010;    // ore production +25 % for a day

// use() hands back just the error code, buy() the whole answer, because the tests also read the
// shelf and the manager in it. ore() is a fraction: +25 % counts as 0.25.
struct Bag : TestCity {
    int use(int item, int count = 1)
    {
        tutorial::UsePB wish;
        wish.set_useid(item);
        wish.set_count(count);
        player.heard.clear();
        return player.ask<tutorial::UsePB>(CMD_STORE_HOUSE, CTS_REQUEST_USE_OBJECT, wish).err();
    }
    tutorial::ShopPB buy(int good, int count = 1, bool use = false)
    {
        tutorial::ShopPB wish;
        wish.set_shopid(good);
        wish.set_count(count);
        wish.set_use(use);
        return player.ask<tutorial::ShopPB>(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, wish);
    }
    double ore()
    {
        return ask([](Request& request) { return additionPercentage(request, PropertyAdditionID::OreProduction); });
    }
};

} // namespace

TEST_CASE("items give what their table says, and are gone afterwards")
{
    Bag bag;
    bag.give(foodPackage, 3);
    bag.give(gemPackage, 2);
    bag.give(giftBag, 1);
    bag.give(vipPoints, 1);

    const double food = bag.owned(objectCateID::FOOD);
    // Four of three are refused as a whole: the two used next leave one, so nothing was taken
    // here.
    CHECK(bag.use(foodPackage, 4) == ErrDefine::Err_Not_Enough);
    CHECK(bag.use(foodPackage, 2) == 0);
    CHECK(bag.owned(objectCateID::FOOD) == doctest::Approx(food + 10000).epsilon(0.001));
    CHECK(bag.owned(foodPackage) == 1);

    CHECK(bag.use(gemPackage, 2) == 0);
    double gems = 0;
    // Which gem comes isn't known beforehand, so the whole range from 75000 to 75499 is added up.
    for (int gem = 75000; gem < 75500; ++gem)
        gems += bag.owned(gem);
    CHECK(gems == 2);

    const double hours = bag.owned(GoodsID::SpeedUp1Hour);
    CHECK(bag.use(giftBag) == 0);
    CHECK(bag.owned(GoodsID::SpeedUp1Hour) == hours + 5);

    // New points may turn into a level and leave fewer points, so the sum is only asked to be
    // different, not larger.
    const double points = bag.owned(objectCateID::VIP_EXP) + bag.owned(objectCateID::VIP_LV);
    CHECK(bag.use(vipPoints) == 0);
    CHECK(bag.owned(objectCateID::VIP_EXP) + bag.owned(objectCateID::VIP_LV) != points);

    // Speed-ups are used on a countdown, gold and soldiers not at all.
    for (const int item : {GoodsID::SpeedUp1Hour, objectCateID::GOLD, 80000, 0, -1})
        CHECK(bag.use(item) == ErrDefine::Err_Not_Enough);
    // One package is still there, so it is the negative count that is refused.
    CHECK(bag.use(foodPackage, -1) == ErrDefine::Err_Not_Enough);
}

TEST_CASE("a bonus item works for its time, twice as long when used twice")
{
    Bag bag;
    const double before = bag.ore();
    bag.give(quarterOfOre, 2);
    CHECK(bag.use(quarterOfOre) == 0);
    CHECK(bag.ore() == doctest::Approx(before + 0.25));
    CHECK(bag.use(quarterOfOre) == 0);
    CHECK(bag.ore() == doctest::Approx(before + 0.25));
    bag.turn(47h);
    CHECK(bag.ore() == doctest::Approx(before + 0.25));
    // 47 + 2 = 49 hours, one more than the two days that two items last.
    bag.turn(2h);
    CHECK(bag.ore() == doctest::Approx(before));
}

TEST_CASE("no item shortens a newcomer's peace, and fog doesn't lift a truce")
{
    constexpr int truceOf8Hours = 42000;
    constexpr int fogOfADay = 43000;
    Bag bag;
    bag.give(truceOf8Hours, 2);
    bag.give(fogOfADay, 1);
    bag.ask([](Request& request) {
        // Whatever peace the castle came with goes first, so that 7 * 24 = 168 hours stand at the
        // start.
        buffs::remove(request, PropertyAdditionID::WarFreeBuff);
        buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, 7 * 24h);
        return 0;
    });
    const auto hours = [&](int addition) {
        // Rounded to whole hours, so that the moments the test itself takes don't show.
        return bag.ask([=](Request& request) { return std::chrono::round<std::chrono::hours>(buffs::remaining(request, addition)).count(); });
    };
    CHECK(bag.use(truceOf8Hours) == 0);
    CHECK(hours(PropertyAdditionID::WarFreeBuff) == 7 * 24 + 8);
    CHECK(bag.use(fogOfADay) == 0);
    CHECK(hours(PropertyAdditionID::WarFreeBuff) == 7 * 24 + 8);
    // The fog's day is counted from the end of the truce: 168 + 8 + 24 = 200 hours. Counted from
    // now it would end inside the truce.
    CHECK(hours(PropertyAdditionID::StopInvestigateBuff) == 8 * 24 + 8);
    CHECK(bag.use(truceOf8Hours) == 0);
    // The longer fog doesn't count here: the truce goes on from its own 176 hours to 184.
    CHECK(hours(PropertyAdditionID::WarFreeBuff) == 7 * 24 + 16);
}

TEST_CASE("the shop sells for gold, one at a time or used at once, and never for less")
{
    Bag bag;
    tutorial::ShopPB wish;
    wish.set_managerid(objectCateID::SHOP_ITEM);
    const auto shelf = bag.player.ask<tutorial::ShopPB>(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_DATA, wish);
    REQUIRE(shelf.shopitem_size() > 0);
    CHECK(shelf.endtime() > shelf.systime());

    const auto& good = shelf.shopitem(0);
    const int item = static_cast<int>(good.result(0).key());
    const double price = static_cast<double>(good.cond(0).value());
    const double gold = bag.owned(objectCateID::GOLD);
    const double had = bag.owned(item);
    const auto bought = bag.buy(good.shopid(), 2);
    CHECK(bought.err() == 0);
    CHECK(bought.managerid() == objectCateID::SHOP_ITEM);
    CHECK(bought.shopitem_size() == shelf.shopitem_size());
    CHECK(bag.owned(objectCateID::GOLD) == gold - 2 * price);
    CHECK(bag.owned(item) == had + 2);
    CHECK(bag.buy(good.shopid(), 9000).err() == ErrDefine::Err_Shop_Cond);
    CHECK(bag.buy(good.shopid(), 0).err() != 0);

    constexpr int strongerArms = 122004;
    // The third argument has the good used at once, so it is the buff and not the bag that shows
    // the purchase.
    CHECK(bag.buy(strongerArms, 1, true).err() == 0);
    CHECK(bag.ask([](Request& request) { return buffs::has(request, PropertyAdditionID::TroopAttackBuff); }));

    wish.set_managerid(objectCateID::PVPLOST_SHOP_ITEM);
    CHECK(bag.player.ask<tutorial::ShopPB>(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_DATA, wish).err() == ErrDefine::Err_Shop_Close);
}

TEST_CASE("a castle's gift is had once, and only from its level on")
{
    Bag bag;  // the castle has level 9, and came with its gifts
    const int gold = static_cast<int>(bag.owned(objectCateID::GOLD));
    // The gifts start at level 1, so that of level ten is the first id plus 9, and levelTen - 1 is
    // the gift of level nine.
    const int levelTen = ShopGoods::L_CityLvShop.first + 9;
    CHECK(bag.buy(levelTen - 1).err() == ErrDefine::Err_CanNot_Receive);
    CHECK(bag.buy(levelTen).err() == ErrDefine::Err_Building_Lock);
    // Raises the castle directly in the database, without building, so that the gift is still to
    // be had, as the next purchase shows.
    bag.ask([](Request& request) {
        request.db().run("UPDATE building SET lv = 10 WHERE player = ? AND kind = ?", request.player, Build_Cate::Build_Castle);
        return true;
    });
    const auto answer = bag.buy(levelTen);
    CHECK(answer.err() == 0);
    REQUIRE(answer.shopitem_size() >= 10);
    CHECK(answer.shopitem(9).limitdata().count() == answer.shopitem(9).limitdata().maxcount());
    CHECK(bag.buy(levelTen).err() == ErrDefine::Err_CanNot_Receive);
    CHECK(bag.owned(objectCateID::GOLD) == gold);
}

TEST_CASE("a purchase brings its gold once, however often its receipt is shown")
{
    Bag bag;
    constexpr int product = 123102;  // 500 gold
    const double gold = bag.owned(objectCateID::GOLD), speedUps = bag.owned(46200);
    const auto buy = [&] {
        CommandMessage wish{CMD_GAME_MOREMONEY, CTS_MOREMONEY_RECHARGE};
        wish.WriteInt(product);
        bag.player.heard.clear();
        bag.player.net().sendCmdP(wish);
        return bag.player.waitFor(answerOf(CTS_MOREMONEY_RECHARGE));
    };
    // Until the host sells for play money, a purchase is answered with a 0 byte and brings no
    // gold.
    CHECK(buy().ReadByte() == 0);
    CHECK(bag.owned(objectCateID::GOLD) == gold);

    bag.host->sellsForPlayMoney = true;
    CommandMessage delivery = buy();
    CHECK(delivery.ReadByte() == 1);
    CHECK(delivery.ReadInt() == product);
    CHECK(delivery.ReadInt() == 500);
    CHECK(bag.owned(objectCateID::GOLD) == gold + 500);
    CHECK(bag.owned(46200) >= speedUps + 3);  // what comes with the gold

    const std::string receipt = fmt::format("{},a1b2c3,{},5", bag.player.id, product);
    const auto show = [&](const AccountKey& key) {
        return answerWeb(*bag.host, "/lowphp/verifyIAPReceipt.php", signedQuery(bag, key, "anna", "/lowphp/verifyIAPReceipt.php", receipt)).status;
    };
    // The same receipt is answered with 200 three times, yet the gold grows by 500 just once,
    // which makes 1000 with the 500 bought above.
    for (int i = 0; i < 3; ++i)
        CHECK(show(bag.player.key) == 200);
    CHECK(bag.owned(objectCateID::GOLD) == gold + 1000);
    CHECK(show(AccountKey::make()) == 403);
    CHECK(answerWeb(*bag.host, "/lowphp/verifyIAPReceipt.php", {{"data", receipt}}).status == 403);

    bag.turn();
    bag.player.listen();
    const auto lists = bag.player.all<tutorial::RechargeListPB>(answerOf(CTS_RECHARGE_LIST));
    REQUIRE_FALSE(lists.empty());
    // One purchase in play money and one receipt make 2, though the receipt was shown three times.
    CHECK(lists.back().rechargedata(1).rechargecount() == 2);
}

TEST_CASE("a holiday box costs gold to open, is one of its own, and is gone when its time is over")
{
    constexpr int box = 99801;  // 50 gold, two speed-ups of 3 hours
    Bag bag;
    bag.give(box, 1);
    bag.turn(1h);
    // An hour younger than the first, so the two run out at different times and are listed as two
    // entries.
    bag.give(box, 1);
    tutorial::StoreHouseMsg wish;
    wish.set_cate(4);
    const auto library = bag.player.ask<tutorial::StoreHouseMsg>(CMD_STORE_HOUSE, CTS_REQUEST_ITEM_STORE_HOUSE, wish);
    std::vector<tutorial::StoreHouseItemPB> boxes;
    for (const auto& item : library.item())
        if (item.objectid().objectid() == box)
            boxes.push_back(item);
    REQUIRE(boxes.size() == 2);
    CHECK(boxes[1].timeinfo().remaining() - boxes[0].timeinfo().remaining() == doctest::Approx(3600).epsilon(0.01));

    tutorial::UsePB use;
    use.set_useid(box);
    use.set_count(1);
    // The younger box is picked by its own id. Once it is open, the older one must not be taken in
    // its place.
    use.set_pid(boxes[1].objectid().privateid());
    const auto open = [&] { return bag.player.ask<tutorial::UsePB>(CMD_STORE_HOUSE, CTS_REQUEST_USE_OBJECT, use).err(); };
    // Brings the gold to exactly 100, up or down: 700 owned means a gift of -600.
    bag.give(objectCateID::GOLD, 100 - bag.owned(objectCateID::GOLD));
    const double hours = bag.owned(46400);
    CHECK(open() == 0);
    CHECK(open() == ErrDefine::Err_Not_Enough);  // that one is open
    CHECK(bag.owned(46400) == hours + 2);
    CHECK(bag.owned(objectCateID::GOLD) == 50);
    CHECK(bag.owned(box) == 1);
    // The older box is now 1 + 47 = 48 hours old.
    bag.turn(47h);
    CHECK(bag.owned(box) == 0);
}

TEST_CASE("a fleeting portal waits for two days, and whoever moves uses the one that would be gone first")
{
    constexpr int portal = SpecialItem::TIME_SENIOR_PORTIAL;
    Bag bag;
    bag.give(portal, 1);
    bag.turn(1h);
    bag.give(portal, 1);
    // Takes one portal away without saying which; it has to be the older.
    bag.give(portal, -1);
    // The first would be 48.5 hours old and gone, the second is 47.5. That one is still there
    // shows that the older was taken.
    bag.turn(47h + 30min);
    CHECK(bag.owned(portal) == 1);
    bag.turn(1h);
    CHECK(bag.owned(portal) == 0);
}

TEST_CASE("troops of one colour and arm share a banner, whichever is given")
{
    constexpr int given = 56005;  // of the sixth blue kind, on foot like the first
    // What is given under 56005 is kept under 56000, so nothing may show up under the first id.
    constexpr int shared = 56000;
    TestCity city;
    city.give(given, 10);
    CHECK(city.owned(shared) == 10);
    CHECK(city.owned(given) == 0);
}
