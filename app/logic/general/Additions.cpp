/*
 * Adds up buff shares, grades the loss from low boom, and turns an addition into a shorter time.
 */
#include "app/logic/general/Additions.h"

#include "app/constant/WholeDefineCity.h"
#include "proto/BuffPB.pb.h"

#include <cmath>

double additionOfBuffs(std::span<const tutorial::BuffPropertyPB* const> buffs, int addid, ObjectId currentCity)
{
    double total = 0;
    for (const tutorial::BuffPropertyPB* buff : buffs) {
        if (buff->bufftype() == buffType::BT_City && toObjectId(buff->belongid()) != currentCity)
            continue;
        for (const auto& addition : buff->addproperty())
            if (addition.addpropertyid() == addid)
                total += addition.value();
    }
    return total;
}

double boomMalus(double boom)
{
    // The bounds are strict, so exactly 80 points already cost 0.05.
    if (boom > 80)
        return 0;
    if (boom > 60)
        return 0.05;
    if (boom > 40)
        return 0.1;
    return boom > 20 ? 0.15 : 0.2;
}

std::int64_t shortenedTime(std::int64_t seconds, double addition)
{
    // The addition divides the time instead of being taken off it: 100 seconds with 0.5 are 66.7,
    // rounded up to 67.
    return static_cast<std::int64_t>(std::ceil(static_cast<double>(seconds) / (1 + addition)));
}
