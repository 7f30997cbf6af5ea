/*
 * Checks what somebody owns against a list of conditions and puts a gold price on the gap, or on a
 * stretch of waiting time. CheckCond sends each shortfall through ExchangeCoin, which reads the
 * replacement table. GetMinGlod prices time with the same table, joined once with the times that
 * speed-up items save. The rest are small helpers that split and merge condition lists and texts.
 */
#include "app/logic/general/GeneralLogic.h"

#include "app/config/Table.h"
#include "app/config/object/ObjectLT.h"

#include <algorithm>
#include <cmath>

namespace {

struct ReplaceCondRow {
    int Index;
    int Count;    // one step of the price
    int Replace;  // gold for a step

    static ReplaceCondRow read(const TableRow& row)
    {
        return {.Index = row.integer("Index"), .Count = row.integer("Count"), .Replace = row.integer("Replace")};
    }
};

const Table<ReplaceCondRow>& replaceCond()
{
    static const Table<ReplaceCondRow> table{"L_ReplaceCond", &ReplaceCondRow::Index};
    return table;
}

const GeneralLogic::TimePrices& timePrices()
{
    // Built on first use and kept from then on; later calls read the same map.
    static const GeneralLogic::TimePrices prices = [] {
        GeneralLogic::TimePrices found;
        for (const auto& [item, seconds] : ObjectLT::speedUpTimes()) {
            const ReplaceCondRow* row = replaceCond().find(item);
            if (!row)
                continue;
            // Two items may save the same time. The map has one entry for it, and the cheaper
            // price stays.
            const auto [entry, isNew] = found.emplace(seconds, row->Replace);
            if (!isNew)
                entry->second = std::min<std::int64_t>(entry->second, row->Replace);
        }
        return found;
    }();
    return prices;
}

} // namespace

GeneralLogic::CondCheck GeneralLogic::CheckCond(const GoodsView& goods, const PairList& cond)
{
    CondCheck check;
    for (const Pair& pair : cond) {
        // Both sides are rounded up before they are compared, so 99.2 owned meets 100 needed.
        const Amount amount{static_cast<std::int64_t>(std::ceil(goods.ownedCount({pair.key, 0}))), static_cast<std::int64_t>(std::ceil(pair.value))};
        check.amounts[pair.key] = amount;
        if (amount.owned >= amount.needed)
            continue;
        check.met = false;
        // Just the shortfall is priced. One thing without a price makes the whole check
        // incomplete, while the gold for the others still adds up.
        const Price price = ExchangeCoin({{pair.key, static_cast<double>(amount.needed - amount.owned)}});
        check.gold += price.gold;
        check.complete = check.complete && price.complete;
    }
    return check;
}

GeneralLogic::Price GeneralLogic::ExchangeCoin(const PairList& missing)
{
    Price price;
    for (const Pair& pair : missing) {
        // A step that is begun is paid in full: 250 missing at 3 gold for each 100 are 3 steps, so
        // 9 gold.
        if (const ReplaceCondRow* row = replaceCond().find(pair.key))
            price.gold += static_cast<std::int64_t>(std::ceil(pair.value / row->Count)) * row->Replace;
        else
            price.complete = false;
    }
    return price;
}

std::optional<std::int64_t> GeneralLogic::GetMinGlod(std::int64_t seconds)
{
    if (seconds <= 0)
        return 0;
    // GetGoldFromTimeInterval looks at the last entry of the prices, so an empty map must be
    // turned away here.
    if (timePrices().empty())
        return std::nullopt;
    return GetGoldFromTimeInterval(seconds, timePrices());
}

// Say 60 seconds cost 5 and 300 cost 20. For 400 seconds one long item is taken, and 100 remain.
// Those cost either 20 for another long one, or 5 for a short one and 5 more for the last 40, so
// 10. The sum is 30.
std::int64_t GeneralLogic::GetGoldFromTimeInterval(std::int64_t seconds, const TimePrices& prices)
{
    if (seconds <= 0)
        return 0;
    const auto longest = std::prev(prices.end());
    // As many of the longest item as fit are taken at once. What remains is shorter than it, so
    // the next call goes on below or ends at 0.
    if (longest->first <= seconds) {
        const std::int64_t count = seconds / longest->first;
        return count * longest->second + GetGoldFromTimeInterval(seconds - count * longest->first, prices);
    }
    const auto longer = prices.lower_bound(seconds);
    // An exact fit needs no comparison, and a time below the shortest item still costs that whole
    // item.
    if (longer == prices.begin() || longer->first == seconds)
        return longer->second;
    // Either one item that saves too much, or a smaller one and the price of the rest.
    const auto shorter = std::prev(longer);
    return std::min(longer->second, shorter->second + GetGoldFromTimeInterval(seconds - shorter->first, prices));
}

GeneralLogic::SeparatedCond GeneralLogic::SeparateCond(const PairList& cond, std::span<const IdRange> ranges)
{
    SeparatedCond separated;
    for (const Pair& pair : cond)
        (ValueIsInList(pair.key, ranges) ? separated.prerequisites : separated.items).set(pair.key, pair.value);
    return separated;
}

bool GeneralLogic::ValueIsInList(int value, std::span<const IdRange> ranges)
{
    return std::any_of(ranges.begin(), ranges.end(), [&](const IdRange& range) { return range.contains(value); });
}

PairList GeneralLogic::MergeCond(PairList cond, const PairList& more)
{
    cond.add(more);
    return cond;
}

// There is at least one piece, even for an empty text, and neighbouring separators leave an empty
// one: "a,,b" split at "," gives "a", "" and "b".
std::vector<std::string> GeneralLogic::Split(std::string_view text, std::string_view separator)
{
    std::vector<std::string> pieces;
    while (true) {
        const std::size_t end = text.find(separator);
        pieces.emplace_back(text.substr(0, end));
        if (end == std::string_view::npos)
            return pieces;
        text.remove_prefix(end + separator.size());
    }
}
