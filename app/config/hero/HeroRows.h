#pragma once

#include <chrono>
#include <optional>
#include <vector>

#include "app/config/TableRow.h"

// The rows behind HeroLT, each with the members of its table's columns.

struct HeroPropertyRow {
    int Index;
    int Post;  // the city position that the hero serves
    int Cate;  // matched with the equipment made for such heroes
    int InitSkill;
    int Race;

    static HeroPropertyRow read(const TableRow& row);
};

struct HeroExpRow {
    int HeroLv;
    int Exp;  // from this level to the next
    PairList Reward;
    int Magic;

    static HeroExpRow read(const TableRow& row);
};

// Costs of recruiting, in gold (type 0) or in one of the city's goods drawn by weight (type 1).
struct HeroTarvenHeroConfigRow {
    int Type;
    ResultList OnceCond, ContinuousCond;
    int OnceRewardTimes, ContinuousRewardTimes;
    std::optional<int> ExtraRewardNeedTimes;
    PairList ExtraReward;
    int Free;
    std::chrono::seconds Cdtime;
    std::optional<int> onceLimitNum, continuousLimitNum;

    static HeroTarvenHeroConfigRow read(const TableRow& row);
};

// One of the things that a recruit of a type may bring: a hero, seals of one, or a book. Seals take the place of a hero
// whom the player has: as many as the exchange asks for him.
struct HeroTarvenDrawRow {
    int Type;
    int Object;
    int Count;
    int Weight;

    static HeroTarvenDrawRow read(const TableRow& row);
};

struct HeroSkillRow {
    int Index;
    int Lv;
    PairList UnlockCond;
    PairList ResearchCond;
    PairList Result;  // the whole bonus at this level
    int Cate;         // the position whose holder has it

    static HeroSkillRow read(const TableRow& row);
};

struct SkillDataRow {
    int ID;
    int Lv;
    std::vector<int> CityPosition;
    int WhenTheTrigger;
    PairList Trigger;
    std::vector<double> BuffList;  // addition, lowest and highest value, step
    std::vector<double> ExploreCont;
    std::optional<int> LiveCond;  // magic that an active skill takes
    std::chrono::seconds CdTime;
    std::chrono::seconds AliveTime;

    static SkillDataRow read(const TableRow& row);
};

struct SkillRandomRow {
    int Index;
    int SkillID;
    double Rate;
    int Type;

    static SkillRandomRow read(const TableRow& row);
};

struct SkillSlotRow {
    int HeroID;
    int Index;
    PairList UnlockCond;
    PairList RefreshCond;

    static SkillSlotRow read(const TableRow& row);
};

struct OrderLevelRow {
    int Index;
    int MinLv;
    int MaxLv;

    static OrderLevelRow read(const TableRow& row);
};

struct PVEHeroExpLvRow {
    int PVEHeroLv;
    PairList LimitCond;  // the castle that lets a hero pass beyond this level
    std::optional<int> PVEExp;

    static PVEHeroExpLvRow read(const TableRow& row);
};

struct PVEHeroLayerRow {
    int HeroID;
    int PVELayer;
    PairList Cond;
    PairList AddProperty;
    std::vector<int> UnlockSkill;

    static PVEHeroLayerRow read(const TableRow& row);
};

struct PVEHeroStarRow {
    int HeroID;
    int PVEStar;
    PairList Cond;
    double ArmorUp, FireUp, TechUp;  // for each level above the first

    static PVEHeroStarRow read(const TableRow& row);
};

struct PVEHeroSkillRow {
    int Index;
    int Lv;
    int NeedPoint;
    PairList LimitCond;
    PairList UpgradeCond;

    static PVEHeroSkillRow read(const TableRow& row);
};

struct PVEHeroPointRow {
    int BuyNum;
    PairList Money;  // price by purchase number
    std::chrono::seconds FreshTime;
    int LimitPoint;
    PairList VIPAdd;

    static PVEHeroPointRow read(const TableRow& row);
};

struct PVESlotRow {
    int HeroID;
    int Index;
    std::vector<int> EquipList;

    static PVESlotRow read(const TableRow& row);
};

struct PveEquipmentRow {
    int EquitpmentID;
    int PVELayer;
    PairList UpCond;
    int Power;
    std::vector<PairList> properties;  // BaseProperty, ExtraGreen, ExtraBlue and ExtraPuple, those that are there

    static PveEquipmentRow read(const TableRow& row);
};
