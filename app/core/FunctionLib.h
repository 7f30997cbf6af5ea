#pragma once

#include "engine/using.h"

#include <cmath>
#include <numbers>

namespace functionCommon {

// The way from one point to another as an angle: anticlockwise from the right, 0 to 360. Straight down is -90.
inline float GET_DEGRESS(Vec2 from, Vec2 to)
{
    const Vec2 way = to - from;
    if (way.x == 0 && way.y < 0)
        return -90;
    const float angle = std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>;
    return angle < 0 ? angle + 360 : angle;
}

}
