#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "app/battleModule/battleDirector/HBattleRecord.h"
#include "app/battleModule/battleDirector/HBattleTables.h"
#include "app/battleModule/battleDirector/HFightSkillCell.h"
#include "app/battleModule/battleDirector/Utils.h"

class HBaseBattle;
class HFightPer;

// A member of a battle: a hero, a monster, a summoned creature or a troop, by the one id that isn't 0.
struct FightMemberRow {
    HBattleWholeDefine::HArmyCate ArmyCate = HBattleWholeDefine::HArmyCate::HAtkArmy;
    int Times = 1;  // wave, 1 to 3

    int HeroID = 0;  // for a troop: who leads it
    int HeroLv = 0;
    int StarLv = 0;
    int OrderLv = 0;

    int MonsterID = 0;
    int MonsterLv = 0;
    int RoleType = 0;  // 1 for the boss

    int SummonID = 0;
    int SummonLv = 0;

    int TroopID = 0;
    int Count = 1;
    int DeadCount = 0;  // of them, once HBattleService has fought the battle

    std::vector<double> ExtraProperty;            // property, value, ...
    std::optional<std::vector<int>> UnlockSkill;  // skill, level, ...; an empty list is not a missing one

    HFightPer* fightPer = nullptr;  // given by the battle, null for an unknown id; lives as long as the battle
};

// One skill of one fighter.
struct HFightSkill {
    const SkillRow* data = nullptr;
    const std::vector<SkillEntry>* entries = nullptr;  // those that count in this battle
    HFightPer* father = nullptr;
    int skillLv = 0;
    int castStep = 0;
    double triggerRate = 1;   // of a skill that answers a hit
    bool isMustCrit = false;  // a copy of the normal attack whose every hit is critical

    int GetSkillID() const { return data->SkillID; }
    HBattleWholeDefine::FightSkillType GetSkillType() const { return data->type; }
    // Whether it holds its caster until a cell of it on the field ends.
    bool IsChannellingSkill() const;
    bool answersHits() const { return data->fireKey == HBattleWholeDefine::FireEvent_BeHit; }
    // The first instant damage: what a counter-attack strikes with.
    const CellRow* GetDeDisposableSkillCell() const;
};

struct TargetList {
    std::vector<HFightPer*> fightPerVec;
    std::vector<int> rangeVec;

    void clear()
    {
        fightPerVec.clear();
        rangeVec.clear();
    }
};

// Targets that one entry of a cast reaches, and what the damage of that cast did to each.
struct CastTargetVec : TargetList {
    struct Mark {
        signed char hit = -1;  // 1 hit, 0 missed
        bool hasHPInf = false;
        HPInfluence hPInf;
    };
    std::vector<Mark> marks;
};

// A cast from its beginning to its effect. Entries in a row that aim alike share their targets.
struct SkillCast {
    HFightSkill skill;
    double powerScale = 1;
    std::vector<CastTargetVec*> castTargetVec;
    std::optional<std::uint32_t> recorded;  // its first target in the record
};

// One fighter of a battle. The rules fill several files: HFightPer.cpp creation and properties, ...Move.cpp steps,
// movement and attack clock, ...Cast.cpp skills, ...Hit.cpp hit rules, ...HP.cpp hit points, morale and death.
class HFightPer {
public:
    static constexpr int never = 0x3fffffff;  // a step that no wave reaches

    void reset();
    // False for an id that no table knows.
    bool CreateFightPer(HBaseBattle& battle, const FightMemberRow& member);
    void Init();

    int GetUid() const { return uid_; }
    int GetLv() const { return lv_; }
    int GetOid() const { return oid_; }
    int GetPos() const { return pos_; }
    int GetTimes() const { return times_; }
    HBattleWholeDefine::HArmyCate GetArmyCate() const { return armyCate_; }
    HBattleWholeDefine::AtkType GetAtkType() const { return atkType_; }
    HBattleWholeDefine::PersonCate GetPersonCate() const { return personCate_; }
    HBattleWholeDefine::MoveStateType GetMoveState() const { return moveState_; }
    int GetPosType() const { return posType_; }
    double GetHate() const { return hate_; }
    double GetFight() const { return fight_; }
    std::int64_t GetCurHP() const { return curHP_; }
    double GetCurMorale() const { return curMorale_; }
    double GetCurHPPer() const;
    std::int64_t GetCount() const { return count_; }
    std::int64_t GetSurvivalCount() const { return survivalCount_; }
    const HFightSkill* GetNormalSkill() const { return normalSkill_; }
    HFightPer* GetParent() const { return parent_; }
    bool isNormal() const { return state_ == HBattleWholeDefine::PerState_Normal; }
    bool isSummon() const { return personCate_ == HBattleWholeDefine::PerCate_Summon; }
    bool isTroop() const { return personCate_ == HBattleWholeDefine::PerCate_Troop; }
    bool isAttacker() const { return armyCate_ == HBattleWholeDefine::HArmyCate::HAtkArmy; }
    std::string GetBasePropertyStr() const;

    void SetUid(int uid) { uid_ = uid; }
    void SetPos(int pos) { pos_ = pos; }
    void SetParent(HFightPer* parent) { parent_ = parent; }
    void SetCastLimited(bool limited) { castLimited_ = limited; }

    // Properties. The final ones count what the living cells give.
    double GetBaseProperty(HBattleWholeDefine::HPropertyCate cate) const;
    double GetFinalProperty(HBattleWholeDefine::HPropertyCate cate) const
    {
        const int index = propertyIndex(cate);
        if (index < 0)
            return GetBaseProperty(cate);
        if (isCellsChanged_)
            refreshCells();
        return (hasBuffs_ ? final_ : base_.value)[static_cast<std::size_t>(index)];
    }
    bool JudgeKey(KeySet keys) const
    {
        if (isCellsChanged_)
            refreshCells();
        return (keys_ & keys) != 0;
    }

    // Steps, movement and the attack clock.
    void Update();
    void UpdateMoveCumul(int step);
    void UpdateMoveDestPos();
    void MoveToPosRow(int pos);  // to the first free place of that row, tried from this one
    void SetHitStep(int step);
    void RefreshHitStep(int delay = 0);
    void TryRecoverHit();
    void halt();
    void moveTo(int pos, HBattleWholeDefine::HActionCate recordedAs);
    void pushFrom(const HFightPer& caster);
    bool canWalk() const;
    // Heroes, monsters and troops fight from even rows, summoned creatures from odd ones.
    bool IsPosMeetPersonCate(int pos) const;
    // The next step in which this fighter has anything to do, and how others bring it forward.
    int wakeStep() const { return wakeStep_; }
    void wake() { wakeStep_ = 0; }
    void worldChanged();
    void passStep(int step) { passedStep_ = step; }
    void beginWave();

    // Skills.
    bool isReadyToCast() const { return curMorale_ == HBattleWholeDefine::HBATTLE_MAX_MORALE && activeSkill_ && isNormal(); }
    bool CastActiveSkill(bool isOnlyCheck = false);
    void SkillCasting(const HFightSkill& skill, bool isRefresh);
    void FinishChannelling(const SkillRow& skill);
    void TryInterrupt(HBattleWholeDefine::InterreptCate type);
    bool isBusy() const { return curCast_ != nullptr || curChannellingSkill_ != nullptr; }

    // Hits. Given the cast's targets and a place there, a hit is counted in them.
    bool AtkDamageProcess(HFightSkillCell& cell, HFightPer& target, CastTargetVec* cast, std::size_t j, HPInfluence& inf);
    bool SkillDamageProcess(HFightSkillCell& cell, HFightPer& target, CastTargetVec* cast, std::size_t j, HPInfluence& inf);
    bool SkillOtherProcess(HFightSkillCell& cell, HFightPer& target, CastTargetVec* cast = nullptr, std::size_t j = 0);
    void AddSkillCell(HFightSkillCell& cell, HPInfluence* inf = nullptr);

    // Hit points, morale and death.
    void ChangeHP(const HPInfluence& inf, HFightSkillCell* cell = nullptr);
    void ChangeMorale(double value, HBattleWholeDefine::ChangeMoraleType type);
    void heal(double value, HFightSkillCell& cell);
    void AdjustCurHP();
    void ScaleHPInf(HPInfluence& inf) const { inf.scale = isTroop() ? static_cast<double>(survivalCount_) : 1; }
    void fallAsSummon();

    void TakeRest();
    void Leave();

    const std::vector<HFightSkillCell*>& skillCellVec() const { return skillCellVec_; }
    void endCell(HFightSkillCell& cell);
    void cellsChanged() { isCellsChanged_ = true; }

    HSingleRecord& AddRecord(HBattleWholeDefine::HActionCate cate);
    HBaseBattle& battle() const { return *battle_; }

private:
    struct Limits {
        bool attack = true;
        bool passive = true;
        bool active = true;
    };

    bool createTroop(const FightMemberRow& member);
    void AddProp(const FightProperties& up, double scale);
    void addPrimary(const std::array<double, 3>& up, double scale);
    void AddExtraProp(const std::vector<double>& extra);
    void TransPrimaryProp(int propType, double lv);
    void SetFeather(const FighterRow& row, int lv);
    void insertItem(int skillID, int skillLv);
    void unlockAll(const FighterRow& row);
    void unlock(const std::vector<int>& skills);
    std::size_t unlocked() const { return skillItemVec_.size() - (skillIDs_[0] != 0); }
    void chooseCycles(const FighterRow& row, std::size_t unlockNum);
    void insertSkill(int skillID, int skillLv);
    void recordInit();
    std::int64_t maxHP() const;
    std::int64_t fullHP() const;
    void refreshCells() const;
    void addUpBuffs() const;
    Limits BeLimit() const;

    void updateCells(int step);
    int stepsLeft(std::size_t index) const;
    void clearAllCells(bool isImmdly);

    void move(int step);
    void walk();
    int nextTurnOfWalk(int step) const;
    void UpdateMoveState(int step);
    bool BeMoveLimit(int step) const;
    bool isInPlace() const;
    int rowBehind() const;
    HFightPer* GetNearestEnemy() const;
    int GetHitPriority(const HFightPer& other) const;
    void Hit(int step);
    const HFightSkill* GetHitSkill();
    int nextDue(int step) const;

    void castFired(HBattleWholeDefine::SkillFireEvent event, int param);
    int GetFirePassiveSkillVec(HBattleWholeDefine::SkillFireEvent event, int param, std::array<const HFightSkill*, 5>& fired);
    void GetCastTarget(SkillCast& cast);
    void recordCastTargets(SkillCast& cast);
    void ActionSkill(SkillCast& cast);
    void actOnTargets(SkillCast& cast, std::size_t entry);
    void finishCast(SkillCast& cast);
    void dropCast();

    void recordTri(HBattleWholeDefine::HActionCate cate, const HFightSkillCell& cell, const HFightPer& target);
    void recordDodge(HBattleWholeDefine::DodgeType type, int cellUid);
    bool triggers(const HFightSkillCell& cell, double rate, const HFightPer& target);
    bool reaches(const HFightSkillCell& cell, HFightPer& target);
    void BeHit(const HFightSkillCell& cell);
    void BeHitRemoveCtrlSkillCell(HBattleWholeDefine::AtkType atkType);
    double validDefence(const HFightPer& enemy, HBattleWholeDefine::AtkType atkType) const;
    double GetAttackDamage(const HFightPer& enemy);
    double GetSkillDamage(const HFightPer& enemy, const HFightSkillCell& cell) const;
    bool IsCrit(const HFightPer& enemy, const HFightSkillCell& cell, double& damage);
    bool IsParry(const HFightPer& enemy, const HFightSkillCell& cell, double& damage);
    bool IsBack(const HFightPer& enemy, const HFightSkillCell& cell);
    void hitBack(HFightPer& enemy);

    double ChangeDamageByImmuneAtk(double damage, HBattleWholeDefine::AtkType atkType);
    double ChangedDamageBySheild(double damage, HBattleWholeDefine::AtkType atkType, HFightPer& fromPer);
    double ChangeDamageByFinal(double damage, HBattleWholeDefine::AtkType atkType) const;
    double TransferDamageByProtected(double damage, HBattleWholeDefine::AtkType atkType);
    double buffInfSum(int key) const;
    void takeDamage(const HPInfluence& inf, HFightSkillCell& cell);
    void AdjustSurvialCount(int cellUid);
    void die(const HFightSkillCell* cell);

    HBaseBattle* battle_ = nullptr;
    HFightPer* parent_ = nullptr;
    int uid_ = 0;
    int oid_ = 0;
    int lv_ = 1;
    int times_ = 1;
    int pos_ = 0;
    HBattleWholeDefine::HArmyCate armyCate_ = HBattleWholeDefine::HArmyCate::HAtkArmy;
    HBattleWholeDefine::PersonCate personCate_ = HBattleWholeDefine::PerCate_Hero;
    HBattleWholeDefine::HPersonState state_ = HBattleWholeDefine::PerState_Normal;
    HBattleWholeDefine::AtkType atkType_ = HBattleWholeDefine::AtkType_Phy;
    int careerType_ = 0;
    int propType_ = -1;
    int posType_ = 0;
    double hate_ = 0;
    double fight_ = 0;

    std::int64_t curHP_ = 0;
    double curMorale_ = 0;
    std::int64_t count_ = 1;
    std::int64_t survivalCount_ = 1;

    // When something is next due, and the attack clock.
    int wakeStep_ = 0;
    int passedStep_ = 0;     // the last step in which this fighter had its turn
    int countedCells_ = -1;  // during its turn: how many cells have had theirs
    int hitStep_ = 0;
    int firstHitStep_ = -1;
    int hitTimes_ = 0;
    int curCastStep_ = 0;
    SkillCast* curCast_ = nullptr;
    const SkillRow* curChannellingSkill_ = nullptr;
    bool castLimited_ = false;

    HBattleWholeDefine::MoveStateType moveState_ = HBattleWholeDefine::MSType_Halt;
    double offset_ = 0;  // the part of a row walked past its place
    int movedStep_ = 0;  // the step up to which that counts
    int destPos_ = 0;
    int nearestEnemy_ = 0;

    const HFightSkill* normalSkill_ = nullptr;
    const HFightSkill* activeSkill_ = nullptr;
    std::array<const HFightSkill*, 5> skillVec_{};
    unsigned fireEvents_ = 0;  // events that some skill answers, a bit each
    const std::vector<int>* initSkillVec_ = nullptr;
    const std::vector<int>* combatSkillVec_ = nullptr;

    FightProperties base_;

    // Sums of the living cells, cached until they change.
    mutable bool isCellsChanged_ = false;
    mutable bool hasBuffs_ = false;
    mutable Limits limits_;
    mutable KeySet keys_ = 0;
    mutable std::array<double, propertyColumns.size()> final_{};

    std::array<int, 5> skillIDs_{};
    std::vector<std::pair<int, int>> skillItemVec_;
    std::vector<HFightSkill> skills_;
    std::vector<HFightSkillCell*> skillCellVec_;
};
