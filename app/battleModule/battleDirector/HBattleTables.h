#pragma once

#include <array>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "app/config/battle/HBattleDataLT.h"
#include "app/constant/HBattleRules.h"
#include "app/constant/HBattleWholeDefine.h"

// The battle tables as the rules want them: found by id, with everything worked out that a row alone decides. Built once
// and only read afterwards, so any number of battles may share them.

// A set of result keys that the rules ask for during a battle. A cell carries one set, a fighter that of his live cells.
using KeySet = std::uint64_t;

inline constexpr auto askedKeys = [] {
    using namespace HBattleWholeDefine;
    return std::array{
        ResultKey_PhyDamage,
        ResultKey_EnergyDamage,
        ResultKey_AtkDamage,
        ResultKey_Poison,
        ResultKey_Bleed,
        ResultKey_Burn,
        ResultKey_Poison_Per,
        ResultKey_Bleed_Per,
        ResultKey_Burn_Per,
        ResultKey_ReduceMorale,
        ResultKey_ReduceMorale_Per,
        ResultKey_RegHP,
        ResultKey_RegHP_Per,
        ResultKey_RegMorale,
        ResultKey_RegMorale_Per,
        ResultKey_Sleep,
        ResultKey_Confuse,
        ResultKey_Freeze,
        ResultKey_Coma,
        ResultKey_Silent,
        ResultKey_Disarm,
        ResultKey_Repulse,
        ResultKey_Confusion,
        ResultKey_IgnoreDef,
        ResultKey_IgnorePhyDef,
        ResultKey_IgnoreEnergyDef,
        ResultKey_ImmuneCtrl,
        ResultKey_ImmuneAtk,
        ResultKey_ImmunePhyAtk,
        ResultKey_ImmuneEnergyAtk,
        ResultKey_ImmuneBuff,
        ResultKey_ImmuneDebuff,
        ResultKey_ImmunePoison,
        ResultKey_ImmuneBleed,
        ResultKey_ImmuneBurn,
        ResultKey_Shield,
        ResultKey_PhyShield,
        ResultKey_EnergyShield,
        ResultKey_PhyDamageReduce,
        ResultKey_PhyDamageReduce_Per,
        ResultKey_EnergyDamageReduce,
        ResultKey_EnergyDamageReduce_Per,
        ResultKey_DamageReduce,
        ResultKey_DamageReduce_Per,
        ResultKey_PhyDamageRaise,
        ResultKey_PhyDamageRaise_Per,
        ResultKey_EnergyDamageRaise,
        ResultKey_EnergyDamageRaise_Per,
        ResultKey_DamageRaise,
        ResultKey_DamageRaise_Per,
        ResultKey_Protected,
        ResultKey_PoisonMark,
        ResultKey_DeadProtected,
        ResultKey_ClearCtrl,
        ResultKey_ClearBuff,
        ResultKey_ClearDebuff};
}();
static_assert(std::size(askedKeys) <= 64);

constexpr KeySet keySet(int key)
{
    for (std::size_t i = 0; i < std::size(askedKeys); ++i)
        if (askedKeys[i] == key)
            return KeySet{1} << i;
    return 0;
}

template <class... Keys>
constexpr KeySet keySet(int first, Keys... others)
{
    return keySet(first) | keySet(others...);
}

// Place of a property in FightProperties, or -1. A result key and its property have the same number.
constexpr int propertyIndex(int cate)
{
    if (cate >= HBattleWholeDefine::P_Armor && cate <= HBattleWholeDefine::P_Tech)
        return cate - HBattleWholeDefine::P_Armor;
    if (cate >= HBattleWholeDefine::P_MaxHP && cate <= HBattleWholeDefine::P_Range)
        return cate - HBattleWholeDefine::P_MaxHP + 3;
    return -1;
}

constexpr HBattleWholeDefine::HPropertyCate propertyCate(int index)
{
    return static_cast<HBattleWholeDefine::HPropertyCate>(index < 3 ? HBattleWholeDefine::P_Armor + index : HBattleWholeDefine::P_MaxHP + index - 3);
}

struct SceneRule;
struct CellRow;

// Adds the rows of the cells that a field cell puts on fighters.
void addSceneMade(CellRow& row);

// An effect that a skill puts on a fighter or on the field.
struct CellRow {
    double CellID = 0;
    HBattleWholeDefine::SkillCellCate CellCate = HBattleWholeDefine::CellCate_Buff;
    double TriggerRate = 0;
    double Duration = 0;
    std::vector<KeyValue> CellResult;
    std::array<double, 8> Data{};  // of a custom cell

    // Worked out from the above.
    int leftStep = 0;
    KeySet keys = 0;
    std::uint32_t flatProperties = 0;  // properties whose flat key it carries, a bit each
    std::uint32_t perProperties = 0;   // the same for percent keys
    int primaryKey = 0;                // 0 for none
    int propertyKey = 0;               // the one key whose property a buff changes
    int damageKey = 0;                 // the one damage adjuster of a buff without such a key
    int EffectCond = 0;
    bool isUniqueExist = false;
    bool isLvHitJudge = false;
    double actualLvAdd = 0;
    int tickStep = 1;
    double interval = 1;
    double damageBase = 0;
    double damageBaseUp = 0;
    double damageScale = 1;
    double damageDecay = 0;
    bool isMustHit = false;
    bool isMustCrit = false;
    bool isCantBeParry = false;
    bool isCantBeBack = false;
    const SceneRule* scene = nullptr;

    // Rows of the cells that this one makes in battle: a halo's buff, a guard's shield, a field cell's effects.
    std::vector<CellRow> made;

    bool isInstant() const { return CellCate == HBattleWholeDefine::CellCate_Disposable || CellCate == HBattleWholeDefine::CellCate_DeDisposable; }
    bool isFieldCell() const { return CellCate >= HBattleWholeDefine::CellCate_Scene; }
    bool HasDamageKey() const
    {
        using namespace HBattleWholeDefine;
        return (keys & keySet(ResultKey_PhyDamage, ResultKey_EnergyDamage, ResultKey_AtkDamage, ResultKey_Poison, ResultKey_Bleed, ResultKey_Burn)) !=
               0;
    }
    bool isDamage() const
    {
        return (CellCate == HBattleWholeDefine::CellCate_DeDot || CellCate == HBattleWholeDefine::CellCate_DeDisposable) && HasDamageKey();
    }
    const KeyValue* find(int key) const;
    double GetValue(int key) const;
    double GetValue(int key, double otherwise) const;

    void workOut();
};

struct SkillEntry {
    const CellRow* cell;
    CellTarget target;
};

// The battles and sides for which a skill can have other cells.
enum BattleSide { TroopCityAtk, TroopCityDef, TroopField, TroopCopy, HeroCopy, HeroArena, OtherBattle, BattleSides };

struct SkillRow {
    int SkillID = 0;
    int lowestLv = 0;
    int highestLv = 0;
    int castStep = 0;
    int fireKey = -1;  // SkillFireEvent, -1 for none
    double fireValue = 0;
    HBattleWholeDefine::FightSkillType type = HBattleWholeDefine::SkillType_Passive;
    std::array<std::vector<SkillEntry>, BattleSides> entries;
};

class HBattleTables {
public:
    HBattleTables(const HBattleDataLT& heroes, const HTroopDataLT& troops);
    HBattleTables(const HBattleTables&) = delete;
    HBattleTables& operator=(const HBattleTables&) = delete;

    const HBattleDataLT& heroData() const { return heroData_; }
    const HTroopDataLT& troopData() const { return troopData_; }

    // Null for an unknown skill and for a level that it doesn't have.
    const SkillRow* GetBattleSkill(int skillID, int skillLv) const;

private:
    const CellRow* cell(int cellID) const;

    const HBattleDataLT& heroData_;
    const HTroopDataLT& troopData_;
    std::unordered_map<int, CellRow> cells_;
    std::unordered_map<int, SkillRow> skills_;
};
