/*
 * Answers questions about city buildings, the monsters in the city and rebuilding, from tables
 * that load on first use and stay in function statics, so returned pointers and references hold
 * until the program ends. Questions about a level row go through GetBaseInfo; small helpers pick a
 * column from that row and turn a missing row into 0, null or an empty list. The helpers for
 * columns of a single kind check the kind first and skip the lookup if it is wrong. Rebuilding
 * keeps its tables beside two indexes of pointers into them, one by target and one by race.
 */
#include "app/config/city/BuildLT.h"

#include "app/config/Table.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineCity.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"

#include <deque>

#include <fmt/format.h>

namespace {

using std::chrono::seconds;

// Serves two sorts of list, the building kinds in L_BuildList and the rebuild targets of each
// people; both are read for this one column.
struct KindRow {
    int BuildID;

    static KindRow read(const TableRow& row) { return {row.integer("BuildID")}; }
};

struct ModelRow {
    int BuildID;
    int Lv;
    std::string ModelID;

    static ModelRow read(const TableRow& row) { return {.BuildID = row.integer("BuildID"), .Lv = row.integer("Lv"), .ModelID = row.text("ModelID")}; }
};

struct MaxCountRow {
    int BuildID;
    int MaxCount;

    static MaxCountRow read(const TableRow& row) { return {row.integer("BuildID"), row.integer("MaxCount")}; }
};

struct BoomBaseRow {
    int Lv;
    int Totle;
    int Money;

    static BoomBaseRow read(const TableRow& row) { return {.Lv = row.integer("Lv"), .Totle = row.integer("Totle"), .Money = row.integer("Money")}; }
};

struct VariantsRow {
    int BuildID;
    std::vector<int> Rebuild;

    static VariantsRow read(const TableRow& row) { return {row.integer("BuildID"), row.integers("Rebuild")}; }
};

// Joins the level tables of the kinds into one index by kind and level. L_BuildList decides which
// tables are read: a kind 7 in it adds L_Build7, and a table whose kind is not listed is left out.
struct Levels {
    Table<BuildingLevelRow> rows{&BuildingLevelRow::BuildID, &BuildingLevelRow::Lv};
    std::vector<int> kinds;

    Levels()
    {
        const Table<KindRow> list{"L_BuildList"};
        std::vector<std::string> names;
        for (const KindRow& kind : list.rows()) {
            kinds.push_back(kind.BuildID);
            names.push_back(fmt::format("L_Build{}", kind.BuildID));
        }
        // Added in one call once the loop has gathered the names. The kinds keep the order of
        // L_BuildList, which GetBuildIDList passes on.
        rows.add(names);
    }
};

// The first call reads the level tables of all listed kinds at once; later calls only return the
// reference. If loading throws, the static counts as not built and the next call starts over.
const Levels& levels()
{
    static const Levels levels;
    return levels;
}

const Table<BoomBaseRow>& boom()
{
    static const Table<BoomBaseRow> table{"L_BoomBase", &BoomBaseRow::Lv};
    return table;
}

// A number of a level row, 0 without one.
template <class Value>
Value numberOf(Value BuildingLevelRow::* column, int kind, int lv)
{
    // Goes through GetBaseInfo and not straight to the table, so an unknown kind is logged
    // whichever column was asked for.
    const BuildingLevelRow* row = BuildLT::GetBaseInfo(kind, lv);
    return row ? row->*column : Value{};
}

// Callers get whole seconds as a plain int: a time of two minutes comes out as 120, and a missing
// row as 0, because the default duration is zero.
int secondsOf(seconds BuildingLevelRow::* column, int kind, int lv)
{
    return static_cast<int>(numberOf(column, kind, lv).count());
}

// The pointer leads into a row owned by the static tables, so the caller must not delete it and
// may keep it.
const PairList* listOf(PairList BuildingLevelRow::* column, int kind, int lv)
{
    const BuildingLevelRow* row = BuildLT::GetBaseInfo(kind, lv);
    return row ? &(row->*column) : nullptr;
}

// Folds an empty list into null, so callers of GetUpgradeReward and GetBenefits need one test to
// know that there is something in the list.
const PairList* filledListOf(PairList BuildingLevelRow::* column, int kind, int lv)
{
    const PairList* list = listOf(column, kind, lv);
    return list && !list->empty() ? list : nullptr;
}

// Some columns belong to one kind alone; asking another for them is a slip of the caller.
bool isKind(int kind, int expected)
{
    // The warning is the only trace of a wrong kind, since the helpers below go on to return an
    // ordinary 0 or empty list.
    if (kind != expected)
        engine::logWarning("building {} was asked for what only {} has", kind, expected);
    return kind == expected;
}

// The kind is checked before the lookup, so a wrong one never reaches GetBaseInfo and can't cause
// a second warning there.
template <class Value>
Value numberOfOnly(int only, Value BuildingLevelRow::* column, int kind, int lv)
{
    return isKind(kind, only) ? numberOf(column, kind, lv) : Value{};
}

int secondsOfOnly(int only, seconds BuildingLevelRow::* column, int kind, int lv)
{
    return isKind(kind, only) ? secondsOf(column, kind, lv) : 0;
}

// Returns a reference, so a wrong kind and a missing row both need a lasting object to refer to,
// which is the shared PairList::none.
const PairList& listOfOnly(int only, PairList BuildingLevelRow::* column, int kind, int lv)
{
    const PairList* list = isKind(kind, only) ? listOf(column, kind, lv) : nullptr;
    return list ? *list : PairList::none;
}

// Owns the rebuild tables and indexes their rows twice: byTarget by what a building becomes,
// byRace by what it is now and for which people. Both maps hold bare pointers into the tables, so
// the tables must live as long as the maps.
struct Rebuilds {
    // A deque, because emplace_back leaves its earlier elements where they are. Tables in a
    // growing vector would be moved, and the row pointers taken so far might no longer hold.
    std::deque<Table<RebuildRow>> tables;
    BuildLT::RebuildTargets byTarget;
    std::array<std::map<int, BuildLT::RebuildLevels>, 4> byRace;  // by source; dwarves and undead rebuild nothing

    Rebuilds()
    {
        addRace(Race::Orca, "L_OrcaRebuildList");
        addRace(Race::Default, "L_DeFaultRebuildList");
        addRace(Race::Fairy, "L_FairyRebuildList");
        addRace(Race::Academy, "L_AcademyRebuildList");
    }

    void addRace(Race race, std::string_view name)
    {
        // Needed only for the numbers of the targets, so it may go when the function ends; no
        // pointer to its rows is kept.
        const Table<KindRow> targets{name};
        for (const KindRow& target : targets.rows())
            addTarget(race, target.BuildID);
    }

    void addTarget(Race race, int target)
    {
        const auto& table = tables.emplace_back(fmt::format("L_Rebuild{}", target));
        auto& sources = byTarget[target];
        // A target in the lists of two peoples is read once for each. The second reading empties
        // byTarget here and fills it with its own rows, while byRace of the first people still
        // points into the first table, which stays in tables.
        sources.clear();
        for (const RebuildRow& row : table.rows()) {
            // The number in the table's name and the one in its rows must agree, because byTarget
            // is keyed by the former while lookups by race hand out the row with the latter. A row
            // with targetID 8 in L_Rebuild7 stops the loading.
            if (row.targetID != target)
                throw TableError(fmt::format("L_Rebuild{} leads to {}", target, row.targetID));
            // A source that an earlier target of this people had belongs to the later one now.
            if (!sources.contains(row.BuildID))
                byRace[race][row.BuildID].clear();
            // Must come after the contains test, since this entry marks the source as seen. With
            // rows for source 5 at levels 1 and 2, the first row clears byRace for source 5 and
            // the second only adds to it; the other way round, nothing of an earlier target would
            // ever be cleared.
            sources[row.BuildID][row.Lv] = &row;
            byRace[race][row.BuildID][row.Lv] = &row;
        }
    }
};

// The one instance is built in place. A copy would have maps that still point into the tables of
// the original.
const Rebuilds& rebuilds()
{
    static const Rebuilds rebuilds;
    return rebuilds;
}

// A level that is not in the map gives null without a warning.
const RebuildRow* atLevel(const BuildLT::RebuildLevels& levels, int lv)
{
    return engine::lookUp(levels, lv, nullptr);
}

const CityMonsterRow* findMonster(int monster)
{
    return engine::lookUp(BuildLT::GetCityMonsterData(), monster);
}

} // namespace

// One struct serves the tables of all kinds. The columns up to Benefits are read from every table;
// the later ones go through the helpers below, which first ask whether the table has the column. A
// table without Tax thus gives 0.0, and a new column that only some kinds have needs a helper too.
BuildingLevelRow BuildingLevelRow::read(const TableRow& row)
{
    const auto integer = [&row](std::string_view column) { return row.has(column) ? row.integer(column) : 0; };
    const auto number = [&row](std::string_view column) { return row.has(column) ? row.number(column) : 0.0; };
    const auto time = [&row](std::string_view column) { return row.has(column) ? row.seconds(column) : seconds{0}; };
    const auto pairs = [&row](std::string_view column) { return row.has(column) ? row.pairs(column) : PairList{}; };
    // The fields must stand in the order of their declaration in the header, or the designated
    // initializers don't compile.
    return {
        .BuildID = row.integer("BuildID"),
        .OnlyOne = row.integer("OnlyOne"),
        .Lv = row.integer("Lv"),
        .InstantCraft = row.pairsOrNone("InstantCraft"),
        .BuildCond = row.pairsOrNone("BuildCond"),
        .NeedTime = row.seconds("NeedTime"),
        .DeconstructTime = row.seconds("DeconstructTime"),
        .Power = row.integer("Power"),
        .UpgradeReward = row.pairsOrNone("UpgradeReward"),
        .Benefits = row.pairsOrNone("Benefits"),
        .MarchSize = integer("MarchSize"),
        .Capacity = integer("Capacity"),
        .DefendArms = integer("DefendArms"),
        .DefendTroops = integer("DefendTroops"),
        .ProductTime = time("ProductTime"),
        .ProductReward = pairs("ProductReward"),
        .FairyReward = pairs("FairyReward"),
        .TreeCapacity = integer("TreeCapacity"),
        .CapturedCount = integer("CapturedCount"),
        .CapturedMaxLv = integer("CapturedMaxLv"),
        .CapturedTime = time("CapturedTime"),
        .ExecutedReduction = time("ExecutedReduction"),
        .ResourceAmount = pairs("ResourceAmount"),
        .InheritExp = number("InheritExp"),
        .ParalysisReduce = number("ParalysisReduce"),
        .ExecuteBuff = pairs("ExecuteBuff"),
        .BuffTime = time("BuffTime"),
        .HelpCapacity = integer("HelpCapacity"),
        .Tax = number("Tax"),
        .ProtectCost = integer("ProtectCost"),
        .ExploreHeroNum = integer("ExploreHeroNum"),
        .ExploreHeroTime = time("ExploreHeroTime"),
        .ParalysisCond = pairs("ParalysisCond"),
        .SlowCond = pairs("SlowCond"),
    };
}

CityMonsterRow CityMonsterRow::read(const TableRow& row)
{
    return {
        .MonsterID = row.integer("MonsterID"),
        .BattleCond = row.pairsOrNone("BattleCond"),
        .TroopList = row.results("TroopList"),
        .UnlockTagList = row.integers("UnlockTagList"),
        .UnlockBuild = row.integersOrNone("UnlockBuild"),
    };
}

RebuildRow RebuildRow::read(const TableRow& row)
{
    return {
        .BuildID = row.integer("BuildID"),
        .targetID = row.integer("targetID"),
        .Lv = row.integer("Lv"),
        .RebuildCond = row.pairsOrNone("RebuildCond"),
    };
}

TroopProtectCostRow TroopProtectCostRow::read(const TableRow& row)
{
    return {.Time = row.seconds("Time"), .Cond = row.pairs("Cond")};
}

const BuildingLevelRow* BuildLT::GetBaseInfo(int kind, int lv)
{
    const BuildingLevelRow* row = levels().rows.find(kind, lv);
    // A highest level of 0 is taken as the sign of an unknown kind, and only that is logged. If a
    // kind has levels 1 to 30, asking for 31 quietly gives null.
    if (!row && GetBuildingMaxLevel(kind) == 0)
        engine::logWarning("there is no building {}", kind);
    return row;
}

const std::vector<int>& BuildLT::GetBuildIDList()
{
    return levels().kinds;
}

int BuildLT::GetBuildingMaxLevel(int kind)
{
    return levels().rows.highestLevel(kind);
}

// Nullopt keeps a kind without a row apart from one whose limit is 0.
std::optional<int> BuildLT::GetBuildMaxNumByID(int kind)
{
    static const Table<MaxCountRow> table{"L_BuildMaxCount", &MaxCountRow::BuildID};
    const MaxCountRow* row = table.find(kind);
    return row ? std::optional(row->MaxCount) : std::nullopt;
}

const std::string& BuildLT::GetModelID(int kind, int lvOrLook)
{
    static const Table<ModelRow> table{"L_BuildModel", &ModelRow::BuildID, &ModelRow::Lv};
    // Static because the method returns a reference, and a local string would be gone by the time
    // the caller reads it.
    static const std::string plain = "20000_1";
    const ModelRow* row = table.find(kind, lvOrLook);
    return row ? row->ModelID : plain;
}

// clang-format off
int BuildLT::GetOnlyOne(int kind, int lv) { return numberOf(&BuildingLevelRow::OnlyOne, kind, lv); }
int BuildLT::GetNeedTime(int kind, int lv) { return secondsOf(&BuildingLevelRow::NeedTime, kind, lv); }
int BuildLT::GetDeconstructTime(int kind, int lv) { return secondsOf(&BuildingLevelRow::DeconstructTime, kind, lv); }
int BuildLT::GetPower(int kind, int lv) { return numberOf(&BuildingLevelRow::Power, kind, lv); }
int BuildLT::GetMarchSize(int kind, int lv) { return numberOf(&BuildingLevelRow::MarchSize, kind, lv); }
int BuildLT::GetProductTime(int kind, int lv) { return secondsOf(&BuildingLevelRow::ProductTime, kind, lv); }
int BuildLT::GetCapacity(int kind, int lv) { return numberOf(&BuildingLevelRow::Capacity, kind, lv); }
// clang-format on

const PairList* BuildLT::GetInstantCraft(int kind, int lv)
{
    return listOf(&BuildingLevelRow::InstantCraft, kind, lv);
}

const PairList* BuildLT::GetBuildCond(int kind, int lv)
{
    return listOf(&BuildingLevelRow::BuildCond, kind, lv);
}

const PairList* BuildLT::GetParalysiscount(int kind, int lv)
{
    return listOf(&BuildingLevelRow::ParalysisCond, kind, lv);
}

const PairList* BuildLT::GetSlowcount(int kind, int lv)
{
    return listOf(&BuildingLevelRow::SlowCond, kind, lv);
}

const PairList* BuildLT::GetProductReward(int kind, int lv)
{
    return listOf(&BuildingLevelRow::ProductReward, kind, lv);
}

const PairList* BuildLT::GetUpgradeReward(int kind, int lv)
{
    return filledListOf(&BuildingLevelRow::UpgradeReward, kind, lv);
}

const PairList* BuildLT::GetBenefits(int kind, int lv)
{
    return filledListOf(&BuildingLevelRow::Benefits, kind, lv);
}

BuildLT::WallDefence BuildLT::GetCityWallArmsTroops(int kind, int lv)
{
    return {numberOf(&BuildingLevelRow::DefendArms, kind, lv), numberOf(&BuildingLevelRow::DefendTroops, kind, lv)};
}

// Takes no kind, as the row is fixed to the logging field; GetFairyCapacity does the same.
const PairList* BuildLT::GetFairyReward(int lv)
{
    return listOf(&BuildingLevelRow::FairyReward, Build_Cate::Build_Loggingfield, lv);
}

int BuildLT::GetFairyCapacity(int lv)
{
    return numberOf(&BuildingLevelRow::TreeCapacity, Build_Cate::Build_Loggingfield, lv);
}

int BuildLT::GetCapturedCount(int kind, int lv)
{
    return numberOfOnly(Build_Cate::Build_Prison, &BuildingLevelRow::CapturedCount, kind, lv);
}

int BuildLT::GetCapturedTime(int kind, int lv)
{
    return secondsOfOnly(Build_Cate::Build_Prison, &BuildingLevelRow::CapturedTime, kind, lv);
}

int BuildLT::GetExecutedReduction(int kind, int lv)
{
    return secondsOfOnly(Build_Cate::Build_Prison, &BuildingLevelRow::ExecutedReduction, kind, lv);
}

int BuildLT::GetCapturedMaxLv(int kind, int lv)
{
    // The floor of 1 also covers a wrong kind and a missing row: numberOfOnly gives 0 for both, so
    // the answer is 1 where the other prison getters answer 0.
    return std::max(1, numberOfOnly(Build_Cate::Build_Prison, &BuildingLevelRow::CapturedMaxLv, kind, lv));
}

const PairList& BuildLT::GetResourceAmount(int kind, int lv)
{
    return listOfOnly(Build_Cate::Build_Storehouse, &BuildingLevelRow::ResourceAmount, kind, lv);
}

double BuildLT::GetInheritExp(int kind, int lv)
{
    return numberOfOnly(Build_Cate::Build_HeroExpAltar, &BuildingLevelRow::InheritExp, kind, lv);
}

double BuildLT::GetParalysisReduce(int kind, int lv)
{
    return numberOfOnly(Build_Cate::Build_HeroExpAltar, &BuildingLevelRow::ParalysisReduce, kind, lv);
}

const PairList& BuildLT::GetExecuteBuff(int kind, int lv)
{
    return listOfOnly(Build_Cate::Build_Altar, &BuildingLevelRow::ExecuteBuff, kind, lv);
}

int BuildLT::GetBuffTime(int kind, int lv)
{
    return secondsOfOnly(Build_Cate::Build_Altar, &BuildingLevelRow::BuffTime, kind, lv);
}

int BuildLT::GetHelpCapacity(int kind, int lv)
{
    return numberOfOnly(Build_Cate::Build_Market, &BuildingLevelRow::HelpCapacity, kind, lv);
}

double BuildLT::GetTax(int kind, int lv)
{
    return numberOfOnly(Build_Cate::Build_Market, &BuildingLevelRow::Tax, kind, lv);
}

int BuildLT::GetBunkerProtectCost(int kind, int lv)
{
    return numberOfOnly(Build_Cate::Build_Bunker, &BuildingLevelRow::ProtectCost, kind, lv);
}

int BuildLT::GetPubExploreHeroNum(int kind, int lv)
{
    return numberOfOnly(Build_Cate::Build_Pub, &BuildingLevelRow::ExploreHeroNum, kind, lv);
}

int BuildLT::GetPubExploreHeroTime(int kind, int lv)
{
    return secondsOfOnly(Build_Cate::Build_Pub, &BuildingLevelRow::ExploreHeroTime, kind, lv);
}

// The table has levels but no kinds, so the kind is tested here. Anything but the wall gives 0
// without a warning, unlike the getters that go through isKind.
int BuildLT::GetBoomSize(int kind, int lv)
{
    const BoomBaseRow* row = kind == Build_Cate::Build_Wall ? boom().find(lv) : nullptr;
    return row ? row->Totle : 0;
}

int BuildLT::GetBoomMoneySize(int kind, int lv)
{
    const BoomBaseRow* row = kind == Build_Cate::Build_Wall ? boom().find(lv) : nullptr;
    return row ? row->Money : 0;
}

const TroopProtectCostRow* BuildLT::GetBunkerProtectInfo(int position)
{
    static const Table<TroopProtectCostRow> table{"L_TroopProtectCost"};
    // Positions count from 1 and rows from 0: with three rows, position 1 reads index 0, position
    // 3 reads index 2, and 0 or 4 gives null. The test must come first, as indexing checks no
    // bounds.
    const bool exists = position >= 1 && position <= static_cast<int>(table.rows().size());
    return exists ? &table.rows()[position - 1] : nullptr;
}

const std::map<int, CityMonsterRow>& BuildLT::GetCityMonsterData()
{
    // The table lives only inside the lambda, so its rows are copied into the map that stays.
    static const auto monsters = [] {
        const Table<CityMonsterRow> table{"L_CityMonster"};
        std::map<int, CityMonsterRow> byID;
        // If a MonsterID occurs twice, the later row replaces the earlier one.
        for (const CityMonsterRow& row : table.rows())
            byID.insert_or_assign(row.MonsterID, row);
        return byID;
    }();
    return monsters;
}

const ResultList* BuildLT::GetCityMonsterList(int monster)
{
    const CityMonsterRow* row = findMonster(monster);
    return row ? &row->TroopList : nullptr;
}

// An unknown monster looks the same as one without conditions; GetCityMonsterList tells them
// apart, as it gives null for the unknown one.
const PairList& BuildLT::GetMonsterBattleCond(int monster)
{
    const CityMonsterRow* row = findMonster(monster);
    return row ? row->BattleCond : PairList::none;
}

// Null for an unknown monster as well as for an empty list, so a list that is returned has at
// least one entry. GetMonsterUnlockBuildList keeps the same rule.
const std::vector<int>* BuildLT::GetMonsterUnlockTagList(int monster)
{
    const CityMonsterRow* row = findMonster(monster);
    return row && !row->UnlockTagList.empty() ? &row->UnlockTagList : nullptr;
}

const std::vector<int>* BuildLT::GetMonsterUnlockBuildList(int monster)
{
    const CityMonsterRow* row = findMonster(monster);
    return row && !row->UnlockBuild.empty() ? &row->UnlockBuild : nullptr;
}

// A kind without a row gives an empty list, so check the size before indexing it by race.
const std::vector<int>& BuildLT::GetBuildtoRebuildList(int kind)
{
    static const Table<VariantsRow> table{"L_BuildtoRebuildList", &VariantsRow::BuildID};
    static const std::vector<int> none;
    const VariantsRow* row = table.find(kind);
    return row ? row->Rebuild : none;
}

const BuildLT::RebuildTargets& BuildLT::ReconstructionList()
{
    return rebuilds().byTarget;
}

// True for every target in the lists of the peoples, even one whose table has no rows, because
// addTarget makes the entry before it reads them.
bool BuildLT::GetIsReconstruction(int kind)
{
    return rebuilds().byTarget.contains(kind);
}

const BuildLT::RebuildLevels* BuildLT::GetReconstructionList(int target, int source)
{
    if (const auto* const sources = engine::lookUp(rebuilds().byTarget, target))
        if (const auto* const levels = engine::lookUp(*sources, source))
            return levels;
    // Reached both when the target is unknown and when it doesn't accept this source; the log
    // doesn't tell which.
    engine::logWarning("{} can't be rebuilt into {}", source, target);
    return nullptr;
}

// Null has two causes: an unknown pair, which GetReconstructionList logs, and a level missing from
// a known pair, which stays silent.
const RebuildRow* BuildLT::ReconstructionBaseInfo(int target, int source, int lv)
{
    const RebuildLevels* levels = GetReconstructionList(target, source);
    return levels ? atLevel(*levels, lv) : nullptr;
}

const PairList* BuildLT::GetReconstructionCond(int target, int source, int lv)
{
    const RebuildRow* row = ReconstructionBaseInfo(target, source, lv);
    return row ? &row->RebuildCond : nullptr;
}

const RebuildRow* BuildLT::GetIsRebuild(int source, int lv, int race)
{
    // These two leave before the fallback below, so it can't give them the rebuilds of
    // Race::Default.
    if (race == Race::Dwarf || race == Race::UD)
        return nullptr;
    // The race is tested before it serves as an index into the four slots; a value outside Orca to
    // Academy uses the slot of Default.
    const auto& sources = rebuilds().byRace[race >= Race::Orca && race <= Race::Academy ? race : Race::Default];
    const auto* const levels = engine::lookUp(sources, source);
    return levels ? atLevel(*levels, lv) : nullptr;
}

const RebuildRow* BuildLT::GetIsRebuildSearchAll(int source, int lv)
{
    // The first people in this order that has the source decides alone. If Orca has source 5 at
    // levels 1 to 3, level 4 gives null even when Default has a row for it.
    for (const Race race : {Race::Orca, Race::Default, Race::Academy, Race::Fairy})
        if (const auto* const levels = engine::lookUp(rebuilds().byRace[race], source))
            return atLevel(*levels, lv);
    return nullptr;
}
