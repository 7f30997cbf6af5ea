/*
 * Reads the tab-separated tables and the JSON texts straight from the data directories and holds
 * them against what the config classes answer. forEachCell hands each cell to a callback,
 * objectsIn turns its text into ids, and the tests gather what is wrong in a string or map that is
 * printed once at the end. Reachable works differently: it plays a city forward from nothing until
 * no level can rise any more, and a test then compares the levels with the highest ones.
 */
#include <doctest/doctest.h>

#include <charconv>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include <nlohmann/json.hpp>

#include "app/config/DescriptionLT.h"
#include "app/config/city/BuildLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Files.h"

// Walks all tables and tells what doesn't fit together. A fault names every place, so that one run is enough to mend all.

namespace {

// One field and the place it stands in: table is the file's name without extension, column the
// title from the header line.
struct Cell {
    std::string table;
    std::string column;
    std::string text;
};

// The first line of a file gives the columns, and every later line is split along them. One Cell
// is refilled for the whole row and handed out by reference, so a callback has to copy what it
// wants to keep.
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
        // One entry without a number and colon discards the whole cell: "357:180 12" gives
        // nothing, not 357. The end has to be compared before it is read, because from_chars stops
        // there when the entry is a plain number.
        if (error != std::errc{} || end == entry.data() + entry.size() || *end != ':')
            return {};
        ids.push_back(id);
    }
    return ids;
}

// Their keys are no objects but groups of chests. Small numbers never are: levels, purchases, rings of the map.
const std::set<std::string> otherKeys = {"RegularDrop", "HeroRandom", "GemRandom", "MateriaRandom"};
constexpr int firstObject = 100;

// In tables whose name starts with L_HBattle only BaseReward is read as a list of objects;
// elsewhere the title of the column decides alone.
bool hasOtherKeys(const Cell& cell)
{
    return otherKeys.contains(cell.column) || (cell.table.starts_with("L_HBattle") && cell.column != "BaseReward");
}

// One indented line for each id, followed by its places. Map and set keep both sorted, so the
// report doesn't depend on the order in which the directory is walked.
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

TEST_CASE("no text stands in two files, where one of them would be lost")
{
    std::string twice;
    for (const char* language : {"en_us", "arab", "zh_cn", "cht"}) {
        // A fresh map for each language, as the same key has to stand in all of them.
        std::map<std::string, std::string> found;
        for (const auto& file : std::filesystem::directory_iterator(engine::projectFile("data/text") / language)) {
            const auto texts = nlohmann::json::parse(engine::readFile(file.path()));
            // emplace leaves a known key untouched, so first->second still names the earlier file
            // while the loop stands at the later one.
            for (const auto& [key, text] : texts.items())
                if (const auto [first, isNew] = found.emplace(key, file.path().stem()); !isNew)
                    twice += "\n  " + std::string(language) + " " + key + " " + first->second + " " + file.path().stem().string();
        }
    }
    // INFO is shown only if a check after it in the same scope fails, so it has to stand before
    // the CHECK.
    INFO(twice);
    CHECK(twice.empty());
}

TEST_CASE("every text is there in all languages, with the same places for numbers and names")
{
    const auto textsOf = [](const std::filesystem::path& file) { return nlohmann::json::parse(engine::readFile(file)); };
    // Only the set of places counts, not their order or number, since languages arrange a sentence
    // differently: "{a} of {b}" agrees with "{b}: {a}", but not with "{a}".
    const auto placesIn = [](const std::string& text) {
        std::set<std::string> places;
        static const std::regex place{"\\{\\w+\\}"};
        for (std::sregex_iterator found{text.begin(), text.end(), place}, end; found != end; ++found)
            places.insert(found->str());
        return places;
    };
    std::string gaps;
    for (const auto& file : std::filesystem::directory_iterator(engine::projectFile("data/text/en_us"))) {
        const auto english = textsOf(file.path());
        for (const char* language : {"arab", "zh_cn", "cht"}) {
            const auto said = textsOf(engine::projectFile("data/text") / language / file.path().filename());
            // English is the measure for the others. contains has to come first, because
            // operator[] on a const json needs the key to be there.
            for (const auto& [key, text] : english.items())
                if (!said.contains(key) || placesIn(said[key]) != placesIn(text))
                    gaps += "\n  " + std::string(language) + " " + key;
        }
    }
    INFO(gaps);
    CHECK(gaps.empty());
}

TEST_CASE("everything that a table names has a name")
{
    std::map<int, std::set<std::string>> nameless;
    forEachCell([&](const Cell& cell) {
        if (!hasOtherKeys(cell))
            for (int id : objectsIn(cell.text))
                if (id >= firstObject && !DescriptionLT::hasTexts(id))
                    nameless[id].insert(cell.table + "." + cell.column);
    });
    INFO(list(nameless));
    CHECK(nameless.empty());
}

namespace {

// The resources whose amounts are compared from level to level. Other needs in a condition, such
// as buildings, are left out of that comparison.
constexpr int paid[] = {objectCateID::SILVER, objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE};

// What a city could have after any amount of time: the level of every building and technology, and each monster beaten.
class Reachable {
public:
    // Goes round until a whole pass raises nothing. Levels only rise and stop at their top, so
    // this ends, and as a need once met stays met, the order of the kinds doesn't change the
    // result.
    Reachable()
    {
        for (bool grows = true; grows;) {
            grows = false;
            for (int kind : BuildLT::GetBuildIDList())
                grows |= raise(kind, BuildLT::GetBuildingMaxLevel(kind), [kind](int lv) { return BuildLT::GetBuildCond(kind, lv); });
            // The condition for level 0 is handed over as the unlock, which has to be met besides
            // the one for the next level.
            for (const TechTree& tree : TechConfig())
                for (int technology : tree.techIDs)
                    grows |= raise(
                        technology, TechnologyLT::GetTechnologyMaxLevel(technology),
                        [&](int lv) { return TechnologyLT::GetUnlockCond(tree.cate, technology, lv); },
                        TechnologyLT::GetUnlockCond(tree.cate, technology, 0));
            // A monster has a single level: 0 while it stands, 1 once its BattleCond could be met.
            for (const auto& [monster, row] : BuildLT::GetCityMonsterData())
                grows |= raise(monster, 1, [&known = row](int) { return &known.BattleCond; });
        }
    }

    int level(int id) const
    {
        const auto found = levels_.find(id);
        return found == levels_.end() ? 0 : found->second;
    }

private:
    // Climbs as far as the present state allows, one level at a time: at level 4 it asks for
    // cond(5). The top is compared first, because cond's answer is dereferenced and has to exist
    // for each level up to it. A null unlock means there is none. Returns whether anything rose,
    // which keeps the constructor going.
    template <class Cond>
    bool raise(int id, int top, Cond cond, const PairList* unlock = nullptr)
    {
        const int before = level(id);
        while (level(id) < top && (!unlock || isMet(*unlock)) && isMet(*cond(level(id) + 1)))
            ++levels_[id];
        return level(id) != before;
    }

    // Only buildings, technologies and monsters are weighed. Resources and everything else pass,
    // as time can bring them, and so does an empty condition.
    bool isMet(const PairList& cond) const
    {
        return std::all_of(cond.begin(), cond.end(), [this](const Pair& need) {
            const bool counts =
                specialID::BuildingID.contains(need.key) || specialID::TechnologyID.contains(need.key) || specialID::MonsterID.contains(need.key);
            return !counts || level(need.key) >= need.value || variantLevel(need.key) >= need.value;
        });
    }

    // A need for a building is also met by one it can be rebuilt into: with the plain one at 3 and
    // a variant at 9, a need of 9 holds. Without variants the answer is 0.
    int variantLevel(int kind) const
    {
        int best = 0;
        for (int variant : BuildLT::GetBuildtoRebuildList(kind))
            best = std::max(best, level(variant));
        return best;
    }

    // Buildings, technologies and monsters share this map, so their ids must not overlap. An id
    // that is missing stands at 0.
    std::map<int, int> levels_;
};

} // namespace

TEST_CASE("every level of every building and technology can be reached")
{
    const Reachable city;
    for (int kind : BuildLT::GetBuildIDList()) {
        CAPTURE(kind);
        CHECK(city.level(kind) == BuildLT::GetBuildingMaxLevel(kind));
    }
    for (const TechTree& tree : TechConfig())
        for (int technology : tree.techIDs) {
            CAPTURE(technology);
            CHECK(city.level(technology) == TechnologyLT::GetTechnologyMaxLevel(technology));
        }
    for (const auto& [monster, row] : BuildLT::GetCityMonsterData())
        CHECK(city.level(monster) == 1);
}

// Time and cost may stay the same from one level to the next, but a building's power has to grow.
// Levels start at 2 because each is compared with the one before.
TEST_CASE("a higher level never costs less, takes less time or has less power")
{
    for (int kind : BuildLT::GetBuildIDList())
        for (int lv = 2; lv <= BuildLT::GetBuildingMaxLevel(kind); ++lv) {
            CAPTURE(kind);
            CAPTURE(lv);
            CHECK(BuildLT::GetNeedTime(kind, lv) >= BuildLT::GetNeedTime(kind, lv - 1));
            CHECK(BuildLT::GetPower(kind, lv) > BuildLT::GetPower(kind, lv - 1));
            for (int resource : paid)
                CHECK(BuildLT::GetBuildCond(kind, lv)->value(resource) >= BuildLT::GetBuildCond(kind, lv - 1)->value(resource));
        }
    for (const TechTree& tree : TechConfig())
        for (int technology : tree.techIDs)
            for (int lv = 2; lv <= TechnologyLT::GetTechnologyMaxLevel(technology); ++lv) {
                CAPTURE(technology);
                CAPTURE(lv);
                CHECK(TechnologyLT::GetResearchTime(tree.cate, technology, lv) >= TechnologyLT::GetResearchTime(tree.cate, technology, lv - 1));
                for (int resource : paid)
                    CHECK(TechnologyLT::GetResearchCond(tree.cate, technology, lv)->value(resource) >=
                          TechnologyLT::GetResearchCond(tree.cate, technology, lv - 1)->value(resource));
            }
}

TEST_CASE("what a condition uses up can be won or bought somewhere")
{
    const std::set<std::string> sources = {
        "Result", "Reward", "BaseReward", "SpecialReward", "SweepReward", "Prize", "UpgradeReward", "FairyReward", "reward", "Award"};
    std::set<int> given;
    std::map<int, std::set<std::string>> asked;
    forEachCell([&](const Cell& cell) {
        const bool asks = cell.column == "BuildCond" || cell.column == "RebuildCond" || cell.column == "RecruitCond" ||
                          (cell.table == "L_Troops" && cell.column == "Cond");
        for (int id : objectsIn(cell.text)) {
            // Contents of packs don't count by themselves. They are added below, once the pack
            // itself turns out to be given somewhere.
            if (sources.contains(cell.column) && cell.table != "L_Object" && cell.table != "L_PrivateObject")
                given.insert(id);
            if (asks && (specialID::PropsID.contains(id) || (id >= 55000 && id < 58000)))
                asked[id].insert(cell.table);
        }
    });
    // A pack is a source only for those who can have it.
    std::vector<int> opened(given.begin(), given.end());
    // An id is queued only when it is new in given. So packs within packs are opened too, and two
    // packs that hold each other don't keep the loop running.
    while (!opened.empty()) {
        const int pack = opened.back();
        opened.pop_back();
        if (const ResultList* const result = ObjectLT::GetResult(pack))
            for (const Result& content : *result)
                if (given.insert(content.key).second)
                    opened.push_back(content.key);
    }
    std::erase_if(asked, [&](const auto& entry) { return given.contains(entry.first); });
    INFO(list(asked));
    CHECK(asked.empty());
}
