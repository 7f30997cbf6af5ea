#include "app/views/map/ThroneCourt.h"

#include "app/config/world/WorldMapLT.h"

#include <algorithm>

using engine::Vec2;

namespace {

constexpr float courtRadius = 1.6f, yardRadius = 0.85f, wayRadius = 0.24f;  // in tiles

float distanceToWay(Vec2 place, Vec2 from, Vec2 to)
{
    const Vec2 way = to - from, there = place - from;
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
        inside = std::max({inside, yardRadius - (tiles - site).length(), wayRadius - distanceToWay(tiles, throne, site)});
    }
    return std::clamp(0.5f + inside * 1.6f, 0.0f, 1.0f);
}
