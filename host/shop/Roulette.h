#pragma once

#include "app/config/PairList.h"

#include <cstdint>

// The goblin's roulette: a light runs round eighteen cells.
namespace roulette {

inline constexpr int coinsASpin = 40;
inline constexpr int goldASpin = 100;

const PairList& odds(std::int64_t turn, bool isForGold);  // what each cell weighs; several rows take turns, so that luck changes its mind
const PairList& prizeOf(int cell);

}
