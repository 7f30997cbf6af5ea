#pragma once

#include <cstddef>
#include <cstdint>

// Event rules that client and host share.
namespace EventRules {

inline constexpr std::int64_t diamondsAtOnce = 100;  // in one gift
inline constexpr int doubledSpin = 10;               // of the great wheel: one in so many
inline constexpr std::size_t placesOfWheel = 10;
inline constexpr int lanternTreasure = 100501;  // what may lie on the map during Lantern Days

}
