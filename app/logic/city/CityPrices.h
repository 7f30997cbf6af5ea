#pragma once

// In gold.
namespace CityPrices {

inline constexpr int water = 50;  // to put out a fire on the wall
inline constexpr int otherKingdom = 30'000;  // to move there for good

}
