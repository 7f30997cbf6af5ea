#pragma once

#include "app/component/Screens.h"

#include <chrono>

// Something gained pops up in the middle and flies to where the player will find it: the gold, a resource, the bag.
namespace BottomPopCompleteLayer {

void show(const Gain& gain, int slot);

inline constexpr std::chrono::milliseconds scale_time{100};  // each half of the target's hop

}
