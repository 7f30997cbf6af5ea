#pragma once

#include <optional>
#include <vector>

#include "app/battleModule/battleDirector/HFightSceneSkillCell.h"
#include "app/battleModule/battleDirector/HFightSkillRangeRule.h"

// The referee tells fighters about the battle around them: whom a skill reaches, which places are free, and the cells that
// stand on the field.
class HBattleReferee {
public:
    explicit HBattleReferee(HBaseBattle& battle);
    void reset();

    void GetSkillTarget(HFightPer& caster, const CellTarget& target, TargetList& reached);
    void GetSkillTarget(HFightPer& caster, const HFightSkill& skill, std::size_t index, TargetList& reached);

    // The field cells.
    void AddSkillCell(const CellRow& row, const HFightSkill& skill, std::size_t index, HFightPer& caster);
    void Update(int step);
    void ClearAllSkillCell();
    bool IsSkillCellExist(double cellID, const HFightPer& caster) const;
    int wakeStep() const { return wakeStep_; }
    void wake() { wakeStep_ = 0; }
    void beginWave() { updatedStep_ = wakeStep_ = 0; }
    void endCellsOf(int fieldCellUid);

    // News of a fighter for the cells that he cast.
    void FightPerDie(HFightPer& fightPer);
    void FightPerInterrupt(HFightPer& fightPer);
    void FightPerDodge(HFightPer& fightPer);

    bool IsPosOccupied(int pos, int exceptUid = 0) const;
    void summon(const CellRow& row, int cellLv, HFightPer& caster);
    void AliveSummonDestory(const CellRow& row, HFightPer& caster);
    // Where somebody lands who leaps behind the enemy, or 0.
    int GetFarthestHeroPos(HFightPer& fightPer);

private:
    const std::vector<int>& GetSummonPosVec(const CellRow& row, const HFightPer& caster);
    template <class Action>
    void forCellsOf(const HFightPer& caster, Action action);

    HBaseBattle& battle_;
    HFightSkillRangeRule rangeRule_;
    std::vector<HFightSceneSkillCell*> skillCellVec_;
    std::vector<int> places_;
    std::vector<int> drawn_;
    int updatedStep_ = 0;
    int countedCells_ = -1;  // during the update: how many cells have had theirs
    int wakeStep_ = 0;
};
