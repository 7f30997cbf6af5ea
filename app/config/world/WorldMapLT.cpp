/*
 * Loads the tables of the world map and answers questions about its monsters, fields, reserved
 * places and figures. Each table is read on first use into a function-local static and stays
 * unchanged, so returned pointers and references hold until the program ends. Questions about a
 * tile go through findMonster or findField, which log a miss, and the getter turns that into an
 * empty optional or nullptr. The free functions below the class give out whole tables, for the
 * throne, its guardians, animations and the opening city.
 */
#include "app/config/world/WorldMapLT.h"

#include "app/config/Table.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"

#include <set>

namespace {

// Reads a table into a map by the field that key points to, so one template serves rows with
// different key fields. Row must offer a static read(const TableRow&).
template <class Row>
std::map<int, Row> readByID(std::string_view name, int Row::* key)
{
    std::map<int, Row> rows;
    readTable(name, [&](const TableRow& line) {
        Row row = Row::read(line);
        // When two rows share a number, the later one replaces the earlier. Using row.*key beside
        // std::move(row) works because the key is an int, which a move leaves as it was.
        rows.insert_or_assign(row.*key, std::move(row));
    });
    return rows;
}

// The text in what only completes the warning, as in "there is no monster 31000".
template <class Row>
const Row* findIn(const std::map<int, Row>& rows, int id, const char* what)
{
    const Row* row = engine::lookUp(rows, id);
    if (!row)
        engine::logWarning("there is no {} {}", what, id);
    return row;
}

// Monsters and fields are kept apart by table: a getter for fields that is given a number found
// only among the monsters logs a warning and answers with nothing.
const MonsterRow* findMonster(int block)
{
    return findIn(WorldMapLT::Monster(), block, "monster");
}
const ResourceGatherRow* findField(int block)
{
    return findIn(WorldMapLT::ResourceGather(), block, "field");
}

// Reduces a table to two of its columns. The key must be whole, while the value is read as a
// number, since the rates in L_SpeedUpBattleQueue are shares.
PairList readPairs(std::string_view table, std::string_view key, std::string_view value)
{
    PairList pairs;
    readTable(table, [&](const TableRow& row) { pairs.set(row.integer(key), row.number(value)); });
    return pairs;
}

} // namespace

// Designated initialisers must stand in the order in which the struct declares its fields, so a
// field that moves there has to move here too. This holds for the other read methods as well.
MonsterRow MonsterRow::read(const TableRow& row)
{
    return {
        .BlockID = row.integer("BlockID"),
        .Lv = row.integer("Lv"),
        .Troop = row.results("Troop"),
        .Reward = row.results("Reward"),
        .count = row.integer("count"),
        .RefreshTime = row.integer("RefreshTime"),
        .ExpRatio = row.number("ExpRatio"),
        .lvRate = row.pairs("lvRate"),
        .Time = row.integer("Time"),
    };
}

ResourceGatherRow ResourceGatherRow::read(const TableRow& row)
{
    return {
        .BlockID = row.integer("BlockID"),
        .Lv = row.integer("Lv"),
        .BaseGatherSpeed = row.integer("BaseGatherSpeed"),
        .TotalResource = row.pairs("TotalResource"),
        .Reward = row.resultsOrNone("Reward"),
        .count = row.integer("count"),
        .lvRate = row.pairs("lvRate"),
    };
}

CitySimulation CitySimulation::read(const TableRow& row)
{
    return {
        .ObjectID = row.integer("ObjectID"),
        .PrivateID = row.integer("PrivateID"),
        .lv = row.integer("lv"),
        .tag = row.integer("tag"),
    };
}

const std::map<int, MonsterRow>& WorldMapLT::Monster()
{
    static const auto rows = readByID("L_Monster", &MonsterRow::BlockID);
    return rows;
}

const std::map<int, ResourceGatherRow>& WorldMapLT::ResourceGather()
{
    static const auto rows = readByID("L_ResourceGather", &ResourceGatherRow::BlockID);
    return rows;
}

std::optional<int> WorldMapLT::GetLV(int block)
{
    const ResourceGatherRow* row = findField(block);
    return row ? std::optional(row->Lv) : std::nullopt;
}

std::optional<int> WorldMapLT::GetBaseGatherSpeed(int block)
{
    const ResourceGatherRow* row = findField(block);
    return row ? std::optional(row->BaseGatherSpeed) : std::nullopt;
}

// Points into the row itself, so nothing is copied and the caller must not delete it; nullptr when
// the block is not a field.
const PairList* WorldMapLT::GetTotalResource(int block)
{
    const ResourceGatherRow* row = findField(block);
    return row ? &row->TotalResource : nullptr;
}

const ResultList* WorldMapLT::GetReward(int block)
{
    const ResourceGatherRow* row = findField(block);
    return row ? &row->Reward : nullptr;
}

std::optional<int> WorldMapLT::Getcount(int block)
{
    const ResourceGatherRow* row = findField(block);
    return row ? std::optional(row->count) : std::nullopt;
}

std::optional<int> WorldMapLT::GetMLV(int block)
{
    const MonsterRow* row = findMonster(block);
    return row ? std::optional(row->Lv) : std::nullopt;
}

// The monsters' counterpart of GetReward, which searches only the fields. A caller has to know
// which kind of tile it has before choosing between them.
const ResultList* WorldMapLT::GetRewardData(int block)
{
    const MonsterRow* row = findMonster(block);
    return row ? &row->Reward : nullptr;
}

const ResultList* WorldMapLT::GetTroop(int block)
{
    const MonsterRow* row = findMonster(block);
    return row ? &row->Troop : nullptr;
}

std::optional<int> WorldMapLT::GetMCount(int block)
{
    const MonsterRow* row = findMonster(block);
    return row ? std::optional(row->count) : std::nullopt;
}

// Tells only whether the place is missing from L_ProtectBlock. Bounds of the map and whatever
// already stands there are not looked at, so a place off the map gives true unless it is listed.
bool WorldMapLT::isPosCanBuild(int x, int y)
{
    static const auto reserved = [] {
        std::set<std::pair<int, int>> places;
        readTable("L_ProtectBlock", [&places](const TableRow& row) {
            // x comes first, then y, the same order as in the lookup below. A shorter list makes
            // at() throw, and the table is then read again on the next call.
            const std::vector<int> place = row.integers("Pos");
            places.emplace(place.at(0), place.at(1));
        });
        return places;
    }();
    return !reserved.contains({x, y});
}

// Has three answers: true for a row with 1, false for a row with another number, and nothing for a
// look without a row. Test has_value() first, since a bare check of the optional is also true when
// it holds false.
std::optional<bool> WorldMapLT::GetArmyViewConfig(int look)
{
    static const auto looks = [] {
        std::map<int, bool> byID;
        readTable("L_ArmyViewConfig", [&byID](const TableRow& row) { byID[row.integer("ID")] = row.integer("is3dMoudels") == 1; });
        return byID;
    }();
    // A missing look is an expected answer here, so it is not logged, unlike a missing monster or
    // field.
    const auto found = looks.find(look);
    return found == looks.end() ? std::nullopt : std::optional(found->second);
}

// Pos holds x and then y in one column, and is split into two fields here.
ThroneSite ThroneSite::read(const TableRow& row)
{
    const std::vector<int> place = row.integers("Pos");
    return {
        .BlockID = row.integer("BlockID"),
        .x = place.at(0),
        .y = place.at(1),
        .Exploit = row.integer("Exploit"),
        .AddExploitInterval = row.integer("AddExploitInterval"),
        .NPCTroop = row.pairs("NPCTroop"),
    };
}

// Keeps the order of the table and has no index, so a site is found by going through the list.
const std::vector<ThroneSite>& L_Throne()
{
    static const auto sites = readRows<ThroneSite>("L_Throne");
    return sites;
}

GuardianRow GuardianRow::read(const TableRow& row)
{
    const std::vector<int> place = row.integers("Pos");
    return {
        .BlockID = row.integer("BlockID"),
        .x = place.at(0),
        .y = place.at(1),
        .NPCTroop = row.pairs("NPCTroop"),
        .RefreshTime = row.integer("RefreshTime"),
    };
}

const std::vector<GuardianRow>& L_Guardian()
{
    static const auto guardians = readRows<GuardianRow>("L_Guardian");
    return guardians;
}

// The keys mix monsters and fields, so a number from here may belong to either Monster() or
// ResourceGather().
const PairList& L_Surroundings()
{
    static const PairList kinds = readPairs("L_Surroundings", "BlockID", "Count");
    return kinds;
}

const PairList& L_SpeedUpBattleQueue()
{
    static const PairList items = readPairs("L_SpeedUpBattleQueue", "itemID", "SpeedUpRate");
    return items;
}

// A picture without a row has no entry, so look it up with find() or contains(); the map is const
// and operator[] is not available. A later row for the same picture replaces the earlier one.
const std::map<int, ResAnimationRow>& L_ResAnimation()
{
    static const auto rows = [] {
        std::map<int, ResAnimationRow> byPicture;
        readTable("L_ResAnimation", [&byPicture](const TableRow& row) {
            byPicture[row.integer("ResID")] = {row.textOrNone("Json"), row.textOrNone("Frames"), row.textOrNone("Particles")};
        });
        return byPicture;
    }();
    return rows;
}

const std::map<int, int>& L_MonsterAnimation()
{
    static const auto rows = [] {
        std::map<int, int> byPicture;
        readTable("L_MonsterAnimation", [&byPicture](const TableRow& row) { byPicture[row.integer("MonsterID")] = row.integer("number"); });
        return byPicture;
    }();
    return rows;
}

const std::vector<CitySimulation>& L_CitySimulations()
{
    static const auto rows = readRows<CitySimulation>("L_CitySimulations");
    return rows;
}
