#pragma once

#include "engine/Geometry.h"

// The land around the throne is paved: a court, and a way to each of its barracks.
namespace throneCourt {

float pavedAt(engine::Vec2 tiles);  // 1 on the stones, 0 beside them, and their edge between
bool isNear(engine::Vec2 tiles);

}
