/*
 * Gives each corner of a grid a fixed value by hashing and blends the four corners around a place.
 * Nothing is stored.
 */
#include "app/util/MapNoise.h"

#include <cmath>
#include <cstdint>

namespace {

float cornerValue(int seed, int x, int y)
{
    // Unsigned arithmetic wraps, so negative corners and overflow are well defined.
    std::uint32_t hash = std::uint32_t(x) * 0x9E3779B1u ^ std::uint32_t(y) * 0x85EBCA77u ^ std::uint32_t(seed) * 0xC2B2AE3Du;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
    hash = (hash ^ hash >> 12) * 0x297A2D39u;
    // The remainder runs from 0 to 2000: 1500 becomes 0.5.
    return float((hash ^ hash >> 15) % 2001) / 1000 - 1;
}

}

float noiseAt(int seed, engine::Vec2 tiles, float cell)
{
    // Turned against the tiles, or hills would stand in rows along them.
    const float x = (tiles.x * 0.8f - tiles.y * 0.6f) / cell, y = (tiles.x * 0.6f + tiles.y * 0.8f) / cell;
    const int column = int(std::floor(x)), row = int(std::floor(y));
    // Flat at both ends, so no crease shows where cells meet.
    const auto smooth = [](float t) { return t * t * (3 - 2 * t); };
    const float right = smooth(x - float(column)), down = smooth(y - float(row));
    return std::lerp(std::lerp(cornerValue(seed, column, row), cornerValue(seed, column + 1, row), right),
                     std::lerp(cornerValue(seed, column, row + 1), cornerValue(seed, column + 1, row + 1), right), down);
}
