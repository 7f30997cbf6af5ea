#include <algorithm>
#include <cmath>

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/battleModule/battleDirector/HFightPer.h"

using namespace HBattleWholeDefine;

namespace {

constexpr double rowPerStep = 1 / (BASE_MOVE_SPEED_TRANS_RATIO * HBATTLE_STEP_PER_SEC);
constexpr double halfRow = 0.5;

// The other way round than lineMatrix: how early each line is tried by somebody on the first one, and so on.
constexpr auto linePlaces = [] {
    std::array<std::array<int, HBATTLE_MAX_LINE>, HBATTLE_MAX_LINE> places{};
    for (std::size_t own = 0; own < places.size(); ++own)
        for (int place = 0; place < HBATTLE_MAX_LINE; ++place)
            places[own][static_cast<std::size_t>(lineMatrix[own][place] - 1)] = place + 1;
    return places;
}();

}

// A fighter's turn in a step. In most steps nothing is due for anybody and no turn is taken, so a turn must not depend
// on how many came before it: what lasts knows when it began.
void HFightPer::Update()
{
    const int step = battle_->GetCurStep();
    if (step == 1 && isNormal())
        castFired(FireEvent_BeginBattle, 0);
    if (curCast_ && step == curCastStep_) {
        // Taken out first: what it sets off may well start the next cast.
        SkillCast& cast = *curCast_;
        curCast_ = nullptr;
        finishCast(cast);
        // A cast that didn't move the clock may have swallowed the moment of an attack.
        if (isNormal() && step > hitStep_)
            TryRecoverHit();
    }
    updateCells(step);
    wakeStep_ = never;
    if (isNormal()) {
        move(step);
        if (moveState_ == MSType_Halt && isInPlace())
            Hit(step);
    }
    // Whatever woke him since he looked round wants another look.
    wakeStep_ = wakeStep_ == never ? nextDue(step) : step + 1;
}

void HFightPer::updateCells(int step)
{
    passedStep_ = step;
    if (skillCellVec_.empty())
        return;
    const std::size_t count = skillCellVec_.size();
    for (std::size_t i = 0; i < count; ++i) {
        HFightSkillCell& cell = *skillCellVec_[i];
        countedCells_ = static_cast<int>(i);
        const int age = step - cell.firstStep;
        if (cell.alive && cell.isTicking() && age % cell.tickStep() == 0)
            cell.ActionSkill(*this);
        if (cell.alive && cell.leftStep >= 0 && age + 1 >= cell.leftStep)
            endCell(cell);
    }
    countedCells_ = -1;

    for (std::size_t i = 0; i < skillCellVec_.size();) {
        HFightSkillCell& cell = *skillCellVec_[i];
        if (cell.alive) {
            ++i;
            continue;
        }
        skillCellVec_.erase(skillCellVec_.begin() + static_cast<std::ptrdiff_t>(i));
        cell.DelAction(*this);
        battle_->cells.give(cell);
    }
}

// How many updates a cell on this fighter has before it.
int HFightPer::stepsLeft(std::size_t index) const
{
    const HFightSkillCell& cell = *skillCellVec_[index];
    if (cell.leftStep < 0)
        return cell.leftStep;
    const int step = battle_->GetCurStep();
    const bool isCounted = battle_->hadTurn(passedStep_) && (countedCells_ < 0 || static_cast<int>(index) < countedCells_);
    return cell.leftStep - std::max(step - cell.firstStep + (isCounted ? 1 : 0), 0);
}

int HFightPer::nextDue(int step) const
{
    int due = never;
    if (curCast_)
        due = std::min(due, curCastStep_);
    for (const HFightSkillCell* cell : skillCellVec_)
        due = std::min(due, cell->alive ? cell->dueAfter(step) : step + 1);
    if (!isNormal())
        return due;
    if (hitStep_ > step)
        due = std::min(due, hitStep_);
    if (step < HBATTLE_HIT_INIT_DELAY_STEP)
        due = std::min(due, HBATTLE_HIT_INIT_DELAY_STEP);
    if (curMorale_ == HBATTLE_MAX_MORALE && step < firstHitStep_)
        due = std::min(due, firstHitStep_);
    if (moveState_ != MSType_Halt)
        due = std::min(due, nextTurnOfWalk(step));
    return std::max(due, step + 1);
}

void HFightPer::beginWave()
{
    wakeStep_ = 0;
    passedStep_ = 0;
    movedStep_ = 0;
}

// Somebody has moved, died or arrived. Who is casting doesn't look round.
void HFightPer::worldChanged()
{
    if (!isBusy())
        wake();
}

bool HFightPer::canWalk() const
{
    return GetBaseProperty(P_Range) > 0;
}

bool HFightPer::IsPosMeetPersonCate(int pos) const
{
    return Utils::GetRowIndex(pos) % 2 == (isSummon() ? 1 : 0);
}

bool HFightPer::isInPlace() const
{
    return offset_ == 0 && IsPosMeetPersonCate(pos_);
}

void HFightPer::moveTo(int pos, HActionCate recordedAs)
{
    pos_ = pos;
    AddRecord(recordedAs).iValue = pos;
    battle_->worldChanged();
}

void HFightPer::MoveToPosRow(int pos)
{
    const int before = (Utils::GetRowIndex(pos) - 1) * HBATTLE_MAX_LINE;
    for (const int line : lineMatrix[Utils::GetLineIndex(pos) - 1])
        if (!battle_->referee().IsPosOccupied(before + line, uid_))
            return moveTo(before + line, HA_MovePos);
    moveTo(pos, HA_MovePos);
}

void HFightPer::halt()
{
    offset_ = 0;
    if (moveState_ == MSType_Halt)
        return;
    moveState_ = MSType_Halt;
    AddRecord(HA_ChangeMoveState).iValue = MSType_Halt;
    battle_->worldChanged();
}

// One row away from whoever knocked. Who can't walk back to a place to fight from, or would leave the field, stays.
void HFightPer::pushFrom(const HFightPer& caster)
{
    const int row = Utils::GetRowIndex(pos_);
    const int casterRow = Utils::GetRowIndex(caster.pos_);
    const int pushed = row + (row > casterRow) - (row < casterRow);
    if (pushed != row && pushed >= 1 && pushed <= HBATTLE_MAX_ROW_ALL && canWalk())
        moveTo(pos_ + (pushed - row) * HBATTLE_MAX_LINE, HA_MovePos);
}

void HFightPer::move(int step)
{
    UpdateMoveCumul(step);
    const MoveStateType before = moveState_;
    UpdateMoveState(step);
    if (moveState_ == before)
        return;
    AddRecord(HA_ChangeMoveState).iValue = moveState_;
    battle_->worldChanged();
    if (moveState_ == MSType_Halt)
        TryRecoverHit();
}

void HFightPer::UpdateMoveCumul(int step)
{
    if (moveState_ != MSType_Halt)
        for (; movedStep_ < step; ++movedStep_)
            walk();
    movedStep_ = step;
}

// One step's walk. Half a row on, the fighter belongs to the next place and has the other half still before him.
void HFightPer::walk()
{
    const double direction = moveState_ == MSType_Right ? 1 : -1;
    const bool wasShort = offset_ * direction < 0;
    offset_ += direction * rowPerStep;
    if (wasShort && offset_ * direction >= 0) {
        offset_ = 0;
    } else if (offset_ * direction >= halfRow) {
        offset_ = -direction * halfRow;
        moveTo(pos_ + static_cast<int>(direction) * HBATTLE_MAX_LINE, HA_MovePos);
    }
}

// The next step in which a walk brings more than a few pixels: the first one, the change of place, the arrival.
int HFightPer::nextTurnOfWalk(int step) const
{
    if (offset_ == 0)
        return step + 1;
    const double direction = moveState_ == MSType_Right ? 1 : -1;
    const double end = offset_ * direction < 0 ? 0 : halfRow;
    double walked = offset_;
    do {
        walked += direction * rowPerStep;
        ++step;
    } while (walked * direction < end);
    return step;
}

void HFightPer::UpdateMoveState(int step)
{
    if (!canWalk() || BeMoveLimit(step)) {
        moveState_ = MSType_Halt;
        return;
    }
    UpdateMoveDestPos();
    if (destPos_ == 0) {
        // Once on his way he goes on to the next place to fight from, and turns where the field ends.
        const int row = Utils::GetRowIndex(pos_);
        if (isInPlace())
            moveState_ = MSType_Halt;
        else if (moveState_ == MSType_Right && row == HBATTLE_MAX_ROW_ALL)
            moveState_ = MSType_Left;
        else if (moveState_ == MSType_Left && row == 1)
            moveState_ = MSType_Right;
    } else if (destPos_ > pos_ || (destPos_ == pos_ && offset_ < 0)) {
        moveState_ = MSType_Right;
    } else if (destPos_ < pos_ || offset_ > 0) {
        moveState_ = MSType_Left;
    }
}

bool HFightPer::BeMoveLimit(int step) const
{
    return step < HBATTLE_HIT_INIT_DELAY_STEP ||
           JudgeKey(keySet(ResultKey_Sleep, ResultKey_Confuse, ResultKey_Freeze, ResultKey_Coma, ResultKey_Repulse));
}

void HFightPer::UpdateMoveDestPos()
{
    destPos_ = 0;
    if (isBusy())
        return;
    const HFightPer* enemy = GetNearestEnemy();
    if (const int uid = enemy ? enemy->uid_ : 0; uid != nearestEnemy_) {
        nearestEnemy_ = uid;
        AddRecord(HA_NearestEnemyChange).iValue = uid;
    }
    if (!enemy)
        return;

    const double range = GetBaseProperty(P_Range);
    const int rows = Utils::GetRowIndex(enemy->pos_) - Utils::GetRowIndex(pos_);
    const int distance = std::abs(rows);
    // Who was left standing between two places, by a leap or a blow, must find one even if the enemy is near.
    const bool isStranded = !isInPlace() && moveState_ == MSType_Halt;
    if (!(distance > range || (distance == range && !isInPlace()) || isStranded))
        return;
    // An enemy on his way here is waited for.
    if ((rows > 0 && enemy->moveState_ == MSType_Left) || (rows < 0 && enemy->moveState_ == MSType_Right))
        return;
    if (rows == 0) {
        destPos_ = IsPosMeetPersonCate(pos_) ? pos_ : rowBehind();
        return;
    }
    const int row = rows > 0 ? HBATTLE_MAX_LINE : -HBATTLE_MAX_LINE;
    for (int i = 0; i <= distance && destPos_ == 0; ++i)
        if (IsPosMeetPersonCate(pos_ + i * row) && distance - i <= range)
            destPos_ = pos_ + i * row;
}

int HFightPer::rowBehind() const
{
    const int back = isAttacker() ? -HBATTLE_MAX_LINE : HBATTLE_MAX_LINE;
    const int row = Utils::GetRowIndex(pos_ + back);
    return pos_ + (row >= 1 && row <= HBATTLE_MAX_ROW_ALL && pos_ + back > 0 ? back : -back);
}

// The first in army order at the least distance; at equal distance whoever is less ahead and nearer in line.
HFightPer* HFightPer::GetNearestEnemy() const
{
    const bool isConfused = JudgeKey(keySet(ResultKey_Confusion));
    const int row = Utils::GetRowIndex(pos_);
    HFightPer* nearest = nullptr;
    int least = 0;
    for (HFightPer* other : battle_->armyOf(isAttacker() == isConfused).GetFightPerVec()) {
        if (other == this || !other->isNormal())
            continue;
        const int distance = std::abs(Utils::GetRowIndex(other->pos_) - row) * 2 * (HBATTLE_MAX_LINE + 1) + GetHitPriority(*other);
        if (!nearest || distance < least) {
            nearest = other;
            least = distance;
        }
    }
    return nearest;
}

int HFightPer::GetHitPriority(const HFightPer& other) const
{
    const int rows = Utils::GetRowIndex(other.pos_) - Utils::GetRowIndex(pos_);
    const int place =
        linePlaces[static_cast<std::size_t>(Utils::GetLineIndex(pos_) - 1)][static_cast<std::size_t>(Utils::GetLineIndex(other.pos_) - 1)];
    return place + ((isAttacker() ? rows > 0 : rows < 0) ? HBATTLE_MAX_LINE : 0);
}

void HFightPer::SetHitStep(int step)
{
    hitStep_ = step;
    if (firstHitStep_ < 0)
        firstHitStep_ = step;
    wake();
}

void HFightPer::RefreshHitStep(int delay)
{
    const double speed = GetFinalProperty(P_AttackSpeed);
    const double interval = std::ceil(battle_->attackSpeedTransRatio() / speed * HBATTLE_STEP_PER_SEC);
    // Nobody strikes twice in a step, and who has no speed left not in this wave.
    constexpr double longest = 1e6;
    SetHitStep(battle_->GetCurStep() + delay + (speed > 0 ? static_cast<int>(std::clamp(interval, 1.0, longest)) : static_cast<int>(longest)));
}

void HFightPer::TryRecoverHit()
{
    const int step = battle_->GetCurStep();
    if (step < hitStep_ || isBusy())
        return;
    const Limits allowed = BeLimit();
    if (allowed.attack || allowed.passive)
        SetHitStep(step + 1);
}

void HFightPer::Hit(int step)
{
    if (step != hitStep_ || isBusy())
        return;
    const Limits allowed = BeLimit();
    const HFightSkill* skill = GetHitSkill();
    if (skill && !allowed.passive && skill->GetSkillType() == SkillType_Passive)
        skill = normalSkill_;
    if (!skill)
        return;
    const FightSkillType type = skill->GetSkillType();
    if ((allowed.passive && type == SkillType_Passive) || (allowed.attack && type == SkillType_Attack))
        SkillCasting(*skill, true);
}

// The skill whose turn it is: the opening sequence once, then the other one again and again.
const HFightSkill* HFightPer::GetHitSkill()
{
    const auto attack = static_cast<std::size_t>(hitTimes_++);
    const std::size_t opening = initSkillVec_->size();
    const int slot = attack < opening ? (*initSkillVec_)[attack] : (*combatSkillVec_)[(attack - opening) % combatSkillVec_->size()];
    return slot >= 0 && slot < static_cast<int>(skillVec_.size()) ? skillVec_[static_cast<std::size_t>(slot)] : normalSkill_;
}
