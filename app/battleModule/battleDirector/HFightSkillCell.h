#pragma once

#include <cstdint>

#include "app/battleModule/battleDirector/HBattleTables.h"

class HFightPer;

// One change of a fighter's hit points.
struct HPInfluence {
    double value = 0;  // below 0 for damage
    HBattleWholeDefine::AtkType atkType = HBattleWholeDefine::AtkType_Phy;
    bool isCrit = false;
    bool isRebound = false;
    bool isBlood = false;
    bool isTransfer = false;  // taken over from somebody protected
    int atkCount = 1;
    double scale = 1;
};

// One effect of one skill at work. Its row is shared with all others of its kind; what differs stands here.
// It counts no steps: it knows when it began, and its holder wakes when something is due.
struct HFightSkillCell {
    const CellRow* data = nullptr;
    HFightPer* fromPer = nullptr;
    int uid = 0;
    int CellLv = 0;
    int parentID = 0;    // the skill it belongs to
    int dependCell = 0;  // uid of the field cell that it ends with
    double powerScale = 1;
    double triggerRate = 0;
    bool alive = true;
    bool isFromHalo = false;
    bool isMustHit = false;  // these three on top of what the row says
    bool isMustCrit = false;
    bool isCantBeBack = false;
    bool hasHPInf = false;
    int firstStep = 0;  // the step of its first update
    int leftStep = 0;   // updates that it lives through, below 0 for ever
    double inf = 0;     // a buff's amount, a morale change, what is left of a shield, a number of poison marks
    HPInfluence hPInf;

    HFightSkillCell() = default;
    HFightSkillCell(const CellRow& row, int level, int skillID, HFightPer& caster, int newUid)
        : data(&row), fromPer(&caster), uid(newUid), CellLv(level), parentID(skillID), triggerRate(row.TriggerRate), leftStep(row.leftStep)
    {}

    HBattleWholeDefine::SkillCellCate cate() const { return data->CellCate; }
    bool carries(KeySet keys) const { return (data->keys & keys) != 0; }
    bool isBuff() const { return cate() <= HBattleWholeDefine::CellCate_Debuff; }

    HBattleWholeDefine::AtkType GetAtkType() const;
    double GetDamageBase() const { return data->damageBase + data->damageBaseUp * (CellLv - 1); }
    double GetActualLv() const { return CellLv + data->actualLvAdd; }
    double GetBuffInf() const { return inf; }

    // How a cell begins to act on a fighter, acts at its moments, and ends.
    void AddAction(HFightPer& holder);
    void ActionSkill(HFightPer& holder);
    void DelAction(HFightPer& holder);

    bool IsImmune(const HFightPer& holder) const;
    // Asked when another of the same id arrives: true when this one makes room for it.
    bool CumulAction(HFightPer& holder, const HFightSkillCell& newcomer, int stepsLeft);
    bool isTicking() const;
    int tickStep() const { return cate() == HBattleWholeDefine::CellCate_Special ? HBattleWholeDefine::HBATTLE_STEP_PER_SEC : data->tickStep; }
    // When the holder has to look at it next, seen from the given step.
    int dueAfter(int step) const;

    void EffectShield(HFightPer& attacker, double absorbed);

    // Against whom a damage adjuster is meant. The rules count it against everybody.
    bool IsDamageSexValid(int sexType) const;
    bool IsDamagePosValid(int posType) const;

private:
    void addBuff(HFightPer& holder);
    void delBuff(HFightPer& holder);
    void addInfluence(HFightPer& holder);
    void addHarm();
    void setPoisonMarks(HFightPer& holder, double num);
    void clearCells(HFightPer& holder);
    double atkShare(int switchKey) const;
    double grown(int key, int growthKey) const;
};
