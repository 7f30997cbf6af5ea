/*
 * Draws the kingdom as a diamond and translates between its tiles and places in the node. The land
 * is reckoned once for each map and level of detail, as coloured triangles in a unit square, and
 * draw only stretches it to the node's size. Rims, the own city and the frame around the watched
 * place are drawn over it each time. The frame follows a callback that is asked by a timer.
 * Drawing, placeOf and tileAt must agree on the geometry of unitPlace.
 */
#include "app/views/map/MiniMapview.h"

#include "app/logic/world/Terrain.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/map/MapGrid.h"
#include "app/util/MapNoise.h"
#include "engine/base/Scheduler.h"

#include <algorithm>
#include <array>
#include <map>
#include <vector>

using namespace std::chrono_literals;

namespace {

// Parts from 0 to 255, kept as floats so that sums and bright peaks may go beyond until colorAt
// caps them.
struct Shade {
    float r, g, b;
};

Shade shadeOf(int map, int x, int y)
{
    switch (Terrain::landAt(map, x, y)) {
    case Terrain::Land::Water: return {0x27, 0x58, 0x80};
    case Terrain::Land::Sand: return {0xC2, 0xA6, 0x6E};
    case Terrain::Land::Dry: return {0x86, 0x86, 0x42};
    case Terrain::Land::Mountain: {
        const float peak = 1 + 0.35f * noiseAt(11, {float(x), float(y)}, 5) + 0.2f * noiseAt(12, {float(x), float(y)}, 2);
        return {0x90 * peak, 0x8E * peak, 0x86 * peak};
    }
    default: return Terrain::hasTrees(map, x, y) ? Shade{0x38, 0x65, 0x2A} : Shade{0x58, 0x86, 0x36};
    }
}

// All land around a corner has a say in its colour. Mountains are bright towards the upper right and dark behind.
engine::Color colorAt(int map, int x, int y, int around)
{
    // The colour is the mean of a square of tiles, 9 for the large map and 49 for the small one.
    // Mountains at greater x add light and those at smaller x take it, so the inside of a range
    // evens out. With around 1 and mountains only on the three tiles at dx 1, slope is 1 + 0.7 * 3
    // / 9, about 1.23.
    Shade sum{};
    float light = 0;
    int count = 0;
    for (int dx = -around; dx <= around; ++dx)
        for (int dy = -around; dy <= around; ++dy) {
            const Shade own = shadeOf(map, x + dx, y + dy);
            sum = {sum.r + own.r, sum.g + own.g, sum.b + own.b};
            if (Terrain::landAt(map, x + dx, y + dy) == Terrain::Land::Mountain)
                light += dx > 0 ? 1.0f : dx < 0 ? -1.0f : 0;
            ++count;
        }
    const float slope = 1 + 0.7f * light / float(count);
    // Capped before the cast, as a float beyond 255 does not fit the byte.
    const auto part = [&](float value) { return std::uint8_t(std::min(255.0f, value / float(count) * slope)); };
    return {part(sum.r), part(sum.g), part(sum.b)};
}

// The map as it lies on the screen, in a unit square: tile 0,0 at the top.
Vec2 unitPlace(float x, float y)
{
    // Tile 0,0 lands at 0.5,1; the greatest x lies at the left corner, the greatest y at the right
    // one, and both together at the bottom.
    return {0.5f + (y - x) / (2 * MapGrid::tiles), 1 - (x + y) / (2 * MapGrid::tiles)};
}

// Squares of `step` tiles, whose corners have the colours, so that one land runs into the next.
std::vector<engine::Vertex> drawLand(int map, int step)
{
    // Rounded up, so the last square may be narrower: 100 tiles in steps of 7 give 15 squares, the
    // last one 2 tiles wide.
    const int squares = (MapGrid::tiles + step - 1) / step;
    std::vector<engine::Vertex> corners;
    for (int row = 0; row <= squares; ++row)
        for (int column = 0; column <= squares; ++column) {
            const int x = std::min(column * step, MapGrid::tiles), y = std::min(row * step, MapGrid::tiles);
            // The outermost corners lie one past the last tile and take that tile's colour. Around
            // any edge, tiles outside the map are still asked for their land.
            const engine::Color color = colorAt(map, std::min(x, MapGrid::tiles - 1), std::min(y, MapGrid::tiles - 1), step / 2);
            corners.push_back({unitPlace(float(x), float(y)), {}, color});
        }
    std::vector<engine::Vertex> all;
    for (int row = 0; row < squares; ++row)
        for (int column = 0; column < squares; ++column) {
            // A row has one corner more than it has squares, hence the stride.
            const auto corner = [&](int dx, int dy) { return corners[std::size_t((row + dy) * (squares + 1) + column + dx)]; };
            for (const auto& vertex : {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 0), corner(1, 1), corner(0, 1)})
                all.push_back(vertex);
        }
    return all;
}

// The small one is drawn with every step on the map.
const std::vector<engine::Vertex>& land(bool isLarge)
{
    // Kept for the whole run, by map and size. The references handed out stay valid, since a
    // std::map does not move its entries when others are added.
    static std::map<std::pair<int, bool>, std::vector<engine::Vertex>> drawn;
    const int map = crossServerMgr().map();
    std::vector<engine::Vertex>& land = drawn[{map, isLarge}];
    if (land.empty())
        land = drawLand(map, isLarge ? 3 : 7);
    return land;
}

constexpr float largeFrom = 300;
constexpr int ringWidth = 44;  // in tiles, see MarchLogic::ringOf

}

void MiniMapview::follow(std::function<std::optional<tutorial::MapPointPB>()> middle)
{
    middle_ = std::move(middle);
    keep(engine::scheduler().every(300ms, [this] {
        const auto now = middle_();
        // The first test also guards the second: where now has a value and the test fails, shown_
        // has one too. Only a change of tile draws anew.
        if (now.has_value() != shown_.has_value() || (now && Tile{*now} != Tile{*shown_})) {
            shown_ = now;
            redraw();
        }
    }));
}

void MiniMapview::showZones(bool are)
{
    showsZones_ = are;
    redraw();
}

Vec2 MiniMapview::placeOf(const tutorial::MapPointPB& tile) const
{
    // Half a tile further is the middle of the tile, not its upper corner.
    const Vec2 place = unitPlace(float(tile.x()) + 0.5f, float(tile.y()) + 0.5f);
    return {place.x * width(), place.y * height()};
}

std::optional<Tile> MiniMapview::tileAt(Vec2 own) const
{
    // The reverse of unitPlace: right is y - x and down is x + y, so half their difference is x
    // and half their sum is y. In the middle of the node right is 0, and both are half the map.
    const float right = (own.x / width() - 0.5f) * 2 * MapGrid::tiles, down = (1 - own.y / height()) * 2 * MapGrid::tiles;
    const Tile tile{playerMgr().GetKingdom(), int((down - right) / 2), int((down + right) / 2)};
    return tile.isOnMap() ? std::optional{tile} : std::nullopt;
}

// Thin brass where the kingdom ends, lit from above, and a hint of it where richer land begins.
void MiniMapview::drawRims(Canvas& canvas, const Paint& paint) const
{
    const bool isLarge = width() > largeFrom;
    const Vec2 middle{width() / 2, height() / 2};
    std::vector<engine::Vertex> lines;
    const auto rim = [&](float share, float thickness, std::uint8_t alpha) {
        // Left, top, right, bottom: the first two edges are the upper ones and get the brighter
        // brass.
        const std::array corners{Vec2{-middle.x, 0}, Vec2{0, middle.y}, Vec2{middle.x, 0}, Vec2{0, -middle.y}};
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const Vec2 from = corners[i] * share, to = corners[(i + 1) % corners.size()] * share;
            // The inner edge is the same diamond made smaller. At a width of 400 a rim of 3 gives
            // 1 - 3 / 200 = 0.985. A thickness as large as the half width gives 0 and fills the
            // diamond, which then has one colour throughout.
            const float inside = 1 - thickness / (middle.x * share);
            for (const Vec2 place : {from, to, to * inside, from, to * inside, from * inside})
                lines.push_back({middle + place, {}, engine::Color::hex(i < 2 || inside <= 0 ? 0xE6C27A : 0xB98B45, alpha)});
        }
    };
    rim(1, isLarge ? 3 : 2, 255);
    // From the outside in, so that no fill covers the rim of a ring within it. The fills lie over
    // each other: the innermost ring gets three layers of gold, the land beyond ring 3 none.
    for (int ring = 3; isLarge && ring >= 1; --ring) {
        const float share = float(ring * ringWidth) / (float(MapGrid::tiles) / 2);
        if (showsZones_)
            rim(share, middle.x * share, 80);  // down to the middle
        rim(share, 2, showsZones_ ? 255 : 90);
    }
    canvas.triangles(nullptr, lines, paint);
}

void MiniMapview::draw(Canvas& canvas, const Paint& paint)
{
    Paint scaled = paint;
    scaled.transform = paint.transform * engine::Transform{width(), 0, 0, height(), 0, 0};
    canvas.triangles(nullptr, land(width() > largeFrom), scaled);
    drawRims(canvas, paint);
    const auto mark = [&](Vec2 place, float size, engine::Color color) {
        Paint own = paint;
        own.color = paint.color * color;
        canvas.rectangle({place.x - size / 2, place.y - size / 2, size, size}, own);
    };
    if (const auto home = worldMapMgr().GetCurrentCityPoint()) {
        // The larger dark square leaves an edge of one unit around the gold.
        mark(placeOf(*home), 7, engine::Color::hex(0x0A1113));
        mark(placeOf(*home), 5, engine::Color::hex(0xF7D36A));
    }
    if (!shown_)
        return;
    const Vec2 middle = placeOf(*shown_);
    const Size frame{16, 12};
    Paint white = paint;
    for (const Rect& line : {Rect{middle.x - frame.width / 2, middle.y - frame.height / 2, frame.width, 1.5f},
                             Rect{middle.x - frame.width / 2, middle.y + frame.height / 2, frame.width, 1.5f},
                             Rect{middle.x - frame.width / 2, middle.y - frame.height / 2, 1.5f, frame.height},
                             Rect{middle.x + frame.width / 2, middle.y - frame.height / 2, 1.5f, frame.height + 1.5f}})
        canvas.rectangle(line, white);
}
