#pragma once

// The gifts of the first seven logins. With the last one a new kind of troops joins, if it isn't known yet.
namespace LoginBonus {
inline constexpr int days = 7;
inline constexpr int troop = 82005;
}
