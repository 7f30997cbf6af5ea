#pragma once

#include <map>
#include <optional>

#include "app/config/TableRow.h"

// One kind of troop or trap at one level.
struct TroopRow {
    int TroopsID;
    int level;
    PairList Cond;         // level 1: what opens the kind; above: what raises it
    PairList RecruitCond;  // for one soldier, as everything below
    PairList CureCond;
    int RecruitTime;
    int AtkRank, DefRank, HPRank, SpeedRank;
    double Upkeep;  // food an hour
    int Power;
    int Load;
    int HP;
    int Attack, RangeAttack, SiegeAttack;
    int Defence;
    int AttackInterval;
    PairList Inhibit;     // damage to each arms type, 1 being usual
    PairList Resistance;  // against each arms type
    int BattleSpeed;
    int Range;
    ResultList ExProperty;
    int Popul;  // places in a march

    static TroopRow read(const TableRow& row);
};

struct TroopTypeRow {
    int ID;
    int ArmsType;
    int Race;
    int RaceType;  // 0: every city may train it, else only a city of that people

    static TroopTypeRow read(const TableRow& row);
};

// Troops and traps by kind and level. Level 0 reads as 1: a kind that nobody owns yet shows what it would be.
class TroopLT {
public:
    static const TroopRow* find(int troop, int lv);

    static const PairList* GetUnlockCond(int troop, int lv);
    static const PairList* GetRecruitCond(int troop, int lv);
    static const PairList* GetCureCond(int troop, int lv);
    static std::optional<int> GetRecruitTime(int troop, int lv);
    static std::optional<int> GetAtkRank(int troop, int lv);
    static std::optional<int> GetDefRank(int troop, int lv);
    static std::optional<int> GetHPRank(int troop, int lv);
    static std::optional<int> GetSpeedRank(int troop, int lv);
    static std::optional<double> GetUpKeep(int troop, int lv);
    static std::optional<int> GetPower(int troop, int lv);
    static std::optional<int> GetLoad(int troop, int lv);
    static std::optional<int> GetHP(int troop, int lv);
    static std::optional<int> GetAttack(int troop, int lv);
    static std::optional<int> GetRangeAttack(int troop, int lv);
    static std::optional<int> GetSiegeAttack(int troop, int lv);
    static std::optional<int> GetDefence(int troop, int lv);
    static std::optional<int> GetAttackInterval(int troop, int lv);
    static const PairList* GetInhibit(int troop, int lv);
    static const PairList* GetResistance(int troop, int lv);
    static std::optional<int> GetBattleSpeed(int troop, int lv);
    static std::optional<int> GetRange(int troop, int lv);
    static int GetTroopPopul(int troop, int lv);  // 1 for an unknown kind

    static std::optional<int> GetTroopCate(int troop, int lv = 0);
    static int GetTroopType(int troop);  // the same, 0 for an unknown kind
    static std::optional<int> GetTroopRace(int troop);
    static std::optional<int> GetTroopTechnology(int troop);  // the one that opens the kind
    static std::optional<int> GetTroopTopLevel(int troop);

    static const std::vector<int>& TroopIDList();  // every kind that has levels, by id
    static const std::map<int, TroopTypeRow>& TroopType();
    static const std::map<int, int>& L_Specialbranch();  // kinds that also take a special item, and which
};
