/*
 * Sells gold and goods, lists what is on offer and rewards the levels reached by buying. A
 * purchase comes either as a command from the game, through recharge, or as a signed receipt over
 * the web, through verifyReceipt; both end in deliver. The purchase table is the common record
 * from which limits, counts and level points are worked out, so deliver writes its row before
 * anything else. recharge_given holds the points up to which levels have been rewarded. Neither
 * way sells unless the host has sellsForPlayMoney set.
 */
#include "app/config/Table.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/recharge/RechargeRules.h"
#include "host/alliance/Alliances.h"
#include "host/bag/Items.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/core/Pairs.h"
#include "host/event/Calendar.h"
#include "host/vip/MonthlyVip.h"
#include "host/web/SignedQuery.h"
#include "proto/RechargeAmount.pb.h"
#include "proto/RechargePB.pb.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

// Gold for money. Here the money is play money: whoever has a real store puts its check in `deliver`'s way.
namespace {

constexpr int giftForFriends = 46200;  // an hour, for everybody in the buyer's alliance

struct ProductRow {
    int ID;
    std::string ProductID;
    double Price;  // US dollars
    int Gold;
    int Bonus;     // per cent, already in the gold
    int MaxCount;  // 0: as often as one likes
    int Activity;  // the offer that it belongs to
    PairList Other;

    // The values are matched to the fields by position, so a new field needs its value at the same
    // place here.
    static ProductRow read(const TableRow& row)
    {
        return {row.integer("ID"),    row.text("ProductID"),   row.number("Price"),     row.integer("Gold"),
                row.integer("Bonus"), row.integer("MaxCount"), row.integer("Activity"), row.pairsOrNone("Other")};
    }
};
const Table<ProductRow>& products()
{
    static const Table<ProductRow> table{"L_RechargeProduct", &ProductRow::ID};
    return table;
}

// Without since, the purchases of his whole life count.
int timesBought(const Request& request, const ProductRow& product, HostTime since = {})
{
    return request.db()
        .value<int>("SELECT count(*) FROM purchase WHERE player = ? AND product = ? AND time >= ?", request.player, product.ID, since.count())
        .value_or(0);
}

// The limited offer that a product is part of, while that is open.
std::optional<Occasion> offerOf(const Request& request, const ProductRow& product)
{
    const auto offers = calendar::open(Season::GoldOffer, request.now);
    // An offer's content holds the number that products name as their Activity.
    const auto found = std::ranges::find(offers, product.Activity, &Occasion::content);
    return found == offers.end() ? std::nullopt : std::optional{*found};
}

// What is limited is limited within its offer.
bool isSoldOut(const Request& request, const ProductRow& product, const std::optional<Occasion>& offer)
{
    // Counting starts with the offer: whoever bought 3 of 3 in an earlier one starts again from 0.
    // Without an offer the limit holds for life, and a MaxCount of 0 skips the count.
    return product.MaxCount > 0 && timesBought(request, product, offer ? offer->begin : HostTime{}) >= product.MaxCount;
}

struct Level {
    int lv = 1;
    std::int64_t exp = 0;  // within the level
};
// Pays for one level after the other. If the first costs 100 and the second 200, 250 points give
// level 2 with 150 left. At the highest level the rest just piles up.
Level levelAt(std::int64_t points)
{
    Level level{1, points};
    while (level.lv < ShopLT::GetGoeGoldMaxLv() && level.exp >= ShopLT::GetEXP(level.lv))
        level.exp -= ShopLT::GetEXP(level.lv++);
    return level;
}
std::int64_t pointsOf(const Request& request)
{
    // Whole points only: gold that falls short of the next one waits for later purchases.
    return request.db().value<std::int64_t>("SELECT sum(gold) FROM purchase WHERE player = ?", request.player).value_or(0) / goldForAPoint;
}

tutorial::RechargeListPB list(const Request& request)
{
    tutorial::RechargeListPB list;
    const Level level = levelAt(pointsOf(request));
    list.set_lv(level.lv);
    list.set_exp(level.exp);
    list.set_closed(!request.host().sellsForPlayMoney);
    bool first = true;
    for (const ProductRow& row : products().rows()) {
        const auto offer = offerOf(request, row);
        const int count = timesBought(request, row);
        // Worked out before the row may be skipped, so that a purchase of something no longer on
        // offer, or made before the shop was closed, still counts as the first.
        first = first && count == 0;
        // A closed shop still sends level and progress, but no products. Otherwise a product shows
        // if its offer is open or it belongs to the usual one.
        if (list.closed() || (!offer && row.Activity != usualOffer))
            continue;
        auto* product = list.add_rechargedata();
        product->set_id(row.ID);
        product->set_productid(row.ProductID);
        product->set_originalamount(row.Price);
        product->set_toamount(row.Gold);
        product->set_scales(row.Bonus);
        addPairs(*product->mutable_other(), row.Other);
        product->set_fixed(!offer);
        if (offer)
            *product->mutable_timeinfo() = offer->info(request.now);
        // Set after the offer's info, because that assignment replaces the whole message.
        product->mutable_timeinfo()->set_activityid(row.Activity);
        product->set_rechargecount(count);
        // The count that the limit is compared with, as in isSoldOut; the one above is for life.
        product->mutable_limitdata()->set_count(offer ? timesBought(request, row, offer->begin) : count);
        product->mutable_limitdata()->set_maxcount(row.MaxCount);
    }
    list.set_first(first);
    return list;
}

void tellList(Request& request)
{
    request.push(CMD_SHOP_MODULE, answerOf(CTS_RECHARGE_LIST), list(request));
}

void tellAmounts(Request& request)
{
    request.reply(tutorial::RechargeAmountPB{});
}

// A refusal is a 0 and the error in one byte, where deliver starts its answer with a 1.
void fail(CommandMessage& answer, int err)
{
    answer.WriteByte(0);
    answer.WriteByte(static_cast<std::uint8_t>(err));
}

// What belongs to the levels that he has reached since the last time.
void giveLevels(Request& request, Goods& goods)
{
    const std::int64_t given = request.db().value<std::int64_t>("SELECT points FROM recharge_given WHERE player = ?", request.player).value_or(0),
                       now = pointsOf(request);
    // No new points, so nothing to give and nothing to write.
    if (given == now)
        return;
    // A level's reward is due on leaving it: going from 2 to 4 gives those of 2 and 3. Several
    // levels at once are all paid, and a level without a reward is passed over.
    for (int lv = levelAt(given).lv; lv < levelAt(now).lv; ++lv)
        if (const ResultList* reward = ShopLT::GetGoldReward(lv))
            items::unpack(goods, *reward);
    request.db().run("INSERT OR REPLACE INTO recharge_given (player, points) VALUES (?, ?)", request.player, now);
}
// Catches up with points that did not change through deliver, which gives its levels at once.
const PlayerCame came{[](Request& request) {
    Goods goods{request, SystemCate::RechargySys};
    giveLevels(request, goods);
}};

// A point once asked for ten times the gold: who has bought some rises when he comes.
const WorldChange cheaperLevels{"2027-01-02 a recharge point is one gold", R"(
    INSERT OR IGNORE INTO recharge_given (player, points) SELECT player, sum(gold) / 10 FROM purchase GROUP BY player;
)"};

// One delivery for each purchase. `receipt` names it for good: the same one brings nothing again.
void deliver(Request& request, const ProductRow& product, const std::string& receipt)
{
    // First of all, since receipt is unique: a repeated one fails here before any goods are given.
    // An empty receipt becomes null, which SQLite allows any number of times in a unique column,
    // so purchases without one do not collide.
    request.db().run("INSERT INTO purchase (player, product, gold, receipt, time) VALUES (?, ?, ?, nullif(?, ''), ?)", request.player, product.ID,
                     product.Gold, receipt, request.now.count());
    Goods goods{request, SystemCate::RechargySys};
    goods.change(objectCateID::GOLD, product.Gold);
    goods.gain(product.Other);
    // Needs the row written above, as pointsOf adds up the purchases.
    giveLevels(request, goods);
    monthlyVip::add(request, product.Gold);
    if (const std::int64_t aid = alliances::of(request.db(), request.player))
        alliances::present(request, aid, giftForFriends);
    request.sendGoods();

    CommandMessage message{CMD_GAME_MOREMONEY, answerOf(CTS_MOREMONEY_RECHARGE), request.player};
    message.WriteByte(1);
    message.WriteInt(product.ID);
    message.WriteInt(product.Gold);
    request.send(std::move(message));
    // Sent unasked, because counts, limits and level have changed with the purchase.
    tellList(request);
}

void recharge(Request& request, CommandMessage& wish)
{
    const ProductRow* const product = products().find(wish.ReadInt());
    // An unknown number leaves product null, and each step up to the refusal checks for that.
    const auto offer = product ? offerOf(request, *product) : std::nullopt;
    const bool isForSale = product && (offer || product->Activity == usualOffer) && !isSoldOut(request, *product, offer);
    // refuse must not come back: the delivery below uses product without another check.
    if (!request.host().sellsForPlayMoney || !isForSale)
        request.refuse(ErrDefine::Err_Not_Enough);
    deliver(request, *product, "");
    // deliver has sent the answer itself, by request.send.
    request.markAnswered();
}

// What the game of a phone sends once its store has been paid: "player,receipt,product,price", signed by the player. It goes
// on sending until it hears that the purchase is known.
WebReply verifyReceipt(Host& host, const WebQuery& query)
{
    const auto receipt = readSigned(host, query, ",", 0);
    if (!host.sellsForPlayMoney || !receipt || receipt->parts.size() != 4 || receipt->parts[1].empty())
        return {403, "{}"};
    // Stays 0 if the text does not begin with a number, and is then looked up like any other.
    int id = 0;
    std::from_chars(receipt->parts[2].data(), receipt->parts[2].data() + receipt->parts[2].size(), id);
    const ProductRow* const product = products().find(id);
    if (!product)
        return {403, "{}"};
    // A known receipt skips the delivery and gets the same 200, which ends the phone's repeating.
    // If the delivery fails, the 503 makes it try again later.
    if (!host.db().query("SELECT 1 FROM purchase WHERE receipt = ?", receipt->parts[1]).step() &&
        !host.perform(receipt->player, [&](Request& request) { deliver(request, *product, receipt->parts[1]); }))
        return {503, "{}"};
    return {200, "{}"};
}
const WebPage receipts{"/lowphp/verifyIAPReceipt.php", verifyReceipt};

// The purchase command is read and answered in raw bytes, so it brings fail for its refusals; the
// other two answer with protobuf messages.
const Feature rechargeFeature{R"(
    CREATE TABLE IF NOT EXISTS purchase (
        id INTEGER PRIMARY KEY,
        player INTEGER NOT NULL,
        product INTEGER NOT NULL,
        gold INTEGER NOT NULL,
        receipt TEXT UNIQUE,
        time INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS purchase_player ON purchase(player);
    CREATE TABLE IF NOT EXISTS recharge_given (
        player INTEGER PRIMARY KEY,
        points INTEGER NOT NULL);
)",
                              {{{CMD_SHOP_MODULE, CTS_RECHARGE_LIST}, handle(list)},
                               {{CMD_GAME_MOREMONEY, CTS_REQUEST_AMMOUNT_RECHARGE}, handle<tutorial::RechargeAmountPB>(tellAmounts)},
                               {{CMD_GAME_MOREMONEY, CTS_MOREMONEY_RECHARGE}, handleRaw(recharge, fail)}}};

} // namespace
