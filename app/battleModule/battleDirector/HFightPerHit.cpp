/*
 * Decides whether a cell takes effect on a target and how hard it strikes, then puts it on him.
 * The three Process methods make the draws and fill in the HPInfluence, and after a success their
 * caller passes the cell to AddSkillCell. For damage, reaches tests hit and dodge and lets the
 * target react through BeHit before the amount is worked out. A normal attack may also be parried
 * or struck back, which skill damage isn't. Cells live in skillCellVec_, where alive tells which
 * of them still count.
 */
#include <algorithm>
#include <cmath>

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/battleModule/battleDirector/HFightPer.h"

using namespace HBattleWholeDefine;

// The order of draws is part of every battle's result, and so is what is drawn in vain.

void HFightPer::recordTri(HActionCate cate, const HFightSkillCell& cell, const HFightPer& target)
{
    AddRecord(cate).cellTriValue = {
        .skillCellID = cell.data->CellID,
        .cellUid = cell.uid,
        .fromUid = cell.fromPer->uid_,
        .skillCellCate = cell.cate(),
        .skillID = cell.parentID,
        .targetUid = target.uid_};
}

// Belongs to the fighter who escapes the effect, so the attacker's code calls it on the target.
void HFightPer::recordDodge(DodgeType type, int cellUid)
{
    AddRecord(HA_Dodge).dodgeValue = {type, cellUid};
}

// The cell's own chance. One that may exist only once doesn't even try while it does.
bool HFightPer::triggers(const HFightSkillCell& cell, double rate, const HFightPer& target)
{
    // Tested first, because the && below then skips the draw altogether.
    const bool isThere = cell.data->isUniqueExist && battle_->referee().IsSkillCellExist(cell.data->CellID, *this);
    if (!isThere && battle_->random().RandomCheck(rate))
        return true;
    if (battle_->switches().IS_OUT_ALLACTIONCATE)
        recordTri(HA_SkillCellNoTri, cell, target);
    return false;
}

// Hit and dodge tests of a damage, and what being hit sets off.
bool HFightPer::reaches(const HFightSkillCell& cell, HFightPer& target)
{
    const bool isEnergy = cell.GetAtkType() == AtkType_Energy;
    // Either flag skips both tests along with their draws. Otherwise the dodge is drawn only after
    // the hit has succeeded.
    if (!cell.isMustHit && !cell.data->isMustHit) {
        const double hit = isEnergy ? GetFinalProperty(P_EnergyHit) * BASE_ENERGYHIT_SCALE : GetFinalProperty(P_PhyHit) * BASE_PHYHIT_SCALE;
        if (!battle_->random().RandomCheck(hit)) {
            target.recordDodge(isEnergy ? DodgeType_EnergyNotHit : DodgeType_PhyNotHit, cell.uid);
            return false;
        }
        const double miss =
            isEnergy ? target.GetFinalProperty(P_EnergyMiss) * BASE_ENERGYMISS_SCALE : target.GetFinalProperty(P_PhyMiss) * BASE_PHYMISS_SCALE;
        if (battle_->random().RandomCheck(miss)) {
            target.recordDodge(isEnergy ? DodgeType_EnergyDodge : DodgeType_PhyDodge, cell.uid);
            battle_->referee().FightPerDodge(target);
            return false;
        }
    }
    // Sleep may end and answering skills may be cast here, before the damage is calculated, so the
    // figures used later are those after the reaction.
    target.BeHit(cell);
    target.AddRecord(HA_BeHit).iValue = cell.uid;
    target.ChangeMorale(ADD_MORALE_BEHIT, ChMorType_BeHit);
    return true;
}

bool HFightPer::AtkDamageProcess(HFightSkillCell& cell, HFightPer& target, CastTargetVec* cast, std::size_t j, HPInfluence& inf)
{
    recordTri(HA_SkillCellTri, cell, target);
    if (!reaches(cell, target))
        return false;

    // Each call draws a new spread. With a cast this first result is thrown away, but its draw
    // still counts, and leaving it out would shift the ones that follow.
    double damage = GetAttackDamage(target);
    // Later targets get less: with a decay of 0.2 the third one, j = 2, takes 1 - 0.4 = 0.6 of the
    // damage.
    if (cast)
        damage = GetAttackDamage(target) * (1 - cell.data->damageDecay * static_cast<double>(j));
    // IsCrit and IsParry both change damage in place, so a blow can be critical and parried at
    // once. inf must be filled after both.
    const bool isCrit = IsCrit(target, cell, damage);
    if (target.IsParry(*this, cell, damage))
        target.AddRecord(HA_Parry).iValue = cell.uid;
    inf = {.value = damage, .atkType = cell.GetAtkType(), .isCrit = isCrit};
    // Kept for later entries of the cast that share these targets. A strike back has no cast and
    // leaves no marks.
    if (cast) {
        cast->marks[j].hasHPInf = true;
        cast->marks[j].hPInf = inf;
    }
    // The blow is already settled in inf, so whatever the strike back does to the attacker no
    // longer changes its strength.
    if (target.IsBack(*this, cell)) {
        target.AddRecord(HA_HitBack).iValue = cell.uid;
        target.hitBack(*this);
    }
    return true;
}

// Unlike a normal attack this first has to pass the cell's own chance, and its damage has no
// random spread.
bool HFightPer::SkillDamageProcess(HFightSkillCell& cell, HFightPer& target, CastTargetVec* cast, std::size_t j, HPInfluence& inf)
{
    if (!triggers(cell, cell.triggerRate, target))
        return false;
    recordTri(HA_SkillCellTri, cell, target);
    if (!reaches(cell, target))
        return false;

    double damage = GetSkillDamage(target, cell);
    if (cast)
        damage *= 1 - cell.data->damageDecay * static_cast<double>(j);
    const bool isCrit = IsCrit(target, cell, damage);
    inf = {.value = damage, .atkType = cell.GetAtkType(), .isCrit = isCrit};
    if (cast) {
        cast->marks[j].hasHPInf = true;
        cast->marks[j].hPInf = inf;
    }
    return true;
}

bool HFightPer::SkillOtherProcess(HFightSkillCell& cell, HFightPer& target, CastTargetVec* cast, std::size_t j)
{
    // An earlier damage entry on the same targets missed this one, so the effect gets a chance of
    // 0. It still goes through triggers.
    const bool wasMissed = cast && cast->marks[j].hit == 0;
    if (!triggers(cell, wasMissed ? 0 : cell.triggerRate, target))
        return false;
    recordTri(HA_SkillCellTri, cell, target);
    if (cell.data->isLvHitJudge) {
        // At equal levels the chance is 1. A target three levels higher takes off three times
        // LV_HIT_PER_LEVEL, but never below LV_HIT_MIN.
        const double chance = std::max(1 - (target.lv_ - cell.GetActualLv()) * RollRules::LV_HIT_PER_LEVEL, RollRules::LV_HIT_MIN);
        if (!battle_->random().RandomCheck(chance)) {
            target.recordDodge(cell.cate() == CellCate_Ctrl ? DodgeType_CtrlNotHit : DodgeType_EffectNotHit, cell.uid);
            return false;
        }
    }
    target.AddRecord(HA_BeHit).iValue = cell.uid;
    return true;
}

void HFightPer::BeHit(const HFightSkillCell& cell)
{
    // Happens on every hit, even for fighters without skills that answer one.
    BeHitRemoveCtrlSkillCell(cell.GetAtkType());
    if (!(fireEvents_ >> FireEvent_BeHit & 1))
        return;
    // Two who answer every blow would never come to an end.
    const HBaseBattle::Answer answer{*battle_};
    // The answer object has to stay in scope until both rounds of casts below are done.
    if (!answer.isAllowed())
        return;
    castFired(FireEvent_BeHit, 0);
    // The second group gets its turn only if the first has left him neither casting nor
    // channelling.
    if (!isBusy())
        castFired(FireEvent_BeHit, 1);
}

// A blow wakes up a sleeper, and with the sleep everything goes that was on him before it. Blows of one kind do the same
// to the confused, of the other kind to the frozen.
void HFightPer::BeHitRemoveCtrlSkillCell(AtkType atkType)
{
    const KeySet woken = keySet(ResultKey_Sleep) | keySet(atkType == AtkType_Phy ? ResultKey_Confuse : ResultKey_Freeze);
    if (!JudgeKey(woken))
        return;
    // Searches from the back for the newest such cell. With A, Sleep, B, Freeze, C a physical blow
    // ends A and Sleep, while an energy blow ends everything up to Freeze and leaves C.
    const auto last = std::find_if(skillCellVec_.rbegin(), skillCellVec_.rend(), [woken](const HFightSkillCell* cell) {
        return cell->alive && cell->carries(woken);
    });
    // base() points just behind the cell found, so that one is included. The iterators require
    // that endCell neither adds to the vector nor erases from it.
    for (auto cell = skillCellVec_.begin(); cell != last.base(); ++cell)
        if ((*cell)->alive)
            endCell(**cell);
}

// What of the enemy's defence is left against this fighter.
double HFightPer::validDefence(const HFightPer& enemy, AtkType atkType) const
{
    const bool isEnergy = atkType == AtkType_Energy;
    if (JudgeKey(keySet(ResultKey_IgnoreDef) | keySet(isEnergy ? ResultKey_IgnoreEnergyDef : ResultKey_IgnorePhyDef)))
        return 0;
    const double left =
        isEnergy ? enemy.GetFinalProperty(P_EnergyDef) * BASE_ENERGYDEF_SCALE - GetFinalProperty(P_EnergyPenetration) * BASE_ENERGYPENETRATION_SCALE
                 : enemy.GetFinalProperty(P_PhyDef) * BASE_PHYDEF_SCALE - GetFinalProperty(P_PhyPenetration) * BASE_PHYPENETRATION_SCALE;
    // Penetration beyond the defence is lost: 80 against 100 gives 0, not extra damage.
    return std::max(left, 0.0);
}

// Goes by the fighter's own atkType_, while GetSkillDamage asks the cell. Not const, because it
// draws the spread.
double HFightPer::GetAttackDamage(const HFightPer& enemy)
{
    const double damage = GetFinalProperty(atkType_ == AtkType_Energy ? P_EnergyAtk : P_PhyAtk) - validDefence(enemy, atkType_);
    const int spread = battle_->random().GetRandomNum(RollRules::DAMAGE_SPREAD.first, RollRules::DAMAGE_SPREAD.last);
    return std::max(damage * spread / RollRules::DAMAGE_SPREAD_BASE, 1.0);
}

double HFightPer::GetSkillDamage(const HFightPer& enemy, const HFightSkillCell& cell) const
{
    const AtkType atkType = cell.GetAtkType();
    const double atk = GetFinalProperty(atkType == AtkType_Energy ? P_EnergyAtk : P_PhyAtk);
    // The base is added before scaling: attack 300, defence 100, base 50 and scale 1.5 give 250 *
    // 1.5 = 375.
    return std::max((atk - validDefence(enemy, atkType) + cell.GetDamageBase()) * cell.data->damageScale, 1.0);
}

// Energy attacks are critical only when their cell demands it.
bool HFightPer::IsCrit(const HFightPer& enemy, const HFightSkillCell& cell, double& damage)
{
    if (!cell.isMustCrit && !cell.data->isMustCrit) {
        if (cell.GetAtkType() != AtkType_Phy)
            return false;
        const double chance = GetFinalProperty(P_PhyCrit) * BASE_PHYCRIT_SCALE - enemy.GetFinalProperty(P_Ductile) * BASE_DUCTILE_SCALE;
        if (!battle_->random().RandomCheck(chance))
            return false;
    }
    // The attacker's bonus can be cancelled but not turned negative, so a critical hit multiplies
    // by at least BASE_CRITHURT_RATE.
    damage *= BASE_CRITHURT_RATE +
              std::max(GetFinalProperty(P_MustKill) * BASE_MUSTKILL_SCALE - enemy.GetFinalProperty(P_DeMustKill) * BASE_DEMUSTKILL_SCALE, 0.0);
    return true;
}

// Called on the defender, with the attacker as enemy. A cell that can't be parried costs no draw.
bool HFightPer::IsParry(const HFightPer& enemy, const HFightSkillCell& cell, double& damage)
{
    if (cell.data->isCantBeParry)
        return false;
    const double chance = GetFinalProperty(P_Parry) * BASE_PARRY_SCALE - enemy.GetFinalProperty(P_DeParry) * BASE_DEPARRY_SCALE;
    if (!battle_->random().RandomCheck(chance))
        return false;
    damage *= BASE_PARRYHURT_RATE;
    return true;
}

bool HFightPer::IsBack(const HFightPer& enemy, const HFightSkillCell& cell)
{
    // Only a CareerType_Def fighter strikes back, and only at another one. The flag on the cell is
    // what stops two of them from answering each other forever.
    if (cell.isCantBeBack || cell.data->isCantBeBack || careerType_ != CareerType_Def || enemy.careerType_ != CareerType_Def)
        return false;
    return battle_->random().RandomCheck(GetFinalProperty(P_Back) * BASE_BACK_SCALE);
}

// Strikes back with half a normal attack that can't miss and isn't answered. It lands before the blow that provoked it.
void HFightPer::hitBack(HFightPer& enemy)
{
    const CellRow* row = normalSkill_ ? normalSkill_->GetDeDisposableSkillCell() : nullptr;
    if (!row)
        return;
    // There is no SkillCast behind this blow, so it writes a target row of its own, with the enemy
    // as its only target.
    if (battle_->isRecord()) {
        const std::uint32_t target = battle_->record().addCastTarget(
            {.skillCellID = row->CellID, .cellTargetCate = CTC_NONE, .targetUidVec = battle_->record().addNumbers({&enemy.uid_, 1})});
        AddRecord(HA_SkillCellTarget).cellTargetValue = {normalSkill_->GetSkillID(), target};
    }
    HFightSkillCell cell{*row, normalSkill_->skillLv, normalSkill_->GetSkillID(), *this, battle_->GetUid()};
    cell.powerScale = isTroop() ? static_cast<double>(survivalCount_) : 1;
    cell.isMustHit = true;
    cell.isCantBeBack = true;
    HPInfluence inf;
    if (!AtkDamageProcess(cell, enemy, nullptr, 0, inf))
        return;
    // Reduced at the end, after critical hit and parry have been worked in.
    inf.value *= BEAT_BACKHURT_RATE;
    enemy.AddSkillCell(cell, &inf);
}

// Puts a cell on this fighter, or lets it act at once if it is instant. For damage cells inf
// brings the blow in and carries what became of it back out. An immune fighter or a refused
// stacking ends the method early and leaves inf as it was.
void HFightPer::AddSkillCell(HFightSkillCell& cell, HPInfluence* inf)
{
    const bool isDamage = cell.cate() == CellCate_DeDot || cell.cate() == CellCate_DeDisposable;
    if (inf && isDamage) {
        cell.hPInf = *inf;
        cell.hasHPInf = true;
    }
    if (cell.IsImmune(*this))
        return;
    for (std::size_t i = 0; i < skillCellVec_.size(); ++i) {
        HFightSkillCell& present = *skillCellVec_[i];
        if (!present.alive || present.data->CellID != cell.data->CellID)
            continue;
        // A living cell with the same id decides whether the new one may join. Only the first one
        // found is asked.
        if (!present.CumulAction(*this, cell, stepsLeft(i)))
            return;
        break;
    }

    // If the fighter has had his turn in this step, the cell starts with the next: added at step
    // 12, it begins at 13.
    cell.firstStep = battle_->GetCurStep() + (battle_->hadTurn(passedStep_) ? 1 : 0);
    if (cell.data->isInstant()) {
        // It acts at once and is gone. While it acts it is here like any other, and keeps out others of its id.
        skillCellVec_.push_back(&cell);
        cell.AddAction(*this);
        cell.alive = false;
        // Searched by address from the back, because its action may have put other cells behind
        // it. base() - 1 is the cell itself.
        skillCellVec_.erase(std::find(skillCellVec_.rbegin(), skillCellVec_.rend(), &cell).base() - 1);
    } else {
        // The caller's cell may be a local variable, so a lasting one needs a pooled copy.
        HFightSkillCell& own = battle_->cells.take();
        own = cell;
        skillCellVec_.push_back(&own);
        isCellsChanged_ = true;
        wake();
        own.AddAction(*this);
        // The action worked on the copy, so its result is fetched back for the lines below.
        cell.hPInf = own.hPInf;
    }
    // The next cell of the same cast goes on from what this one made of the blow. Heals and buffs leave the blow alone.
    if (inf && isDamage)
        *inf = cell.hPInf;
}
