/*
 * Chooses and carries out a fighter's skills. SkillCasting takes a pooled SkillCast, fixes its
 * targets and power, then lands it at once through finishCast or parks it in curCast_ until
 * curCastStep_. Landing runs ActionSkill, which works through the skill's entries in order and
 * sends those aimed at fighters to actOnTargets. Events come in through castFired, which turns the
 * matching passive skills into casts of the same kind. A SkillCast has to be given back to the
 * battle, by finishCast after landing or by dropCast when it is cut short.
 */
#include <algorithm>

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/battleModule/battleDirector/HFightPer.h"

using namespace HBattleWholeDefine;

bool HFightSkill::IsChannellingSkill() const
{
    return std::any_of(entries->begin(), entries->end(),
                       [](const SkillEntry& entry) { return entry.cell->scene && entry.cell->scene->isChannelling; });
}

// The first matching cell wins. hitBack builds its blow from this row and doesn't strike when the
// result is null.
const CellRow* HFightSkill::GetDeDisposableSkillCell() const
{
    for (const SkillEntry& entry : *entries)
        if (entry.cell->CellCate == CellCate_DeDisposable && entry.cell->HasDamageKey())
            return entry.cell;
    return nullptr;
}

HFightPer::Limits HFightPer::BeLimit() const
{
    if (castLimited_)
        return {false, false, false};
    // limits_ may be out of date after AddSkillCell has added a cell, so pending changes are
    // worked in before it is read.
    if (isCellsChanged_)
        refreshCells();
    // Works on a copy, so that the wait for firstHitStep_ doesn't stick in limits_.
    Limits allowed = limits_;
    allowed.active = allowed.active && battle_->GetCurStep() >= firstHitStep_;
    return allowed;
}

// With isOnlyCheck the answer is the same, but nothing is interrupted or cast. activeSkill_ is
// used without a test of its own, so isReadyToCast must fail when there is none.
bool HFightPer::CastActiveSkill(bool isOnlyCheck)
{
    if (!isReadyToCast() || !BeLimit().active)
        return false;
    if (!isOnlyCheck) {
        TryInterrupt(InterCate_All);
        SkillCasting(*activeSkill_, true);
    }
    return true;
}

void HFightPer::SkillCasting(const HFightSkill& skill, bool isRefresh)
{
    // Old summons go when the cast begins. The new ones come only in ActionSkill, castStep steps
    // later.
    for (const SkillEntry& entry : *skill.entries)
        if (entry.cell->CellCate == CellCate_Summon)
            battle_->referee().AliveSummonDestory(*entry.cell, *this);

    SkillCast& cast = battle_->casts.take();
    // The cast comes from a pool and may still hold the targets and record index of its last use.
    cast.castTargetVec.clear();
    cast.skill = skill;
    // Fixed now for the whole cast: a troop of 40 that shrinks to 25 before the skill lands still
    // acts with 40.
    cast.powerScale = isTroop() ? static_cast<double>(survivalCount_) : 1;
    GetCastTarget(cast);
    cast.recorded.reset();
    if (battle_->isRecord()) {
        recordCastTargets(cast);
        AddRecord(HA_SkillCasting).skillCastValue = {
            skill.GetSkillID(), skill.GetSkillType(), {*cast.recorded, static_cast<std::uint32_t>(cast.castTargetVec.size())}};
    }
    if (skill.GetSkillType() == SkillType_Active)
        ChangeMorale(-curMorale_, ChMorType_ActiveSkill);

    if (isRefresh)
        RefreshHitStep(skill.castStep);
    if (skill.castStep == 0) {
        finishCast(cast);
        return;
    }
    // Only one cast can be pending, so an earlier one is given back before curCast_ is
    // overwritten. Begun at step 20 with a castStep of 3, the new one is due at step 23.
    dropCast();
    curCast_ = &cast;
    curCastStep_ = battle_->GetCurStep() + skill.castStep;
    wake();
}

void HFightPer::finishCast(SkillCast& cast)
{
    ActionSkill(cast);
    if (cast.skill.IsChannellingSkill()) {
        // Keeps the skill's row and not the cast, which is given back below.
        curChannellingSkill_ = cast.skill.data;
        AddRecord(HA_SkillChannelling).iValue = cast.skill.GetSkillID();
        wake();
    }
    battle_->give(cast);
}

void HFightPer::dropCast()
{
    if (!curCast_)
        return;
    battle_->give(*curCast_);
    curCast_ = nullptr;
    curCastStep_ = 0;
    wake();
}

// Fills castTargetVec with one element for each entry, in the same order, because later code finds
// an entry's targets by its index. For entries aimed at A, A, B, A the second shares the first
// one's targets, while the third and fourth choose anew.
void HFightPer::GetCastTarget(SkillCast& cast)
{
    const CellTarget* previous = nullptr;  // what the last entry aimed at, if it chose targets
    for (std::size_t i = 0; i < cast.skill.entries->size(); ++i) {
        const auto& [cell, target] = (*cast.skill.entries)[i];
        if (cell->isFieldCell()) {
            // Field cells choose no targets here. Their element only keeps the indexes in step.
            cast.castTargetVec.push_back(&battle_->takeTargets());
            previous = nullptr;
        } else if (previous && previous->target == target.target) {
            // The same object, not a copy: its marks tell a later entry whether an earlier one hit
            // the fighter and how hard.
            cast.castTargetVec.push_back(cast.castTargetVec.back());
        } else {
            CastTargetVec& chosen = battle_->takeTargets();
            cast.castTargetVec.push_back(&chosen);
            battle_->referee().GetSkillTarget(*this, cast.skill, i, chosen);
            chosen.marks.assign(chosen.fightPerVec.size(), {});
            previous = &target;
        }
    }
}

void HFightPer::recordCastTargets(SkillCast& cast)
{
    HRecordList& record = battle_->record();
    // Taken before the rows are added, so entry i is found at recorded + i. With 7 rows present,
    // three entries become 7, 8 and 9.
    cast.recorded = record.castTargetCount();
    for (std::size_t i = 0; i < cast.castTargetVec.size(); ++i) {
        const auto& [cell, target] = (*cast.skill.entries)[i];
        record.addCastTarget(
            {.skillCellID = cell->CellID,
             .skillCellCate = cell->CellCate,
             .cellObject = target.object,
             .cellTargetCate = target.target,
             .targetUidVec = battle_->recordUids(cast.castTargetVec[i]->fightPerVec),
             .rangeVec = record.addNumbers(cast.castTargetVec[i]->rangeVec)});
    }
}

void HFightPer::ActionSkill(SkillCast& cast)
{
    AddRecord(HA_ActionSkill).iValue = cast.skill.GetSkillID();
    for (std::size_t i = 0; i < cast.skill.entries->size(); ++i) {
        const CellRow& row = *(*cast.skill.entries)[i].cell;
        if (row.CellCate == CellCate_Summon) {
            battle_->GetUid();  // the cell's own
            battle_->referee().summon(row, cast.skill.skillLv, *this);
        } else if (row.isFieldCell()) {
            battle_->referee().AddSkillCell(row, cast.skill, i, *this);
        } else {
            actOnTargets(cast, i);
        }
    }
}

void HFightPer::actOnTargets(SkillCast& cast, std::size_t entry)
{
    const HFightSkill& skill = cast.skill;
    const CellRow& row = *(*skill.entries)[entry].cell;
    CastTargetVec& targets = *cast.castTargetVec[entry];
    if (battle_->isRecord()) {
        // A cast that has no rows in the record yet gets them now, since the index below needs
        // them.
        if (!cast.recorded)
            recordCastTargets(cast);
        AddRecord(HA_SkillCellTarget).cellTargetValue = {skill.GetSkillID(), *cast.recorded + static_cast<std::uint32_t>(entry)};
    }
    const bool isAttack = skill.GetSkillType() == SkillType_Attack;
    bool isMoraleDue = true;  // once for an entry, however many it hits
    for (std::size_t j = 0; j < targets.fightPerVec.size(); ++j) {
        HFightPer& target = *targets.fightPerVec[j];
        HFightSkillCell cell{row, skill.skillLv, skill.GetSkillID(), *this, battle_->GetUid()};
        cell.powerScale = cast.powerScale;
        cell.isMustCrit = skill.isMustCrit && row.CellCate == CellCate_DeDisposable;
        // For skills fired by BeHit the chance was already drawn in GetFirePassiveSkillVec, so
        // their first cell isn't put to a second test.
        if (entry == 0 && skill.answersHits())
            cell.triggerRate = 1;
        if (!row.isDamage()) {
            // If an earlier entry with the same targets did damage, its blow is handed on for this
            // cell to build on.
            if (SkillOtherProcess(cell, target, &targets, j))
                target.AddSkillCell(cell, targets.marks[j].hasHPInf ? &targets.marks[j].hPInf : nullptr);
            continue;
        }
        HPInfluence inf;
        const bool isHit = isAttack ? AtkDamageProcess(cell, target, &targets, j, inf) : SkillDamageProcess(cell, target, &targets, j, inf);
        targets.marks[j].hit = isHit;
        if (!isHit)
            continue;
        target.AddSkillCell(cell, &inf);
        if (isMoraleDue)
            ChangeMorale(isAttack ? ADD_MORALE_ATTACK_HIT : ADD_MORALE_PASSIVE_SKILL_HIT, isAttack ? ChMorType_AttackHit : ChMorType_PassiveSkillHit);
        isMoraleDue = false;
    }
}

void HFightPer::FinishChannelling(const SkillRow& skill)
{
    AddRecord(HA_FinishChannelling).iValue = skill.SkillID;
    curChannellingSkill_ = nullptr;
    RefreshHitStep();
}

void HFightPer::TryInterrupt(InterreptCate type)
{
    if (!isBusy())
        return;
    const SkillRow& skill = curCast_ ? *curCast_->skill.data : *curChannellingSkill_;
    // InterCate_Attack stops only normal attacks, and other kinds except InterCate_All stop only
    // what isn't one.
    if (type != InterCate_All && (type == InterCate_Attack) != (skill.type == SkillType_Attack))
        return;
    if (curCast_) {
        AddRecord(HA_InterruptCasting).iValue = skill.SkillID;
        dropCast();
    }
    battle_->referee().FightPerInterrupt(*this);
}

// Fills the front of fired and returns how many are valid; the rest stays unset. The array has
// room for five matches.
int HFightPer::GetFirePassiveSkillVec(SkillFireEvent event, int param, std::array<const HFightSkill*, 5>& fired)
{
    if (!(fireEvents_ >> event & 1))
        return 0;
    int count = 0;
    for (const HFightSkill* skill : skillVec_) {
        if (!skill || skill->GetSkillType() != SkillType_Passive || skill->data->fireKey != event || skill->data->fireValue != param)
            continue;
        // Drawn only after event and value match, so skills that don't fit use up no random
        // number. Other events leave the chance to the cells.
        if (event == FireEvent_BeHit && !battle_->random().RandomCheck(skill->triggerRate))
            continue;
        fired[static_cast<std::size_t>(count++)] = skill;
    }
    return count;
}

// The skills that this event sets off. Whoever answers a hit with a long cast drops everything else for it.
void HFightPer::castFired(SkillFireEvent event, int param)
{
    std::array<const HFightSkill*, 5> fired;
    // The whole list is settled, with its draws, before the first skill is cast.
    const int count = GetFirePassiveSkillVec(event, param, fired);
    for (int i = 0; i < count; ++i) {
        const HFightSkill& skill = *fired[static_cast<std::size_t>(i)];
        const bool isLong = event == FireEvent_BeHit && param == 0 && skill.castStep > 0;
        if (isLong)
            TryInterrupt(InterCate_All);
        SkillCasting(skill, isLong);
    }
}
