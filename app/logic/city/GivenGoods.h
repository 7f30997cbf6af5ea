#pragma once

#include <chrono>

// Goods that a city began with, or was given or has bought since, stay there while it is young: no cart takes them away and no
// enemy. So nobody lives off accounts that he makes up. What it harvests, wins and gathers is its own from the first day.
namespace GivenGoods {

inline constexpr int grownCastle = 10;
inline constexpr std::chrono::days youth{7};

constexpr bool mayLeave(int castle, bool isYoung)
{
    return castle >= grownCastle && !isYoung;
}

}
