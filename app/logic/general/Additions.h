#pragma once

#include "app/constant/ObjectId.h"

#include <array>
#include <cstdint>
#include <functional>
#include <span>

namespace tutorial {
class BuffPropertyPB;
}

// Everything that can raise an addition such as building speed, in the order in which the shares are added up. The sum is
// a fraction: 0.25 is 25 %.
namespace addition_source {
enum AdditionSource : int {
    Research,
    Heroes,
    City,
    Buffs,
    BoomMalus,  // the one share below 0, and only on the production of resources
    Vip,
    MarchAppearance,
    MonthlyVip,
    Altar,
};
}
using addition_source::AdditionSource;

// The client fills it from its managers, the host from what it keeps of a player: both get the same sum, to the last bit.
class Additions {
public:
    using Share = std::function<double(int addid, std::span<const ObjectId> heroes)>;

    void set(AdditionSource source, Share share) { shares_[source] = std::move(share); }

    double GetAdditionPercentage(int addid, std::span<const ObjectId> heroes = {}) const
    {
        double total = 0;
        for (const Share& share : shares_)
            if (share)
                total += share(addid, heroes);
        return total;
    }

private:
    std::array<Share, AdditionSource::Altar + 1> shares_;
};

// The share of a player's buffs. One of a city counts only there.
double additionOfBuffs(std::span<const tutorial::BuffPropertyPB* const> buffs, int addid, ObjectId currentCity);

// The share of its resource production that a city loses when its boom is down: 0 to 0.2, from its points.
double boomMalus(double boom);

// How long something takes with an addition: the next whole second.
std::int64_t shortenedTime(std::int64_t seconds, double addition);
