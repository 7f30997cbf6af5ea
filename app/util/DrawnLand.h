#pragma once

#include "app/logic/world/Terrain.h"
#include "engine/Geometry.h"

#include <span>

// Where the lands of a map are drawn, in shares from 0 to 1. Their edges look grown and don't follow the lines of the tiles, so a
// tile of sand may lie in a meadow.
struct DrawnLand {
    int map = Terrain::firstMap;

    // A garden in the sand: whoever lives there waters his land, `radius` tiles around him.
    struct Garden {
        engine::Vec2 place;
        float radius = 0;
        bool operator==(const Garden&) const = default;
    };

    float woodsAt(engine::Vec2 place) const;
    float waterAt(engine::Vec2 place) const;
    float sandAt(engine::Vec2 place) const;
    float dryAt(engine::Vec2 place) const;
    float hillsAt(engine::Vec2 place) const;
    float greenAt(engine::Vec2 place, std::span<const Garden> gardens) const;  // of sand and dry land

    Terrain::Land seenAt(engine::Vec2 place, std::span<const Garden> gardens) const;  // by somebody who stands there

private:
    float shareOf(Terrain::Land land, engine::Vec2 place) const;
};

// Lands end along the lines of the tiles, often dead straight for a whole screen. So each place looks its land up beside itself.
engine::Vec2 astray(engine::Vec2 place, float far);
