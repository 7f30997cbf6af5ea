/*
 * Tells from a place in tiles how much of it is paved and how light its stones are. All of it is
 * reckoned from the list of sites, whose first entry is the throne and which must not be empty.
 */
#include "app/views/map/ThroneCourt.h"

#include "app/config/world/WorldMapLT.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using engine::Vec2;

namespace {

constexpr float courtRadius = 1.6f, yardRadius = 0.85f, wayRadius = 0.24f;  // in tiles

float distanceToWay(Vec2 place, Vec2 from, Vec2 to)
{
    const Vec2 way = to - from, there = place - from;
    // The share is held between 0 and 1, so the way ends round at both sites. These must not be
    // the same place, or this divides by 0.
    const float share = (there.x * way.x + there.y * way.y) / (way.x * way.x + way.y * way.y);
    return (there - way * std::clamp(share, 0.0f, 1.0f)).length();
}

}

bool throneCourt::isNear(Vec2 tiles)
{
    const ThroneSite& throne = L_Throne().front();
    return (tiles - Vec2{float(throne.x), float(throne.y)}).length() < 24;
}

float throneCourt::pavedAt(Vec2 tiles)
{
    const std::vector<ThroneSite>& sites = L_Throne();
    const auto placeOf = [](const ThroneSite& site) { return Vec2{float(site.x), float(site.y)}; };
    const Vec2 throne = placeOf(sites.front());
    float inside = courtRadius - (tiles - throne).length();
    for (std::size_t i = 1; i < sites.size(); ++i) {
        const Vec2 site = placeOf(sites[i]);
        // The largest value wins, which joins court, yards and ways.
        inside = std::max({inside, yardRadius - (tiles - site).length(), wayRadius - distanceToWay(tiles, throne, site)});
    }
    // An edge gives 0.5, and 0.3125 tiles further in or out gives 1 or 0.
    return std::clamp(0.5f + inside * 1.6f, 0.0f, 1.0f);
}

float throneCourt::lightAt(Vec2 tiles)
{
    const std::vector<ThroneSite>& sites = L_Throne();
    for (std::size_t i = 0; i < sites.size(); ++i) {
        const float radius = i == 0 ? courtRadius : yardRadius;
        const Vec2 fromMiddle = tiles - Vec2{float(sites[i].x), float(sites[i].y)};
        const float far = fromMiddle.length() / radius;
        if (far > 1)
            continue;
        if (far > 0.86f)
            return -0.38f;
        if (far > 0.62f)
            return far < 0.74f ? 0.2f : 0;
        constexpr float rays = 8;
        // The added 1 keeps the turn positive for fmod. Each of the 8 rays is half light, half
        // dark: 30 degrees give 8.67, so dark.
        const float turn = std::atan2(fromMiddle.y, fromMiddle.x) / (2 * std::numbers::pi_v<float>)+1;
        return std::fmod(turn * rays, 1.0f) < 0.5f ? 0.1f : -0.12f;
    }
    return 0;
}
