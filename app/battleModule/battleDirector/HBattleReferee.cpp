/*
 * Answers questions that need both armies at once and runs the cells that lie on the field. A
 * field cell is taken from the battle's pool by AddSkillCell, run by Update in each step that
 * needs it, and given back after its DelAction. Events such as a death or an interruption only
 * mark field cells dead; the next Update that isn't skipped takes them out. wakeStep_ lets Update
 * skip steps in which nothing is due, so whatever changes the cells from outside has to call
 * wake(). Summoning and leaping share the search for free places.
 */
#include "app/battleModule/battleDirector/HBattleReferee.h"

#include <algorithm>
#include <cmath>

#include "app/battleModule/battleDirector/HBaseBattle.h"

using namespace HBattleWholeDefine;

namespace {

constexpr int highestLanding = 12;
// Enough to see every row from any start. From row 1 going up, 11 tries reach row 12, the 12th
// turns round at 13, and the 24th is back at row 1.
constexpr int landingTries = 24;

}

HBattleReferee::HBattleReferee(HBaseBattle& battle) : battle_(battle), rangeRule_(battle.random()) {}

// Only forgets the cells; giving them back to the pool is the work of ClearAllSkillCell.
void HBattleReferee::reset()
{
    skillCellVec_.clear();
    updatedStep_ = wakeStep_ = 0;
}

void HBattleReferee::GetSkillTarget(HFightPer& caster, const CellTarget& target, TargetList& reached)
{
    const bool isAtEnemy = target.object == CTO_Enemy;
    if (!isAtEnemy && target.object != CTO_Our && target.object != CTO_OurExcludeSelf) {
        reached.clear();
        return;
    }
    // Confusion turns only skills aimed at the enemy, which then look for targets in the caster's
    // own army.
    const bool isConfused = isAtEnemy && caster.JudgeKey(keySet(ResultKey_Confusion));
    const bool isOwnSide = !isAtEnemy || isConfused;
    // armyOf takes true for the attackers. A defender aiming at the enemy has isAttacker() false
    // and isOwnSide false; they are equal, so he gets the attackers.
    rangeRule_.GetSkillRange(
        caster, target, battle_.armyOf(caster.isAttacker() == isOwnSide).GetFightPerVec(), target.object == CTO_Our ? nullptr : &caster, reached);
}

void HBattleReferee::GetSkillTarget(HFightPer& caster, const HFightSkill& skill, std::size_t index, TargetList& reached)
{
    const auto& [cell, target] = (*skill.entries)[index];
    if (cell->CellCate != CellCate_Summon) {
        GetSkillTarget(caster, target, reached);
        return;
    }
    reached.clear();
    for (const int pos : GetSummonPosVec(*cell, caster)) {
        const int line = Utils::GetLineIndex(pos);
        const int row = Utils::GetRowIndex(pos);
        reached.rangeVec.insert(reached.rangeVec.end(), {line, line, row, row});
    }
}

// Puts a cell on the field unless the same caster already has the same one there that is at least
// as good. The higher level wins, and at equal levels the one with more steps left, the present
// one winning a tie.
void HBattleReferee::AddSkillCell(const CellRow& row, const HFightSkill& skill, std::size_t index, HFightPer& caster)
{
    HFightSceneSkillCell& cell = battle_.fieldCells.take();
    TargetList targets = std::move(cell.targets);  // for its memory
    cell = {};
    // Assigns the base part alone, so the fields of the field cell itself must be set after it.
    static_cast<HFightSkillCell&>(cell) = {row, skill.skillLv, skill.GetSkillID(), caster, battle_.GetUid()};
    cell.targets = std::move(targets);
    cell.fightSkill = skill.data;
    cell.target = (*skill.entries)[index].target;
    const bool isHalo = row.scene == nullptr;
    cell.isChannelling = !isHalo && row.scene->isChannelling;
    cell.isCasterDeadRemove = isHalo || row.scene->isCasterDeadRemove;
    cell.isInterrupt = !isHalo && row.scene->isInterrupt;

    const int step = battle_.GetCurStep();
    for (std::size_t i = 0; i < skillCellVec_.size(); ++i) {
        HFightSceneSkillCell* const present = skillCellVec_[i];
        if (!present->alive || present->data->CellID != row.CellID || present->fromPer != &caster)
            continue;
        // During an update only the cells before countedCells_ have had this step; outside one it
        // is -1 and all of them have, once the referee had his turn.
        const bool isCounted = battle_.hadTurn(updatedStep_) && (countedCells_ < 0 || static_cast<int>(i) < countedCells_);
        // With 20 steps, a first step of 5 and now step 12, 7 are used up, or 8 if this step is
        // counted already. A cell added during this very update starts in the next step, which
        // would give -1, hence the lower bound of 0.
        const int counted = std::max(step - present->firstStep + (isCounted ? 1 : 0), 0);
        const int stepsLeft = present->leftStep < 0 ? present->leftStep : present->leftStep - counted;
        if (present->CellLv > cell.CellLv || (present->CellLv == cell.CellLv && stepsLeft >= cell.leftStep)) {
            // The refused cell would have ended the channelling in its time, so the caster must be
            // released here.
            if (cell.isChannelling)
                caster.FinishChannelling(*cell.fightSkill);
            battle_.fieldCells.give(cell);
            return;
        }
        // The old cell stays in the list until Update removes it, since this may be running inside
        // Update's own loop.
        present->SetAlive(false);
        break;
    }
    // After the referee's turn in this step, the new cell can start only with the next one.
    cell.firstStep = step + (battle_.hadTurn(updatedStep_) ? 1 : 0);
    skillCellVec_.push_back(&cell);
    wake();
    cell.AddAction();
}

void HBattleReferee::Update(int step)
{
    // Set even when the step is skipped, because AddSkillCell asks by it whether the referee had
    // his turn.
    updatedStep_ = step;
    if (wakeStep_ > step)
        return;
    wakeStep_ = HFightPer::never;
    // A cell's update may append others. Going by index survives the list's growth, and the count
    // taken beforehand leaves the new ones for the next step.
    for (std::size_t i = 0, count = skillCellVec_.size(); i < count; ++i) {
        countedCells_ = static_cast<int>(i);
        skillCellVec_[i]->Update(step);
    }
    countedCells_ = -1;
    for (std::size_t i = 0; i < skillCellVec_.size();) {
        HFightSceneSkillCell& cell = *skillCellVec_[i];
        if (cell.alive) {
            ++i;
            continue;
        }
        // Only the pointer leaves the list; the cell stays valid until it is given back, which
        // must therefore come after DelAction.
        skillCellVec_.erase(skillCellVec_.begin() + static_cast<std::ptrdiff_t>(i));
        cell.DelAction();
        battle_.fieldCells.give(cell);
    }
    wakeStep_ = HFightPer::never;
    // Worked out last, so that cells added by the updates and by DelAction above are included.
    for (const HFightSceneSkillCell* cell : skillCellVec_)
        wakeStep_ = std::min(wakeStep_, cell->dueAfter(step));
}

void HBattleReferee::ClearAllSkillCell()
{
    for (HFightSceneSkillCell* cell : skillCellVec_) {
        if (!cell->alive)
            continue;
        cell->SetAlive(false);
        cell->DelAction();
    }
    // A second pass, so that no cell is back in the pool while the DelAction of another still
    // runs.
    for (HFightSceneSkillCell* cell : skillCellVec_)
        battle_.fieldCells.give(*cell);
    skillCellVec_.clear();
}

bool HBattleReferee::IsSkillCellExist(double cellID, const HFightPer& caster) const
{
    // Ids are doubles because made cells have a fraction, such as 1200.1 for one made by 1200. The
    // base pointer lets the same test serve field cells and those on fighters.
    const auto is = [&](const HFightSkillCell* cell) { return cell->alive && cell->fromPer == &caster && cell->data->CellID == cellID; };
    if (std::any_of(skillCellVec_.begin(), skillCellVec_.end(), is))
        return true;
    for (const bool attacker : {true, false})
        for (const HFightPer* fightPer : battle_.armyOf(attacker).GetFightPerVec())
            if (std::any_of(fightPer->skillCellVec().begin(), fightPer->skillCellVec().end(), is))
                return true;
    return false;
}

// Ends what a field cell has put on fighters, on both sides. The loop walks the fighter's own
// list, so endCell must not add to it or remove from it.
void HBattleReferee::endCellsOf(int fieldCellUid)
{
    for (const bool attacker : {true, false})
        for (HFightPer* fightPer : battle_.armyOf(attacker).GetFightPerVec())
            for (HFightSkillCell* cell : fightPer->skillCellVec())
                if (cell->alive && cell->dependCell == fieldCellUid)
                    fightPer->endCell(*cell);
}

template <class Action>
void HBattleReferee::forCellsOf(const HFightPer& caster, Action action)
{
    // The count is fixed first, so cells that the action adds are not visited.
    for (std::size_t i = 0, count = skillCellVec_.size(); i < count; ++i)
        if (skillCellVec_[i]->alive && skillCellVec_[i]->fromPer == &caster)
            action(*skillCellVec_[i]);
}

void HBattleReferee::FightPerDie(HFightPer& fightPer)
{
    forCellsOf(fightPer, [](HFightSceneSkillCell& cell) {
        if (cell.isCasterDeadRemove)
            cell.SetAlive(false);
    });
    // Guards go with who cast them; marks and everything else stay.
    constexpr KeySet guards = keySet(ResultKey_Protected, ResultKey_DeadProtected);
    for (const bool attacker : {true, false})
        for (HFightPer* holder : battle_.armyOf(attacker).GetFightPerVec())
            for (HFightSkillCell* cell : holder->skillCellVec())
                if (cell->alive && cell->fromPer == &fightPer && cell->cate() == CellCate_Special && cell->carries(guards))
                    holder->endCell(*cell);
}

void HBattleReferee::FightPerInterrupt(HFightPer& fightPer)
{
    forCellsOf(fightPer, [](HFightSceneSkillCell& cell) {
        if (cell.isChannelling || cell.isInterrupt)
            cell.SetAlive(false);
    });
}

void HBattleReferee::FightPerDodge(HFightPer& fightPer)
{
    forCellsOf(fightPer, [](HFightSceneSkillCell& cell) { cell.FightPerDodge(); });
}

bool HBattleReferee::IsPosOccupied(int pos, int exceptUid) const
{
    return battle_.armyOf(true).IsPosOccupied(pos, exceptUid) || battle_.armyOf(false).IsPosOccupied(pos, exceptUid);
}

// Rows are given for attackers; a defender's lie as far from the other end.
const std::vector<int>& HBattleReferee::GetSummonPosVec(const CellRow& row, const HFightPer& caster)
{
    using namespace SummonRow;
    constexpr IdRange rows[] = {SPT_FriendFront, SPT_FriendMiddle, SPT_FriendBack, SPT_EnemyFront, SPT_EnemyMiddle, SPT_EnemyBack};
    places_.clear();
    const auto type = row.GetValue(ResultKey_SummonPosType);
    const auto number = row.GetValue(ResultKey_SummonNum, 1);
    // Compared as doubles before the cast, so a value out of range can't become an index. A row
    // without the key gives 0, the friends' front row.
    if (type < 0 || type >= static_cast<double>(std::size(rows)))
        return places_;
    const IdRange& given = rows[static_cast<std::size_t>(type)];
    // An attackers' row ending at place 9 starts at HBATTLE_MAX_POS - 8 for defenders.
    const int first = caster.isAttacker() ? given.first : HBATTLE_MAX_POS + 1 - given.last;
    // The lines are tried in the order that lineMatrix has for the caster's line, until enough
    // free places are found; there may be fewer than asked for, or none.
    for (const int line : lineMatrix[Utils::GetLineIndex(caster.GetPos()) - 1]) {
        const int pos = first + line - 1;
        if (static_cast<double>(places_.size()) < number && !IsPosOccupied(pos))
            places_.push_back(pos);
    }
    return places_;
}

void HBattleReferee::summon(const CellRow& row, int cellLv, HFightPer& caster)
{
    const int summonID = static_cast<int>(row.GetValue(ResultKey_SummonMonster));
    if (summonID == 0)
        return;
    // The list is the member places_, which the next call of GetSummonPosVec overwrites, so
    // nothing in this loop may ask for summon places again.
    for (const int pos : GetSummonPosVec(row, caster)) {
        HFightPer* summoned =
            battle_.makeFightPer({.ArmyCate = caster.GetArmyCate(), .Times = caster.GetTimes(), .SummonID = summonID, .SummonLv = cellLv});
        if (!summoned)
            return;
        caster.AddRecord(HA_SummonMonster).iValue = pos;
        // Parent, place and uid are set before the creature joins the army.
        summoned->SetParent(&caster);
        summoned->SetPos(pos);
        summoned->SetUid(battle_.GetUid());
        battle_.armyOf(caster.isAttacker()).AddSummmonFightPer(*summoned, battle_.GetCurStep());
        summoned->SetHitStep(battle_.GetCurStep() + 1);
        battle_.worldChanged();
    }
}

// A new summoning sends the earlier creatures away.
void HBattleReferee::AliveSummonDestory(const CellRow& row, HFightPer& caster)
{
    const int summonID = static_cast<int>(row.GetValue(ResultKey_SummonMonster));
    // The parent is compared too, so creatures of the same kind that another caster summoned stay.
    for (const bool attacker : {true, false})
        for (HFightPer* fightPer : battle_.armyOf(attacker).GetFightPerVec())
            if (fightPer->isSummon() && fightPer->isNormal() && fightPer->GetOid() == summonID && fightPer->GetParent() == &caster)
                fightPer->fallAsSummon();
}

// Picks one of the enemies in the farthest row at random, then looks for a free place beyond him,
// row by row, turning round at the ends of the field. Attackers look towards higher rows and
// defenders towards lower ones, unless an enemy stands in the row right behind the leaper.
int HBattleReferee::GetFarthestHeroPos(HFightPer& fightPer)
{
    const auto& enemies = battle_.armyOf(!fightPer.isAttacker()).GetFightPerVec();
    const auto row = [](const HFightPer* per) { return Utils::GetRowIndex(per->GetPos()); };
    int direction = fightPer.isAttacker() ? 1 : -1;
    const int behind = row(&fightPer) - direction;
    if (std::any_of(enemies.begin(), enemies.end(), [&](const HFightPer* enemy) { return row(enemy) == behind; }))
        direction = -direction;

    int farthest = 0;
    int count = 0;
    for (const HFightPer* enemy : enemies) {
        if (!enemy->isNormal())
            continue;
        // Multiplying by the direction makes farther positive both ways. For an attacker and
        // enemies in rows 7, 8 and 8, the 8 replaces the 7 and the count starts again, ending at
        // 2.
        if (count == 0 || (row(enemy) - farthest) * direction > 0) {
            farthest = row(enemy);
            count = 0;
        }
        count += row(enemy) == farthest;
    }
    if (count == 0)
        return 0;
    battle_.random().randomIndex(count, 1, drawn_);
    int left = drawn_.front();
    const auto picked = std::find_if(enemies.begin(), enemies.end(), [&](const HFightPer* enemy) {
        // The countdown comes last in the condition, so that only fighters who were counted above
        // use it up.
        return enemy->isNormal() && row(enemy) == farthest && left-- == 0;
    });

    int tried = farthest;
    for (int i = 0; i < landingTries; ++i) {
        tried += direction;
        if (tried > highestLanding || tried < 1) {
            direction = -direction;
            continue;
        }
        const int first = (tried - 1) * HBATTLE_MAX_LINE;
        // One place is tested for the whole row.
        if (!fightPer.IsPosMeetPersonCate(first + 1))
            continue;  // nobody could strike from there
        for (const int line : lineMatrix[Utils::GetLineIndex((*picked)->GetPos()) - 1])
            if (!IsPosOccupied(first + line, fightPer.GetUid()))
                return first + line;
    }
    return 0;
}
