#pragma once

#include <chrono>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "app/config/Table.h"

struct LevelRange {
    int low;
    int high;

    bool contains(int level) const { return low <= level && level <= high; }
};

// One grade of chests: where it drops, and the points that open the points chest at these castle levels.
struct ChestDropoutRow {
    int ID;
    std::vector<int> BoxID;  // by quality
    LevelRange PVPLv, PVELv;
    std::vector<double> PVPLost, PVELost;  // up to this share of own losses, this chance of a chest, in turn
    LevelRange HeroTowerLv;
    int Integral;

    static ChestDropoutRow read(const TableRow& row);
};

// A chest's contents. Lists name rows of L_ChestAwardInfo, with a count or a chance; 0 stands for nothing.
struct ChestInfoRow {
    int ID;
    LevelRange gold;
    PairList RegularDrop;
    int HRandomTimes;
    PairList HeroRandom;
    int MRandomTimes;
    PairList MateriaRandom;
    int GRandomTimes;
    PairList GemRandom;
    std::chrono::seconds UnlockTime;

    static ChestInfoRow read(const TableRow& row);
};

struct ChestReward {
    int key;
    std::string value;  // a count; for gold a range
};

struct ChestFreeRow {
    int ID;
    int key;
    int value;

    static ChestFreeRow read(const TableRow& row);
};

// Chests: an id is 137, the grade in two digits, and the quality from 1 to 4.
class ChestsLT {
public:
    static int GetChestsAllRankLen();
    static const ChestDropoutRow* GetDropout(int grade);
    static std::optional<LevelRange> GetPVPLV(int grade);
    static std::optional<LevelRange> GetPVELV(int grade);
    static std::optional<std::pair<LevelRange, int>> GetLvAndIntegral(int grade);
    static int GetIntegral(int castleLv);

    static const ChestInfoRow* GetChest(int chest);
    static const ResultList& GetAward(int list);
    static std::vector<ChestReward> GetBoxRewardList(int chest);
    static const std::deque<ChestFreeRow>& Boxfreereward();
};

// The constants of the chests. What the table lacks is 0.
class GlobalLT {
public:
    static std::chrono::seconds GetChestsFreeCoolWaitTime();
    static std::vector<double> GetChestsQualities();                // how often each drops
    static std::chrono::seconds GetPointsChestCoolWaitTime();
    static std::chrono::seconds GetTempChestLife();
    static std::chrono::seconds GetChestsWaitTime(int quality);
    static double GetWaitConsumeGold(int quality);  // gold a minute
    static double GetGrade(int grade);              // factor of that price
    static std::optional<int> GetChestOpenGold(int slot);
    struct Life {
        std::chrono::hours live;  // that a place opened for gold lasts
        int reduce;
    };
    static Life GetChestLifeAndReduce();

    // Prices and growth that no screen shows. Qualities count from 1 to 3, stars from 1 to 5.
    struct Debris {
        int quality;
        std::int64_t Count;
    };
    struct Rank {
        int star, quality;
    };
    static double GetOutputPunish(double percent, double output);  // of a city that has lost this share of its prosperity
    struct Resume {
        std::chrono::seconds time;
        int number;
    };
    static Resume GetResumeTimeAndNum();
    static std::int64_t GetResumeNeedGold(double percent);  // for each step, also one begun
    static double GetHeroGrow(int star);
    static double GetHeroGrowWithData5(int star);
    static std::int64_t GetNeedChip(int star);  // for the next star
    static std::optional<Pair> GetBuildUnlockCond(int kind);
    static double GetDebrisToCoin(std::span<const Debris> list);
    static double GetDebrisToExp(std::span<const Debris> list);
    static double GetHeroToCoin(std::span<const Rank> list);
    static double GetHeroToExp(std::span<const Rank> list);
    static std::optional<std::int64_t> GetBuyheroOnceGold(int kind);  // of a BuyHeroType
    static std::optional<std::int64_t> GetBuyheroTensGold(int kind);
};
