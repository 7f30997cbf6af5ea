#include "app/config/city/PlotLists.h"

#include <map>

#include "app/config/TableRow.h"
#include "app/constant/BuildCate.h"

const std::vector<int>& plotList(int kind)
{
    static const auto lists = [] {
        std::map<int, std::vector<int>> byKind;
        const std::pair<int, const char*> tables[] = {
            {Build_Cate::Build_Farm, "L_ResFoodIndex"},  {Build_Cate::Build_Loggingfield, "L_ResWoodIndex"},
            {Build_Cate::Build_Quarry, "L_ResStoneIndex"}, {Build_Cate::Build_Ore, "L_ResOreIndex"},
            {Build_Cate::Build_Villa, "L_HotelIndex"},   {Build_Cate::Build_Barrack, "L_BarracksIndex"}};
        for (const auto& [id, table] : tables)
            readTable(table, [&list = byKind[id]](const TableRow& row) { list.push_back(row.integer("Position")); });
        return byKind;
    }();
    static const std::vector<int> none;
    const auto list = lists.find(kind);
    return list == lists.end() ? none : list->second;
}
