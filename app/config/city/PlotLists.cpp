/*
 * Reads the plot positions of six building kinds from their tables, and translates between plot
 * numbers and plot tags. The two translations share one array and undo each other.
 */
#include "app/config/city/PlotLists.h"

#include <algorithm>
#include <array>
#include <map>

#include "app/config/TableRow.h"
#include "app/constant/BuildCate.h"

const std::vector<int>& plotList(int kind)
{
    static const auto lists = [] {
        std::map<int, std::vector<int>> byKind;
        const std::pair<int, const char*> tables[] = {
            {Build_Cate::Build_Farm, "L_ResFoodIndex"},    {Build_Cate::Build_Loggingfield, "L_ResWoodIndex"},
            {Build_Cate::Build_Quarry, "L_ResStoneIndex"}, {Build_Cate::Build_Ore, "L_ResOreIndex"},
            {Build_Cate::Build_Villa, "L_HotelIndex"},     {Build_Cate::Build_Barrack, "L_BarracksIndex"}};
        for (const auto& [id, table] : tables)
            readTable(table, [&list = byKind[id]](const TableRow& row) { list.push_back(row.integer("Position")); });
        return byKind;
    }();
    static const std::vector<int> none;
    const auto list = lists.find(kind);
    return list == lists.end() ? none : list->second;
}

namespace {

// By number, from 1 on: those outside the wall, then those inside.
constexpr std::array tags{
    2001, 2002, 2003, 2004, 2005, 2006, 2007, 2008, 2009, 2010, 2011, 2012, 2013, 2014, 2015, 2016, 2017, 2018, 1001, 1002, 1003, 1004, 1006,
    1007, 1008, 1009, 1010, 1011, 1012, 1013, 1014, 1015, 1016, 1017, 1018, 1019, 1020, 1025, 1022, 1026, 1023, 1024, 1027, 1021, 1005};

} // namespace

// Number 1 gives 2001, 19 gives 1001 and 45, the last, gives 1005; 0 and 46 give 0.
int plotTag(int number)
{
    return number >= 1 && number <= static_cast<int>(tags.size()) ? tags[static_cast<std::size_t>(number - 1)] : 0;
}

int plotNumber(int tag)
{
    // Searched and not calculated, because the tags have gaps and jumps: 1006 follows 1004 and has
    // number 23.
    const auto found = std::ranges::find(tags, tag);
    return found == tags.end() ? 0 : static_cast<int>(found - tags.begin()) + 1;
}
