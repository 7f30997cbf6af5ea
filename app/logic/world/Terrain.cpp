#include "app/logic/world/Terrain.h"

#include "app/config/TableRow.h"
#include "app/constant/WholeDefine.h"

#include <array>
#include <cstdint>
#include <cstdlib>
#include <initializer_list>
#include <vector>

namespace {

constexpr int size = WholeDefine::MapMaxX + 1;

// Whole numbers only: client and host may have been built by different compilers.
constexpr int one = 4096;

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
        const int t = place * 256 / cell;
        return t * t * (768 - 2 * t) / 65536;  // 0 to 256, level at both ends
    };
    const int column = x / cell, row = y / cell;
    const int right = smooth(x % cell), down = smooth(y % cell);
    const auto between = [](int a, int b, int share) { return a + (b - a) * share / 256; };
    return between(between(cornerValue(seed, column, row), cornerValue(seed, column + 1, row), right),
                   between(cornerValue(seed, column, row + 1), cornerValue(seed, column + 1, row + 1), right), down);
}

int heightAt(int x, int y)
{
    return (hills(1, x, y, 40) * 4 + hills(2, x, y, 17) * 2 + hills(3, x, y, 7)) / 7;
}

// Where people settle first, and around the throne, the sea and the mountains keep away.
class Settled {
public:
    Settled()
    {
        open(175, 70, 7);
        open(175, 175, 9);
        readTable("L_People", [this](const TableRow& row) {
            const std::vector<int> place = row.integers("Pos");
            open(place.at(0), place.at(1), 2);
        });
    }
    bool contains(int x, int y) const { return settled_[std::size_t(x * size + y)]; }

private:
    void open(int x, int y, int radius)
    {
        for (int dx = -radius; dx <= radius; ++dx)
            for (int dy = -radius; dy <= radius; ++dy)
                if (dx * dx + dy * dy <= radius * radius + radius)
                    settled_[std::size_t((x + dx) * size + y + dy)] = true;
    }

    std::vector<bool> settled_ = std::vector<bool>(std::size_t(size) * size);
};

Terrain::Land reckon(int x, int y)
{
    static const Settled settled;
    using enum Terrain::Land;
    const int height = heightAt(x, y);
    if (settled.contains(x, y))
        return hills(4, x, y, 23) < one / 4 ? Dry : Grass;
    if (height < one * 34 / 100)
        return Water;
    if (height < one * 38 / 100)
        return Sand;
    if (height > one * 69 / 100)
        return Mountain;
    return hills(4, x, y, 23) < one / 4 ? Dry : Grass;
}

}

namespace Terrain {

Land landAt(int x, int y)
{
    static const std::vector<Land> lands = [] {
        std::vector<Land> all;
        all.reserve(std::size_t(size) * size);
        for (int column = 0; column < size; ++column)
            for (int row = 0; row < size; ++row)
                all.push_back(reckon(column, row));
        return all;
    }();
    return x < 0 || y < 0 || x >= size || y >= size ? Land::Water : lands[std::size_t(x * size + y)];
}

bool hasTrees(int x, int y)
{
    return landAt(x, y) == Land::Grass && hills(5, x, y, 9) * 2 + hills(6, x, y, 3) > one * 3 * 50 / 100;
}

bool isOpen(int x, int y)
{
    const Land land = landAt(x, y);
    return land != Land::Water && land != Land::Mountain;
}

}
