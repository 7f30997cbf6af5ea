#pragma once

#include "app/constant/WholeDefine.h"
#include "proto/SingleDataPB.pb.h"

#include <algorithm>
#include <compare>
#include <cstdlib>

// A place on a kingdom's map.
struct Tile {
    int kingdom = 0;
    int x = 0;
    int y = 0;

    Tile() = default;
    Tile(int kingdom, int x, int y) : kingdom(kingdom), x(x), y(y) {}
    // A client's point may lie anywhere; beside the map one tile is as good as another.
    explicit Tile(const tutorial::MapPointPB& point)
        : Tile(point.kingdom(), std::clamp(point.x(), WholeDefine::MapMinX - 1, WholeDefine::MapMaxX + 1),
               std::clamp(point.y(), WholeDefine::MapMinY - 1, WholeDefine::MapMaxY + 1))
    {}

    tutorial::MapPointPB point() const
    {
        tutorial::MapPointPB point;
        point.set_kingdom(kingdom);
        point.set_x(x);
        point.set_y(y);
        return point;
    }
    bool isOnMap() const { return x >= WholeDefine::MapMinX && x <= WholeDefine::MapMaxX && y >= WholeDefine::MapMinY && y <= WholeDefine::MapMaxY; }

    auto operator<=>(const Tile&) const = default;
};

// As an army walks: along the rows and columns.
inline int distance(const Tile& a, const Tile& b)
{
    return std::abs(a.x - b.x) + std::abs(a.y - b.y);
}
