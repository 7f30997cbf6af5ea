#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/battleModule/battleDirector/HBattleRecord.h"
#include "app/battleModule/battleDirector/HBattleReferee.h"
#include "app/battleModule/battleDirector/HFighterArmy.h"
#include "app/battleModule/battleDirector/Utils.h"

// Things that come and go during a battle and stay where they are meanwhile. What is given back is taken again before
// any memory is asked for.
template <class T>
class BattlePool {
public:
    T& take()
    {
        if (free_.empty()) {
            all_.push_back(std::make_unique<T>());
            free_.reserve(all_.capacity());
            return *all_.back();
        }
        T& taken = *free_.back();
        free_.pop_back();
        return taken;
    }
    void give(T& used) { free_.push_back(&used); }
    void takeAllBack()
    {
        free_.clear();
        for (auto it = all_.rbegin(); it != all_.rend(); ++it)
            free_.push_back(it->get());
    }

private:
    std::vector<std::unique_ptr<T>> all_;
    std::vector<T*> free_;
};

struct BattleConfig {
    HBattleWholeDefine::BattleConfigType type;
    double value;
};

// For developers' tools; off in every battle that counts.
struct BattleSwitchSettings {
    bool IS_OUT_ALLACTIONCATE = false;  // more records
    bool IS_UNLOCK_ALLSKILL = false;    // heroes and troops have all their skills
    bool isEveryTurnTaken = false;      // everybody in every step, to show that leaving quiet turns out changes nothing
};

// A battle, computed in steps of a thirtieth of a second. The same members, seed and casts give the same battle on every
// machine, so a host can check what a player reports. It owns all that it needs: any number can run side by side.
//
// A battle begins with one of AutoBattle, CheckRecordResult and BeginBattle. After BeginBattle the caller drives it with
// ClientUpdate and starts each further wave with BeginNextBattle. Beginning again forgets the battle before.
class HBaseBattle {
public:
    explicit HBaseBattle(const HBattleTables& tables) : HBaseBattle(tables, {}) {}
    HBaseBattle(const HBaseBattle&) = delete;
    HBaseBattle& operator=(const HBaseBattle&) = delete;

    void BeginBattle(std::vector<FightMemberRow>& members, std::optional<std::int64_t> seed, const std::vector<BattleConfig>& configs = {});
    void UpdateBattle();
    void BeginNextBattle();
    void ClientUpdate(double seconds);
    void FightPerCastActiveSkill(int uid);

    // To the end at once, everybody casting as soon as he can.
    const HRecordList& AutoBattle(std::vector<FightMemberRow>& members, std::int64_t seed, const std::vector<BattleConfig>& configs = {});
    // To the end with these casts of active skills and no others.
    const HRecordList& RepeatBattle(std::vector<FightMemberRow>& members, std::int64_t seed, const std::vector<CheckRecord>& reported,
                                    const std::vector<BattleConfig>& configs = {});
    // The same, and true if it ends with the result text that somebody reports, and if no monster was held back.
    bool CheckRecordResult(std::vector<FightMemberRow>& members, std::int64_t seed, const std::vector<CheckRecord>& reported,
                           const std::string& resultText, const std::vector<BattleConfig>& configs = {});

    void SetAutoCast(std::optional<bool> atk, std::optional<bool> def);
    void NeedRecord(bool isRecord) { isRecord_ = isRecord; }
    void SetRecordEventListener(RecordEvent listener) { battleRecord_.SetRecordEventListener(std::move(listener)); }
    void SetTimeScale(double scale);
    void setSwitches(const BattleSwitchSettings& switches) { switches_ = switches; }

    HBattleWholeDefine::HBattleState GetBattleState() const { return battleState_; }
    HBattleWholeDefine::HWinReason GetWinReason() const { return winReason_; }
    HBattleWholeDefine::HArmyCate GetWinArmy() const { return winArmy_; }
    int GetCurStep() const { return curStep_; }
    int GetCurBattleTimes() const { return curBattleTimes_; }
    int GetStarNum() const { return starNum_; }
    bool IsBattleEnd() const { return battleState_ == HBattleWholeDefine::HBState_EndBattle; }
    // Winner, stars, last step and the state of everybody, in one text; empty before the end.
    std::string GetResultMd5() const;
    const BaseHBattleRecord& GetRecord() const { return battleRecord_; }
    void AddLogRecord(std::string text);  // a developer's line in the record
    const HFightPer* GetUidObject(int uid) const { return find(uid); }

    // Tables, switches and luck, for the fighters, the referee and the cells.
    const HBattleTables& tables() const { return tables_; }
    const BattleSwitchSettings& switches() const { return switches_; }
    Utils::Random& random() { return random_; }
    HBattleReferee& referee() { return referee_; }
    HFighterArmy& armyOf(bool isAttacker) { return isAttacker ? atkArmy_ : defArmy_; }
    double attackSpeedTransRatio() const { return attackSpeedTransRatio_; }
    int GetUid() { return ++curMaxID_; }
    // Whether somebody whose last turn was in that step has had his turn in the present one. Between steps everybody has.
    bool hadTurn(int lastTurn) const { return !isStepping_ || lastTurn == curStep_; }
    BattleSide sideOf(const HFightPer& fightPer) const;
    bool castsAtOnce(const HFightPer& fightPer) const { return kind_.battleType == HBattleWholeDefine::BattleType_HeroCopy && fightPer.isAttacker(); }
    HFightPer* makeFightPer(const FightMemberRow& member);
    void worldChanged();
    void somebodyFell() { isAnybodyFallen_ = true; }

    bool isRecord() const { return isRecord_; }
    HRecordList& record() { return battleRecord_.list(); }
    HSingleRecord& AddRecord(int uid, HBattleWholeDefine::HActionCate cate);
    RecordRange recordUids(const std::vector<HFightPer*>& fightPerVec);

    CastTargetVec& takeTargets();
    void give(SkillCast& cast);

    BattlePool<HFightSkillCell> cells;
    BattlePool<HFightSceneSkillCell> fieldCells;
    BattlePool<SkillCast> casts;

    // One blow may provoke another. It goes on until this many stand on top of each other, or this many came of one cast.
    class Answer {
    public:
        explicit Answer(HBaseBattle& battle) : battle_(battle)
        {
            if (battle_.answerDepth_++ == 0)
                battle_.answerCount_ = 0;
            ++battle_.answerCount_;
        }
        ~Answer() { --battle_.answerDepth_; }
        Answer(const Answer&) = delete;
        Answer& operator=(const Answer&) = delete;
        bool isAllowed() const { return battle_.answerDepth_ <= deepest && battle_.answerCount_ <= most; }

    private:
        static constexpr int deepest = 8;
        static constexpr int most = 200;
        HBaseBattle& battle_;
    };

protected:
    // In what the kinds of battle differ.
    struct Kind {
        HBattleWholeDefine::BattleType battleType = HBattleWholeDefine::BattleType_Unknown;
        int battleTimesMax = 0;  // waves, 0 for as many as there are
        bool isAttackerFirst = false;
        bool isAgainstMonsters = false;  // who cast as soon as they can, whatever a player reports
        HBattleWholeDefine::HArmyCate timeoutWinner = HBattleWholeDefine::HArmyCate::HDefArmy;
        HBattleWholeDefine::PersonCate starCate = HBattleWholeDefine::PerCate_Hero;  // whose deaths cost stars
    };
    HBaseBattle(const HBattleTables& tables, const Kind& kind);

private:
    void reset();
    void InitMember(std::vector<FightMemberRow>& members);
    void CreateArmy(bool isAttacker, int times);
    bool HasNextArmy(bool isAttacker) const;
    void JudgeFightArmy();
    void keepSurvivors(bool isAttacker);
    void castActiveSkills();
    void castReported();
    bool castActive(HFightPer& fightPer);
    HFightPer* find(int uid) const;
    void runToEnd();
    bool isRunning() const
    {
        return battleState_ == HBattleWholeDefine::HBState_InBattle || battleState_ == HBattleWholeDefine::HBState_EndingSingleBattle;
    }
    int nextWakeStep() const;
    void wakeEverybody();

    void UpdateBattleState();
    bool JudgeEndSingleBattle();
    void EndingSingleBattle();
    void EndSingleBattle();
    void CalculateStarNum();
    void applyConfigs(const std::vector<BattleConfig>& configs);

    const HBattleTables& tables_;
    const Kind kind_;
    BattleSwitchSettings switches_;
    Utils::Random random_;
    BaseHBattleRecord battleRecord_;
    HSingleRecord unrecorded_;
    bool isRecord_ = true;

    BattlePool<HFightPer> fightPers_;
    BattlePool<CastTargetVec> targets_;
    std::vector<HFightPer*> sides_[2];  // all waves: attackers, defenders
    std::vector<HFightPer*> wave_;
    std::vector<int> uids_;
    HFightPerPosRule posRule_;
    HFighterArmy atkArmy_{HBattleWholeDefine::HArmyCate::HAtkArmy};
    HFighterArmy defArmy_{HBattleWholeDefine::HArmyCate::HDefArmy};
    HBattleReferee referee_;

    HBattleWholeDefine::HBattleState battleState_ = HBattleWholeDefine::HBState_BeginBattle;
    HBattleWholeDefine::HArmyCate winArmy_ = HBattleWholeDefine::HArmyCate::HUnknownArmy;
    HBattleWholeDefine::HWinReason winReason_ = HBattleWholeDefine::HReasonNormal;
    int times_[2] = {1, 1};  // the present wave of each side
    int curMaxID_ = 0;
    int curStep_ = 0;
    int wakeStep_ = 0;  // until then no step changes anything
    int maxStep_ = HBattleWholeDefine::HBATTLE_MAX_STEP;
    int endStep_ = 0;
    int curBattleTimes_ = 1;
    int starNum_ = 0;
    double attackSpeedTransRatio_ = HBattleWholeDefine::BASE_ATTACK_SPEED_TRANS_RATIO;
    bool autoCast_[2] = {true, true};
    bool isStepping_ = false;
    bool isAnybodyFallen_ = false;  // since somebody last looked who can go on
    int answerDepth_ = 0;
    int answerCount_ = 0;
    double timeScale_ = 1;
    double cumulTime_ = 0;

    // The casts to repeat, by wave and step; nobody casts by himself then.
    bool isCheckMode_ = false;
    std::map<std::pair<int, int>, std::vector<int>> preCastActive_;
    std::vector<HFightPer*> heldBack_;
    bool isMonsterHeldBack_ = false;
};

std::unique_ptr<HBaseBattle> newBattle(HBattleWholeDefine::BattleType type, const HBattleTables& tables);

// Two players' heroes. Nobody wins when the time runs out.
class HBaseBattleArena final : public HBaseBattle {
public:
    explicit HBaseBattleArena(const HBattleTables& tables);
};

// A player's heroes against up to three waves of monsters.
class HBaseBattlePVE final : public HBaseBattle {
public:
    explicit HBaseBattlePVE(const HBattleTables& tables);
};

// Troops against troops, in as many waves as there are.
class HTroopBattle : public HBaseBattle {
public:
    explicit HTroopBattle(const HBattleTables& tables);

protected:
    HTroopBattle(const HBattleTables& tables, const Kind& kind);
};

// The same at a city, in the field, and in a trial of up to three waves.
class HTroopBattleCity final : public HTroopBattle {
public:
    explicit HTroopBattleCity(const HBattleTables& tables);
};

class HTroopBattleField final : public HTroopBattle {
public:
    explicit HTroopBattleField(const HBattleTables& tables);
};

class HTroopBattlePVE final : public HTroopBattle {
public:
    explicit HTroopBattlePVE(const HBattleTables& tables);
};
