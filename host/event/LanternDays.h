#pragma once

// Lantern Days: lords with an active VIP dig on the map, some times a day, each for a treasure of his own.
namespace lanternDays {

constexpr int digsAt(int vipLevel)  // a day
{
    return (vipLevel + 1) / 2;
}

}
