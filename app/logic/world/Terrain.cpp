/*
 * Makes the land of each map from its number alone, so that the same tile always comes out the
 * same. Hashed corner values are blended into hills, several sizes of hills add up to a height,
 * and reckon turns height into land, except on settled ground. landsOf keeps the finished map, and
 * the public functions read from it.
 */
#include "app/logic/world/Terrain.h"

#include "app/config/TableRow.h"
#include "app/constant/WholeDefine.h"

#include <array>
#include <cstdint>
#include <cstdlib>
#include <mutex>
#include <vector>

namespace {

constexpr int size = WholeDefine::MapMaxX + 1;

// Whole numbers only: client and host may have been built by different compilers.
constexpr int one = 4096;

// Gives 0 to 4095. The products are meant to wrap, which unsigned numbers do in the same way
// everywhere.
int cornerValue(int seed, int x, int y)
{
    std::uint32_t hash = std::uint32_t(x) * 0x9E3779B1u ^ std::uint32_t(y) * 0x85EBCA77u ^ std::uint32_t(seed) * 0xC2B2AE3Du;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
    hash = (hash ^ hash >> 12) * 0x297A2D39u;
    return int((hash ^ hash >> 15) % one);
}

// Hills whose tops lie about `cell` tiles apart, from 0 to `one`.
int hills(int seed, int x, int y, int cell)
{
    const auto smooth = [cell](int place) {
        // The position within the cell as a share of 256: place 20 of 40 gives 128, and the curve
        // returns 128 again. Coordinates must not be negative, or the remainder would be, too.
        const int t = place * 256 / cell;
        return t * t * (768 - 2 * t) / 65536;  // 0 to 256, level at both ends
    };
    const int column = x / cell, row = y / cell;
    const int right = smooth(x % cell), down = smooth(y % cell);
    const auto between = [](int a, int b, int share) { return a + (b - a) * share / 256; };
    return between(between(cornerValue(seed, column, row), cornerValue(seed, column + 1, row), right),
                   between(cornerValue(seed, column, row + 1), cornerValue(seed, column + 1, row + 1), right), down);
}

// Each map has hills of its own.
int seedOf(int map, int hills)
{
    // The hills are numbered 1 to 6, below 8, so no two maps share a seed.
    return map * 8 + hills;
}

int heightAt(int map, int x, int y)
{
    // The weights 4, 2 and 1 add up to 7, so the height stays in the range of a single layer.
    return (hills(seedOf(map, 1), x, y, 40) * 4 + hills(seedOf(map, 2), x, y, 17) * 2 + hills(seedOf(map, 3), x, y, 7)) / 7;
}

// Where people settle first, and around the throne, the sea and the mountains keep away.
class Settled {
public:
    explicit Settled(int map)
    {
        const auto settle = [&](int x, int y, int radius) {
            const auto [column, row] = Terrain::settledAt(map, x, y);
            open(column, row, radius);
        };
        settle(175, 70, 7);
        settle(175, 175, 9);
        readTable("L_People", [&](const TableRow& row) {
            const std::vector<int> place = row.integers("Pos");
            settle(place.at(0), place.at(1), 2);
        });
    }
    bool contains(int x, int y) const { return settled_[std::size_t(x * size + y)]; }

private:
    // The circle must lie within the map, as the index isn't checked. The extra radius rounds it
    // out: radius 2 allows sums up to 6, so (2, 1) is in and (2, 2) is not.
    void open(int x, int y, int radius)
    {
        for (int dx = -radius; dx <= radius; ++dx)
            for (int dy = -radius; dy <= radius; ++dy)
                if (dx * dx + dy * dy <= radius * radius + radius)
                    settled_[std::size_t((x + dx) * size + y + dy)] = true;
    }

    std::vector<bool> settled_ = std::vector<bool>(std::size_t(size) * size);
};

Terrain::Land reckon(int map, const Settled& settled, int x, int y)
{
    using enum Terrain::Land;
    const int height = heightAt(map, x, y);
    const Terrain::Land plain = hills(seedOf(map, 4), x, y, 23) < one / 4 ? Dry : Grass;
    // Comes before the checks of height, which would otherwise put water or mountains here.
    if (settled.contains(x, y))
        return plain;
    if (height < one * 34 / 100)
        return Water;
    if (height < one * 38 / 100)
        return Sand;
    if (height > one * 69 / 100)
        return Mountain;
    return plain;
}

const std::vector<Terrain::Land>& landsOf(int map)
{
    struct Map {
        std::once_flag isMade;
        std::vector<Terrain::Land> lands;
    };
    static std::array<Map, Terrain::maps> all;
    Map& asked = all.at(std::size_t(map));
    // Each map is made once, on first use, even when several threads ask together. Columns run
    // outside and rows inside to match the index x * size + y in landAt.
    std::call_once(asked.isMade, [&] {
        const Settled settled{map};
        asked.lands.reserve(std::size_t(size) * size);
        for (int column = 0; column < size; ++column)
            for (int row = 0; row < size; ++row)
                asked.lands.push_back(reckon(map, settled, column, row));
    });
    return asked.lands;
}

}

namespace Terrain {

Land landAt(int map, int x, int y)
{
    return x < 0 || y < 0 || x >= size || y >= size ? Land::Water : landsOf(map)[std::size_t(x * size + y)];
}

bool hasTrees(int map, int x, int y)
{
    // The two layers weigh 2 and 1, so the sum must exceed half of three times `one`, which is
    // 6144.
    return landAt(map, x, y) == Land::Grass && hills(seedOf(map, 5), x, y, 9) * 2 + hills(seedOf(map, 6), x, y, 3) > one * 3 * 50 / 100;
}

// Turns a place by a quarter for each step of map % 4: on map 1, (175, 70) becomes (size - 71,
// 175), and map 4 is turned like map 0.
std::pair<int, int> settledAt(int map, int x, int y)
{
    for (int quarter = 0; quarter < map % 4; ++quarter) {
        const int before = x;
        x = size - 1 - y;
        y = before;
    }
    return {x, y};
}

bool isOpen(int map, int x, int y)
{
    const Land land = landAt(map, x, y);
    return land != Land::Water && land != Land::Mountain;
}

}
