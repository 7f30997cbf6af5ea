#pragma once

#include <chrono>

// What a city began with, and what it was given or has bought since, stays there while it is young: no cart takes it away and no
// enemy. So nobody lives off accounts that he makes up. What it harvests, wins and gathers is its own from the first day.
namespace GivenGoods {

inline constexpr int grownCastle = 10;
inline constexpr std::chrono::days youth{7};

constexpr bool mayLeave(int castle, bool isYoung)
{
    return castle >= grownCastle && !isYoung;
}

}
