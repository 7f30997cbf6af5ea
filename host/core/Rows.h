#pragma once

#include "host/core/Request.h"

#include <string_view>
#include <tuple>
#include <vector>

// All rows that a query finds, their columns by name. They are read before the first is looked at, so the loop may write:
//
//     for (const auto& [player, gold] : rows<PlayerId, int>(request, "SELECT player, gold FROM red_bag_share WHERE bag = ?", bag))
//         Goods{request.as(player)}.change(objectCateID::GOLD, gold);
template <class... Columns, class... Values>
std::vector<std::tuple<Columns...>> rows(const Request& request, std::string_view sql, const Values&... values)
{
    std::vector<std::tuple<Columns...>> found;
    for (auto row = request.db().query(sql, values...); row.step();) {
        int column = 0;
        found.push_back({row.template get<Columns>(column++)...});
    }
    return found;
}
