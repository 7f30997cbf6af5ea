/*
 * Gathers the goods of all shops into one lasting map, shows players their shelves and sells from
 * them. A purchase finds the good by its number, and payFor then checks the opening, the day's
 * draw, the prerequisites and the limit before it takes the price and notes the new count. Buying
 * goods then fills the bag, buying a speed-up shortens a countdown, and shops::useUp pays for an
 * item that is used at once. What a player has bought, which goods were drawn for him and which
 * shops a defeat has opened are kept in three database tables. Limits depend on the day or on the
 * number of the opening, so openingOf decides both whether a shop sells and which earlier
 * purchases still count.
 */
#include "host/shop/Shops.h"

#include "app/config/Certain.h"
#include "app/config/Table.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"

#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/bag/Items.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/event/Calendar.h"
#include "host/hero/Heroes.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "proto/ShopPB.pb.h"
#include "proto/SingleDataPB.pb.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <set>

// Every shop that has a table. What a good costs and holds, and how often one may buy it, stands there.
namespace {

using tutorial::ShopPB;
using namespace shops;

// Bounds the count that a player sends, before prices and contents are multiplied by it.
constexpr std::int64_t mostAtOnce = 9999;

// Alliances have rules of their own for what they sell, and gold isn't sold for gold: the prices of that table mean nothing.
constexpr std::array notForSale{
    ShopID{objectCateID::ALLIANCE_LOYALTY_SHOP_ITEM}, ShopID{objectCateID::ALLIANCE_FUND_SHOP_ITME}, ShopID{objectCateID::COIN_EXCHANGE_ITEM}};

constexpr ShopID goblin{objectCateID::GOBLIN_SHOP_ITEM};

// What only the host sells, in shops that are open for a while.
ShopRow readOffer(const TableRow& row)
{
    // The third field is the rate. With 1 these contents are certain, which soldAs() asks for.
    ResultList contents;
    for (const Pair& pair : row.pairs("Result"))
        contents.push_back({pair.key, pair.value, 1});
    return {.Index = row.integer("Index"),
            .Cond = row.pairs("Cond"),
            .Result = std::move(contents),
            .limitKind = InThisOffer,
            .limitCount = row.integer("LimitCount"),
            .ShopState = 0,
            .oldCond = row.pairs("oldCond"),
            .first = 0,
            .firstResult = {},
            .DetailTab = 0};
}

} // namespace

// Every shop with its goods, in the order of the shelf.
const std::map<ShopID, std::vector<ShopRow>>& shops::shelves()
{
    // Built once and not changed afterwards, so findGood() can keep pointers to the rows. A shop
    // that isn't for sale still gets its entry, only without goods from ShopLT: asking for it
    // shows an empty shelf, not a closed shop. Rows of L_HostShop are put behind those that a shop
    // has already.
    static const auto all = [] {
        std::map<ShopID, std::vector<ShopRow>> shops;
        for (const ShopID shop : ShopLT::ShopManager())
            for (auto& goods = shops[shop]; const ShopRow& good : ShopLT::ShopList(shop))
                if (!std::ranges::count(notForSale, shop))
                    goods.push_back(good);
        readTable("L_HostShop", [&shops](const TableRow& row) { shops[ShopID{row.integer("Shop")}].push_back(readOffer(row)); });
        return shops;
    }();
    return all;
}

namespace {

// The row belongs to shelves() and is only pointed to.
struct Good {
    ShopID shop;
    const ShopRow* row;
};

const Good* findGood(int good)
{
    // Goods are found by number alone, without their shop. If a number stood in two shops, emplace
    // would keep the first, that of the lower shop number.
    static const auto goods = [] {
        std::map<int, Good> byIndex;
        for (const auto& [shop, rows] : shelves())
            for (const ShopRow& row : rows)
                byIndex.emplace(row.Index, Good{shop, &row});
        return byIndex;
    }();
    const auto found = goods.find(good);
    return found == goods.end() ? nullptr : &found->second;
}

// What a lost battle, a dead hero and starved troops open, with the buff that tells of it.
constexpr std::array revengeShops{std::pair{objectCateID::PVPLOST_SHOP_ITEM, PropertyAdditionID::PVPLostShopBuff},
                                  std::pair{objectCateID::HERO_DEATH_SHOP_ITEM, PropertyAdditionID::HeroDeathShopBuff},
                                  std::pair{objectCateID::TROOP_DEATH_SHOP_ITEM, PropertyAdditionID::TroopDeathShopBuff}};

int buffOf(int shop)  // 0 for any other shop
{
    const auto found = std::ranges::find(revengeShops, shop, [](const auto& entry) { return entry.first; });
    return found == revengeShops.end() ? 0 : found->second;
}

// When a shop is open. Limits "in this offer" count under its number, which never comes back.
struct Opening {
    // Stored with each limited purchase and compared in bought(): another number means that the
    // count starts from 0.
    std::int64_t id;
    HostTime begin, end;
};

std::optional<Opening> openingOf(const Request& request, ShopID shop)
{
    // This shop follows the calendar and is the same for all players. The occasion's own number
    // serves as the number of the opening.
    if (shop == goblin) {
        const auto occasion = calendar::current(Season::GoblinShop, request.now);
        return occasion ? std::optional(Opening{occasion->id, occasion->begin, occasion->end}) : std::nullopt;
    }
    if (buffOf(static_cast<int>(shop))) {
        // Such a shop is open for one player at a time, as long as his row has an end that still
        // lies ahead. At the very moment of the end it is closed.
        auto row = request.db().query("SELECT begin, end FROM shop_open WHERE player = ? AND shop = ? AND end > ?", request.player,
                                      static_cast<int>(shop), request.now.count());
        if (!row.step())
            return std::nullopt;
        const auto begin = row.get<std::int64_t>(0);
        // The begin doubles as the number of the opening. openRevenge() keeps it while the shop is
        // open, so a longer opening still counts the same purchases.
        return Opening{begin, HostTime{begin}, row.get<HostTime>(1)};
    }
    // It closes at midnight and opens again at once, so that limits of a day are seen anew.
    const HostTime midnight = std::chrono::days{players::dayOf(request.now)};
    // The number is 0 on every day, so in these shops a limit "in this offer" never starts anew,
    // while one of each day does.
    return Opening{0, midnight, midnight + std::chrono::days{1}};
}

// What the buyer must have reached, and what is paid.
GeneralLogic::SeparatedCond condOf(const ShopRow& good)
{
    // A pair with this key is a prerequisite that is checked and not paid. The other pairs come
    // back as items, the price.
    static constexpr std::array reached{specialID::BuildingID};
    return GeneralLogic::SeparateCond(good.Cond, reached);
}

// Gives what still counts towards the limit. An outdated row isn't deleted but read as 0, and the
// next purchase overwrites it: with 5 bought yesterday under a limit of each day, this gives 0,
// and buying 2 today stores 2. A limit that holds for ever looks at neither the day nor the
// opening.
std::int64_t bought(const Request& request, const ShopRow& good, std::int64_t opening)
{
    auto row = request.db().query("SELECT count, day, opening FROM shop_bought WHERE player = ? AND good = ?", request.player, good.Index);
    if (!row.step() || (good.limitKind == EachDay && row.get<std::int64_t>(1) != players::dayOf(request.now)) ||
        (good.limitKind == InThisOffer && row.get<std::int64_t>(2) != opening))
        return 0;
    return row.get<std::int64_t>(0);
}

void addPairs(google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>& list, int key, double value)
{
    auto* pair = list.Add();
    pair->set_key(key);
    pair->set_value(std::llround(value));
}

// Some of the arena's goods lie there by luck: drawn for each player, anew each day.
struct ChanceRow {
    int Index;
    double Probability;

    static ChanceRow read(const TableRow& row) { return {row.integer("Index"), row.number("Probability")}; }
};
const Table<ChanceRow>& chances()
{
    static const Table<ChanceRow> table{"L_ArenaShop", &ChanceRow::Index};
    return table;
}

// The first call of a day draws and stores, and later calls read the stored goods, so the shelf
// and the purchase agree on what lies there. It is the rows of today that tell of a draw: without
// any, a draw is due.
std::set<int> drawnGoods(const Request& request)
{
    const std::int64_t today = players::dayOf(request.now);
    std::set<int> goods;
    auto known = request.db().query("SELECT good FROM shop_drawn WHERE player = ? AND day = ?", request.player, today);
    while (known.step())
        goods.insert(known.get<int>(0));
    if (!goods.empty())
        return goods;
    // The key of this table is player and good, without the day. Rows of earlier days must go
    // first, or the INSERT below would collide with a good that was drawn before.
    request.db().run("DELETE FROM shop_drawn WHERE player = ?", request.player);
    for (const ChanceRow& row : chances().rows())
        if (chance::happens(row.Probability)) {
            goods.insert(row.Index);
            request.db().run("INSERT INTO shop_drawn (player, good, day) VALUES (?, ?, ?)", request.player, row.Index, today);
        }
    return goods;
}

// Goods without a row in the table of chances, or with a probability of 1 or more, are there for
// everybody and need no draw. For the others this may write to the database, even when a player
// merely looks at the shelf.
bool isOnShelf(const Request& request, const ShopRow& good)
{
    const ChanceRow* const row = chances().find(good.Index);
    return !row || row->Probability >= 1 || drawnGoods(request).contains(good.Index);
}

// The whole shelf; nothing while the shop is closed.
std::optional<ShopPB> shelf(const Request& request, ShopID shop)
{
    // Also nothing for a shop number that has no entry in shelves().
    const auto opening = openingOf(request, shop);
    const auto goods = shelves().find(shop);
    if (!opening || goods == shelves().end())
        return std::nullopt;
    ShopPB answer;
    answer.set_managerid(static_cast<int>(shop));
    const auto times = due::info(request.now, opening->begin, opening->end);
    // The present moment goes through due::info as well, so that it is expressed in the same way
    // as the two times below.
    answer.set_systime(due::info(request.now, request.now, request.now).begintime());
    answer.set_begintime(times.begintime());
    answer.set_endtime(times.endtime());
    for (const ShopRow& good : goods->second) {
        if (!isOnShelf(request, good))
            continue;
        auto* item = answer.add_shopitem();
        item->set_shopid(good.Index);
        item->set_detailtab(good.DetailTab);
        for (const Pair& pair : good.Cond)
            addPairs(*item->mutable_cond(), pair.key, pair.value);
        for (const Pair& pair : good.oldCond)
            addPairs(*item->mutable_oldcond(), pair.key, pair.value);
        for (const Result& result : good.Result)
            addPairs(*item->mutable_result(), result.key, result.value);
        // An unlimited good goes out without any limit data, so its absence is what marks it.
        if (good.limitKind != Unlimited) {
            item->mutable_limitdata()->set_count(bought(request, good, opening->id));
            item->mutable_limitdata()->set_maxcount(good.limitCount);
        }
    }
    return answer;
}

void tellShelf(Request& request, const ShopPB& wish)
{
    const auto answer = shelf(request, ShopID{wish.managerid()});
    if (!answer) {
        ShopPB closed;
        closed.set_managerid(wish.managerid());
        request.refuse(closed, ErrDefine::Err_Shop_Close);
    }
    request.reply(*answer);
}

// Some goods are only for those who don't have something: a price of 0 of it says so. After the first he has it.
bool isForbidden(const Request& request, const PairList& cond, std::int64_t count)
{
    // Only heroes are looked at: a price of 0 for anything else forbids nothing. Two of such a
    // good are refused even to a player without the hero, since the second would come when he has
    // him.
    return std::any_of(cond.begin(), cond.end(), [&](const Pair& pair) {
        return pair.value == 0 && ItemLibClassify::GetCateIDOID(pair.key) == objectCateID::HERO && (count > 1 || heroes::has(request, pair.key));
    });
}

// Takes the price. An error code, or 0.
int payFor(Request& request, const Good& sold, std::int64_t count)
{
    // All checks come before the price is taken, and the count is written only after the payment
    // has succeeded, so an error code from here means that nothing was paid or noted.
    const ShopRow& good = *sold.row;
    const auto opening = openingOf(request, sold.shop);
    if (!opening || !isOnShelf(request, good))
        return ErrDefine::Err_Shop_Close;
    const auto cond = condOf(good);
    // NotCond is the one state that lets the purchase go on. Any other state counts as a building
    // that is missing.
    if (BuildingLogic::checkBuildingCond(HostCity{request}, cond.prerequisites).state != OperateState::NotCond ||
        isForbidden(request, cond.items, count))
        return ErrDefine::Err_Building_Lock;
    // It is all or nothing: with a limit of 5 and 3 bought, 2 more pass, while 3 are refused and
    // not cut down to 2.
    const std::int64_t before = bought(request, good, opening->id);
    if (good.limitKind != Unlimited && before + count > good.limitCount)
        return cond.items.empty() ? ErrDefine::Err_CanNot_Receive : ErrDefine::Err_Shop_Limit;  // a gift, or goods
    // The price of one times the count: 3 goods at 40 make 120. A gift has no items, so its price
    // stays empty.
    PairList price;
    for (const Pair& pair : cond.items)
        price.set(pair.key, pair.value * static_cast<double>(count));
    if (!Goods{request}.pay(price))
        return price.contains(objectCateID::GOLD) ? ErrDefine::Err_Shop_Cond : ErrDefine::Err_Not_Enough;
    // Unlimited goods leave no row. For the others the row also takes the present day and opening,
    // by which bought() judges later whether the count still holds.
    if (good.limitKind != Unlimited)
        request.db().run("INSERT OR REPLACE INTO shop_bought (player, good, count, day, opening) VALUES (?, ?, ?, ?, ?)", request.player, good.Index,
                         before + count, players::dayOf(request.now), opening->id);
    return ErrDefine::Err_None;
}

// Takes the price, and says what was bought.
const Good& pay(Request& request, const ShopPB& wish)
{
    // The checks below rely on refuse() not returning, since the good is used right after them.
    // The answer is filled step by step, so that a refusal names the good, and its shop too once
    // that is known.
    const Good* const good = findGood(wish.shopid());
    ShopPB answer;
    answer.set_shopid(wish.shopid());
    if (!good || wish.count() < 1 || wish.count() > mostAtOnce)
        request.refuse(answer, ErrDefine::Err_Shop_Close);
    answer.set_managerid(static_cast<int>(good->shop));
    if (const int err = payFor(request, *good, wish.count()))
        request.refuse(answer, err);
    return *good;
}

void buyGoods(Request& request, const ShopPB& wish)
{
    const auto& [shop, row] = pay(request, wish);
    Goods goods{request, SystemCate::ShopSys};
    // The contents go into the bag before anything is used, since the use below takes them from
    // there.
    items::unpack(goods, row->Result, wish.count());
    if (shop == ShopID{objectCateID::SHOP_ITEM})
        deeds::count(request, TaskClass::ITEM_BOUGHT, static_cast<double>(wish.count()));
    // Read after the payment, so the limits shown include this purchase. The shelf can't be
    // missing: payFor has just found the same shop open at the same request.now.
    ShopPB answer = *shelf(request, shop);
    answer.set_shopid(row->Index);
    // Uses the whole purchase: a good that holds 2 of an item, bought 3 times, uses 6. The first
    // item that can't be used ends the request with its error.
    if (wish.use())
        for (const Result& result : row->Result)
            if (const int err = items::use(request, result.key, std::llround(result.value) * wish.count()))
                request.refuse(answer, err);
    request.reply(answer);
}

// Buys time without passing through the bag: the seconds of the items are taken from the countdown
// directly, and the items themselves are never given out.
void buySpeedUp(Request& request, const ShopPB& wish)
{
    const auto& [shop, row] = pay(request, wish);
    ShopPB answer = *shelf(request, shop);
    const auto countdown = due::find(request, wish.timeid());
    // Only a countdown whose kind has something set in its changed field may be moved.
    if (!countdown || !DueKind::of(countdown->kind).changed)
        request.refuse(answer, ErrDefine::Err_Not_Found_TimeID);
    std::chrono::seconds saved{0};
    for (const Result& result : row->Result) {
        const auto time = ObjectLT::speedUpTimes().find(result.key);
        if (time == ObjectLT::speedUpTimes().end())
            request.refuse(answer, ErrDefine::Err_Not_Enough);
        // Seconds of one item, times how many the good holds, times how many are bought: 300
        // seconds, 2 in the good and 3 bought save 1800.
        saved += std::chrono::seconds{time->second} * std::llround(result.value) * wish.count();
    }
    // The end never moves into the past. With 20 minutes left and 30 saved it ends now, and the
    // other 10 are lost.
    due::moveEnd(request, *countdown, std::max(request.now, countdown->end - saved));
    request.reply(answer);
}

// Day and opening are no part of a key, so there is one row for each player and good, or player
// and shop, and a newer one takes the place of the older. bought() and drawnGoods() depend on
// this.
const Feature shopFeature{R"(
    CREATE TABLE IF NOT EXISTS shop_bought (
        player INTEGER NOT NULL,
        good INTEGER NOT NULL,
        count INTEGER NOT NULL,
        day INTEGER NOT NULL,
        opening INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (player, good)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS shop_drawn (
        player INTEGER NOT NULL,
        good INTEGER NOT NULL,
        day INTEGER NOT NULL,
        PRIMARY KEY (player, good)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS shop_open (
        player INTEGER NOT NULL,
        shop INTEGER NOT NULL,
        begin INTEGER NOT NULL,
        end INTEGER NOT NULL,
        PRIMARY KEY (player, shop)) WITHOUT ROWID;
)",
                          {{{CMD_SHOP_MODULE, CTS_REQUEST_SHOP_DATA}, handle(tellShelf)},
                           {{CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY}, handle(buyGoods)},
                           {{CMD_SHOP_MODULE, CTS_GET_AND_USE_SPEED_ITEM}, handle(buySpeedUp)}}};

// New cities once began with the gift of castle level 1 as fetched, so nobody has ever had it.
const WorldChange firstCastleGift{"2027-01-01 the first castle gift waits for everybody", "DELETE FROM shop_bought WHERE good = 125000;"};

} // namespace

// Walks through the goods in the order of the table and marks the first lv of them, so that order
// must follow the castle levels. With lv 3 the first three are marked; with 0 or less, none.
void shops::markCastleRewards(Request& request, int lv)
{
    const ShopID shop{objectCateID::CITY_LV_REWARD_SHOP_ITEM};
    for (const GoodID good : ShopLT::GetShopIDList(shop)) {
        if (lv-- <= 0)
            return;
        const ShopRow& row = certain(ShopLT::GetGood(shop, good));
        // Storing the full limit leaves nothing to fetch. The opening is left at its default of 0,
        // the number of shops that open each day. This is a plain INSERT, which fails on a row
        // that is there already, so the player must not have any for these goods yet.
        request.db().run("INSERT INTO shop_bought (player, good, count, day) VALUES (?, ?, ?, ?)", request.player, row.Index, row.limitCount,
                         players::dayOf(request.now));
    }
}

int shops::soldAs(int goodToBuy)
{
    const Good* const good = findGood(goodToBuy);
    // All three must hold: a single kind of content, exactly one of it, and a rate of at least 1,
    // so that it is certain. Two of an item, or one by luck, give 0.
    const bool isOne = good && good->row->Result.size() == 1 && good->row->Result.front().value == 1 && good->row->Result.front().rate >= 1;
    return isOne ? good->row->Result.front().key : 0;
}

int shops::useUp(Request& request, int item, int goodToBuy, std::int64_t count)
{
    // Without a good to buy, the item is paid from what the player owns.
    if (goodToBuy == 0)
        return Goods{request}.pay(item, static_cast<double>(count)) ? ErrDefine::Err_None : ErrDefine::Err_Not_Enough;
    // It must hold just this, or a cheap chest would pay for a dear tool.
    if (soldAs(goodToBuy) != item)
        return ErrDefine::Err_Shop_Close;
    // The good exists here, because soldAs() has just found the item in it; this holds as long as
    // item isn't 0, its answer for an unknown good. Nothing is put into the bag: the caller
    // applies the item's effect.
    return payFor(request, *findGood(goodToBuy), count);
}

void shops::restock(const Request& request, int shop)
{
    // Takes the goods from ShopLT, so those added by L_HostShop keep their counts. With the drawn
    // rows gone, drawnGoods() draws again as soon as the player has none left for today.
    for (const GoodID good : ShopLT::GetShopIDList(ShopID{shop}))
        for (const char* const kept :
             {"DELETE FROM shop_bought WHERE player = ? AND good = ?", "DELETE FROM shop_drawn WHERE player = ? AND good = ?"})
            request.db().run(kept, request.player, static_cast<int>(good));
}

// Who loses again while it is open finds it open for longer, but not filled anew.
void shops::openRevenge(Request& request, int shop)
{
    constexpr HostTime length = std::chrono::days{1};
    // Expects one of revengeShops, since only for those does openingOf() read the row written
    // below. A shop opened at 10:00 and again at 18:00 keeps 10:00 as its begin and closes at
    // 18:00 the next day. Once it has closed, the begin is the present moment, and so limits in
    // the offer start afresh.
    const auto opening = openingOf(request, ShopID{shop});
    request.db().run("INSERT OR REPLACE INTO shop_open (player, shop, begin, end) VALUES (?, ?, ?, ?)", request.player, shop,
                     (opening ? opening->begin : request.now).count(), (request.now + length).count());
    tutorial::SingleDataPB news;
    news.set_key(buffOf(shop));
    news.set_value(1);
    request.push(CMD_BUFF_MODULE, STC_ADD_SHOPBUFF, news);
}
