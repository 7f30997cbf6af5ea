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
    };
}

const RedPackLimit& RedBagLT::getRedPacklimit()
{
    static const Table<RedPackLimit> table{"L_RedPackData"};
    return table.rows().front();
}
