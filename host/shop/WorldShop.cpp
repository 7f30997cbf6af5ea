/*
 * While the calendar has the market open, goods are sold from a stock that all players share.
 * world_shop counts what has gone to everybody, world_bought what one player took, and leftFor
 * turns both into what he may still buy. The list and the purchase ask the same isOpen and
 * leftFor, so they agree on what can be had. After a sale both tallies are raised and the buyer is
 * sent a new list.
 */
#include "app/config/Table.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Pairs.h"
#include "host/event/Calendar.h"
#include "host/player/Players.h"
#include "proto/WorldShopPB.pb.h"

#include <algorithm>
#include <cmath>
#include <optional>

// The market of Lantern Days. Its four branches open one after the other, six hours each, and what one player buys the
// others can't have: a quarter of each good at most.
namespace {

using namespace std::chrono_literals;
using tutorial::WorldShopListPB;
using tutorial::WorldShopPB;

constexpr int branches = 4;
constexpr HostTime length = 6h;
// At branch - 1. The fourth opens at midnight and so comes first in the day, though last in the
// list. With six hours each they fill the day without gap or overlap.
constexpr HostTime begins[branches]{6h, 12h, 18h, 0h};  // of the day

struct GoodRow {
    int Index;
    int Branch;  // from 1
    PairList Cond, oldCond;
    PairList Result;
    int LimitAll;

    static GoodRow read(const TableRow& row)
    {
        return {row.integer("Index"), row.integer("Branch"), row.pairs("Cond"), row.pairs("oldCond"), row.pairs("Result"), row.integer("LimitAll")};
    }
};

const Table<GoodRow>& goodsOfMarket()
{
    static const Table<GoodRow> table{"L_WorldShop", &GoodRow::Index};
    return table;
}

// The day number counted as days, plus the hour of the branch: on day 100 the second one begins at
// 100 days and 12 hours. The branch must be 1 to 4, as it indexes begins.
HostTime beginToday(const Request& request, int branch)
{
    return std::chrono::days{players::dayOf(request.now)} + begins[branch - 1];
}

// The end doesn't belong to it: at 12:00 sharp the first branch is closed and the second open.
bool isOpen(const Request& request, int branch)
{
    const HostTime begin = beginToday(request, branch);
    return begin <= request.now && request.now < begin + length;
}

std::int64_t sold(const Request& request, const Occasion& market, int good)
{
    return request.db().value<std::int64_t>("SELECT count FROM world_shop WHERE occasion = ? AND good = ?", market.id, good).value_or(0);
}

// The smaller of the player's own rest and that of the stock. The quarter is rounded up: of 10 a
// player may have (10 + 3) / 4 = 3. If he has bought 1 and 9 are sold in all, his own rest is 2,
// but only 1 is left.
std::int64_t leftFor(const Request& request, const Occasion& market, const GoodRow& good)
{
    constexpr int leastBuyers = 4;
    const std::int64_t own =
        (good.LimitAll + leastBuyers - 1) / leastBuyers -
        request.db()
            .value<std::int64_t>("SELECT count FROM world_bought WHERE player = ? AND good = ? AND occasion = ?", request.player, good.Index,
                                 market.id)
            .value_or(0);
    return std::min(own, good.LimitAll - sold(request, market, good.Index));
}

WorldShopListPB shopRecord(const Request& request)
{
    WorldShopListPB answer;
    // Out of season the list is empty, without even its four tabs.
    const auto market = calendar::current(Season::LanternDays, request.now);
    if (!market)
        return answer;
    for (int branch = 1; branch <= branches; ++branch) {
        auto& tab = *answer.add_shoplist();
        const HostTime begin = beginToday(request, branch);
        tab.set_use(isOpen(request, branch));
        tab.set_begintime(due::info(request.now, begin, begin + length).begintime());
        for (const GoodRow& row : goodsOfMarket().rows()) {
            if (row.Branch != branch)
                continue;
            auto& good = *tab.add_shopitem();
            good.set_shopid(row.Index);
            // Goods of a closed branch are listed too, only not for sale; their tallies needn't be
            // asked for then.
            good.set_canshop(tab.use() && leftFor(request, *market, row) > 0);
            addPairs(*good.mutable_cond(), row.Cond);
            addPairs(*good.mutable_oldcond(), row.oldCond);
            addPairs(*good.mutable_result(), row.Result);
            good.mutable_limitdata()->set_count(sold(request, *market, row.Index));
            good.mutable_limitdata()->set_maxcount(row.LimitAll);
        }
    }
    return answer;
}

void buyAbroad(Request& request, const WorldShopPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    const auto market = calendar::current(Season::LanternDays, request.now);
    const GoodRow* const row = goodsOfMarket().find(wish.shopid());
    // The row is tested before its branch is read. Everything below uses market and row without
    // asking again, and so relies on refuse not coming back.
    if (!market || !row || !isOpen(request, row->Branch))
        refuse(ErrDefine::Err_Shop_Close);
    // At least 1, since price, goods and tallies are all multiplied by it or raised by it.
    if (wish.count() < 1 || wish.count() > leftFor(request, *market, *row))
        refuse(ErrDefine::Err_Shop_Limit);
    // The price in the table is for one: 50 of something becomes 150 for a count of 3.
    PairList price;
    for (const Pair& pair : row->Cond)
        price.set(pair.key, pair.value * static_cast<double>(wish.count()));
    Goods goods{request, SystemCate::ShopSys};
    if (!goods.pay(price))
        refuse(ErrDefine::Err_Gold);
    for (const Pair& result : row->Result)
        goods.change(result.key, result.value * static_cast<double>(wish.count()));
    // The first sale makes the row, later ones add to it: 5 sold and 2 bought now make 7.
    request.db().run("INSERT INTO world_shop (occasion, good, count) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET count = count + excluded.count",
                     market->id, row->Index, wish.count());
    // The key of world_bought leaves out the occasion. A row from an earlier market would be added
    // to by the next statement and keep its old occasion, so it has to go first.
    request.db().run("DELETE FROM world_bought WHERE player = ? AND occasion <> ?", request.player, market->id);
    request.db().run("INSERT INTO world_bought (player, good, occasion, count) VALUES (?, ?, ?, ?) "
                     "ON CONFLICT DO UPDATE SET count = count + excluded.count",
                     request.player, row->Index, market->id, wish.count());
    request.reply(wish);
    // Sent as if the list had been asked for, and after the tallies are written, so that it shows
    // the new counts. Only the buyer gets it.
    request.push(CMD_BLESSING_GIFTS_MODULE, answerOf(CTS_REQUEST_WORLD_SHOP_LIST), shopRecord(request));
}

// world_shop has the occasion in its key, so each market starts with nothing sold and needs no
// clearing.
const Feature worldShop{R"(
    CREATE TABLE IF NOT EXISTS world_shop (
        occasion INTEGER NOT NULL,
        good INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (occasion, good)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS world_bought (
        player INTEGER NOT NULL,
        good INTEGER NOT NULL,
        occasion INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (player, good)) WITHOUT ROWID;
)",
                        {{{CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_WORLD_SHOP_LIST}, handle(shopRecord)},
                         {{CMD_BLESSING_GIFTS_MODULE, CTS_BUY_WORLD_SHOP_ITEM}, handle(buyAbroad)}}};

}
