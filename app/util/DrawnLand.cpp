#include "app/util/DrawnLand.h"

#include "app/util/MapNoise.h"

#include <algorithm>
#include <cmath>

using engine::Vec2;
using enum Terrain::Land;

namespace {

// 1 in the middle of such tiles, 0 in the middle of others, and everything in between.
template <class Is>
float shareWhere(Vec2 place, Is&& isThere)
{
    const int x = int(std::floor(place.x)), y = int(std::floor(place.y));
    const float right = place.x - float(x), down = place.y - float(y);
    const auto here = [&](int column, int row) { return isThere(column, row) ? 1.0f : 0.0f; };
    return (here(x, y) * (1 - right) + here(x + 1, y) * right) * (1 - down) + (here(x, y + 1) * (1 - right) + here(x + 1, y + 1) * right) * down;
}

}

Vec2 astray(Vec2 place, float far)
{
    return place + Vec2{noiseAt(1, place, 5) + noiseAt(2, place, 1.7f) * 0.4f, noiseAt(3, place, 5) + noiseAt(4, place, 1.7f) * 0.4f} * far;
}

float DrawnLand::shareOf(Terrain::Land land, Vec2 place) const
{
    return shareWhere(place, [&](int x, int y) { return Terrain::landAt(map, x, y) == land; });
}

float DrawnLand::woodsAt(Vec2 place) const
{
    return shareWhere(place, [&](int x, int y) { return Terrain::hasTrees(map, x, y); });
}

// Bays and spits. The sea only gives way, so that whatever stands on a tile of land stands dry.
float DrawnLand::waterAt(Vec2 place) const
{
    const Vec2 there = astray(place, 1.1f);
    float around = shareOf(Water, there) * 0.2f;
    for (const Vec2 way : {Vec2{1, 0}, Vec2{-1, 0}, Vec2{0, 1}, Vec2{0, -1}})
        around += shareOf(Water, there + way) * 0.2f;
    const float wild = around + noiseAt(9, place, 2.6f) * 0.5f + noiseAt(10, place, 1.1f) * 0.18f - 0.32f;
    return std::clamp(std::min(0.5f + (wild - 0.5f) * 1.8f, shareOf(Water, astray(place, 0.18f))), 0.0f, 1.0f);
}

// Sand under the whole coast, so that grass doesn't touch the water. It keeps off the woods.
float DrawnLand::sandAt(Vec2 place) const
{
    const Vec2 there = astray(place, 1.1f);
    constexpr Vec2 crown{0.7f, 0.7f};  // trees hide the land behind them
    const float coast = std::max(shareOf(Water, there), shareOf(Water, place)) * 1.4f;
    const float woods = std::max(woodsAt(place), woodsAt(place + crown));
    return std::clamp(shareOf(Sand, there) + coast - woods, 0.0f, 1.0f);
}

float DrawnLand::dryAt(Vec2 place) const
{
    return shareOf(Dry, astray(place, 1.2f));
}

// They reach a little further than the mountains on them.
float DrawnLand::hillsAt(Vec2 place) const
{
    return std::min(1.0f, shareOf(Mountain, astray(place, 0.8f)) * 1.5f);
}

// Never down to the water.
float DrawnLand::greenAt(Vec2 place, std::span<const Garden> gardens) const
{
    float green = 0;
    for (const Garden& garden : gardens)
        green = std::max(green, (garden.radius - (place - garden.place).length()) * 1.3f);
    if (green <= 0)
        return 0;
    const float wild = noiseAt(9, place, 1.3f) * 0.5f + noiseAt(10, place, 0.5f) * 0.25f;
    return std::clamp(green + wild, 0.0f, 1.0f) * (1 - std::clamp(shareOf(Water, astray(place, 0.5f)) * 2 - 0.5f, 0.0f, 1.0f));
}

Terrain::Land DrawnLand::seenAt(Vec2 place, std::span<const Garden> gardens) const
{
    constexpr float half = 0.5f;
    const float bare = 1 - greenAt(place, gardens);
    return sandAt(place) * bare > half ? Sand : hillsAt(place) > half ? Mountain : dryAt(place) * bare > half ? Dry : Grass;
}
