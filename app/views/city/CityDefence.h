#pragma once

#include <cstdint>
#include <string_view>

namespace functionCommon {

// How well the city stands after attacks. Its defence is counted in points; from 80 down the fields yield less.
struct CityBoom {
    bool down;
    int penalty;  // per cent of what the fields yield
    std::string_view bar;  // the style of the bar that shows them: green, gold, red
    int percent;
    std::int64_t now;
    std::int64_t maximum;
    std::int64_t repairPrice;  // gold for all missing points
};
CityBoom getBoomImgAndPer();

// Fire in the city after a lost battle: while it burns the city loses defence, and for a time nobody can repair it.
struct CityFire {
    int fireCount;
    int lossBoomPerMin;
    std::int64_t reinforceRemainTime;  // seconds, both go down by themselves
    std::int64_t fireRemainTime;
};
CityFire getCityFireData();

}
