#pragma once

#include "app/battleModule/battleDirector/HFightPer.h"

// How a custom field cell goes about its work. What these cells have in common is told once; each is a line of a table
// in HFightSceneSkillCell.cpp.
struct SceneRule {
    enum Life { Once, Hits, MoreHitsByLevel, Heals, Endless, ThreeHits, FinalHit, TwoHits, Lasting };
    enum Targets { Fresh, Kept, Replaced, Locked };
    enum Work { Nothing, Damage, Help, StrikeThenDebuff, Blink, DodgeAndGain, DrainAttack, HealWeakest };

    int cellID;
    bool isChannelling;
    bool isCasterDeadRemove;
    bool isInterrupt;
    Life life;
    Targets targets;
    Work work;
    HBattleWholeDefine::SkillCellResultKey key = HBattleWholeDefine::ResultKey_None;  // the damage or the help
    double stun = 0;                                                                  // seconds for whoever was hit
    int critTick = 0;         // the tick whose hits are all critical; -1 is the last one
    bool isHealByAtk = true;  // a heal grows with its caster's attack
    bool isSlowing = false;   // after the last hit the caster pays for it
};

// The line of a custom cell, or that of a plain field cell for an id without one.
const SceneRule& sceneRule(int cellID);

// A cell that stands on the field and not on a fighter: an aura, or one of the custom effects of heroes' skills.
struct HFightSceneSkillCell : HFightSkillCell {
    const SkillRow* fightSkill = nullptr;
    CellTarget target;
    bool isChannelling = true;
    bool isCasterDeadRemove = true;
    bool isInterrupt = true;
    int attackIndex = 0;  // ticks so far
    int attackNum = 0;
    bool hasKeptTargets = false;
    HFightPer* tempSinglePer = nullptr;
    TargetList targets;

    void AddAction();
    void Update(int step);
    void DelAction();
    void SetAlive(bool isAlive);
    void FightPerDodge();
    int dueAfter(int step) const;

private:
    bool isTicking() const;
    bool isTick(int age) const;
    void tick();
    bool chooseTargets();
    void choose(TargetList& chosen);
    void recordTargets(double id, int cate, const TargetList& reached);
    void recordSelf(std::size_t made);
    void act(HFightPer& on);
    bool put(std::size_t made, HFightPer& on);
    void strikeNormally(bool isAtOnce, bool isMustCrit);
    void blink();
    void drainAttack();
    void healWeakest();
    void handOutBuffs();
};
