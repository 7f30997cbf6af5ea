#pragma once

#include "engine/Geometry.h"

// Smooth luck from -1 to 1 for whatever should look grown on the map: its hills lie about `cell` tiles apart. The same place
// always has the same value; another seed, other hills.
float noiseAt(int seed, engine::Vec2 tiles, float cell);
