#pragma once

// Lantern Days: lords with an active VIP dig on the map, some times a day, each for a treasure of his own.
namespace lanternDays {

inline constexpr int treasure = 100501;  // what may lie there

constexpr int digsAt(int vipLevel)  // a day
{
    return (vipLevel + 1) / 2;
}

}
