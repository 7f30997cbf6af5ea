#pragma once

#include <cstdint>

// Prices in gold for giving to the alliance's research, for host and screens alike.
namespace researchPrices {

// Each gift of gold costs a step more than the one before it.
constexpr std::int64_t ofGold(int givenToday, int step)
{
    return std::int64_t{givenToday + 1} * step;
}

// A gold coin a minute of waiting, the last half one for nothing.
constexpr std::int64_t ofWaiting(std::int64_t seconds)
{
    return (seconds + 30) / 60;
}

}
