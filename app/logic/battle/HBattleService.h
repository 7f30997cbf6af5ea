#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/logic/battle/HRecordWire.h"

// Battle rules, as a host asks them: whole battles, and whether a player's report is true.
namespace HBattleService {

// A fighter as a host keeps him. Lists are texts of numbers and commas, written with every digit: a battle fought again
// from rounded properties is another battle.
struct HBattleMember {
    HBattleWholeDefine::HArmyCate ArmyCate = HBattleWholeDefine::HArmyCate::HAtkArmy;
    int Times = 1;
    int Pos = 0;                  // written back, 0 for whom there is no place
    std::string BasePropertyStr;  // written back
};

struct HBattleHeroMember : HBattleMember {
    int HeroID = 0;
    int HeroLv = 1;
    int OrderLv = 0;
    int StarLv = 0;
    std::string ExtraPropertyStr;
    std::string UnlockSkillStr;
};

struct HBattleMonsterMember : HBattleMember {
    int MonsterID = 0;
    int MonsterLv = 1;
    int RoleType = 0;
};

struct HBattleTroopMember : HBattleMember {
    int TroopID = 0;
    int OrderLv = 0;
    int StarLv = 0;
    int Count = 0;
    int HeroID = 0;
    int DeadCount = 0;  // written back
    std::string ExtraPropertyStr;
    std::string UnlockSkillStr;
};

// The result of a run. A host that pays for a battle pays by these, whatever a player has claimed.
struct BattleOutcome {
    int battleVersion = HBattleWholeDefine::HBATTLE_VERSION;
    HBattleWholeDefine::HArmyCate winArmy = HBattleWholeDefine::HArmyCate::HUnknownArmy;
    int starNum = 0;
    std::string resultMd5;
    tutorial::HRecordPB recordPB;
};

struct HeroArenaBattleParam {
    std::vector<HBattleHeroMember> heroMemberVec;
    std::int64_t seed = 0;
    BattleOutcome outcome;
};

struct HeroPVEBattleParam : HeroArenaBattleParam {
    std::vector<HBattleMonsterMember> monsterMemberVec;
    std::vector<BattleConfig> configVec;
};

struct TroopBattleParam {
    std::vector<HBattleTroopMember> troopMemberVec;
    std::int64_t seed = 0;
    std::vector<BattleConfig> configVec;  // of a trial only
    BattleOutcome outcome;
};

// The report of a battle that a player fought on his own machine.
struct BattleReport {
    std::vector<CheckRecord> checkRecordVec;
    std::string resultMd5;
    int winArmy = 0;
    int starNum = 0;
    int failureType = 0;  // written when the report is false, a CheckFailure
};

struct HeroPVECheckParam : HeroPVEBattleParam {
    BattleReport report;
};

struct TroopPVECheckParam : TroopBattleParam {
    BattleReport report;
};

class Service {
public:
    explicit Service(const HBattleTables& tables) : tables_(tables) {}

    // Chooses the rules for what follows. 0 keeps the present ones; others than 33 to 100 are refused.
    bool CheckBattleVersion(int version);
    int battleVersion() const { return battleVersion_; }
    // Where a false troop report leaves its battle for a developer; nowhere at first.
    void setDiagnostics(std::filesystem::path folder) { diagnostics_ = std::move(folder); }
    // Takes the lines about each battle: when it began and ended, what it cost, who fell. Else they go to the log.
    void setHostPrint(std::function<void(const std::string&)> host_print) { host_print_ = std::move(host_print); }

    void HeroArena_AutoBattle(HeroArenaBattleParam& param) const;
    void HeroPVE_AutoBattle(HeroPVEBattleParam& param) const;
    void TroopCity_AutoBattle(TroopBattleParam& param) const;
    void TroopField_AutoBattle(TroopBattleParam& param) const;
    void TroopPVE_AutoBattle(TroopBattleParam& param) const;

    // Fight the battle again with the reported casts, and refuse a false report. The outcome is that of the new battle.
    bool HeroPVE_CheckRecordResult(HeroPVECheckParam& param) const;
    bool TroopPVE_CheckRecordResult(TroopPVECheckParam& param) const;

    // Places and base properties of an army, or of one member, without a battle.
    template <class Member>
    void InitMember(Member& member) const;
    template <class Member>
    void InitArmy(HBattleWholeDefine::HArmyCate armyCate, std::vector<Member>& members) const;

private:
    void run(HBattleWholeDefine::BattleType type, std::vector<FightMemberRow>& members, std::int64_t seed, const std::vector<BattleConfig>& configs,
             BattleOutcome& outcome) const;
    bool check(HBattleWholeDefine::BattleType type, std::vector<FightMemberRow>& members, std::int64_t seed, const std::vector<BattleConfig>& configs,
               BattleReport& report, BattleOutcome& outcome) const;
    void runTroops(HBattleWholeDefine::BattleType type, TroopBattleParam& param) const;
    void print(const std::string& line) const;
    void printDead(const std::vector<FightMemberRow>& members) const;

    const HBattleTables& tables_;
    int battleVersion_ = HBattleServiceSelector::battleVersion;
    std::filesystem::path diagnostics_;
    std::function<void(const std::string&)> host_print_;
};

// The row of a battle for a host's member.
FightMemberRow GetBattleMember(const HBattleHeroMember& member);
FightMemberRow GetBattleMember(const HBattleMonsterMember& member);
FightMemberRow GetBattleMember(const HBattleTroopMember& member);

// Defenders of a zone of the hero trials, in up to three waves, and of the troop trials. Nobody in an unknown one.
std::vector<HBattleMonsterMember> GetPVEZoneMembers(int zoneID);
std::vector<HBattleTroopMember> GetZoneMembers(int zoneID);

// Numbers out of a text like "10011,5,11011,0.1"; what is no number is left out.
std::vector<double> readNumbers(std::string_view text);

// Reads a record for a developer: as text, and in words.
std::string GetHRecordSerialString(const tutorial::HRecordPB& message);
std::string ParseRecord(const tutorial::HRecordPB& message);

}
