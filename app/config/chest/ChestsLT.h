#pragma once

#include <chrono>
#include <optional>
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
