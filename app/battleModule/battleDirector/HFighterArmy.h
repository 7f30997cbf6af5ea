#pragma once

#include <vector>

#include "app/battleModule/battleDirector/HFightPer.h"

// Gives a wave its places: in each row the most hated stands in the middle. Returns who fights, front row first; from the
// sixth on nobody does.
class HFightPerPosRule {
public:
    void AssignArmyFightPerPos(HBattleWholeDefine::HArmyCate armyCate, std::vector<HFightPer*>& fightPerVec);

private:
    std::vector<HFightPer*> row_;
    std::vector<HFightPer*> placed_;
};

// The present wave of one side, with whoever was summoned into it. Its order decides who acts first and who is chosen.
class HFighterArmy {
public:
    explicit HFighterArmy(HBattleWholeDefine::HArmyCate armyCate) : armyCate_(armyCate) {}

    void SetArmy(HFightPerPosRule& rule, const std::vector<HFightPer*>& fightPerVec);
    void AddSummmonFightPer(HFightPer& summoned, int step);
    const std::vector<HFightPer*>& GetFightPerVec() const { return fighterPerVec_; }

    // One step for everybody who has something to do in it.
    void Update(int step);
    int wakeStep() const;
    void beginWave() { updatedStep_ = 0; }

    bool CanFight() const;
    int GetDeadFightPerCount(HBattleWholeDefine::PersonCate personCate) const;
    bool IsPosOccupied(int pos, int exceptUid) const;
    double GetArmyInitiative() const;
    void SetLimitDeadNum(int limit) { limitDeadNum_ = limit; }
    void reset();

private:
    HBattleWholeDefine::HArmyCate armyCate_;
    int limitDeadNum_ = -1;  // how many may fall before the side gives up, -1 for all
    int updatedStep_ = 0;
    std::vector<HFightPer*> fighterPerVec_;
};
