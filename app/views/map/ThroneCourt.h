#pragma once

#include "engine/Geometry.h"

// The land around the throne is paved: a court, and a way to each of its barracks.
namespace throneCourt {

float pavedAt(engine::Vec2 tiles);  // 1 on the stones, 0 beside them, and their edge between
float lightAt(engine::Vec2 tiles);  // the stones lie in rings around each site: a dark kerb, a pale band, and a star in the middle
bool isNear(engine::Vec2 tiles);

}
