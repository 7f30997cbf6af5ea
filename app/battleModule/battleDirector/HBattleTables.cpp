/*
 * Builds the lookup tables that battles read: cells by id and skills by id, with whatever follows
 * from a row alone worked out beforehand. The constructor gathers the cells, lets each work itself
 * out, and only then builds the skills, whose entries point at cells and are sorted by the kind of
 * battle a cell is meant for. workOut also makes the rows of further cells that a cell brings
 * forth in battle, and works those out in turn.
 */
#include "app/battleModule/battleDirector/HBattleTables.h"

#include <algorithm>
#include <cmath>

#include "app/battleModule/battleDirector/HFightSceneSkillCell.h"

using namespace HBattleWholeDefine;

namespace {

// A buff changes one property: the first of its keys that is among these.
bool changesProperty(int key)
{
    const bool isPercent = key >= P_Armor_Per;
    // A percent key is its flat key plus 1000. Taking that off gives the property, and only those
    // placed before P_MoveSpeed count.
    const int index = propertyIndex(isPercent ? key - 1000 : key);
    return index >= 0 && index < propertyIndex(P_MoveSpeed) && key != P_AttackSpeed_Per;
}

bool adjustsDamage(int key)
{
    // Both tests rely on the keys from the physical reduction to the energy percentage, and
    // likewise for raising, being numbered without strangers in between.
    return (key >= ResultKey_PhyDamageReduce && key <= ResultKey_EnergyDamageReduce_Per) ||
           (key >= ResultKey_PhyDamageRaise && key <= ResultKey_EnergyDamageRaise_Per);
}

bool isEffect(int key)
{
    return key != ResultKey_None && key % 1000 < 100;
}

// The buff that a halo hands out, marked so that it can't be cleared away, if it holds a property.
CellRow haloBuff(const CellRow& halo)
{
    // The fraction keeps the id apart from the whole ids of the tables while still showing its
    // origin: 1200 makes 1200.1.
    CellRow buff{.CellID = halo.CellID + 0.1,
                 .CellCate = halo.CellCate == CellCate_Halo ? CellCate_Buff : CellCate_Debuff,
                 .TriggerRate = 1,
                 .Duration = -1,
                 .CellResult = halo.CellResult};
    const auto carries = [&](bool isPercent) {
        return std::any_of(halo.CellResult.begin(), halo.CellResult.end(),
                           [&](const KeyValue& result) { return changesProperty(result.key) && (result.key >= P_Armor_Per) == isPercent; });
    };
    // One mark is enough, and a flat property goes before a percent one.
    if (carries(false))
        buff.CellResult.push_back({ResultKey_PropFromHalo, 1});
    else if (carries(true))
        buff.CellResult.push_back({ResultKey_PropPerFromHalo, 1});
    return buff;
}

// The shield that somebody gets whom a guard has saved from death.
CellRow guardShield(const CellRow& guard)
{
    return {.CellID = guard.CellID + 0.1,
            .CellCate = CellCate_Shield,
            .TriggerRate = 1,
            .Duration = -1,
            .CellResult = {{ResultKey_Shield, guard.GetValue(ResultKey_DeadProtected)},
                           {ResultKey_ShieldBaseUp, guard.GetValue(ResultKey_DeadProtectedShieldBaseUp)}}};
}

bool belongs(int effectCond, BattleSide battle)
{
    // The sides in BattleSide must keep the order of the conditions from EffectCond_TroopCityAtk
    // on, since one is reached from the other by adding. OtherBattle has no condition of its own
    // and gets only cells meant for all.
    return effectCond == EffectCond::EffectCond_All || (battle != OtherBattle && effectCond == int{battle} + EffectCond::EffectCond_TroopCityAtk);
}

}

const KeyValue* CellRow::find(int key) const
{
    // The first of several results with the same key counts.
    for (const KeyValue& result : CellResult)
        if (result.key == key)
            return &result;
    return nullptr;
}

double CellRow::GetValue(int key) const
{
    return GetValue(key, 0);
}

double CellRow::GetValue(int key, double otherwise) const
{
    const KeyValue* result = find(key);
    return result ? result->value : otherwise;
}

// Must run once for each row, after the table's values are in. It adds to the key sets and to
// made, so a second run would make the further cells twice.
void CellRow::workOut()
{
    // A negative duration gives a negative number of steps, which the referee doesn't count down.
    leftStep = static_cast<int>(std::floor(Duration * HBATTLE_STEP_PER_SEC));
    int absolute = 0;
    int percent = 0;
    for (const auto& [key, value] : CellResult) {
        keys |= keySet(key);
        if (!primaryKey && isEffect(key))
            primaryKey = key;
        if (const int flat = propertyIndex(key); flat >= 0)
            flatProperties |= 1u << flat;
        if (const int per = propertyIndex(key - 1000); per >= 0)
            perProperties |= 1u << per;
        // Keeps the first flat and the first percent key apart, because either may come first in
        // the row. With a percent key first and a flat one after it, the flat one still becomes
        // propertyKey below.
        if (changesProperty(key) && !(key >= P_Armor_Per ? percent : absolute))
            (key >= P_Armor_Per ? percent : absolute) = key;
        if (!damageKey && adjustsDamage(key))
            damageKey = key;
    }
    propertyKey = absolute ? absolute : percent;
    EffectCond = static_cast<int>(GetValue(ResultKey_EffectCond));
    isUniqueExist = GetValue(ResultKey_UniqueExist) != 0;
    isLvHitJudge = CellCate == CellCate_Ctrl || GetValue(ResultKey_LvHitJudge) != 0;
    actualLvAdd = GetValue(CellCate == CellCate_Ctrl ? ResultKey_CtrlLvAdd : ResultKey_LvHitLvAdd);
    // Damage and healing have their own keys for the interval; damage is asked first, and without
    // either it is 1 second.
    interval = GetValue(ResultKey_DamageInterval, GetValue(ResultKey_RegHPInterval, 1));
    // At least one step, so an interval of 0 or a very short one still gives a usable tick.
    tickStep = std::max(1, static_cast<int>(std::floor(HBATTLE_STEP_PER_SEC * interval)));
    damageBase = GetValue(ResultKey_DamageBase);
    damageBaseUp = GetValue(ResultKey_DamageBaseUp);
    damageScale = GetValue(ResultKey_DamageScale, 1);
    damageDecay = GetValue(ResultKey_DamageDecay);
    isMustHit = GetValue(ResultKey_DamageMustHit) != 0;
    isMustCrit = GetValue(ResultKey_DamageMustCrit) != 0;
    isCantBeParry = GetValue(ResultKey_DamageCantBeParry) != 0;
    isCantBeBack = GetValue(ResultKey_DamageCantBeBack) != 0;

    // A halo that carries a guard makes only its buff here. The buff has the same results, so its
    // own workOut makes the shield.
    if (CellCate == CellCate_Halo || CellCate == CellCate_Dehalo)
        made.push_back(haloBuff(*this));
    else if (keys & keySet(ResultKey_DeadProtected))
        made.push_back(guardShield(*this));
    else if (CellCate == CellCate_Scene)
        addSceneMade(*this);
    // Each made row adds to its own list, not to this one, so the loop stays valid.
    for (CellRow& row : made)
        row.workOut();
}

HBattleTables::HBattleTables(const HBattleDataLT& heroes, const HTroopDataLT& troops) : heroData_(heroes), troopData_(troops)
{
    // An id in both tables is an ordinary cell.
    for (const HBattleCustomSkillCellRow& row : heroes.customCells()) {
        // Custom cells go in first, so that an ordinary one with the same id replaces them in the
        // loop below.
        CellRow& cell = cells_[row.CellID] = {.CellID = static_cast<double>(row.CellID), .CellCate = CellCate_Scene};
        for (std::size_t i = 0; i < row.Data.size(); ++i)
            cell.Data[i] = row.Data[i].value_or(0);
    }
    for (const HBattleSkillCellRow& row : heroes.cells())
        cells_[row.CellID] = {.CellID = static_cast<double>(row.CellID),
                              .CellCate = static_cast<SkillCellCate>(row.CellCate),
                              .TriggerRate = row.TriggerRate,
                              .Duration = row.Duration,
                              .CellResult = row.CellResult};
    // Has to wait until all rows are in, and to be done before the skills, which are sorted by the
    // EffectCond found here.
    for (auto& [id, cell] : cells_)
        cell.workOut();

    for (const HBattleSkillRow& row : heroes.skills()) {
        SkillRow& skill = skills_[row.SkillID] = {.SkillID = row.SkillID, .lowestLv = row.SkillLv[0], .highestLv = row.SkillLv[1]};
        // Rounded to the nearest step, while a cell's duration is rounded down.
        skill.castStep = static_cast<int>(std::lround(row.CastTime * HBATTLE_STEP_PER_SEC));
        // Only the first condition counts. Without one the skill stays passive and its fireKey -1.
        if (!row.FireCond.empty()) {
            skill.fireKey = row.FireCond.front().key;
            skill.fireValue = row.FireCond.front().value;
            skill.type = skill.fireKey == FireEvent_Attack   ? SkillType_Attack
                         : skill.fireKey == FireEvent_Active ? SkillType_Active
                                                             : SkillType_Passive;
        }
        for (const CellTarget& target : row.CellTargets) {
            const CellRow* found = cell(target.cellID);
            if (!found)
                continue;
            // The same cell can go into several lists; one for all battles goes into every one of
            // them. The order of the row's targets is kept in each. The pointers stay good because
            // an unordered_map doesn't move its elements when it grows.
            for (int side = 0; side < BattleSides; ++side)
                if (belongs(found->EffectCond, static_cast<BattleSide>(side)))
                    skill.entries[side].push_back({found, target});
        }
    }
}

const CellRow* HBattleTables::cell(int cellID) const
{
    const auto found = cells_.find(cellID);
    // Id 0 stands for no cell, even if the table had such a row.
    return cellID != 0 && found != cells_.end() ? &found->second : nullptr;
}

const SkillRow* HBattleTables::GetBattleSkill(int skillID, int skillLv) const
{
    const auto found = skills_.find(skillID);
    // Both ends of the level range belong to it: a skill for levels 3 to 5 is found at 5 and not
    // at 6.
    if (skillID == 0 || found == skills_.end() || skillLv < found->second.lowestLv || skillLv > found->second.highestLv)
        return nullptr;
    return &found->second;
}
