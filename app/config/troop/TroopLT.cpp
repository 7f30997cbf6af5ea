/*
 * Answers questions about troops and traps from two main tables: one with a row per kind and
 * level, one with a row per kind for its arms type and people. Getters of a level's values go
 * through find, which reads level 0 as 1 and logs a miss; they then return null or an empty
 * optional, or 1 in the case of GetTroopPopul. Questions about the kind alone go to the type map,
 * the highest level or the technology mapper. Tables are loaded by the first call that needs them,
 * and what is handed out by pointer or reference stays valid from then on.
 */
#include "app/config/troop/TroopLT.h"

#include "app/config/Table.h"
#include "app/config/technology/TechnologyLT.h"
#include "engine/base/Log.h"

namespace {

// Needed just while L_Specialbranch builds its map; callers see the map and not this type.
struct SpecialbranchRow {
    int TroopsID;
    int ItemID;

    static SpecialbranchRow read(const TableRow& row) { return {row.integer("TroopsID"), row.integer("ItemID")}; }
};

const Table<TroopRow>& troops()
{
    static const Table<TroopRow> table{"L_Troops", &TroopRow::TroopsID, &TroopRow::level};
    return table;
}

// A template because Upkeep is a double and the other columns read this way are ints. The number
// comes back as a copy, and empty when find has no row.
template <class Value>
std::optional<Value> numberOf(Value TroopRow::* column, int troop, int lv)
{
    const TroopRow* row = TroopLT::find(troop, lv);
    return row ? std::optional(row->*column) : std::nullopt;
}

// Points into the kept table instead of copying. Null stands for a missing row, not for an empty
// list.
const PairList* listOf(PairList TroopRow::* column, int troop, int lv)
{
    const TroopRow* row = TroopLT::find(troop, lv);
    return row ? &(row->*column) : nullptr;
}

const TroopTypeRow* findType(int troop)
{
    // Quiet on a miss, unlike find, so that the caller chooses whether to log: GetTroopCate does,
    // GetTroopType and GetTroopRace do not.
    const auto row = TroopLT::TroopType().find(troop);
    return row == TroopLT::TroopType().end() ? nullptr : &row->second;
}

} // namespace

TroopRow TroopRow::read(const TableRow& row)
{
    // Designated initializers must follow the order in which the struct declares its fields, so a
    // new column goes to the same place in both.
    return {
        .TroopsID = row.integer("TroopsID"),
        .level = row.integer("level"),
        .Cond = row.pairs("Cond"),
        .RecruitCond = row.pairs("RecruitCond"),
        .CureCond = row.pairsOrNone("CureCond"),
        .RecruitTime = row.integer("RecruitTime"),
        .AtkRank = row.integer("AtkRank"),
        .DefRank = row.integer("DefRank"),
        .HPRank = row.integer("HPRank"),
        .SpeedRank = row.integer("SpeedRank"),
        .Upkeep = row.number("Upkeep"),
        .Power = row.integer("Power"),
        .Load = row.integer("Load"),
        .HP = row.integer("HP"),
        .Attack = row.integer("Attack"),
        .RangeAttack = row.integer("RangeAttack"),
        .SiegeAttack = row.integer("SiegeAttack"),
        .Defence = row.integer("Defence"),
        .AttackInterval = row.integer("AttackInterval"),
        .Inhibit = row.pairs("Inhibit"),
        .Resistance = row.pairs("Resistance"),
        .BattleSpeed = row.integer("BattleSpeed"),
        .Range = row.integer("Range"),
        .ExProperty = row.resultsOrNone("ExProperty"),
        .Popul = row.integer("Popul"),
    };
}

TroopTypeRow TroopTypeRow::read(const TableRow& row)
{
    return {
        .ID = row.integer("ID"),
        .ArmsType = row.integer("ArmsType"),
        .Race = row.integer("Race"),
        .RaceType = row.integer("RaceType"),
    };
}

const TroopRow* TroopLT::find(int troop, int lv)
{
    // Level 0 asks for the row of level 1, but the warning below shows the level as it was passed.
    // Other levels are looked up unchanged, so one above the top is a miss.
    const TroopRow* row = troops().find(troop, lv == 0 ? 1 : lv);
    if (!row)
        engine::logWarning("there is no troop {} of level {}", troop, lv);
    return row;
}

// With lv 0 or 1 this gives what opens the kind, with a higher one what raises it.
const PairList* TroopLT::GetUnlockCond(int troop, int lv)
{
    return listOf(&TroopRow::Cond, troop, lv);
}
const PairList* TroopLT::GetRecruitCond(int troop, int lv)
{
    return listOf(&TroopRow::RecruitCond, troop, lv);
}
const PairList* TroopLT::GetCureCond(int troop, int lv)
{
    return listOf(&TroopRow::CureCond, troop, lv);
}
const PairList* TroopLT::GetInhibit(int troop, int lv)
{
    return listOf(&TroopRow::Inhibit, troop, lv);
}
const PairList* TroopLT::GetResistance(int troop, int lv)
{
    return listOf(&TroopRow::Resistance, troop, lv);
}

// clang-format off
std::optional<int> TroopLT::GetRecruitTime(int troop, int lv) { return numberOf(&TroopRow::RecruitTime, troop, lv); }
std::optional<int> TroopLT::GetAtkRank(int troop, int lv) { return numberOf(&TroopRow::AtkRank, troop, lv); }
std::optional<int> TroopLT::GetDefRank(int troop, int lv) { return numberOf(&TroopRow::DefRank, troop, lv); }
std::optional<int> TroopLT::GetHPRank(int troop, int lv) { return numberOf(&TroopRow::HPRank, troop, lv); }
std::optional<int> TroopLT::GetSpeedRank(int troop, int lv) { return numberOf(&TroopRow::SpeedRank, troop, lv); }
std::optional<double> TroopLT::GetUpKeep(int troop, int lv) { return numberOf(&TroopRow::Upkeep, troop, lv); }
std::optional<int> TroopLT::GetPower(int troop, int lv) { return numberOf(&TroopRow::Power, troop, lv); }
std::optional<int> TroopLT::GetLoad(int troop, int lv) { return numberOf(&TroopRow::Load, troop, lv); }
std::optional<int> TroopLT::GetHP(int troop, int lv) { return numberOf(&TroopRow::HP, troop, lv); }
std::optional<int> TroopLT::GetAttack(int troop, int lv) { return numberOf(&TroopRow::Attack, troop, lv); }
std::optional<int> TroopLT::GetRangeAttack(int troop, int lv) { return numberOf(&TroopRow::RangeAttack, troop, lv); }
std::optional<int> TroopLT::GetSiegeAttack(int troop, int lv) { return numberOf(&TroopRow::SiegeAttack, troop, lv); }
std::optional<int> TroopLT::GetDefence(int troop, int lv) { return numberOf(&TroopRow::Defence, troop, lv); }
std::optional<int> TroopLT::GetAttackInterval(int troop, int lv) { return numberOf(&TroopRow::AttackInterval, troop, lv); }
std::optional<int> TroopLT::GetBattleSpeed(int troop, int lv) { return numberOf(&TroopRow::BattleSpeed, troop, lv); }
std::optional<int> TroopLT::GetRange(int troop, int lv) { return numberOf(&TroopRow::Range, troop, lv); }
// find still logs a miss, but the caller gets a plain 1 to calculate with instead of an optional.
int TroopLT::GetTroopPopul(int troop, int lv) { return numberOf(&TroopRow::Popul, troop, lv).value_or(1); }
// clang-format on

std::optional<int> TroopLT::GetTroopCate(int troop, int)
{
    // The level that is passed plays no part, since the type table has no levels.
    const TroopTypeRow* row = findType(troop);
    if (!row)
        engine::logWarning("troop {} is of no arms type", troop);
    return row ? std::optional(row->ArmsType) : std::nullopt;
}

// Gives the same number as GetTroopCate for a known kind, but turns a miss into 0 without logging.
// An arms type numbered 0 could not be told from a miss.
int TroopLT::GetTroopType(int troop)
{
    const TroopTypeRow* row = findType(troop);
    return row ? row->ArmsType : 0;
}

std::optional<int> TroopLT::GetTroopRace(int troop)
{
    const TroopTypeRow* row = findType(troop);
    return row ? std::optional(row->Race) : std::nullopt;
}

std::optional<int> TroopLT::GetTroopTechnology(int troop)
{
    // Searches from the front, so if two technologies open one kind, the first entry wins. A kind
    // without an entry gives an empty result and no warning.
    for (const TechnologyTroop& entry : L_TechnologyTroopMapper())
        if (entry.TroopSet == troop)
            return entry.TechID;
    return std::nullopt;
}

std::optional<int> TroopLT::GetTroopTopLevel(int troop)
{
    // A highest level of 0 means that the kind has no levels, and becomes an empty optional.
    // GetTechnologyMaxLevel, in contrast, passes its number on as it is.
    const int top = troops().highestLevel(troop);
    return top ? std::optional(top) : std::nullopt;
}

const std::vector<int>& TroopLT::TroopIDList()
{
    static const auto ids = [] {
        std::vector<int> found;
        // The type map is sorted by id, so the ids come out rising. A kind must be in both tables:
        // one with a type but no levels fails the test, and one with levels but no type is not
        // reached.
        for (const auto& [id, type] : TroopType())
            if (troops().highestLevel(id) > 0)
                found.push_back(id);
        return found;
    }();
    return ids;
}

const std::map<int, TroopTypeRow>& TroopLT::TroopType()
{
    // The table lives only while the map is built, so its rows are copied. If an id comes twice,
    // the later row replaces the earlier.
    static const auto types = [] {
        const Table<TroopTypeRow> table{"L_TroopType"};
        std::map<int, TroopTypeRow> byID;
        for (const TroopTypeRow& row : table.rows())
            byID.insert_or_assign(row.ID, row);
        return byID;
    }();
    return types;
}

const std::map<int, int>& TroopLT::L_Specialbranch()
{
    // Built once in the same way as TroopType, the later row winning for a repeated kind. A kind
    // that takes no special item is simply absent, so callers have to test for that.
    static const auto items = [] {
        const Table<SpecialbranchRow> table{"L_Specialbranch"};
        std::map<int, int> byTroop;
        for (const SpecialbranchRow& row : table.rows())
            byTroop[row.TroopsID] = row.ItemID;
        return byTroop;
    }();
    return items;
}
