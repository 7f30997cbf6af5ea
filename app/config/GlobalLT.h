#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "app/config/PairList.h"

// Constants of the whole game by number, most of them about chests. What the table lacks is 0.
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
