/*
 * Serves shops, their goods and the recharge levels from configuration tables. A registry names
 * the table of each shop; the first question about goods loads all of these tables at once, and
 * later ones pick a shop by id and then a good by its index. The smaller getters build on GetGood
 * and return one part of its row. Pointers and references lead into static tables, so they stay
 * valid while the program runs and must not be freed.
 */
#include "app/config/shop/ShopLT.h"

#include <memory>

#include "app/constant/objectCateID.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"

namespace {

struct ShopManagerRow {
    int index;
    std::string csvname;
    int buffID;
    std::string remark;

    static ShopManagerRow read(const TableRow& row)
    {
        return {row.integer("index"), row.text("csvname"), row.integer("buffID"), row.textOrNone("remark")};
    }
};

const Table<ShopManagerRow>& registry()
{
    static const Table<ShopManagerRow> table{"L_ShopManager", &ShopManagerRow::index};
    return table;
}

const ShopManagerRow* findShop(ShopID shop)
{
    const ShopManagerRow* row = registry().find(static_cast<int>(shop));
    if (!row)
        engine::logWarning("there is no shop {}", static_cast<int>(shop));
    return row;
}

// One shop's table together with its ids in table order, so that GetShopIDList can return a
// reference instead of building a list at each call.
struct Shop {
    explicit Shop(const std::string& name) : goods(name, &ShopRow::Index)
    {
        for (const ShopRow& row : goods.rows())
            shelf.push_back(GoodID{row.Index});
    }

    Table<ShopRow> goods;
    std::vector<GoodID> shelf;
};

// Loads every shop in the registry on the first call, whichever one is asked for. An unknown shop
// is logged and gives null.
const Shop* openShop(ShopID shop)
{
    static const auto shops = [] {
        std::map<int, std::unique_ptr<const Shop>> all;
        for (const ShopManagerRow& row : registry().rows())
            all[row.index] = std::make_unique<const Shop>(row.csvname);
        return all;
    }();
    const auto found = shops.find(static_cast<int>(shop));
    if (found != shops.end())
        return found->second.get();
    engine::logWarning("there is no shop {}", static_cast<int>(shop));
    return nullptr;
}

struct GoldRewardRow {
    int lv;
    std::int64_t exp;
    ResultList reward;

    static GoldRewardRow read(const TableRow& row) { return {row.integer("lv"), row.longInteger("exp"), row.results("reward")}; }
};

const Table<GoldRewardRow>& goldRewards()
{
    static const Table<GoldRewardRow> table{"L_GetGoldReward", &GoldRewardRow::lv};
    return table;
}

const GoldRewardRow* findRecharge(int lv)
{
    const GoldRewardRow* row = goldRewards().find(lv);
    if (!row)
        engine::logWarning("there is no recharge level {}", lv);
    return row;
}

constexpr ShopID buffShop{objectCateID::BUFF_SHOP_ITEM};

} // namespace

ShopRow ShopRow::read(const TableRow& row)
{
    // The limit is the first pair of the column, which must therefore not be empty: a pair with
    // key 2 and value 5 gives limitKind 2 and limitCount 5.
    const PairList limit = row.pairs("LimitCount");
    return {
        .Index = row.integer("Index"),
        .Cond = row.pairs("Cond"),
        .Result = row.results("Result"),
        .limitKind = limit.front().key,
        .limitCount = static_cast<int>(limit.front().value),
        .ShopState = row.integer("ShopState"),
        .oldCond = row.pairs("oldCond"),
        .first = row.integer("first"),
        .firstResult = row.resultsOrNone("firstResult"),
        .DetailTab = row.integer("DetailTab"),
    };
}

ReplaceCondRow ReplaceCondRow::read(const TableRow& row)
{
    return {.Index = row.integer("Index"), .Count = row.integer("Count"), .Replace = row.integer("Replace")};
}

// An unknown shop is already logged by openShop, so the good is reported only when the shop
// exists. One failure leaves one warning.
const ShopRow* ShopLT::GetGood(ShopID shop, GoodID good)
{
    const Shop* open = openShop(shop);
    const ShopRow* row = open ? open->goods.find(static_cast<int>(good)) : nullptr;
    if (open && !row)
        engine::logWarning("shop {} has no good {}", static_cast<int>(shop), static_cast<int>(good));
    return row;
}

const PairList* ShopLT::GetCond(ShopID shop, GoodID good)
{
    const ShopRow* row = GetGood(shop, good);
    return row ? &row->Cond : nullptr;
}

const ResultList* ShopLT::GetResult(ShopID shop, GoodID good)
{
    const ShopRow* row = GetGood(shop, good);
    return row ? &row->Result : nullptr;
}

std::optional<std::pair<int, int>> ShopLT::GetLimitCount(ShopID shop, GoodID good)
{
    const ShopRow* row = GetGood(shop, good);
    return row ? std::optional(std::pair{row->limitKind, row->limitCount}) : std::nullopt;
}

std::optional<int> ShopLT::GetDetailTab(ShopID shop, GoodID good)
{
    const ShopRow* row = GetGood(shop, good);
    return row ? std::optional(row->DetailTab) : std::nullopt;
}

const std::vector<GoodID>& ShopLT::GetShopIDList(ShopID shop)
{
    // The result is a reference, so the empty answer needs an object that outlives the call.
    static const std::vector<GoodID> none;
    const Shop* open = openShop(shop);
    return open ? open->shelf : none;
}

const std::deque<ShopRow>& ShopLT::ShopList(ShopID shop)
{
    static const std::deque<ShopRow> none;
    const Shop* open = openShop(shop);
    return open ? open->goods.rows() : none;
}

// Needs only the registry and so doesn't load the goods of the shops.
std::optional<int> ShopLT::GetBuffID(ShopID shop)
{
    const ShopManagerRow* row = findShop(shop);
    return row ? std::optional(row->buffID) : std::nullopt;
}

std::vector<ShopID> ShopLT::ShopManager()
{
    std::vector<ShopID> shops;
    for (const ShopManagerRow& row : registry().rows())
        shops.push_back(ShopID{row.index});
    return shops;
}

// Groups the buff shop's goods by DetailTab once and keeps pointers to the rows, not copies. A tab
// without goods gives null.
const std::vector<const ShopRow*>* ShopLT::GetBuffShopItemList(int tab)
{
    static const auto tabs = [] {
        std::map<int, std::vector<const ShopRow*>> byTab;
        for (const ShopRow& row : GetBuffShopList())
            byTab[row.DetailTab].push_back(&row);

        // City looks: each permanent one is followed by the same look for a short time.
        constexpr int cityLooks = 471;
        constexpr int first = 122020;
        constexpr int firstShort = 122034;
        // The brackets create this entry if it is absent, so this tab gives an empty list rather
        // than null when it has no goods.
        auto& looks = byTab[cityLooks];
        // Permanent looks get even places and short ones odd places: 122020 gives 0, 122034 gives
        // 1, 122021 gives 2 and 122035 gives 3.
        const auto place = [](const ShopRow* row) { return row->Index >= firstShort ? 2 * (row->Index - firstShort) + 1 : 2 * (row->Index - first); };
        std::sort(looks.begin(), looks.end(), [&](const ShopRow* a, const ShopRow* b) { return place(a) < place(b); });
        return byTab;
    }();
    return engine::lookUp(tabs, tab);
}

const std::deque<ShopRow>& ShopLT::GetBuffShopList()
{
    return ShopList(buffShop);
}

const std::deque<ReplaceCondRow>& ShopLT::ReplaceCond()
{
    static const Table<ReplaceCondRow> table{"L_ReplaceCond"};
    return table.rows();
}

// Object and count must both match a row; nothing is scaled. With a row for 100 of object 7,
// asking for 200 of it gives no answer and a warning.
std::optional<int> ShopLT::GetGoldCount(int object, int count)
{
    for (const ReplaceCondRow& row : ReplaceCond())
        if (row.Index == object && row.Count == count)
            return row.Replace;
    engine::logWarning("gold does not stand in for {} of object {}", count, object);
    return std::nullopt;
}

std::int64_t ShopLT::GetEXP(int lv)
{
    const GoldRewardRow* row = findRecharge(lv);
    return row ? row->exp : 0;
}

const ResultList* ShopLT::GetGoldReward(int lv)
{
    const GoldRewardRow* row = findRecharge(lv);
    return row ? &row->reward : nullptr;
}

// One more than the last row's level, so the rows must be in rising order and there must be at
// least one. If the last is 9, this gives 10, a level without a row, for which GetEXP returns 0.
int ShopLT::GetGoeGoldMaxLv()
{
    return goldRewards().rows().back().lv + 1;
}
