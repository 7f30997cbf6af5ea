#include "app/views/map/MapGround.h"

#include "app/logic/world/Terrain.h"
#include "app/views/map/MapGrid.h"

#include <algorithm>
#include <array>
#include <vector>

namespace {

constexpr float cell = 56;  // how finely the edges of a land are followed

// 1 in the middle of this land, 0 in the middle of another, and everything in between.
float shareOf(Terrain::Land land, Vec2 mapPos)
{
    const Vec2 place = MapGrid::tilesAt(mapPos);
    const int x = int(std::floor(place.x)), y = int(std::floor(place.y));
    const float right = place.x - float(x), down = place.y - float(y);
    const auto isHere = [land](int column, int row) { return Terrain::landAt(column, row) == land ? 1.0f : 0.0f; };
    return (isHere(x, y) * (1 - right) + isHere(x + 1, y) * right) * (1 - down) +
           (isHere(x, y + 1) * (1 - right) + isHere(x + 1, y + 1) * right) * down;
}

// Sand under the whole coast, so that grass never touches the water.
float sandAt(Vec2 mapPos)
{
    return std::min(1.0f, shareOf(Terrain::Land::Sand, mapPos) + shareOf(Terrain::Land::Water, mapPos) * 1.4f);
}

template <class Share>
void lay(Canvas& canvas, const engine::Frame& frame, const Rect& area, const Paint& paint, Share&& share)
{
    const int columns = std::max(1, int(frame.size.width / cell)), rows = std::max(1, int(frame.size.height / cell));
    const Size piece{frame.size.width / float(columns), frame.size.height / float(rows)};
    const int left = int(std::floor(area.x / piece.width)), right = int(std::ceil(area.right() / piece.width));
    const int low = int(std::floor(area.y / piece.height)), high = int(std::ceil(area.top() / piece.height));
    const int width = right - left + 1;
    std::vector<float> shares;
    for (int row = low; row <= high; ++row)
        for (int column = left; column <= right; ++column)
            shares.push_back(share(Vec2{float(column) * piece.width, float(row) * piece.height}));

    std::vector<engine::Vertex> corners;
    for (int row = low; row < high; ++row)
        for (int column = left; column < right; ++column) {
            const auto corner = [&](int dx, int dy) {
                const float part = shares[std::size_t((row - low + dy) * width + column - left + dx)];
                const int inColumn = ((column % columns) + columns) % columns, inRow = ((row % rows) + rows) % rows;
                return engine::Vertex{{float(column + dx) * piece.width, float(row + dy) * piece.height},
                                      {float(inColumn + dx) / float(columns), float(inRow + dy) / float(rows)},
                                      engine::Color{255, 255, 255, std::uint8_t(255 * part)}};
            };
            const std::array square{corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)};
            if (std::ranges::all_of(square, [](const engine::Vertex& vertex) { return vertex.color.a == 0; }))
                continue;
            for (const int index : {0, 1, 2, 0, 2, 3})
                corners.push_back(square[std::size_t(index)]);
        }
    if (!corners.empty())
        canvas.triangles(&frame, corners, paint);
}

}

Rect shownArea(const ScrollView& view)
{
    const Vec2 middle = view.shownPoint();
    const Size seen{view.width() / view.zoom(), view.height() / view.zoom()};
    return {middle.x - seen.width / 2, middle.y - seen.height / 2, seen.width, seen.height};
}

void MapGround::draw(Canvas& canvas, const Paint& paint)
{
    const Rect area = shownArea(view_);
    auto& pictures = engine::pictures();
    canvas.picturePart(pictures.frame("ground_grass"), area, area, paint);
    Paint edged = paint;
    edged.shader = &land_;
    lay(canvas, pictures.frame("ground_dry"), area, edged, [](Vec2 place) { return shareOf(Terrain::Land::Dry, place); });
    lay(canvas, pictures.frame("ground_sand"), area, edged, sandAt);
    edged.shader = &sea_;
    lay(canvas, pictures.frame("ground_water"), area, edged, [](Vec2 place) { return shareOf(Terrain::Land::Water, place); });
}
