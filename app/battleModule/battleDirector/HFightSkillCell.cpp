/*
 * Gives a skill cell on a fighter its effect, from arrival to removal. AddAction works out the
 * amount once and keeps it in inf for properties, damage changes, morale and shields, or in hPInf
 * for health. ActionSkill applies it, at once for an instant cell and on each tick for one that
 * lasts, and DelAction takes back what a buff changed and lets a controlled fighter act again. The
 * other methods tell whether the holder is immune, which of two like cells stays, when the cell
 * next needs a turn, and what a shield or a damage modifier does.
 */
#include "app/battleModule/battleDirector/HFightSkillCell.h"

#include <algorithm>
#include <cmath>

#include "app/battleModule/battleDirector/HBaseBattle.h"

using namespace HBattleWholeDefine;

namespace {

// The same five keys hold a fighter still in BeMoveLimit. Silence and disarming, added below,
// count as control but let him walk.
constexpr KeySet fullCtrlKeys = keySet(ResultKey_Sleep, ResultKey_Confuse, ResultKey_Freeze, ResultKey_Coma, ResultKey_Repulse);
constexpr KeySet ctrlKeys = fullCtrlKeys | keySet(ResultKey_Silent, ResultKey_Disarm);

}

AtkType HFightSkillCell::GetAtkType() const
{
    switch (cate()) {
    case CellCate_Dot:
    case CellCate_DeDot:
    case CellCate_Disposable: return AtkType_Energy;
    case CellCate_DeDisposable:
        // Physical is looked for first, so a cell with both kinds of damage counts as physical.
        // ResultKey_AtkDamage takes the kind of its caster.
        if (carries(keySet(ResultKey_PhyDamage)))
            return AtkType_Phy;
        if (carries(keySet(ResultKey_EnergyDamage)))
            return AtkType_Energy;
        return carries(keySet(ResultKey_AtkDamage)) ? fromPer->GetAtkType() : AtkType_Phy;
    default: return AtkType_Phy;
    }
}

double HFightSkillCell::grown(int key, int growthKey) const
{
    // Level 1 has no growth: with a base of 100 and a growth of 20, level 3 gives 100 + 20 * 2 =
    // 140.
    return data->GetValue(key) + data->GetValue(growthKey) * (CellLv - 1);
}

void HFightSkillCell::AddAction(HFightPer& holder)
{
    // DelAction writes the matching entry for a cell that lasts; an instant one gets neither.
    if (!data->isInstant() && cate() != CellCate_Clear && data->primaryKey)
        holder.AddRecord(HA_AddResultKey).resultKeyValue = {data->primaryKey, uid};

    switch (cate()) {
    case CellCate_Buff:
    case CellCate_Debuff: addBuff(holder); break;
    case CellCate_Dot:
    case CellCate_Disposable: addInfluence(holder); break;
    case CellCate_DeDot:
    case CellCate_DeDisposable: addHarm(); break;
    // Control doesn't tick, so it interrupts the holder right here, on arrival.
    case CellCate_Ctrl: ActionSkill(holder); break;
    case CellCate_Clear: clearCells(holder); break;
    case CellCate_Shield:
        // The second argument is the fallback: the general shield comes before the physical and
        // that before the energy one. inf then holds what the shield can take.
        inf = data->GetValue(ResultKey_Shield, data->GetValue(ResultKey_PhyShield, data->GetValue(ResultKey_EnergyShield))) +
              data->GetValue(ResultKey_ShieldBaseUp) * (CellLv - 1);
        break;
    case CellCate_Special:
        if (carries(keySet(ResultKey_PoisonMark)))
            setPoisonMarks(holder, data->GetValue(ResultKey_PoisonMark));
        break;
    default: break;
    }
    // This has to come last, because ActionSkill applies the amounts worked out above.
    if (data->isInstant())
        ActionSkill(holder);
}

// A buff holds one amount, worked out once. It raises and a debuff lowers, whatever sign the row has.
void HFightSkillCell::addBuff(HFightPer& holder)
{
    if (data->propertyKey) {
        // A percentage key lies 1000 above its plain property. With 0.1, a growth of 0.02 and
        // level 3 the share is 0.14; on a base of 500 a buff then holds 70 and a debuff -70.
        const bool isPercent = data->propertyKey >= P_Armor_Per;
        const auto property = static_cast<HPropertyCate>(data->propertyKey - (isPercent ? 1000 : 0));
        const KeyValue* growth = data->find(ResultKey_PropUp);
        if (!growth)
            growth = data->find(ResultKey_PropPerUp);
        inf = data->GetValue(data->propertyKey) + (growth ? growth->value * (CellLv - 1) : 0);
        if (isPercent)
            inf *= holder.GetBaseProperty(property);
        inf = cate() == CellCate_Buff ? std::abs(inf) : -std::abs(inf);
        isFromHalo = data->GetValue(ResultKey_PropFromHalo, data->GetValue(ResultKey_PropPerFromHalo)) != 0;
        holder.cellsChanged();
        holder.AddRecord(HA_ModifyProp).modifyPropValue = {inf, property, uid};
        // A change of maximum health touches current health too: a buff heals by the amount it
        // adds, a debuff has it adjusted to the new maximum.
        if (data->propertyKey != P_MaxHP)
            return;
        if (cate() == CellCate_Buff)
            holder.heal(inf, *this);
        else
            holder.AdjustCurHP();
    } else if (data->damageKey) {
        const KeyValue* growth = data->find(ResultKey_DamageReduceUp);
        if (!growth)
            growth = data->find(ResultKey_DamageRaiseUp);
        inf = std::abs(data->GetValue(data->damageKey) + (growth ? growth->value * (CellLv - 1) : 0));
        // Here the key decides the sign and not the category: the keys before
        // ResultKey_PhyDamageRaise reduce damage, the others raise it.
        if (data->damageKey < ResultKey_PhyDamageRaise)
            inf = -inf;
        holder.cellsChanged();
    }
}

void HFightSkillCell::delBuff(HFightPer& holder)
{
    if (!data->propertyKey)
        return;
    const auto property = static_cast<HPropertyCate>(data->propertyKey - (data->propertyKey >= P_Armor_Per ? 1000 : 0));
    // The exact opposite of what addBuff recorded, so inf must not change while the buff lasts.
    holder.AddRecord(HA_ModifyProp).modifyPropValue = {-inf, property, uid};
    if (data->propertyKey != P_MaxHP)
        return;
    if (cate() == CellCate_Buff)
        holder.AdjustCurHP();
    else
        holder.heal(-inf, *this);
}

// The caster's attack has a share in what the cell does, unless the row says otherwise.
double HFightSkillCell::atkShare(int switchKey) const
{
    // A missing key counts as one, so it takes an explicit zero to leave the attack out.
    if (data->GetValue(switchKey, 1) == 0)
        return 0;
    return fromPer->GetFinalProperty(fromPer->GetAtkType() == AtkType_Phy ? P_PhyAtk : P_EnergyAtk);
}

void HFightSkillCell::addInfluence(HFightPer& holder)
{
    if (carries(keySet(ResultKey_RegHP, ResultKey_RegHP_Per))) {
        const bool isFlat = carries(keySet(ResultKey_RegHP));
        const double amount = grown(isFlat ? ResultKey_RegHP : ResultKey_RegHP_Per, ResultKey_RegHPUp);
        const double whole = isFlat ? amount : holder.GetBaseProperty(P_MaxHP) * amount;
        // With a maximum health of 1000, a share of 0.1 and 50 from the caster's attack, the heal
        // is 150. A heal is kept positive whatever sign the row has.
        hPInf = {.value = std::abs(whole + atkShare(ResultKey_RegHPByAtk)), .atkType = AtkType_Energy};
        hasHPInf = true;
    } else if (carries(keySet(ResultKey_RegMorale))) {
        // Morale gets no share of the caster's attack.
        inf = std::abs(grown(ResultKey_RegMorale, ResultKey_RegMoraleUp));
    } else if (carries(keySet(ResultKey_RegMorale_Per))) {
        inf = std::abs(HBATTLE_MAX_MORALE * grown(ResultKey_RegMorale_Per, ResultKey_RegMoraleUp));
    }
}

void HFightSkillCell::addHarm()
{
    // A damage over time spreads over its duration; one without any deals it at once.
    const double duration = data->Duration != 0 ? data->Duration : data->interval;
    if (carries(keySet(ResultKey_PhyDamage, ResultKey_EnergyDamage, ResultKey_AtkDamage))) {
        // The damage itself was worked out before the cell arrived. Without it the amount is zero,
        // not something left over.
        if (!hasHPInf)
            hPInf = {};
        hPInf.value = -std::abs(hPInf.value);
        hPInf.scale = powerScale;
        hasHPInf = true;
    } else if (carries(keySet(ResultKey_Poison, ResultKey_Bleed, ResultKey_Burn))) {
        const double whole = data->GetValue(ResultKey_Poison, data->GetValue(ResultKey_Bleed, data->GetValue(ResultKey_Burn))) +
                             data->GetValue(ResultKey_DamageUp) * (CellLv - 1);
        // A whole of 300 with 100 from attack, ticking each second for 4 seconds, takes 400 * 1 /
        // 4 = 100 a tick. Without a duration the quotient is 1 and the tick takes all.
        hPInf = {.value = -std::abs((whole + atkShare(ResultKey_DamageByAtk)) * data->interval / duration), .atkType = AtkType_Energy};
        hasHPInf = true;
    } else if (carries(keySet(ResultKey_Poison_Per, ResultKey_Bleed_Per, ResultKey_Burn_Per))) {
        if (!hasHPInf)
            hPInf = {};
        const double part = data->GetValue(ResultKey_Poison_Per, data->GetValue(ResultKey_Bleed_Per, data->GetValue(ResultKey_Burn_Per))) +
                            data->GetValue(ResultKey_DamageUp) * (CellLv - 1);
        hPInf.atkType = AtkType_Energy;
        // Here the row gives a part of the blow that brought the cell: 0.3 of 1000 with 100 from
        // attack makes 400, again spread over the ticks. value is read before it is overwritten.
        hPInf.value = -std::abs((hPInf.value * part + atkShare(ResultKey_DamageByAtk)) * data->interval / duration);
        hPInf.scale = powerScale;
        hasHPInf = true;
    } else {
        // What takes morale must not pass for a change of health, since ActionSkill looks at
        // hasHPInf first.
        hasHPInf = false;
        if (carries(keySet(ResultKey_ReduceMorale)))
            inf = -std::abs(grown(ResultKey_ReduceMorale, ResultKey_ReduceMoraleUp));
        else if (carries(keySet(ResultKey_ReduceMorale_Per)))
            inf = -std::abs(HBATTLE_MAX_MORALE * grown(ResultKey_ReduceMorale_Per, ResultKey_ReduceMoraleUp));
    }
}

void HFightSkillCell::setPoisonMarks(HFightPer& holder, double num)
{
    // inf counts the marks, up to the limit. The harm is worked out anew from the holder's maximum
    // health each time marks are added, and stays the same between those times.
    inf = std::min<double>(num, RollRules::POISON_MARK_MAX);
    hPInf = {.value = -std::abs(holder.GetFinalProperty(P_MaxHP) * RollRules::POISON_MARK_SHARE * inf), .atkType = AtkType_Energy};
}

void HFightSkillCell::clearCells(HFightPer& holder)
{
    constexpr std::pair<SkillCellResultKey, SkillCellCate> kinds[] = {
        {ResultKey_ClearCtrl, CellCate_Ctrl}, {ResultKey_ClearBuff, CellCate_Buff}, {ResultKey_ClearDebuff, CellCate_Debuff}};
    for (const auto& [key, cleared] : kinds) {
        const KeyValue* result = data->find(key);
        if (!result)
            continue;
        // Zero clears the whole kind; any other value is a key that a cell must carry to be
        // cleared. Cells from a halo are spared.
        const int filter = static_cast<int>(result->value);
        for (HFightSkillCell* cell : holder.skillCellVec())
            if (cell->alive && cell->cate() == cleared && !cell->isFromHalo && (filter == 0 || cell->data->find(filter)))
                holder.endCell(*cell);
        // One cell clears one kind, the first found in the order of the table.
        return;
    }
}

void HFightSkillCell::ActionSkill(HFightPer& holder)
{
    switch (cate()) {
    case CellCate_Ctrl:
        if (carries(fullCtrlKeys))
            holder.TryInterrupt(InterCate_All);
        else if (carries(keySet(ResultKey_Silent)))
            holder.TryInterrupt(InterCate_Skill);
        else if (carries(keySet(ResultKey_Disarm)))
            holder.TryInterrupt(InterCate_Attack);
        break;
    // Poison marks don't set hasHPInf, so their harm is applied here and not by the branch below.
    case CellCate_Special: holder.ChangeHP(hPInf, this); break;
    default:
        if (hasHPInf) {
            // Direct damage and the percentage forms of poison, bleeding and burning skip this
            // scaling; addHarm has given them powerScale instead.
            if (carries(keySet(ResultKey_RegHP, ResultKey_RegHP_Per, ResultKey_Poison, ResultKey_Bleed, ResultKey_Burn)))
                holder.ScaleHPInf(hPInf);
            holder.ChangeHP(hPInf, this);
        } else if (carries(keySet(ResultKey_RegMorale, ResultKey_RegMorale_Per, ResultKey_ReduceMorale, ResultKey_ReduceMorale_Per))) {
            // The sign is already in inf: addInfluence makes it positive and addHarm negative.
            holder.ChangeMorale(inf, ChMorType_Normal);
        }
        break;
    }
}

void HFightSkillCell::DelAction(HFightPer& holder)
{
    if (data->isInstant())
        return;
    if (data->primaryKey)
        holder.AddRecord(HA_DelResultKey).resultKeyValue = {data->primaryKey, uid};
    if (isBuff())
        delBuff(holder);
    if (cate() != CellCate_Ctrl)
        return;
    // The push comes when the control ends, not when it begins.
    if (carries(keySet(ResultKey_Repulse)))
        holder.pushFrom(*fromPer);
    if (carries(ctrlKeys))
        holder.TryRecoverHit();
}

bool HFightSkillCell::IsImmune(const HFightPer& holder) const
{
    switch (cate()) {
    case CellCate_Buff: return holder.JudgeKey(keySet(ResultKey_ImmuneBuff));
    case CellCate_Debuff: return holder.JudgeKey(keySet(ResultKey_ImmuneDebuff));
    // A control cell without one of the known control keys gets past this immunity.
    case CellCate_Ctrl: return carries(ctrlKeys) && holder.JudgeKey(keySet(ResultKey_ImmuneCtrl));
    case CellCate_Dot:
    case CellCate_DeDot:
    case CellCate_Disposable:
    case CellCate_DeDisposable:
        // Immunity goes by the kind of harm, flat or percentage, at once or over time. Direct
        // damage isn't stopped here.
        return (carries(keySet(ResultKey_Poison, ResultKey_Poison_Per)) && holder.JudgeKey(keySet(ResultKey_ImmunePoison))) ||
               (carries(keySet(ResultKey_Bleed, ResultKey_Bleed_Per)) && holder.JudgeKey(keySet(ResultKey_ImmuneBleed))) ||
               (carries(keySet(ResultKey_Burn, ResultKey_Burn_Per)) && holder.JudgeKey(keySet(ResultKey_ImmuneBurn)));
    default: return false;
    }
}

// True means that this cell has ended in favour of the newcomer.
bool HFightSkillCell::CumulAction(HFightPer& holder, const HFightSkillCell& newcomer, int stepsLeft)
{
    if (cate() == CellCate_Special && carries(keySet(ResultKey_PoisonMark))) {
        // Marks join in the cell already there: 2 and 1 new make 3, within the limit. Its
        // remaining time isn't renewed.
        setPoisonMarks(holder, inf + newcomer.data->GetValue(ResultKey_PoisonMark));
        return false;
    }
    // The higher level wins, then the longer time left. At equal level 20 steps left give way to a
    // newcomer with 30, while a tie keeps the old cell.
    if (CellLv > newcomer.CellLv || (CellLv == newcomer.CellLv && stepsLeft >= newcomer.leftStep))
        return false;
    holder.endCell(*this);
    return true;
}

bool HFightSkillCell::isTicking() const
{
    return cate() == CellCate_Dot || cate() == CellCate_DeDot || (cate() == CellCate_Special && carries(keySet(ResultKey_PoisonMark)));
}

int HFightSkillCell::dueAfter(int step) const
{
    const int next = std::max(step + 1, firstStep);
    // The same last step as in updateCells: begun in step 50 with a life of 30, the cell ends in
    // step 79. A tick due earlier takes precedence.
    int due = leftStep < 0 ? HFightPer::never : std::max(next, firstStep + leftStep - 1);
    if (isTicking()) {
        const int late = (next - firstStep) % tickStep();
        // Begun in step 50 with a tickStep of 10 and asked in step 63, next is 64, late is 4 and
        // the tick is due in step 70.
        due = std::min(due, late == 0 ? next : next + tickStep() - late);
    }
    return due;
}

// Part of what a shield takes strikes the attacker, or heals whoever cast the shield.
void HFightSkillCell::EffectShield(HFightPer& attacker, double absorbed)
{
    const int effect = static_cast<int>(data->GetValue(ResultKey_ShieldEffect));
    // Without a share in the row all of it is passed on. With 0.5, a growth of 0.1 and level 3 the
    // share is 0.7, so 200 absorbed pass on 140.
    const double passedOn =
        absorbed * (data->GetValue(ResultKey_ShieldTransferPer, 1) + data->GetValue(ResultKey_ShieldTransferPerUp) * (CellLv - 1));
    if (effect == ShieldEffect::ShieldEffect_Rebound) {
        // Two such shields would throw one blow to and fro for ever.
        const HBaseBattle::Answer answer{attacker.battle()};
        if (answer.isAllowed())
            attacker.ChangeHP({.value = -passedOn, .atkType = EnergyAtk, .isRebound = true}, this);
    } else if (effect == ShieldEffect::ShieldEffect_Drain) {
        // The health goes to the caster of the shield, who need not be the one wearing it.
        fromPer->ChangeHP({.value = passedOn, .isBlood = true}, this);
    }
}

bool HFightSkillCell::IsDamageSexValid(int sexType) const
{
    // A cell without a mask applies to everybody. If it has both masks, the one for raising counts
    // here, while IsDamagePosValid prefers the one for reducing.
    const KeyValue* mask = data->find(ResultKey_DamageRaiseSex);
    mask = mask ? mask : data->find(ResultKey_DamageReduceSex);
    return !mask || Utils::GetInt32BitFlag(mask->value, sexType + 1);
}

bool HFightSkillCell::IsDamagePosValid(int posType) const
{
    const KeyValue* mask = data->find(ResultKey_DamageReducePos);
    mask = mask ? mask : data->find(ResultKey_DamageRaisePos);
    return !mask || Utils::GetInt32BitFlag(mask->value, posType + 1);
}
