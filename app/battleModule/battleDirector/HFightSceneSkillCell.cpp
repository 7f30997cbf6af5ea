/*
 * Runs the skill cells that stand on the field: auras, and custom effects each ruled by a line of
 * a table. addSceneMade prepares a row beforehand, hanging the rule on it and listing the fighter
 * cells that the effect will put on people. AddAction then sets the life and does what happens
 * once, Update ticks and ends the cell, and DelAction closes a channelled cast. dueAfter has to
 * agree with Update about ticks and the last step. A row without a rule is an aura, which neither
 * ticks nor ends by its own clock.
 */
#include "app/battleModule/battleDirector/HFightSceneSkillCell.h"

#include <algorithm>
#include <cmath>

#include "app/battleModule/battleDirector/HBaseBattle.h"

using namespace HBattleWholeDefine;

namespace {

using enum SceneRule::Life;
using enum SceneRule::Targets;
using enum SceneRule::Work;

constexpr auto phy = ResultKey_PhyDamage;
constexpr auto energy = ResultKey_EnergyDamage;
// Ticks are counted from one before anybody is hit, so neither -1 nor the default 0 of critTick
// can be mistaken for the number of a real tick.
constexpr int lastTick = -1;

constexpr SceneRule rules[] = {
    // id, then: channelled, ends with its caster, ends when he is interrupted
    {169000, true, true, true, MoreHitsByLevel, Fresh, Damage, phy},
    {169001, true, true, true, Heals, Fresh, Help, ResultKey_RegHP},
    {169002, true, true, true, Hits, Kept, Damage, energy},
    {169003, false, true, false, Endless, Fresh, Help, ResultKey_RegMorale},
    {169004, false, true, false, Hits, Fresh, Damage, phy, 0.1},
    {169005, true, true, true, Hits, Replaced, Damage, phy},
    {169007, true, true, true, Heals, Fresh, Help, ResultKey_RegHP},
    {169008, false, true, false, Hits, Locked, Damage, energy},
    {169009, true, true, true, ThreeHits, Locked, Damage, energy},
    {169010, true, true, true, Hits, Fresh, Damage, energy},
    {169011, true, true, true, Hits, Locked, Damage, energy},
    {169012, true, true, true, Hits, Fresh, Damage, phy},
    {169013, false, true, false, Hits, Fresh, Damage, energy, 0, lastTick},
    {169014, true, true, true, Hits, Fresh, Damage, energy},
    {169015, false, true, false, Once, Fresh, Blink},
    {169016, true, true, true, Hits, Locked, Damage, energy, 0, 1},
    {169017, false, true, false, Lasting, Fresh, DodgeAndGain},
    {169018, false, true, false, Once, Fresh, DrainAttack},
    {169019, false, true, false, Once, Fresh, HealWeakest, ResultKey_RegHP},
    {169020, false, true, false, Heals, Fresh, Help, ResultKey_RegHP, 0, 0, false},
    {169021, true, true, false, Hits, Fresh, Damage, phy, 1},
    {169022, true, true, false, FinalHit, Fresh, Damage, phy},
    {169024, true, true, true, TwoHits, Fresh, StrikeThenDebuff, phy},
    {169025, true, true, true, Hits, Fresh, Damage, phy, 0, 0, true, true},
    {169029, false, false, false, Endless, Fresh, Help, ResultKey_RegHP, 0, 0, false},
};
constexpr SceneRule plainRule{0, true, true, true, Once, Fresh, Nothing};

// 169009 strikes at moments of its own, whatever its row says.
constexpr int threeHitSteps[] = {0, 5, 18};
// Ages begin at 0, so the cell ends at age 19, one step after its last strike at 18.
constexpr int threeHitsLife = 20;

int steps(double seconds)
{
    // The clamp keeps the value within what an int can hold. Fractions are cut downwards: 7.9
    // gives 7.
    return static_cast<int>(std::floor(std::clamp(seconds, -1e6, 1e6)));
}

// A cell on a fighter that this one makes: the first kind has its id and a tenth, the second two tenths.
void make(CellRow& row, double tenths, SkillCellCate cate, double duration, std::vector<KeyValue> results)
{
    // The place in made is what put and act pick a cell by, not its id, so the order of the calls
    // in addSceneMade matters.
    row.made.push_back({.CellID = row.CellID + tenths, .CellCate = cate, .TriggerRate = 1, .Duration = duration, .CellResult = std::move(results)});
}

}

// The reference points into a table that lasts as long as the program, so addSceneMade can keep
// its address in the row.
const SceneRule& sceneRule(int cellID)
{
    const auto rule = std::find_if(std::begin(rules), std::end(rules), [cellID](const SceneRule& r) { return r.cellID == cellID; });
    return rule != std::end(rules) ? *rule : plainRule;
}

// The columns change their meaning with the rule: data[4] is the growth of a final hit, the size
// of the caster's slowing, the length of a debuff or, in AddAction, the levels needed for one more
// hit.
void addSceneMade(CellRow& row)
{
    const SceneRule& rule = sceneRule(static_cast<int>(row.CellID));
    row.scene = &rule;
    const auto& data = row.Data;
    switch (rule.work) {
    case Damage:
    case StrikeThenDebuff:
        make(row, 0.1, CellCate_DeDisposable, 0, {{rule.key, 1}, {ResultKey_DamageBase, data[0]}, {ResultKey_DamageBaseUp, data[1]}});
        if (rule.stun > 0)
            make(row, 0.2, CellCate_Ctrl, rule.stun, {{ResultKey_Coma, 0}});
        // Columns 3 and 4 are taken by the last strike's own damage and growth, so AddAction reads
        // the number of hits for this life from column 6.
        if (rule.life == FinalHit)
            make(row, 0.2, CellCate_DeDisposable, 0, {{rule.key, 1}, {ResultKey_DamageBase, data[3]}, {ResultKey_DamageBaseUp, data[4]}});
        if (rule.isSlowing)
            make(row, 0.1, CellCate_Debuff, data[5], {{P_AttackSpeed_Per, data[4]}});
        if (rule.work == StrikeThenDebuff)
            for (const auto crit : {P_PhyCrit_Per, P_EnergyCrit_Per})
                make(row, 0.1, CellCate_Debuff, data[4], {{crit, data[3]}, {ResultKey_LvHitJudge, 1}});
        break;
    case Help:
    case HealWeakest: {
        const auto growth = rule.key == ResultKey_RegHP ? ResultKey_RegHPUp : ResultKey_RegMoraleUp;
        make(row, 0.1, CellCate_Disposable, 0, {{rule.key, data[0]}, {growth, data[1]}});
        // An explicit zero switches off the share of the caster's attack, which atkShare grants
        // when the key is missing.
        if (!rule.isHealByAtk)
            row.made.back().CellResult.push_back({ResultKey_RegHPByAtk, 0});
        break;
    }
    case Blink:
        make(row, 0.1, CellCate_Buff, data[3], {{P_AttackSpeed_Per, 0}, {ResultKey_PropPerUp, data[2]}});
        make(row, 0.2, CellCate_Buff, data[3], {{P_PhyAtk, data[0]}, {ResultKey_PropUp, data[1]}});
        break;
    case DodgeAndGain:
        make(row, 0.1, CellCate_Buff, data[6], {{P_PhyMiss, data[0]}, {ResultKey_PropUp, data[1]}});
        make(row, 0.2, CellCate_Buff, data[6], {{P_EnergyMiss, data[2]}, {ResultKey_PropUp, data[3]}});
        make(row, 0.3, CellCate_Disposable, 0, {{ResultKey_RegMorale, data[4]}, {ResultKey_RegMoraleUp, data[5]}});
        break;
    case DrainAttack:
        make(row, 0.1, CellCate_Buff, -1, {{P_PhyAtk, data[0]}, {ResultKey_PropUp, data[1]}});
        // Buff and debuff can share the same figures, because addBuff sets the sign by the
        // category.
        make(row, 0.2, CellCate_Debuff, -1, {{P_PhyAtk, data[0]}, {ResultKey_PropUp, data[1]}});
        break;
    case Nothing: break;
    }
    // How often it acts: the third column, whatever the kind of work.
    row.interval = data[2];
    // At least one step, or the remainders in isTick and dueAfter would divide by zero.
    row.tickStep = std::max(1, steps(HBATTLE_STEP_PER_SEC * data[2]));
}

// Begins its work on the field: sets how long it lives, and what acts once does it now.
void HFightSceneSkillCell::AddAction()
{
    if (!data->scene) {
        // A negative life doesn't run out in Update; an aura ends through SetAlive.
        leftStep = -HBATTLE_STEP_PER_SEC;
        handOutBuffs();
        return;
    }
    const auto& columns = data->Data;
    const double interval = columns[2] * HBATTLE_STEP_PER_SEC;
    double hits = columns[3];
    switch (data->scene->life) {
    // With columns[4] at 5, a cell of level 12 gets floor(12 / 5) = 2 hits more. A zero there
    // means no extra hits and avoids the division.
    case MoreHitsByLevel: hits += columns[4] > 0 ? std::floor(CellLv / columns[4]) : 0; [[fallthrough]];
    // Three hits 10 steps apart give 10 * 2 + 1 = 21: they fall at ages 0, 10 and 20, and the cell
    // ends in the step of the last one.
    case Hits: leftStep = steps(interval * (hits - 1) + 1); break;
    // Here the last interval is lived to its end: three ticks 10 steps apart give 30, so the cell
    // goes at age 29.
    case Heals: leftStep = steps(interval * hits); break;
    case Endless: leftStep = -HBATTLE_STEP_PER_SEC; break;
    case ThreeHits: leftStep = threeHitsLife; break;
    case FinalHit:
        hits = columns[6];
        // The last hit comes columns[5] seconds after the one before it. With 4 hits, an interval
        // of 10 steps and a last gap of 5, the life is 10 * 2 + 5 + 1 = 26 and the hits fall at
        // ages 0, 10, 20 and 25.
        leftStep = steps(interval * (hits - 2) + columns[5] * HBATTLE_STEP_PER_SEC + 1);
        break;
    case TwoHits: leftStep = steps(interval + 1); break;
    case Lasting: leftStep = steps(HBATTLE_STEP_PER_SEC * columns[6]); break;
    case Once:  // no longer than its row says: custom ones have no duration there
        break;
    }
    attackNum = steps(hits);

    switch (data->scene->work) {
    case Blink: blink(); break;
    // The two dodge buffs go on at once; the third made cell, the morale, waits for FightPerDodge.
    case DodgeAndGain:
        for (const std::size_t made : {0, 1}) {
            recordSelf(made);
            put(made, *fromPer);
        }
        break;
    case DrainAttack: drainAttack(); break;
    case HealWeakest: healWeakest(); break;
    default: break;
    }
}

void HFightSceneSkillCell::Update(int step)
{
    const int age = step - firstStep;
    // The tick goes before the end, as the last hit and the end may share a step. A tick can also
    // end the cell itself, hence the second look at alive.
    if (alive && isTick(age))
        tick();
    if (alive && leftStep >= 0 && age + 1 >= leftStep)
        SetAlive(false);
}

bool HFightSceneSkillCell::isTicking() const
{
    return data->scene && (data->scene->work == Damage || data->scene->work == Help || data->scene->work == StrikeThenDebuff);
}

bool HFightSceneSkillCell::isTick(int age) const
{
    if (!isTicking())
        return false;
    if (data->scene->life == ThreeHits)
        return std::find(std::begin(threeHitSteps), std::end(threeHitSteps), age) != std::end(threeHitSteps);
    // Once all hits but the last are done, the rhythm shifts by the last gap. With 4 hits, a
    // tickStep of 10 and a gap of 5, attackIndex is 3 after age 20, and (25 - 5) % 10 == 0 lets
    // age 25 through.
    if (data->scene->life == FinalHit && attackIndex > attackNum - 2)
        return (age - steps(HBATTLE_STEP_PER_SEC * data->Data[5])) % data->tickStep == 0;
    return age % data->tickStep == 0;
}

int HFightSceneSkillCell::dueAfter(int step) const
{
    const int next = std::max(step + 1, firstStep);
    if (!alive)
        return next;
    if (!data->scene)
        return HFightPer::never;
    // The last step of life, as Update counts it: begun in step 100 with a life of 21, the cell
    // ends in step 120. An end already passed becomes the next step.
    const int end = leftStep < 0 ? HFightPer::never : std::max(next, firstStep + leftStep - 1);
    if (!isTicking())
        return end;
    if (data->scene->life != ThreeHits && data->scene->life != FinalHit) {
        // Begun in step 100 with a tickStep of 10 and asked in step 103, next is 104, late is 4
        // and the answer is 110.
        const int late = (next - firstStep) % data->tickStep;
        return std::min(end, late == 0 ? next : next + data->tickStep - late);
    }
    // These two lives don't keep one even rhythm, so the steps are tried one by one with the same
    // test that Update uses.
    for (int due = next; due < end && due <= next + data->tickStep; ++due)
        if (isTick(due - firstStep))
            return due;
    return end;
}

void HFightSceneSkillCell::DelAction()
{
    // A channelling cell needs fightSkill set by whoever created it, since it is dereferenced
    // here.
    if (isChannelling)
        fromPer->FinishChannelling(*fightSkill);
}

void HFightSceneSkillCell::SetAlive(bool isAlive)
{
    alive = isAlive;
    fromPer->battle().referee().wake();
    // What an aura handed out carries its uid and ends with it. Cells made by a custom effect run
    // out on their own.
    if (!isAlive && !data->scene)
        fromPer->battle().referee().endCellsOf(uid);
}

void HFightSceneSkillCell::recordTargets(double id, int cate, const TargetList& reached)
{
    HBaseBattle& battle = fromPer->battle();
    if (!battle.isRecord())
        return;
    const std::uint32_t index = battle.record().addCastTarget(
        {.skillCellID = id,
         .cellTargetCate = cate,
         .targetUidVec = battle.recordUids(reached.fightPerVec),
         .rangeVec = battle.record().addNumbers(reached.rangeVec)});
    // The target list is stored once in the battle's record; the caster's entry refers to it by
    // index.
    fromPer->AddRecord(HA_SkillCellTarget).cellTargetValue = {parentID, index};
}

void HFightSceneSkillCell::recordSelf(std::size_t made)
{
    // This overwrites the shared target list, so a caller that also chooses targets must do so
    // afterwards, as drainAttack does.
    targets.clear();
    targets.fightPerVec.push_back(fromPer);
    recordTargets(data->made[made].CellID, CTC_SingleSelf, targets);
}

void HFightSceneSkillCell::choose(TargetList& chosen)
{
    fromPer->battle().referee().GetSkillTarget(*fromPer, target, chosen);
}

// One of the cells that this one makes, put on somebody by the caster.
bool HFightSceneSkillCell::put(std::size_t made, HFightPer& on)
{
    HFightSkillCell cell{data->made[made], CellLv, parentID, *fromPer, fromPer->battle().GetUid()};
    // Zero leaves the new cell independent of its maker; an aura's uid is what endCellsOf goes by
    // in SetAlive.
    cell.dependCell = data->scene ? 0 : uid;
    if (!fromPer->SkillOtherProcess(cell, on))
        return false;
    on.AddSkillCell(cell);
    return true;
}

// False when the one it was after has died, which ends it.
bool HFightSceneSkillCell::chooseTargets()
{
    const SceneRule::Targets rule = data->scene->targets;
    if (rule == Fresh) {
        choose(targets);
        return true;
    }
    if (rule == Kept) {
        // The first choice holds for all later ticks, even if it was empty, and nobody is dropped
        // from it here.
        if (!hasKeptTargets)
            choose(targets);
        hasKeptTargets = true;
        return true;
    }
    // Replaced goes on to look for somebody new, while Locked gives up with its target.
    if (tempSinglePer && !tempSinglePer->isNormal()) {
        tempSinglePer = nullptr;
        if (rule == Locked)
            return false;
    }
    if (!tempSinglePer) {
        choose(targets);
        tempSinglePer = targets.fightPerVec.empty() ? nullptr : targets.fightPerVec.front();
    }
    targets.clear();
    if (tempSinglePer)
        targets.fightPerVec.push_back(tempSinglePer);
    // Finding nobody doesn't end the cell: the tick passes with an empty list and the next one
    // looks again.
    return true;
}

void HFightSceneSkillCell::tick()
{
    ++attackIndex;
    // The first of the two ticks is just a normal attack without cast time; the cell's own damage
    // and debuffs come with the second.
    if (data->scene->work == StrikeThenDebuff && attackIndex == 1) {
        strikeNormally(true, false);
        return;
    }
    if (!chooseTargets()) {
        SetAlive(false);
        return;
    }
    recordTargets(data->CellID + 0.1, target.target, targets);
    for (HFightPer* on : targets.fightPerVec)
        act(*on);
    // This relies on attackNum matching the ticks that the life allows. The second made cell is
    // the loss of attack speed, put on the caster himself.
    if (data->scene->isSlowing && attackIndex == attackNum)
        put(1, *fromPer);
}

void HFightSceneSkillCell::act(HFightPer& on)
{
    const SceneRule& rule = *data->scene;
    if (rule.work == Help) {
        put(0, on);
        return;
    }
    const bool isFinal = rule.life == FinalHit && attackIndex == attackNum;
    HFightSkillCell cell{data->made[isFinal ? 1 : 0], CellLv, parentID, *fromPer, fromPer->battle().GetUid()};
    // critTick names either one tick by number or, as lastTick, whichever tick reaches attackNum.
    cell.isMustCrit = rule.critTick == attackIndex || (rule.critTick == lastTick && attackIndex == attackNum);
    HPInfluence inf;
    // A hit that SkillDamageProcess turns down leaves nothing behind, neither the stun nor the
    // debuffs below.
    if (!fromPer->SkillDamageProcess(cell, on, nullptr, 0, inf))
        return;
    on.AddSkillCell(cell, &inf);
    if (rule.stun > 0)
        put(1, on);
    if (rule.work == StrikeThenDebuff) {
        put(1, on);
        put(2, on);
    }
}

// The caster's normal attack out of turn: his clock doesn't move for it.
void HFightSceneSkillCell::strikeNormally(bool isAtOnce, bool isMustCrit)
{
    const HFightSkill* normal = fromPer->GetNormalSkill();
    if (!normal)
        return;
    // A copy, so that the forced critical and the missing cast time don't stick to the fighter's
    // normal skill.
    HFightSkill strike = *normal;
    strike.isMustCrit = isMustCrit;
    if (isAtOnce)
        strike.castStep = 0;
    fromPer->SkillCasting(strike, false);
}

void HFightSceneSkillCell::blink()
{
    for (const std::size_t made : {0, 1}) {
        recordSelf(made);
        put(made, *fromPer);
    }
    // Position 0 means that no place was found: the caster stays where he is but still strikes.
    if (const int pos = fromPer->battle().referee().GetFarthestHeroPos(*fromPer))
        fromPer->moveTo(pos, HA_Displace);
    strikeNormally(false, true);
}

void HFightSceneSkillCell::drainAttack()
{
    recordSelf(0);
    // The caster gains the amount once, however many fighters lose it below.
    put(0, *fromPer);
    choose(targets);
    recordTargets(data->CellID + 0.1, target.target, targets);
    for (HFightPer* on : targets.fightPerVec)
        put(1, *on);
}

void HFightSceneSkillCell::healWeakest()
{
    constexpr std::size_t helped = 3;
    targets.clear();
    // The caster isn't left out, so he may be among those he heals.
    for (HFightPer* friendly : fromPer->battle().armyOf(fromPer->isAttacker()).GetFightPerVec())
        if (friendly->isNormal())
            targets.fightPerVec.push_back(friendly);
    Utils::SortVec(targets.fightPerVec, [](const HFightPer* a, const HFightPer* b) { return a->GetCurHPPer() < b->GetCurHPPer(); });
    // With fewer than three alive, all of them are helped.
    if (targets.fightPerVec.size() > helped)
        targets.fightPerVec.resize(helped);
    recordTargets(data->CellID + 0.1, CTC_NONE, targets);
    for (HFightPer* on : targets.fightPerVec)
        put(0, *on);
}

void HFightSceneSkillCell::FightPerDodge()
{
    if (!data->scene || data->scene->work != DodgeAndGain)
        return;
    // The morale is given anew at each call, so one cell may pay out many times while it lives.
    recordSelf(2);
    put(2, *fromPer);
}

// An aura reaches whom it reaches when it begins; later arrivals get nothing.
void HFightSceneSkillCell::handOutBuffs()
{
    choose(targets);
    recordTargets(data->CellID + 0.1, target.target, targets);
    for (HFightPer* on : targets.fightPerVec)
        put(0, *on);
}
