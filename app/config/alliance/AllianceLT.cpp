/*
 * Answers questions about alliances from config tables: shop goods, gift levels, technology,
 * activeness and rewards. Tables read here sit in function-local statics, so the first call reads
 * the file, and throws if it is broken, while later calls only look up. The references and
 * pointers handed out point into that lasting data or into the rows of ShopLT, and callers must
 * not free them. Shop queries by good go through findGood and gift queries by level through
 * findGift, which log a warning for an unknown number and leave the fallback to the caller.
 */
#include "app/config/alliance/AllianceLT.h"

#include "app/config/shop/ShopLT.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Log.h"

namespace {

// The two shops that findGood searches and that the ID lists are drawn from.
constexpr ShopID allianceShop{objectCateID::ALLIANCE_LOYALTY_SHOP_ITEM};
constexpr ShopID catalogue{objectCateID::ALLIANCE_FUND_SHOP_ITME};

const std::vector<int>& goodsOf(ShopID shop, int tab)
{
    static std::map<std::pair<ShopID, int>, std::vector<int>> tabs;
    // One list for each shop and tab, built on the first request. A tab without goods is
    // remembered as an empty list. Map entries do not move, so the returned reference stays good
    // when other tabs are added.
    const auto [found, isNew] = tabs.try_emplace({shop, tab});
    if (isNew)
        for (const ShopRow& row : ShopLT::ShopList(shop))
            if (row.DetailTab == tab)
                found->second.push_back(row.Index);
    return found->second;
}

const ShopRow* findGood(int good)
{
    // The order matters for an Index that stands in both shops: the row of allianceShop wins. The
    // pointer outlives the loop, so ShopList has to hand out rows that stay where they are.
    for (const ShopID shop : {allianceShop, catalogue})
        for (const ShopRow& row : ShopLT::ShopList(shop))
            if (row.Index == good)
                return &row;
    engine::logWarning("no alliance sells good {}", good);
    return nullptr;
}

struct GiftRow {
    int lv;
    int exp;
    int giftCount;

    static GiftRow read(const TableRow& row) { return {row.integer("lv"), row.integer("exp"), row.integer("giftCount")}; }
};

const Table<GiftRow>& gifts()
{
    static const Table<GiftRow> table{"L_AllianceGiftData", &GiftRow::lv};
    return table;
}

const GiftRow* findGift(int lv)
{
    // Null for a level that is not in the table; each caller chooses its own fallback.
    const GiftRow* row = gifts().find(lv);
    if (!row)
        engine::logWarning("there is no alliance gift level {}", lv);
    return row;
}

std::pair<std::vector<AllianceChest>, int> chests(std::string_view table, std::string_view column)
{
    // The chests in file order, and beside them the greatest Point among them: with points 20, 60
    // and 100 the second is 100. It starts at 0, which is what an empty table gives.
    std::pair<std::vector<AllianceChest>, int> bar;
    readTable(table, [&](const TableRow& row) {
        bar.first.push_back({row.integer(column), row.pairs("Reward")});
        bar.second = std::max(bar.second, bar.first.back().Point);
    });
    return bar;
}

const Table<AllianceActivenessTaskRow>& activeness()
{
    // Shared by ActivenessTasks, which walks the rows, and GetActiveScore, which finds one by
    // TaskID.
    static const Table<AllianceActivenessTaskRow> table{"L_AllianceActivenessTask", &AllianceActivenessTaskRow::TaskID};
    return table;
}

} // namespace

AllianceTechnologyRow AllianceTechnologyRow::read(const TableRow& row)
{
    // An empty UpgradeCond becomes nullopt and an empty AddBuffProp an empty list, but both
    // columns must exist in the table.
    return {
        .Index = row.integer("Index"),
        .Lv = row.integer("Lv"),
        .UpgradeCond = row.integerOrNone("UpgradeCond"),
        .AddBuffProp = row.pairsOrNone("AddBuffProp"),
    };
}

AllianceTechnologyClassRow AllianceTechnologyClassRow::read(const TableRow& row)
{
    // A class may come without a condition, but a row without any technology is refused.
    return {.ClassUnlockCond = row.pairsOrNone("ClassUnlockCond"), .TecIndexSet = row.integers("TecIndexSet")};
}

AllianceTechnologyAddBuffRow AllianceTechnologyAddBuffRow::read(const TableRow& row)
{
    // Either condition may be left empty, while both buffs must be given.
    return {
        .TechnologyID = row.integer("TechnologyID"),
        .NormalBuff = row.integer("NormalBuff"),
        .SuperBuff = row.integer("SuperBuff"),
        .NormalBuffCond = row.pairsOrNone("NormalBuffCond"),
        .SuperBuffCond = row.pairsOrNone("SuperBuffCond"),
    };
}

AllianceTechnologyDonateRow AllianceTechnologyDonateRow::read(const TableRow& row)
{
    return {
        .Index = row.integer("Index"),
        .NormalDonateConsume = row.pairs("NormalDonateConsume"),
        .CoinDonateConsume = row.integer("CoinDonateConsume"),
        .NormalReward = row.pairs("NormalReward"),
        .NormalAcquireExp = row.integer("NormalAcquireExp"),
    };
}

AllianceActivenessTaskRow AllianceActivenessTaskRow::read(const TableRow& row)
{
    // Only the third number of Reward is kept as points: 5 7 30 gives 30. at throws on a shorter
    // list instead of reading past its end.
    return {
        .TaskID = row.integer("TaskID"),
        .ReachedCond = row.integers("ReachedCond"),
        .points = row.integers("Reward").at(2),
        .MaxCount = row.integer("MaxCount"),
    };
}

int AllianceLT::HeadCount(int technologyLv)
{
    constexpr int withoutResearch = 50;
    struct BaseRow {
        int TecLv;
        int HeadCount;

        static BaseRow read(const TableRow& row) { return {row.integer("TecLv"), row.integer("HeadCount")}; }
    };
    static const Table<BaseRow> table{"L_AllianceBase", &BaseRow::TecLv};
    // A level without a row, such as one before any research, gets the fixed 50 and no warning.
    const BaseRow* row = table.find(technologyLv);
    return row ? row->HeadCount : withoutResearch;
}

int AllianceLT::HelpMax(int castleLv)
{
    struct CastleRow {
        int Lv;
        int AllianceHelpMax;

        static CastleRow read(const TableRow& row) { return {row.integer("Lv"), row.integer("AllianceHelpMax")}; }
    };
    static const Table<CastleRow> table{"L_Build20000", &CastleRow::Lv};
    // Returns 0 without a warning when the castle level has no row.
    const CastleRow* row = table.find(castleLv);
    return row ? row->AllianceHelpMax : 0;
}

const std::vector<int>& AllianceLT::AllianceShopIDList(int tab)
{
    return goodsOf(allianceShop, tab);
}

const std::vector<int>& AllianceLT::AllianceFundShopIDList(int tab)
{
    return goodsOf(catalogue, tab);
}

const PairList* AllianceLT::GetShopCond(int good)
{
    // Null means that neither shop has the good. A good without conditions gives a pointer to an
    // empty list instead, so callers must tell the two apart.
    const ShopRow* row = findGood(good);
    return row ? &row->Cond : nullptr;
}

const ResultList* AllianceLT::GetShopResult(int good)
{
    const ShopRow* row = findGood(good);
    return row ? &row->Result : nullptr;
}

std::optional<int> AllianceLT::GetShopLimit(int good)
{
    // Only a limit of kind 0 is reported. A good with another kind of limit gives nullopt just
    // like an unknown good; only the unknown one leaves a warning in the log.
    constexpr int inAll = 0;
    const ShopRow* row = findGood(good);
    return row && row->limitKind == inAll ? std::optional{row->limitCount} : std::nullopt;
}

std::optional<int> AllianceLT::GetEXP(int giftLv)
{
    const GiftRow* row = findGift(giftLv);
    // Nullopt sets an unknown level apart from a level whose exp is 0. GetGiftCount makes no such
    // difference and gives 0.
    return row ? std::optional(row->exp) : std::nullopt;
}

int AllianceLT::GetGiftCount(int giftLv)
{
    const GiftRow* row = findGift(giftLv);
    return row ? row->giftCount : 0;
}

int AllianceLT::GetMaxGiftLevel()
{
    // Takes the last row in file order and does not compare levels, so the table must have a row
    // and must end with its highest level.
    return gifts().rows().back().lv;
}

const Table<AllianceTechnologyRow>& AllianceLT::AllianceTechnology()
{
    // Keyed by Index and then Lv, so a lookup needs both numbers, and levels(Index) gives all
    // steps of one technology by rising Lv.
    static const Table<AllianceTechnologyRow> table{"L_AllianceTechnology", &AllianceTechnologyRow::Index, &AllianceTechnologyRow::Lv};
    return table;
}

const std::deque<AllianceTechnologyClassRow>& AllianceLT::AllianceTechnologyClass()
{
    // Has no key, so no index is built and find cannot be used; the rows are handed out in file
    // order.
    static const Table<AllianceTechnologyClassRow> table{"L_AllianceTechnologyClass"};
    return table.rows();
}

const Table<AllianceTechnologyAddBuffRow>& AllianceLT::AllianceTechnologyAddBuff()
{
    static const Table<AllianceTechnologyAddBuffRow> table{"L_AllianceTechnologyAddBuff", &AllianceTechnologyAddBuffRow::TechnologyID};
    return table;
}

const Table<AllianceTechnologyDonateRow>& AllianceLT::AllianceTechnologyDonate()
{
    static const Table<AllianceTechnologyDonateRow> table{"L_AllianceTechnologyDonate", &AllianceTechnologyDonateRow::Index};
    return table;
}

const std::pair<std::vector<AllianceChest>, int>& AllianceLT::GetActiveReward()
{
    // The two reward bars have the same form but name their threshold column differently, so the
    // name is passed along. Each bar is built once.
    static const auto bar = chests("L_AllianceActivenessReward", "Point");
    return bar;
}

const std::pair<std::vector<AllianceChest>, int>& AllianceLT::GetLoginReward()
{
    static const auto bar = chests("L_AllianceLoginReward", "LoginMemberCount");
    return bar;
}

const std::deque<AllianceActivenessTaskRow>& AllianceLT::ActivenessTasks()
{
    return activeness().rows();
}

AllianceActiveScore AllianceLT::GetActiveScore(int task, int done)
{
    const AllianceActivenessTaskRow* row = activeness().find(task);
    // An unknown task gives a default score without a warning.
    if (!row)
        return {};
    // With 10 points a time and a MaxCount of 5, 3 times done gives 30 points out of a highest 50.
    // done is multiplied as it comes, with no cap at MaxCount.
    return {.MaxCount = row->MaxCount, .points = done * row->points, .highest = row->points * row->MaxCount};
}

std::chrono::seconds AllianceLT::ResourceHelpTime()
{
    struct TimeRow {
        std::chrono::seconds time;

        static TimeRow read(const TableRow& row) { return {row.seconds("time")}; }
    };
    static const Table<TimeRow> table{"L_ResourceHelpTime"};
    // Only the first row counts, and the table must have one, as front on an empty deque is
    // undefined.
    return table.rows().front().time;
}
