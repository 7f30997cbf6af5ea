#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "app/config/TableRow.h"

// Rows of tables, as the battle rules read them. A member has the name of its column; an empty cell, or a column that a
// table doesn't have, leaves its default.
// Pairs are written "20000:1 20100:15", triples and longer entries alike "180000:1:0 180600:1:0", cycles and cell
// targets as "0,0=0=2,0=3=2" and "160002=0=2103=0,161002=0=2103=0".

struct KeyValue {
    int key = 0;
    double value = 0;
};

// The thirty properties of a fighter, each with the column of its name and, for growth, that name with "Up".
inline constexpr std::array<std::string_view, 30> propertyColumns{
    "Armor",      "Fire",          "Tech",       "MaxHP",   "PhyAtk",      "EnergyAtk",      "PhyDef",
    "EnergyDef",  "PhyCrit",       "EnergyCrit", "Ductile", "PhyHit",      "EnergyHit",      "PhyMiss",
    "EnergyMiss", "Parry",         "DeParry",    "Back",    "DeBack",      "MustKill",       "DeMustKill",
    "Morale",     "MoraleRestore", "HPRestore",  "Blood",   "AttackSpeed", "PhyPenetration", "EnergyPenetration",
    "MoveSpeed",  "Range"};

// Properties by their place in propertyColumns. A fighter has only those that its row has: 0 is a value, an empty cell none.
struct FightProperties {
    std::array<double, propertyColumns.size()> value{};
    std::uint32_t present = 0;

    bool has(std::size_t property) const { return (present >> property & 1) != 0; }
    void set(std::size_t property, double amount)
    {
        value[property] = amount;
        present |= std::uint32_t{1} << property;
    }
};

using SkillCycles = std::vector<std::vector<int>>;  // group k serves a fighter with k unlocked skills

// Columns that heroes, monsters, summons and troops have in common.
struct FighterRow {
    int CareerType = 0;
    int AtkType = 0;
    int PropType = -1;  // heroes and troops have one of 0 to 2
    int PosType = 0;
    double Hate = 0;
    int Sex = 0;
    FightProperties property;
    int NormalSkillID = 0;         // must be an attack skill
    std::array<int, 4> SkillID{};  // columns SkillID1 to SkillID4
    SkillCycles InitCycle;
    SkillCycles CombatCycle;
};

// L_HBattle_Hero
struct HBattleHeroRow : FighterRow {
    int HeroID = 0;
    int TroopSkillID1 = 0;  // the skill that he gives the troop he leads

    static HBattleHeroRow read(const TableRow& row);
};

// L_HBattle_HeroStar: growth for each hero level above 1
struct HBattleHeroStarRow {
    int HeroID = 0;
    int StarLv = 0;
    double ArmorUp = 0;
    double FireUp = 0;
    double TechUp = 0;
    int Potential = 0;

    static HBattleHeroStarRow read(const TableRow& row);
};

// L_HBattle_HeroOrder: the bonus of one grade step, from 311 up
struct HBattleHeroOrderRow {
    int HeroID = 0;
    int OrderLv = 0;
    FightProperties up;

    static HBattleHeroOrderRow read(const TableRow& row);
};

// L_HBattle_Monster and L_HBattle_Summon (no PosType, Hate and cycles): growth for each level above 1
struct HBattleMonsterRow : FighterRow {
    int MonsterID = 0;
    FightProperties up;

    static HBattleMonsterRow read(const TableRow& row);
};

struct HBattleSummonRow : FighterRow {
    int SummonID = 0;
    FightProperties up;

    static HBattleSummonRow read(const TableRow& row);
};

struct CellTarget {
    int cellID = 0;
    int object = 0;  // CellTargetObject
    int target = 0;  // CellTargetCate
    int extra = 0;   // the property that the lowest and highest categories compare

    static CellTarget parse(std::string_view text);  // 160002=0=2103=0; what is missing or no number is 0
};

// L_HBattle_Skill: CastTime times 30 is a whole number of steps
struct HBattleSkillRow {
    int SkillID = 0;
    std::array<int, 2> SkillLv{};  // lowest and highest level, one pair "1:100"
    double CastTime = 0;
    std::vector<KeyValue> FireCond;       // only the first counts
    std::vector<CellTarget> CellTargets;  // column CellTarget

    static HBattleSkillRow read(const TableRow& row);
};

// L_HBattle_SkillCell
struct HBattleSkillCellRow {
    int CellID = 0;
    int CellCate = 0;
    double TriggerRate = 0;
    double Duration = 0;
    std::vector<KeyValue> CellResult;

    static HBattleSkillCellRow read(const TableRow& row);
};

// L_HBattle_CustomSkillCell: Data1 to Data8
struct HBattleCustomSkillCellRow {
    int CellID = 0;
    std::array<std::optional<double>, 8> Data{};

    static HBattleCustomSkillCellRow read(const TableRow& row);
};

// L_Troop, the columns that a battle reads; one row for each grade from 310 up
struct HBattleTroopRow : FighterRow {
    int TroopID = 0;
    int Level = 0;
    double Power = 0;

    static HBattleTroopRow read(const TableRow& row);
};

// L_TroopStar: growth for each grade above 310
struct HBattleTroopStarRow {
    int TroopsID = 0;
    int StarLv = 0;
    double ArmorUp = 0;
    double FireUp = 0;
    double TechUp = 0;

    static HBattleTroopStarRow read(const TableRow& row);
};

// L_HBattle_ZoneChapter: who defends a zone of the troop trials, "80000:10004:1:310:25" each
struct HBattleZoneRow {
    struct Troop {
        int TroopID;
        int HeroID;  // 0 for none
        int StarLv;
        int OrderLv;
        int Count;
    };

    int ZoneID = 0;
    int ChapterID = 0;
    int Type = 0;
    std::vector<Troop> TroopList;

    static HBattleZoneRow read(const TableRow& row);
};
