#pragma once

// So much bought gold is a point of the recharge level.
inline constexpr int goldForAPoint = 1;

inline constexpr int usualOffer = 200;  // packages that are always for sale
