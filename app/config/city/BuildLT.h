#pragma once

#include <array>
#include <chrono>
#include <map>
#include <optional>
#include <span>
#include <string>

#include "app/config/TableRow.h"

// One level of one kind of building: what reaching it takes, and what the building has while it stands at it.
struct BuildingLevelRow {
    int BuildID;
    int OnlyOne;  // where the kind stands: 0 inside, once; 1 inside, often; 2 outside, once; 3 outside, often
    int Lv;
    PairList InstantCraft;
    PairList BuildCond;  // needs and costs together; the ranges of specialID tell them apart
    std::chrono::seconds NeedTime;
    std::chrono::seconds DeconstructTime;
    int Power;  // total at this level; an upgrade grants the difference
    PairList UpgradeReward;
    PairList Benefits;

    // Only some kinds have these; empty or 0 for all others.
    int MarchSize;
    int Capacity;
    int DefendArms, DefendTroops;                                                   // wall
    std::chrono::seconds ProductTime;                                               // producers
    PairList ProductReward;
    PairList FairyReward;                                                           // logging field
    int TreeCapacity;
    int CapturedCount, CapturedMaxLv;                                               // prison
    std::chrono::seconds CapturedTime, ExecutedReduction;
    PairList ResourceAmount;                                                        // storehouse
    double InheritExp, ParalysisReduce;                                             // altar of experience
    PairList ExecuteBuff;                                                           // altar
    std::chrono::seconds BuffTime;
    int HelpCapacity;                                                               // market
    double Tax;
    int ProtectCost;                                                                // bunker
    int ExploreHeroNum;                                                             // tavern
    std::chrono::seconds ExploreHeroTime;
    PairList ParalysisCond, SlowCond;  // what mending a damaged building costs

    static BuildingLevelRow read(const TableRow& row);
};

// A monster that holds plots of the player's own city.
struct CityMonsterRow {
    int MonsterID;
    PairList BattleCond;
    ResultList TroopList;  // kind, level, count
    std::vector<int> UnlockTagList;
    std::vector<int> UnlockBuild;

    static CityMonsterRow read(const TableRow& row);
};

struct RebuildRow {
    int BuildID;
    int targetID;
    int Lv;
    PairList RebuildCond;

    static RebuildRow read(const TableRow& row);
};

struct TroopProtectCostRow {
    std::chrono::seconds Time;
    PairList Cond;

    static TroopProtectCostRow read(const TableRow& row);
};

// Everything fixed about the buildings of a city, by kind and level. A level that no table has answers 0, nothing, or an
// empty list; so does a getter of one kind when it is asked about another.
class BuildLT {
public:
    static const BuildingLevelRow* GetBaseInfo(int kind, int lv);
    static const std::vector<int>& GetBuildIDList();  // in the order of the list of new buildings
    static int GetBuildingMaxLevel(int kind);
    static std::optional<int> GetBuildMaxNumByID(int kind);
    static const std::string& GetModelID(int kind, int lvOrLook);

    static int GetOnlyOne(int kind, int lv = 1);
    static int GetNeedTime(int kind, int lv);
    static int GetDeconstructTime(int kind, int lv = 1);
    static int GetPower(int kind, int lv);
    static int GetMarchSize(int kind, int lv);
    static int GetProductTime(int kind, int lv);
    static int GetCapacity(int kind, int lv);

    // Nothing without a row, an empty list where the row has none.
    static const PairList* GetInstantCraft(int kind, int lv);
    static const PairList* GetBuildCond(int kind, int lv);
    static const PairList* GetParalysiscount(int kind, int lv);
    static const PairList* GetSlowcount(int kind, int lv);
    static const PairList* GetProductReward(int kind, int lv);
    // Nothing for either.
    static const PairList* GetUpgradeReward(int kind, int lv);
    static const PairList* GetBenefits(int kind, int lv);

    struct WallDefence {
        int troops = 0;
        int traps = 0;
    };
    static WallDefence GetCityWallArmsTroops(int kind, int lv);
    static const PairList* GetFairyReward(int lv);  // of the logging field
    static int GetFairyCapacity(int lv);

    static int GetCapturedCount(int kind, int lv);
    static int GetCapturedTime(int kind, int lv);
    static int GetExecutedReduction(int kind, int lv);
    static int GetCapturedMaxLv(int kind, int lv);
    static const PairList& GetResourceAmount(int kind, int lv);
    static double GetInheritExp(int kind, int lv);
    static double GetParalysisReduce(int kind, int lv);
    static const PairList& GetExecuteBuff(int kind, int lv);
    static int GetBuffTime(int kind, int lv);
    static int GetHelpCapacity(int kind, int lv);
    static double GetTax(int kind, int lv);
    static int GetBunkerProtectCost(int kind, int lv);
    static int GetPubExploreHeroNum(int kind, int lv);
    static int GetPubExploreHeroTime(int kind, int lv);

    // The ceiling of the city's prosperity by the level of its wall, and the gold that one missing point costs.
    static int GetBoomSize(int kind, int lv);
    static int GetBoomMoneySize(int kind, int lv);

    static const TroopProtectCostRow* GetBunkerProtectInfo(int position);  // from 1

    static const std::map<int, CityMonsterRow>& GetCityMonsterData();
    static const ResultList* GetCityMonsterList(int monster);
    static const PairList& GetMonsterBattleCond(int monster);
    static const std::vector<int>* GetMonsterUnlockTagList(int monster);
    static const std::vector<int>* GetMonsterUnlockBuildList(int monster);

    // Changing a building into the same of another people.
    static const std::vector<int>& GetBuildtoRebuildList(int kind);  // the variants by race - 1
    static bool GetIsReconstruction(int kind);                       // can something be rebuilt into it?
    static const RebuildRow* ReconstructionBaseInfo(int target, int source, int lv);
    static const PairList* GetReconstructionCond(int target, int source, int lv);
    static const RebuildRow* GetIsRebuild(int source, int lv, int race);
    static const RebuildRow* GetIsRebuildSearchAll(int source, int lv);

    using RebuildLevels = std::map<int, const RebuildRow*>;                    // by level
    using RebuildTargets = std::map<int, std::map<int, RebuildLevels>>;        // by target and source
    static const RebuildTargets& ReconstructionList();
    static const RebuildLevels* GetReconstructionList(int target, int source);
};
