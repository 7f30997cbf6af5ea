/*
 * Moves a stock along its hourly rate: 90 at 60 an hour is 100 after 1200 seconds if that is the
 * capacity.
 */
#include "app/logic/city/ResourceGrowth.h"

#include <algorithm>

double grownAmount(double amount, double perHour, double capacity, double seconds)
{
    if (seconds <= 0)
        return amount;
    const double change = perHour * seconds / 3600;
    if (change <= 0)
        return std::max(0.0, amount + change);
    return std::max(amount, std::min(capacity, amount + change));
}
