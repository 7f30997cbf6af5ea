/*
 * Plain arithmetic on marches, gathering and map tiles. Nothing here keeps state, so equal
 * arguments and tables give equal results.
 */
#include "app/logic/march/MarchLogic.h"

#include "app/config/world/WorldMapLT.h"
#include "app/constant/objectCateID.h"

#include <algorithm>
#include <cmath>

namespace MarchLogic {

double GetMoveTime(int distance, double speed)
{
    // A negative addition counts as none, so the divisor never falls below 1; an addition of 1
    // halves the time.
    return std::max(1.0, distance * WholeDefine::Base_Move_Time / (1 + std::max(0.0, speed)));
}

bool CheckMoveTime(int distance, double speed)
{
    return GetMoveTime(distance, speed) <= WholeDefine::MaxMoveTime;
}

double GetPeopleLimit(int marchSize, double marchAmountAdd)
{
    return marchSize * (1 + marchAmountAdd);
}

std::optional<std::size_t> whoMakesRoom(std::span<const std::int64_t> armies, std::int64_t people)
{
    const auto smallest = std::ranges::min_element(armies);
    // The empty case must be tested before the dereference. An army of equal size gets no place.
    if (smallest == armies.end() || *smallest >= people)
        return std::nullopt;
    return static_cast<std::size_t>(smallest - armies.begin());
}

std::int64_t GetMaxGather(int resource, double load, double left)
{
    return static_cast<std::int64_t>(std::max(0.0, std::floor(std::min(left, load / weightOf(resource)))));
}

double GetGatherSpeed(int field, double addition)
{
    return WorldMapLT::GetBaseGatherSpeed(field).value_or(1) * (1 + addition);
}

int weightOf(int resource)
{
    return resource == objectCateID::GOLD ? 1000 : 1;
}

int ringOf(const Tile& tile)
{
    constexpr int middle = 175, width = 44;
    // The longer of the two axis distances decides: 43 tiles from the middle is ring 4, 44 is ring
    // 3, 175 is ring 1.
    return 4 - std::max(std::abs(tile.x - middle), std::abs(tile.y - middle)) / width;
}

}
