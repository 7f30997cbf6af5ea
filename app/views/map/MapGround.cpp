/*
 * Paints the land in layers, from meadow over dry land, hills, cobbles and sand up to the sea. For
 * each layer draw gives lay a picture and a function that tells the tone at a place; lay turns the
 * tones at the corners of a grid into vertex colours, with the share as alpha, so that a land
 * fades into what lies below. The grids stay in sheets_ until the view covers other cells. setMap
 * and setEnd leave them as they are and so belong before the first draw, while setGardens throws
 * away those that depend on it.
 */
#include "app/views/map/MapGround.h"

#include "app/util/MapNoise.h"
#include "app/views/map/MapGrid.h"
#include "app/views/map/ThroneCourt.h"

#include <algorithm>
#include <array>
#include <set>
#include <vector>

namespace {

using enum Terrain::Land;

// How much of a land lies somewhere, and how the light falls on it: brighter or darker, warmer or colder than its picture.
struct Tone {
    float share = 1;
    float light = 0;
    float warmth = 0;
};

engine::Color colorOf(const Tone& tone)
{
    constexpr float plain = 0.75f;  // the shader makes up for it, so that there is room for more light
    const auto part = [](float value) { return std::uint8_t(std::clamp(value, 0.0f, 1.0f) * 255); };
    // Light 0 gives 0.75 and leaves room up to a light of one third, beyond which it is clipped.
    // With light 0 and a warmth of 0.2, red, green and blue become 0.9, 0.795 and 0.6.
    const float light = plain * (1 + tone.light);
    return {part(light * (1 + tone.warmth)), part(light * (1 + tone.warmth * 0.3f)), part(light * (1 - tone.warmth)), part(tone.share)};
}

Tone courtAt(Vec2 place)
{
    // Two noises push the place aside, one for each direction, so that the paving's edge looks
    // worn.
    const Vec2 worn{noiseAt(2, place, 0.8f), noiseAt(4, place, 0.8f)};
    return {.share = throneCourt::pavedAt(place + worn * 0.12f), .light = throneCourt::lightAt(place) + noiseAt(6, place, 2) * 0.1f};
}

// There the coast follows the last tiles, and would show the cells that it is made of.
bool isWorldsEndNear(Vec2 place)
{
    constexpr float seen = 12, last = float(MapGrid::tiles - 1);
    // Off the map the least distance is negative, which also counts as near.
    return std::min({place.x, place.y, last - place.x, last - place.y}) < seen;
}

// The lands of one map, and their tones.
struct LandTones : DrawnLand {
    // Meadows lie in sun and shade. Woods stand on darker ground.
    Tone meadowAt(Vec2 place) const
    {
        const float woods = woodsAt(place);
        // Heath, mountains and beach use noises 5 and 6 with the same last numbers, so patches of
        // sun run on across their borders.
        return {.light = noiseAt(5, place, 4.5f) * 0.2f + noiseAt(6, place, 1.4f) * 0.12f - woods * 0.25f,
                .warmth = noiseAt(7, place, 6) * 0.22f + noiseAt(8, place, 2) * 0.12f - woods * 0.05f};
    }

    Tone heathAt(Vec2 place) const
    {
        return {
            .share = dryAt(place), .light = noiseAt(5, place, 4.5f) * 0.16f + noiseAt(6, place, 1.4f) * 0.1f, .warmth = noiseAt(7, place, 9) * 0.06f};
    }

    Tone mountainsAt(Vec2 place) const
    {
        return {.share = hillsAt(place),
                .light = noiseAt(5, place, 4.5f) * 0.16f + noiseAt(6, place, 1.4f) * 0.12f,
                .warmth = noiseAt(7, place, 9) * 0.08f};
    }

    Tone beachAt(Vec2 place) const
    {
        return {.share = sandAt(place),
                .light = noiseAt(5, place, 4.5f) * 0.1f + noiseAt(6, place, 1.4f) * 0.07f - waterAt(place) * 0.3f,
                .warmth = 0.04f + noiseAt(7, place, 6) * 0.05f};
    }

    // Bright and green over the sand, dark where it is deep.
    Tone seaAt(Vec2 place) const
    {
        float deep = 0;
        for (const Vec2 way : {Vec2{1.6f, 0}, Vec2{-1.6f, 0}, Vec2{0, 1.6f}, Vec2{0, -1.6f}})
            deep += waterAt(place + way) / 4;
        // In open sea deep is 1 and light falls to 0.33 - 0.55 = -0.22; where all four points
        // around are dry it stays at 0.33, before the noise.
        return {.share = waterAt(place), .light = 0.33f - deep * 0.55f + noiseAt(5, place, 4.5f) * 0.12f, .warmth = deep * 0.1f - 0.08f};
    }

    std::set<Terrain::Land> landsNear(const Rect& area) const
    {
        // Without this margin draw would leave out a land whose edge strays into the view from
        // outside.
        constexpr float beside = 2 * MapGrid::tileSize.width;  // whatever may stray into it
        std::set<Terrain::Land> lands;
        MapGrid::forTilesIn({area.x - beside, area.y - beside, area.width + 2 * beside, area.height + 2 * beside}, [&](int x, int y) {
            lands.insert(Terrain::landAt(map, x, y));
        });
        return lands;
    }
};

}

// `cell` is how finely the edges of a land are followed.
template <class ToneAt>
void MapGround::lay(Canvas& canvas, std::string_view picture, const Paint& paint, ToneAt&& toneAt, float cell)
{
    const Rect area = shownArea(view_);
    const engine::Frame& frame = engine::pictures().frame(picture);
    // Whole columns and rows fit into the picture, so it repeats without a seam: one 512 wide with
    // cells of 44 gets 11 columns of about 46.5.
    const int columns = std::max(1, int(frame.size.width / cell)), rows = std::max(1, int(frame.size.height / cell));
    const Size piece{frame.size.width / float(columns), frame.size.height / float(rows)};
    // Cells are counted from the map's origin, not the view's, so they stay in place on the land
    // while it scrolls.
    const int left = int(std::floor(area.x / piece.width)), right = int(std::ceil(area.right() / piece.width));
    const int low = int(std::floor(area.y / piece.height)), high = int(std::ceil(area.top() / piece.height));
    Sheet& sheet = sheets_[picture];
    if (const std::array cells{left, right, low, high}; sheet.cells != cells) {
        sheet = {cells, {}};
        // Corners are one more than cells: columns 2 to 5 have 3 cells and 4 tones in a row.
        const int width = right - left + 1;
        std::vector<engine::Color> tones;
        for (int row = low; row <= high; ++row)
            for (int column = left; column <= right; ++column)
                tones.push_back(colorOf(toneAt(MapGrid::tilesAt({float(column) * piece.width, float(row) * piece.height}))));
        for (int row = low; row < high; ++row)
            for (int column = left; column < right; ++column) {
                const auto corner = [&](int dx, int dy) {
                    // The remainder of a negative number is negative in C++, so column -1 of 11 is
                    // brought to 10. Adding dx afterwards lets the last column end at 1 rather
                    // than jump back to 0.
                    const int inColumn = ((column % columns) + columns) % columns, inRow = ((row % rows) + rows) % rows;
                    return engine::Vertex{{float(column + dx) * piece.width, float(row + dy) * piece.height},
                                          {float(inColumn + dx) / float(columns), float(inRow + dy) / float(rows)},
                                          tones[std::size_t((row - low + dy) * width + column - left + dx)]};
                };
                const std::array square{corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)};
                // One visible corner is enough to keep a square, as the land fades out across it.
                if (std::ranges::all_of(square, [](const engine::Vertex& vertex) { return vertex.color.a == 0; }))
                    continue;
                for (const int index : {0, 1, 2, 0, 2, 3})
                    sheet.corners.push_back(square[std::size_t(index)]);
            }
    }
    if (!sheet.corners.empty())
        canvas.triangles(&frame, sheet.corners, paint);
}

Rect shownArea(const ScrollView& view)
{
    const Vec2 middle = view.shownPoint();
    // A view 640 wide at zoom 1.6 sees 400 of the map.
    const Size seen{view.width() / view.zoom(), view.height() / view.zoom()};
    return {middle.x - seen.width / 2, middle.y - seen.height / 2, seen.width, seen.height};
}

MapGround::MapGround(const ScrollView& view) : view_(view)
{
    land_.set("foam", 0);  // or it would keep the coast's
    coast_.set("foam", 1);
}

void MapGround::setGardens(std::vector<DrawnLand::Garden> gardens)
{
    if (gardens == gardens_)
        return;
    gardens_ = std::move(gardens);
    // These are the two pictures that draw lays through watered; another one would have to be
    // named here too.
    for (const std::string_view picture : {"ground_dry", "ground_sand"})
        sheets_.erase(picture);
}

float MapGround::beyondAt(Vec2 place) const
{
    if (end_ == Rect{})
        return 0;
    const Vec2 there = astray(place, 0.5f);
    // Counted in tiles and negative inside: half a tile inside the edge gives 0, the edge itself
    // 0.5, half a tile outside 1.
    const float out = std::max({end_.x - there.x, there.x - end_.right(), end_.y - there.y, there.y - end_.top()});
    return std::clamp(out + 0.5f, 0.0f, 1.0f);
}

void MapGround::draw(Canvas& canvas, const Paint& paint)
{
    constexpr float fine = 24, usual = 44, coarse = 64;
    const LandTones tones{{map_}};
    const auto of = [&tones](Tone (LandTones::*toneAt)(Vec2) const) { return [&tones, toneAt](Vec2 place) { return (tones.*toneAt)(place); }; };
    const std::set<Terrain::Land> near = tones.landsNear(shownArea(view_));
    lay(canvas, "ground_meadow", paint, of(&LandTones::meadowAt), coarse);  // everywhere, and painted brighter: so it needs no shader
    const auto watered = [this, &tones](auto toneAt) {
        return [this, &tones, toneAt](Vec2 place) {
            Tone tone = toneAt(place);
            tone.share *= 1 - tones.greenAt(place, gardens_);
            return tone;
        };
    };
    const auto within = [this](auto toneAt) {
        return [this, toneAt](Vec2 place) {
            Tone tone = toneAt(place);
            tone.share *= 1 - beyondAt(place);
            return tone;
        };
    };
    // Beyond the end, hills take over by the same measure by which within thins out dry land, sand
    // and sea.
    const auto hills = [this, &tones](Vec2 place) {
        Tone tone = tones.mountainsAt(place);
        tone.share = std::max(tone.share, beyondAt(place));
        return tone;
    };
    Paint edged = paint;
    edged.shader = &land_;
    if (near.contains(Dry))
        lay(canvas, "ground_dry", edged, watered(within(of(&LandTones::heathAt))));
    if (near.contains(Mountain) || end_ != Rect{})
        lay(canvas, "ground_hills", edged, hills);
    if (throneCourt::isNear(MapGrid::tilesAt(view_.shownPoint())))
        lay(canvas, "ground_cobbles", edged, courtAt, fine);
    edged.shader = &coast_;
    // Water alone is reason enough for the sand, so that a beach can show through where the sea
    // fades out.
    if (near.contains(Sand) || near.contains(Water))
        lay(canvas, "ground_sand", edged, watered(within(of(&LandTones::beachAt))));
    if (near.contains(Water))
        lay(canvas, "ground_water", edged, within(of(&LandTones::seaAt)), isWorldsEndNear(MapGrid::tilesAt(view_.shownPoint())) ? fine : usual);
}
