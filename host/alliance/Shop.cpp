/*
 * Runs the shop of an alliance, where the same trade command either stocks the shelves from the
 * common fund or sells to a single member. The number of the good decides: goods of the catalogue
 * go to stock, which adds to alliance_stock, others to buy, which takes from it. Marks in
 * alliance_mark are the members' wishes; they choose who gets a letter when a good is stocked and
 * what a leader without a player buys. That purchase has no timer but happens when a member opens
 * the shop.
 */
#include "app/config/alliance/AllianceLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Treasury.h"
#include "host/bag/Items.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "host/mail/PostOffice.h"
#include "proto/AllianceShopPB.pb.h"

#include <algorithm>

// Officers stock the shop from the alliance's fund, and members buy there with what is their own. What they mark tells the
// officers what to buy.
namespace {

// A larger wish is cut down to this, not refused.
constexpr std::int64_t mostAtOnce = 9999;
constexpr std::int64_t keptByLeaders = 20000;  // in the fund, when nobody plays them

constexpr ShopID shop{objectCateID::ALLIANCE_LOYALTY_SHOP_ITEM};
constexpr ShopID catalogue{objectCateID::ALLIANCE_FUND_SHOP_ITME};

// Points into the configured list, or is null when the list has no such number.
const ShopRow* find(ShopID shelves, std::int64_t good)
{
    const auto& rows = ShopLT::ShopList(shelves);
    const auto found = std::ranges::find(rows, good, &ShopRow::Index);
    return found == rows.end() ? nullptr : &*found;
}

// An item without a row counts as none in stock.
std::int64_t inStock(const Request& request, std::int64_t aid, int good)
{
    return request.db().value<std::int64_t>("SELECT count FROM alliance_stock WHERE aid = ? AND good = ?", aid, good).value_or(0);
}

// count is a difference and may be negative. A row that falls to 0 is deleted, so shelves lists no
// empty goods: 5 in stock and a change of -5 leave no row.
void changeStock(const Request& request, std::int64_t aid, int good, std::int64_t count)
{
    request.db().run("INSERT INTO alliance_stock (aid, good, count) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET count = count + excluded.count", aid,
                     good, count);
    request.db().run("DELETE FROM alliance_stock WHERE aid = ? AND good = ? AND count <= 0", aid, good);
}

// An error code, or 0. Who had marked it hears of it.
int stock(Request& request, std::int64_t aid, const ShopRow& good, std::int64_t count)
{
    // The callers see to it that count is at least 1; a negative one would add to the fund.
    const double price = good.Cond.value(objectCateID::ALLIANCE_FUND) * static_cast<double>(count);
    // Checked before anything is taken, so a refusal leaves fund and stock as they were.
    if (static_cast<double>(alliances::treasury(request, aid).fund) < price)
        return ErrDefine::Err_Not_Enough;
    alliances::addToFund(request, aid, -static_cast<std::int64_t>(price));
    // Stock is entered under the key of the item received, not under the number in the catalogue.
    // If one purchase yields 10, a count of 3 adds 30.
    for (const Result& result : good.Result)
        changeStock(request, aid, result.key, static_cast<std::int64_t>(result.value) * count);
    // The names are collected first, so that the query is closed before letters are written. Marks
    // aren't removed here: whoever keeps his mark gets a letter at the next stocking too.
    std::vector<PlayerId> waiting;
    for (auto row = request.db().query("SELECT player FROM alliance_mark WHERE aid = ? AND good = ?", aid, good.Index); row.step();)
        waiting.push_back(row.get<PlayerId>(0));
    tutorial::Mail letter;
    letter.mutable_alliancemessage()->set_optype(OpType::opType_ShopItem);
    letter.mutable_alliancemessage()->set_playerid(request.player);
    // The buyer needs no letter about his own purchase.
    for (const PlayerId member : waiting)
        if (member != request.player)
            mail::send(request, member, MessageType::MAIL_ALLIANCE_EVENT_MSG, letter);
    return ErrDefine::Err_None;
}

// A leader whom nobody plays buys what most members have marked, of all that the fund can bear.
void letLeaderBuy(Request& request, std::int64_t aid)
{
    const PlayerId leader = alliances::leaderOf(request.db(), aid);
    if (!people::isMadeUp(leader))
        return;
    std::vector<int> wishes;
    // The most marked comes first; among equals the lower number.
    for (auto row = request.db().query("SELECT good FROM alliance_mark WHERE aid = ? GROUP BY good ORDER BY count(*) DESC, good", aid); row.step();)
        wishes.push_back(row.get<int>(0));
    // Goods that left the catalogue, are still in stock or cost too much are passed over. The
    // first that fits is bought once, and the search ends there, so one opening of the shop buys
    // at most one.
    for (const int wish : wishes) {
        const ShopRow* const good = find(catalogue, wish);
        if (!good || inStock(request, aid, good->Result.front().key) > 0)
            continue;
        const auto price = static_cast<std::int64_t>(good->Cond.value(objectCateID::ALLIANCE_FUND));
        // For a price of 5000 the fund must hold 25000, so that 20000 remain.
        if (alliances::treasury(request, aid).fund < price + keptByLeaders)
            continue;
        // stock names the player of its request as the buyer, so it needs a request about the
        // leader, not about the member who opened the shop.
        Request officer = request.about(leader);
        stock(officer, aid, *good, 1);
        return;
    }
}

tutorial::AllianceShopPB shelves(const Request& request, std::int64_t aid)
{
    tutorial::AllianceShopPB list;
    for (const auto& [id, count] : rows<int, std::int64_t>(request, "SELECT good, count FROM alliance_stock WHERE aid = ? ORDER BY good", aid)) {
        auto& good = *list.add_shopitemlist();
        good.set_key(id);
        good.set_value(count);
    }
    // The order by good is needed: the loop compares with the last entry alone. Rows (7, A), (7,
    // B), (9, A) make two entries, the first with two players; unsorted rows could give a good
    // several entries.
    for (const auto& [good, player] :
         rows<int, PlayerId>(request, "SELECT good, player FROM alliance_mark WHERE aid = ? ORDER BY good, player", aid)) {
        if (list.favesmarklist().empty() || list.favesmarklist().rbegin()->shopid() != good)
            list.add_favesmarklist()->set_shopid(good);
        list.mutable_favesmarklist()->rbegin()->add_playerlist(player);
    }
    return list;
}

// Gate for the handlers here: past it the aid isn't 0.
std::int64_t allianceOf(const Request& request)
{
    const std::int64_t aid = alliances::of(request.db(), request.player);
    if (aid == 0)
        request.refuse(ErrDefine::Err_Not_Member);
    return aid;
}

void tellShop(Request& request, const tutorial::AllianceShopPB&)
{
    const std::int64_t aid = allianceOf(request);
    // Has to come before the purses and shelves are told, so that both already show the purchase.
    letLeaderBuy(request, aid);
    alliances::tellPurses(request);
    request.reply(shelves(request, aid));
}

void mark(Request& request, const tutorial::AllianceShopPB& wish)
{
    const std::int64_t aid = allianceOf(request);
    if (!find(catalogue, wish.item().key()))
        request.refuse(ErrDefine::Err_Shop_Close);
    // The primary key holds one mark for each member and good, and IGNORE makes a second marking
    // harmless.
    request.db().run("INSERT OR IGNORE INTO alliance_mark (aid, good, player) VALUES (?, ?, ?)", aid, wish.item().key(), request.player);
    request.reply(shelves(request, aid));
}

// Doesn't ask the catalogue, so a mark for a good that has since left it can still be removed.
void unmark(Request& request, const tutorial::AllianceShopPB& wish)
{
    const std::int64_t aid = allianceOf(request);
    request.db().run("DELETE FROM alliance_mark WHERE aid = ? AND good = ? AND player = ?", aid, wish.item().key(), request.player);
    request.reply(shelves(request, aid));
}

// Goods outside these tabs are only there when an officer has bought them.
bool isAlwaysThere(const ShopRow& good)
{
    return good.DetailTab == AllianceDetailTabs::Normal_AS || good.DetailTab == AllianceDetailTabs::MedalOfHonor_AS;
}

int buy(Request& request, std::int64_t aid, const ShopRow& good, std::int64_t count)
{
    // The limit is on what the member owns, not on what he buys in a day: with a limit of 5 and 3
    // owned, 2 more pass and 3 are refused. Without a configured limit this test is skipped.
    const auto limit = AllianceLT::GetShopLimit(good.Index);
    if (limit && Goods{request}.ownedCount(good.Result.front().key) + static_cast<double>(count) > *limit)
        return ErrDefine::Err_Shop_Cond;
    if (!isAlwaysThere(good)) {
        // Looks under the good's number in the shop, while stock enters items under their own key.
        // For goods that officers must buy, the two have to be the same.
        if (inStock(request, aid, good.Index) < count)
            return ErrDefine::Err_Not_Enough;
        changeStock(request, aid, good.Index, -count);
    }
    PairList price;
    for (const Pair& pair : good.Cond)
        price.set(pair.key, pair.value * static_cast<double>(count));
    Goods goods{request, SystemCate::ShopSys};
    if (!goods.pay(price))
        return ErrDefine::Err_Not_Enough;
    items::unpack(goods, good.Result, count);
    return ErrDefine::Err_None;
}

// Numbers of the catalogue stock the shop, all others are a member's own purchase.
void trade(Request& request, const tutorial::AllianceShopPB& wish)
{
    const std::int64_t aid = allianceOf(request);
    const std::int64_t count = std::min(wish.item().value(), mostAtOnce);
    // The catalogue is asked first, so a number found in both lists would mean stocking.
    const ShopRow* const toStock = find(catalogue, wish.item().key());
    const ShopRow* const toBuy = toStock ? nullptr : find(shop, wish.item().key());
    // Also keeps out negative counts, which would turn a price into a gain.
    if ((!toStock && !toBuy) || count < 1)
        request.refuse(ErrDefine::Err_Shop_Close);
    // Buying for oneself needs no right beyond membership.
    if (toStock && !alliances::may(request, AllianceLogic::Operation::UseAllianceFundShop))
        request.refuse(ErrDefine::Err_Alliance_Right);
    if (const int err = toStock ? stock(request, aid, *toStock, count) : buy(request, aid, *toBuy, count))
        request.refuse(err);
    tutorial::AllianceShopPB answer = shelves(request, aid);
    // The reply to a trade carries the stock alone; the marks come with tellShop, mark and unmark.
    answer.clear_favesmarklist();
    request.reply(answer);
}

// Otherwise the wishes of those who left would still steer the leader's purchases and bring them
// letters.
const AllianceLeft leavesShop{[](Request& request, PlayerId player, std::int64_t) {
    request.db().run("DELETE FROM alliance_mark WHERE player = ?", player);
}};

// With player in the key of alliance_mark, count(*) for a good is the number of members who marked
// it.
const Feature shopFeature{
    R"(
    CREATE TABLE IF NOT EXISTS alliance_stock (
        aid INTEGER NOT NULL,
        good INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (aid, good)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS alliance_mark (
        aid INTEGER NOT NULL,
        good INTEGER NOT NULL,
        player INTEGER NOT NULL,
        PRIMARY KEY (aid, good, player)) WITHOUT ROWID;
)",
    {{{CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_SHOP}, handle(tellShop)},
     {{CMD_ALLIANCE_MODULE, CTS_MARK_FEAVES_SHOP_ITEM}, handle(mark)},
     {{CMD_ALLIANCE_MODULE, CTS_CANCEL_FEAVES_SHOP_ITEM_MARKER}, handle(unmark)},
     {{CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_SHOP_ITEM}, handle(trade)}}};

}
