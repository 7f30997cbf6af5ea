/*
 * Loads the settings of the goblin shop's tabs, the lucky coins, the red packets and the prayers.
 * Each list or table is a static in its access function, built at the first call and shared by
 * later ones, while the read functions turn one table row into one struct.
 */
#include "app/config/shop/GoblinTables.h"

GoblinConfigRow GoblinConfigRow::read(const TableRow& row)
{
    return {
        .cate = row.integer("cate"),
        .icon = row.text("icon"),
        .title = row.text("title"),
        .close = row.textOrNone("close"),
        .scale = row.number("scale"),
    };
}

const std::deque<GoblinConfigRow>& goblinTabs()
{
    static const Table<GoblinConfigRow> table{"L_Goblinconfig"};
    return table.rows();
}

const std::vector<int>& luckyCoins()
{
    static const auto coins = [] {
        std::vector<int> ids;
        readTable("L_LuckyCoin", [&](const TableRow& row) { ids.push_back(row.integer("ID")); });
        return ids;
    }();
    return coins;
}

RedPackLimit RedPackLimit::read(const TableRow& row)
{
    return {
        .Limit = row.integer("Limit"),
        .MinCount = row.integer("MinCount"),
        .MaxCount = row.integer("MaxCount"),
        .VipLimit = row.integer("VipLimit"),
        .Mult = row.integer("Mult"),
        .Time = row.seconds("Time"),
    };
}

// The limits are a single record: the first row counts, and the table must have one.
const RedPackLimit& RedBagLT::getRedPacklimit()
{
    static const Table<RedPackLimit> table{"L_RedPackData"};
    return table.rows().front();
}

PrayRow PrayRow::read(const TableRow& row)
{
    return {
        .ActivityID = row.integer("ActivityID"),
        .Cond = row.pairs("Cond"),
        .Time = row.seconds("Time"),
        .Exp = row.integer("Exp"),
        .Gift = row.results("Gift"),
    };
}

// Keyed by ActivityID, so callers can look up one prayer as well as walk through the rows.
const Table<PrayRow>& prayers()
{
    static const Table<PrayRow> table{"L_Pray", &PrayRow::ActivityID};
    return table;
}
