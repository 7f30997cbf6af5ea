#include "app/views/map/MiniMapview.h"

#include "app/logic/world/Terrain.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/map/MapGrid.h"
#include "engine/base/Scheduler.h"

#include <array>
#include <vector>

using namespace std::chrono_literals;

namespace {

// Squares of tiles, so that a small map costs little. Their corners have the colours, so that one land runs into the next.
constexpr int step = 7;
constexpr int squares = (MapGrid::tiles + step - 1) / step;

engine::Color colorOf(Terrain::Land land)
{
    switch (land) {
    case Terrain::Land::Water: return engine::Color::hex(0x2A5C86);
    case Terrain::Land::Sand: return engine::Color::hex(0xB79B66);
    case Terrain::Land::Dry: return engine::Color::hex(0x83813F);
    case Terrain::Land::Mountain: return engine::Color::hex(0x8B8B84);
    default: return engine::Color::hex(0x4C7A2E);
    }
}

// The map as it lies on the screen, in a unit square: tile 0,0 at the top.
Vec2 unitPlace(float x, float y)
{
    return {0.5f + (y - x) / (2 * MapGrid::tiles), 1 - (x + y) / (2 * MapGrid::tiles)};
}

const std::vector<engine::Vertex>& land()
{
    static const std::vector<engine::Vertex> corners = [] {
        std::vector<engine::Vertex> all;
        for (int column = 0; column < squares; ++column)
            for (int row = 0; row < squares; ++row) {
                const auto corner = [&](int dx, int dy) {
                    const int x = (column + dx) * step, y = (row + dy) * step;
                    return engine::Vertex{unitPlace(float(x), float(y)), {}, colorOf(Terrain::landAt(x, y))};
                };
                for (const auto& vertex : {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 0), corner(1, 1), corner(0, 1)})
                    all.push_back(vertex);
            }
        return all;
    }();
    return corners;
}

}

void MiniMapview::follow(std::function<std::optional<tutorial::MapPointPB>()> middle)
{
    middle_ = std::move(middle);
    keep(engine::scheduler().every(300ms, [this] {
        const auto now = middle_();
        if (now.has_value() != shown_.has_value() || (now && Tile{*now} != Tile{*shown_})) {
            shown_ = now;
            redraw();
        }
    }));
}

Vec2 MiniMapview::placeOf(const tutorial::MapPointPB& tile) const
{
    const Vec2 place = unitPlace(float(tile.x()) + 0.5f, float(tile.y()) + 0.5f);
    return {place.x * width(), place.y * height()};
}

std::optional<Tile> MiniMapview::tileAt(Vec2 own) const
{
    const float right = (own.x / width() - 0.5f) * 2 * MapGrid::tiles, down = (1 - own.y / height()) * 2 * MapGrid::tiles;
    const Tile tile{gModuleMgr.sharedMgr<PlayerMgr>().GetKingdom(), int((down - right) / 2), int((down + right) / 2)};
    return tile.isOnMap() ? std::optional{tile} : std::nullopt;
}

void MiniMapview::draw(Canvas& canvas, const Paint& paint)
{
    Paint sea = paint;
    sea.color = paint.color * colorOf(Terrain::Land::Water);
    canvas.rectangle({0, 0, width(), height()}, sea);
    Paint scaled = paint;
    scaled.transform = paint.transform * engine::Transform{width(), 0, 0, height(), 0, 0};
    canvas.triangles(nullptr, land(), scaled);
    const auto mark = [&](Vec2 place, float size, engine::Color color) {
        Paint own = paint;
        own.color = paint.color * color;
        canvas.rectangle({place.x - size / 2, place.y - size / 2, size, size}, own);
    };
    if (const auto home = gModuleMgr.sharedMgr<WorldMapMgr>().GetCurrentCityPoint()) {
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
