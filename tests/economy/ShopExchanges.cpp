/*
 * Lists what shops, alliances, the festival and the calendar's offers sell, with price, goods and
 * how often a day each can be had. Limits that hold for a season or an offer are spread over the
 * time from one begin to the next by `timesADay`, so that they compare with daily ones. A `perDay`
 * of 0 is `once`, a single time in a life, and `asOneLikes` is infinity. Goods with a chance of
 * their own go through `addAll`, certain ones through `add`.
 */
#include "Exchanges.h"

#include "app/config/alliance/AllianceLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/WholeDefineShop.h"
#include "app/logic/event/EventRules.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/event/Calendar.h"
#include "host/event/LanternDays.h"
#include "host/shop/Shops.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

using namespace objectCateID;

// Whatever is sold. Limits are turned into so many a day.
namespace {

// How often a season comes.
double timesADay(Season season)
{
    // The second search starts from the begin that the first one found and must lead to a later
    // one, or the gap would be zero. Begins 14 days apart give 1 / 14, about 0.07 a day.
    const HostTime first = calendar::next(season, {})->begin;
    return std::chrono::days{1} / std::chrono::duration<double>{calendar::next(season, first)->begin - first};
}

double openingsADay(ShopID shop)
{
    return shop == ShopID{GOBLIN_SHOP_ITEM} ? timesADay(Season::GoblinShop) : 1;  // who loses each day finds comfort each day
}

// Turns a good's limit into a daily rate. Five in an offer of the goblin's shop that opens every
// 14 days are 5 / 14, about 0.36 a day; in other shops the same five count for each day. Any other
// kind of limit ends as `once`.
double mostADay(ShopID shop, const ShopRow& good)
{
    switch (good.limitKind) {
    case shops::Unlimited: return asOneLikes;
    case shops::EachDay: return good.limitCount;
    case shops::InThisOffer: return good.limitCount * openingsADay(shop);
    default: return once;
    }
}

const Exchanges inShops{[](std::vector<Exchange>& all) {
    constexpr int renewalOfArenaShop = 50;
    for (const auto& [shop, goods] : shops::shelves())
        for (const ShopRow& good : goods) {
            Exchange sale{.what = fmt::format("shop {}, good {}", static_cast<int>(shop), good.Index), .perDay = mostADay(shop, good)};
            for (const Pair& pair : good.Cond) {
                if (pair.value == 0)
                    sale.perDay = once;  // only for who doesn't have it
                // A building in the price is a condition to meet and is not used up, so it isn't
                // counted as paid.
                if (ItemLibClassify::GetCateIDOID(pair.key) != BUILDING)
                    sale.takes[pair.key] += pair.value;
            }
            addAll(sale.gives, good.Result);
            // Added as a copy, because the arena's shop goes on to change `sale` into its second
            // form.
            all.push_back(sale);
            if (shop != ShopID{SHOP_ARENA})
                continue;
            // Paying for a new shelf lifts the limit, so the full renewal is charged to each
            // single purchase.
            sale.what += " after renewing the shelf";
            sale.takes[Arena_Money] += renewalOfArenaShop;
            sale.perDay = asOneLikes;
            all.push_back(sale);
        }
}};

// What an officer stocks costs the fund as well.
const Exchanges inAlliances{[](std::vector<Exchange>& all) {
    // Goods with a limit are passed over. `more` is what has to be paid on top of the member's own
    // price, and is empty for goods that need no stocking.
    const auto list = [&all](int good, const PairList& more) {
        if (AllianceLT::GetShopLimit(good))
            return;
        Exchange sale{.what = fmt::format("alliance's shop, good {}", good)};
        add(sale.takes, *AllianceLT::GetShopCond(good));
        add(sale.takes, more);
        addAll(sale.gives, *AllianceLT::GetShopResult(good));
        all.push_back(std::move(sale));
    };
    for (const int tab : {AllianceDetailTabs::Normal_AS, AllianceDetailTabs::MedalOfHonor_AS})
        for (const int good : AllianceLT::AllianceShopIDList(tab))
            list(good, {});
    // Walks the tabs by number, so those between the two must follow one another. The first result
    // of a stocked entry is the good that members then buy; what the fund paid is added to their
    // price.
    for (int tab = AllianceDetailTabs::Combat_AS; tab <= AllianceDetailTabs::SpeedUp_AS; ++tab)
        for (const int stocked : AllianceLT::AllianceFundShopIDList(tab))
            list(AllianceLT::GetShopResult(stocked)->front().key, *AllianceLT::GetShopCond(stocked));
}};

const Exchanges onFestivalMarket{[](std::vector<Exchange>& all) {
    readTable("L_WorldShop", [&all](const TableRow& row) {
        // A quarter of `LimitAll`, rounded up, can be had in a season: 10 becomes 3, and with 28
        // days between begins 3 / 28 a day.
        Exchange sale{.what = fmt::format("festival market, good {}", row.integer("Index")),
                      .perDay = std::ceil(row.integer("LimitAll") / 4.0) * timesADay(Season::LanternDays)};
        add(sale.takes, row.pairs("Cond"));
        add(sale.gives, row.pairs("Result"));
        all.push_back(std::move(sale));
    });
}};

const Exchanges treasures{[](std::vector<Exchange>& all) {
    constexpr int usualVip = 7;
    const Occasion days = *calendar::next(Season::LanternDays, {});
    // Digs of a day, times seasons in a day, times days in a season: 3 digs on 7 days out of every
    // 28 come to 0.75 a day over the whole year.
    const double digs = lanternDays::digsAt(usualVip) * timesADay(Season::LanternDays) * ((days.end - days.begin) / std::chrono::days{1});
    Exchange dug{.what = "a treasure of Lantern Days", .perDay = digs, .usual = digs};
    addAll(dug.gives, *ObjectLT::GetResult(EventRules::lanternTreasure));
    all.push_back(std::move(dug));
}};

const Exchanges savings{[](std::vector<Exchange>& all) {
    readTable("L_GrowPlan", [&all](const TableRow& row) {
        // Gold against gold: 100 a day for 30 days pays back 3000 for the price.
        all.push_back({.what = fmt::format("savings plan of {} days", row.integer("Type")),
                       .takes = {{GOLD, row.integer("Price")}},
                       .gives = {{GOLD, row.integer("Daily") * row.integer("Type")}},
                       .perDay = timesADay(Season::GrowthPlan),
                       .castle = row.integer("Castle")});
    });
}};

// Boxes of the holidays are opened for gold.
const Exchanges boxes{[](std::vector<Exchange>& all) {
    // The category is tested in the condition of the inner loop, so other ranges end before their
    // first id. `last` belongs to the range. Boxes without gold among their conditions are
    // skipped.
    for (const ItemRange& range : itemID)
        for (int box = range.ids.first; range.cate == HOLIDAY_BOX && box <= range.ids.last; ++box)
            if (const PairList* const cond = ObjectLT::GetCond(box); cond && cond->contains(GOLD)) {
                Exchange opened{.what = fmt::format("box {}", box), .takes = {{box, 1}, {GOLD, cond->value(GOLD)}}};
                addAll(opened.gives, *ObjectLT::GetResult(box));
                all.push_back(std::move(opened));
            }
}};

}
