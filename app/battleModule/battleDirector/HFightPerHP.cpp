/*
 * Changes a fighter's hit points and morale and deals with his death. Damage and healing both go
 * through ChangeHP, where a negative value is damage and a positive one healing. Each blow passes
 * through the stages of takeDamage, and any of them may bring it to nothing. Afterwards troops
 * recount their soldiers, the hit points are clipped, and die runs if none are left. Shields,
 * protection and draining call back into other fighters, so the state has to be tested again after
 * them.
 */
#include <algorithm>
#include <cmath>

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/battleModule/battleDirector/HFightPer.h"

using namespace HBattleWholeDefine;

namespace {

// Whole hit points out of a number that members from outside may have blown up.
std::int64_t wholeHP(double amount)
{
    // The clamp must come before the cast, because converting a double outside the range of int64
    // is undefined. 9e15 lies just below 2^53, so whole numbers up to it are exact in a double.
    constexpr double highest = 9e15;
    return static_cast<std::int64_t>(std::floor(std::clamp(amount, -highest, highest)));
}

constexpr KeySet shieldKeys(AtkType atkType)
{
    return keySet(ResultKey_Shield) | keySet(atkType == AtkType_Phy ? ResultKey_PhyShield : ResultKey_EnergyShield);
}

}

// The most that one soldier, or one fighter, can have: never nothing, whatever weakens him.
std::int64_t HFightPer::maxHP() const
{
    // The lower bound of 1 also keeps GetCurHPPer and AdjustSurvialCount from dividing by zero.
    return std::max<std::int64_t>(wholeHP(GetFinalProperty(P_MaxHP)), 1);
}

std::int64_t HFightPer::fullHP() const
{
    // Multiplied as doubles and then limited by wholeHP, since the product could overflow as an
    // integer.
    return isTroop() ? wholeHP(static_cast<double>(maxHP()) * static_cast<double>(survivalCount_)) : maxHP();
}

// Measured against a single soldier, so a troop can be far above 1: 950 hit points at 100 each
// give 9.5.
double HFightPer::GetCurHPPer() const
{
    return static_cast<double>(curHP_) / static_cast<double>(maxHP());
}

void HFightPer::AdjustCurHP()
{
    curHP_ = std::clamp<std::int64_t>(curHP_, 0, fullHP());
}

void HFightPer::heal(double value, HFightSkillCell& cell)
{
    HPInfluence inf{.value = value};
    ScaleHPInf(inf);
    ChangeHP(inf, &cell);
}

void HFightPer::ChangeHP(const HPInfluence& inf, HFightSkillCell* cell)
{
    if (!isNormal())
        return;
    // Damage needs a cell, because takeDamage reads the attacker from it. A negative value without
    // one, or a zero, takes no hit points and only leads to the recount and clipping below.
    if (inf.value < 0 && curHP_ > 0 && cell) {
        // Each of the atkCount blows meets immunity, shields and protection on its own.
        for (int i = 0; i < inf.atkCount; ++i)
            takeDamage(inf, *cell);
        // What the blow set off may have killed him before it was counted.
        if (!isNormal())
            return;
    } else if (inf.value > 0 && curHP_ > 0) {
        const std::int64_t healed = wholeHP(inf.value * inf.scale);
        AddRecord(inf.isBlood ? HA_BloodAddHP : HA_NorAddHP).addHPValue = {healed, cell ? cell->uid : 0};
        curHP_ += healed;
    }
    // The count must come before the clipping, because fullHP depends on it. With 100 per soldier,
    // a troop healed from 250 to 450 goes from 3 soldiers to 5, if count_ allows, and keeps all
    // 450. Clipped first, it would stop at 300.
    if (isTroop())
        AdjustSurvialCount(cell ? cell->uid : 0);
    AdjustCurHP();
    if (curHP_ <= 0)
        die(cell);
    else if (battle_->switches().IS_OUT_ALLACTIONCATE)
        AddRecord(HA_CurHP).iValue = curHP_;
}

// Immunity, shields, modifiers and protection, in this order. Of what is left the attacker may heal himself.
void HFightPer::takeDamage(const HPInfluence& inf, HFightSkillCell& cell)
{
    double damage = std::floor(-inf.value * inf.scale);
    if (damage > 0)
        damage = ChangeDamageByImmuneAtk(damage, inf.atkType);
    if (damage > 0)
        damage = ChangedDamageBySheild(damage, inf.atkType, *cell.fromPer);
    // A transferred blow has been through these two stages on the fighter it was meant for.
    // Running them again would double it once more and let two protectors pass it back and forth.
    if (damage > 0 && !inf.isTransfer)
        damage = ChangeDamageByFinal(damage, inf.atkType);
    if (damage > 0 && !inf.isTransfer)
        damage = TransferDamageByProtected(damage, inf.atkType);
    // Written this way round so that a NaN ends here too.
    if (!(damage > 0))
        return;
    // Based on the damage left after all stages, even when that is more than the victim has.
    const double drained = damage * cell.fromPer->GetFinalProperty(P_Blood) * BASE_BLOOD_SCALE;
    if (drained > 0)
        cell.fromPer->ChangeHP({.value = drained, .isBlood = true}, &cell);
    const std::int64_t lost = wholeHP(damage);
    // The calls above may have set off other skills that killed this fighter in the meantime.
    if (lost <= 0 || !isNormal())
        return;
    const HActionCate cate = inf.isCrit ? HA_CritDamage : inf.isRebound ? HA_ReboundDamage : HA_NorDamage;
    AddRecord(cate).damageHPValue = {lost, cell.uid};
    curHP_ -= lost;
}

double HFightPer::ChangeDamageByImmuneAtk(double damage, AtkType atkType)
{
    const KeySet immunity = keySet(ResultKey_ImmuneAtk) | keySet(atkType == AtkType_Phy ? ResultKey_ImmunePhyAtk : ResultKey_ImmuneEnergyAtk);
    if (!JudgeKey(immunity))
        return damage;
    // Only needed for the record. If several cells give immunity, the last one is named.
    int cellUid = 0;
    for (const HFightSkillCell* cell : skillCellVec_)
        if (cell->alive && cell->carries(immunity))
            cellUid = cell->uid;
    recordDodge(atkType == AtkType_Phy ? DodgeType_PhyImmune : DodgeType_EnergyImmune, cellUid);
    return 0;
}

// Shields are used up in the order in which they were added. A blow of 100 on shields of 30 and
// 200 breaks the first, takes 70 from the second and leaves it 130.
double HFightPer::ChangedDamageBySheild(double damage, AtkType atkType, HFightPer& fromPer)
{
    const KeySet shields = shieldKeys(atkType);
    if (!JudgeKey(shields))
        return damage;
    int cellUid = 0;
    // Uses an index and a count taken beforehand, so cells that get added meanwhile neither upset
    // the loop nor join it.
    for (std::size_t i = 0, count = skillCellVec_.size(); i < count; ++i) {
        HFightSkillCell& cell = *skillCellVec_[i];
        if (!cell.alive || !cell.carries(shields))
            continue;
        const double absorbed = std::min(damage, cell.inf);
        // Compared before the shield is reduced. One that is used up exactly breaks as well.
        const bool isBroken = damage >= cell.inf;
        cell.inf -= absorbed;
        damage -= absorbed;
        cellUid = cell.uid;
        cell.EffectShield(fromPer, absorbed);
        if (isBroken)
            endCell(cell);
    }
    if (damage == 0)
        recordDodge(atkType == AtkType_Phy ? DodgeType_PhyAbsorption : DodgeType_EnergyAbsorption, cellUid);
    return damage;
}

double HFightPer::buffInfSum(int key) const
{
    // JudgeKey spares the walk through the cells when nothing on the fighter carries the key.
    double sum = 0;
    if (JudgeKey(keySet(key)))
        for (const HFightSkillCell* cell : skillCellVec_)
            if (cell->alive && cell->isBuff() && cell->carries(keySet(key)))
                sum += cell->GetBuffInf();
    return sum;
}

// The damage counts twice, and what raises or reduces it once.
double HFightPer::ChangeDamageByFinal(double damage, AtkType atkType) const
{
    constexpr KeySet adjusters =
        keySet(ResultKey_PhyDamageReduce, ResultKey_PhyDamageRaise, ResultKey_EnergyDamageReduce, ResultKey_EnergyDamageRaise, ResultKey_DamageReduce,
               ResultKey_DamageRaise, ResultKey_PhyDamageReduce_Per, ResultKey_PhyDamageRaise_Per, ResultKey_EnergyDamageReduce_Per,
               ResultKey_EnergyDamageRaise_Per, ResultKey_DamageReduce_Per, ResultKey_DamageRaise_Per);
    double flat = 0;
    double per = 0;
    if (JudgeKey(adjusters)) {
        const bool isPhy = atkType == AtkType_Phy;
        flat = buffInfSum(isPhy ? ResultKey_PhyDamageReduce : ResultKey_EnergyDamageReduce) +
               buffInfSum(isPhy ? ResultKey_PhyDamageRaise : ResultKey_EnergyDamageRaise) + buffInfSum(ResultKey_DamageReduce) +
               buffInfSum(ResultKey_DamageRaise);
        per = buffInfSum(isPhy ? ResultKey_PhyDamageReduce_Per : ResultKey_EnergyDamageReduce_Per) +
              buffInfSum(isPhy ? ResultKey_PhyDamageRaise_Per : ResultKey_EnergyDamageRaise_Per) + buffInfSum(ResultKey_DamageReduce_Per) +
              buffInfSum(ResultKey_DamageRaise_Per);
    }
    // Reductions are added like raises, so they lower the damage only through negative values.
    // Damage 100 with flat -20 and per 0.1 gives 200 - 20 + 10 = 190. At least 1 remains.
    return std::max(2 * damage + flat + per * damage, 1.0);
}

// A protector takes the whole blow, or only the one that would kill; the saved one then gets a shield.
double HFightPer::TransferDamageByProtected(double damage, AtkType atkType)
{
    if (!JudgeKey(keySet(ResultKey_Protected, ResultKey_DeadProtected)))
        return damage;
    HFightSkillCell* guard = nullptr;
    int shieldUid = 0;
    for (std::size_t i = 0, count = skillCellVec_.size(); i < count; ++i) {
        HFightSkillCell& cell = *skillCellVec_[i];
        if (!cell.alive)
            continue;
        // A cell with both keys counts as plain protection, and isn't used up by the blow it takes
        // over.
        const bool isLastStand =
            !cell.carries(keySet(ResultKey_Protected)) && cell.carries(keySet(ResultKey_DeadProtected)) && static_cast<double>(curHP_) < damage;
        if (!isLastStand && !cell.carries(keySet(ResultKey_Protected)))
            continue;
        cell.fromPer->ChangeHP({.value = -damage, .atkType = atkType, .isTransfer = true}, &cell);
        damage = 0;
        if (isLastStand) {
            endCell(cell);
            guard = &cell;
            shieldUid = battle_->GetUid();
        }
    }
    if (guard) {
        // The guard cell has ended but is still read here. Its row must have at least one entry in
        // made, and the protector counts as the shield's source.
        HFightSkillCell shield{guard->data->made.front(), guard->CellLv, guard->parentID, *guard->fromPer, shieldUid};
        if (guard->fromPer->SkillOtherProcess(shield, *this))
            AddSkillCell(shield);
    }
    return damage;
}

// How many soldiers the hit points are enough for.
void HFightPer::AdjustSurvialCount(int cellUid)
{
    const std::int64_t perSoldier = maxHP();
    const std::int64_t before = survivalCount_;
    // Division rounded up: at 100 per soldier, 201 to 300 hit points mean 3 soldiers. Zero needs
    // its own case, because (0 - 1) / 100 + 1 would leave one standing.
    survivalCount_ = std::clamp<std::int64_t>(curHP_ <= 0 ? 0 : (curHP_ - 1) / perSoldier + 1, 0, count_);
    if (survivalCount_ == before)
        return;
    AddRecord(HA_ModifySurvival).modifySurvValue = {survivalCount_ - before, cellUid};
    if (battle_->switches().IS_OUT_ALLACTIONCATE)
        AddRecord(HA_CurSurvival).iValue = survivalCount_;
}

void HFightPer::die(const HFightSkillCell* cell)
{
    // Set before anything else, so that whatever the steps below set off finds him dead already.
    state_ = PerState_Die;
    battle_->somebodyFell();
    if (!isTroop())
        halt();
    battle_->worldChanged();
    if (cell) {
        cell->fromPer->ChangeMorale(ADD_MORALE_KILL_ENEMY, ChMorType_KillEnemy);
        AddRecord(HA_PersonDie).iValue = cell->uid;
    }
    clearAllCells(false);
    // Comes before castFired, or it would cut off the cast that his own death starts.
    TryInterrupt(InterCate_All);
    battle_->referee().FightPerDie(*this);
    castFired(FireEvent_Dead, 0);
    wake();
}

// Ends a fighter without a killer's morale, an interrupt or skills fired by death.
void HFightPer::fallAsSummon()
{
    state_ = PerState_Die;
    AddRecord(HA_PersonDie).iValue = 0;
    battle_->worldChanged();
    wake();
}

void HFightPer::ChangeMorale(double value, ChangeMoraleType type)
{
    const double before = curMorale_;
    curMorale_ += value;
    // Records the change asked for, not the clipped one: -10 at a morale of 0 is written as -10,
    // though nothing changes.
    AddRecord(HA_ModifyMorale).changeMoraleValue = {value, type};
    curMorale_ = std::clamp(curMorale_, 0.0, double{HBATTLE_MAX_MORALE});
    if (battle_->switches().IS_OUT_ALLACTIONCATE)
        AddRecord(HA_CurMorale).dValue = curMorale_;
    // Wakes him only on reaching the maximum, not when he was there before.
    if (curMorale_ == HBATTLE_MAX_MORALE && before != curMorale_)
        wake();
}
