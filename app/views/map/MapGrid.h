#pragma once

#include "app/constant/WholeDefine.h"
#include "app/logic/world/Tile.h"
#include "engine/Geometry.h"

#include <cmath>

// Where tiles lie on the drawn map: lozenges, tile 0,0 at the top; x grows to the lower left, y to the lower right.
namespace MapGrid {

constexpr int tiles = WholeDefine::MapMaxX + 1;  // in each direction
constexpr engine::Size tileSize{256, 128};
constexpr engine::Size mapSize{tiles * tileSize.width, tiles* tileSize.height};

inline engine::Vec2 placeOf(engine::Vec2 place)  // parts of tiles, too: 10.5 lies between the middles of 10 and 11
{
    return {(tiles / 2.0f - (place.x - place.y) / 2) * tileSize.width, (tiles - (place.x + place.y) / 2) * tileSize.height};
}

inline engine::Vec2 mapPosFromTilePos(int x, int y)  // the tile's middle
{
    return placeOf({float(x), float(y)});
}

inline engine::Vec2 placeOf(const Tile& tile)
{
    return mapPosFromTilePos(tile.x, tile.y);
}

inline engine::Vec2 tilesAt(engine::Vec2 mapPos)
{
    const float down = tiles - mapPos.y / tileSize.height;
    const float right = mapPos.x / tileSize.width - tiles / 2.0f;
    return {down - right, down + right};
}

inline Tile tilePosFromLocation(int kingdom, engine::Vec2 mapPos)  // it may lie outside of the map
{
    const engine::Vec2 place = tilesAt(mapPos);
    return {kingdom, int(std::lround(place.x)), int(std::lround(place.y))};
}

// All tiles whose middle lies in the area.
template <class Action>
void forTilesIn(const engine::Rect& area, Action&& action)
{
    const auto least = [](float value) { return int(std::ceil(value)); };
    const auto most = [](float value) { return int(std::floor(value)); };
    const float width = tileSize.width / 2, height = tileSize.height / 2;
    for (int sum = least(2 * tiles - area.top() / height); sum <= most(2 * tiles - area.y / height); ++sum)
        for (int difference = least(tiles - area.right() / width); difference <= most(tiles - area.x / width); ++difference)
            if ((sum + difference) % 2 == 0)
                action((sum + difference) / 2, (sum - difference) / 2);
}

}
