#include <doctest/doctest.h>

#include <charconv>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "app/config/DescriptionLT.h"
#include "app/config/city/BuildLT.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Files.h"

// Walks all tables and tells what doesn't fit together. A fault names every place, so that one run is enough to mend all.

namespace {

struct Cell {
    std::string table;
    std::string column;
    std::string text;
};

void forEachCell(const std::function<void(const Cell&)>& each)
{
    for (const auto& file : std::filesystem::directory_iterator(engine::projectFile("data/table"))) {
        std::istringstream lines(engine::readFile(file.path()));
        std::string line;
        std::getline(lines, line);
        std::vector<std::string> columns;
        std::istringstream header(line);
        for (std::string column; std::getline(header, column, '\t');)
            columns.push_back(column);
        while (std::getline(lines, line)) {
            std::istringstream cells(line);
            Cell cell{file.path().stem(), {}, {}};
            for (const std::string& column : columns) {
                std::getline(cells, cell.text, '\t');
                cell.column = column;
                each(cell);
            }
        }
    }
}

// "357:180 358:240" and "80000:1:50" name objects by their first numbers. Empty for every other form.
std::vector<int> objectsIn(const std::string& text)
{
    std::vector<int> ids;
    std::istringstream entries(text);
    for (std::string entry; entries >> entry;) {
        int id = 0;
        const auto [end, error] = std::from_chars(entry.data(), entry.data() + entry.size(), id);
        if (error != std::errc{} || end == entry.data() + entry.size() || *end != ':')
            return {};
        ids.push_back(id);
    }
    return ids;
}

// Their keys are no objects: castle or VIP levels, numbers of purchases, rings of the map, keys of the battle rules.
const std::set<std::string> otherKeys = {
    "LimitCount", "VitalityMaxNum", "VitalityMoney", "VitalityBuyMaxNum", "ExploreMoney", "ExploreBuyMaxNum", "lvRate", "Stage",
    "InitSkillAdd", "Money", "VIPAdd", "Trigger", "UnlockCond/L_ZoneChapter", "UnlockCond/L_PVEZoneChapter",
    "UnlockCond/L_HBattle_ZoneChapter"};

bool hasOtherKeys(const Cell& cell)
{
    return otherKeys.contains(cell.column) || otherKeys.contains(cell.column + "/" + cell.table)
           || (cell.table.starts_with("L_HBattle") && cell.column != "BaseReward");
}

std::string list(const std::map<int, std::set<std::string>>& faults)
{
    std::string text;
    for (const auto& [id, places] : faults) {
        text += "\n  " + std::to_string(id);
        for (const std::string& place : places)
            text += " " + place;
    }
    return text;
}

} // namespace

TEST_CASE("everything that a table names has a name")
{
    std::map<int, std::set<std::string>> nameless;
    forEachCell([&](const Cell& cell) {
        if (!hasOtherKeys(cell))
            for (int id : objectsIn(cell.text))
                if (!DescriptionLT::hasTexts(id))
                    nameless[id].insert(cell.table + "." + cell.column);
    });
    INFO(list(nameless));
    CHECK(nameless.empty());
}
