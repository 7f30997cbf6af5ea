/*
 * Plants scenery on map tiles and keeps it in step with the tiles asked for. SceneryInView::show
 * drops scenes that are no longer wanted and calls makeScenery for new ones. There a Planter
 * chooses pictures, places and sizes by land, neighbour and noise, and one Scenery node draws them
 * together. Chance comes from TileLuck, seeded by the tile alone, so a tile that returns looks the
 * same as long as the order of the draws in the code is kept.
 */
#include "app/views/map/MapScenery.h"

#include "app/config/world/WorldMapLT.h"
#include "app/logic/world/Terrain.h"
#include "app/views/map/MapGrid.h"
#include "app/util/MapNoise.h"
#include "app/views/map/ThroneCourt.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>
#include <string_view>
#include <vector>

namespace {

using enum Terrain::Land;
using Things = std::span<const std::string_view>;

struct Piece {
    std::string_view picture;
    Vec2 place;  // of its foot, from the tile's middle
    float scale = 1;
    float turn = 0;
};

// Pictures at places of their own, drawn in one go.
class Scenery final : public Node {
public:
    explicit Scenery(std::vector<Piece> pieces)
    {
        // Y grows upwards, so the highest feet come first and lower ones are painted over them.
        // Pieces at equal height keep the order in which they were planted.
        std::ranges::stable_sort(pieces, std::ranges::greater{}, [](const Piece& piece) { return piece.place.y; });
        for (const Piece& piece : pieces) {
            const engine::Frame& frame = engine::pictures().frame(piece.picture);
            const Vec2 foot = frame.foot == Vec2{} ? Vec2{frame.size.width / 2, frame.size.height / 2} : frame.foot;
            const float across = std::cos(piece.turn) * piece.scale, up = std::sin(piece.turn) * piece.scale;
            const float height = piece.turn == 0 ? 1 : 0.55f;  // only what lies on the ground is turned, and that is seen from the side
            // Read from the right: the foot moves to the origin, then the picture is turned and
            // scaled about it and set down at its place. After a quarter turn at scale 1, its
            // right side points up at 0.55 of its length.
            const engine::Transform turned{across, up * height, -up, across * height, piece.place.x, piece.place.y};
            pictures_.push_back({&frame, turned * engine::Transform{1, 0, 0, 1, -foot.x, -foot.y}});
        }
    }

private:
    struct Picture {
        const engine::Frame* frame;
        engine::Transform place;
    };

    void draw(Canvas& canvas, const Paint& paint) override
    {
        Paint own = paint;
        for (const auto& [frame, place] : pictures_) {
            own.transform = paint.transform * place;
            canvas.picture(*frame, {0, 0, frame->size.width, frame->size.height}, own);
        }
    }
    std::vector<Picture> pictures_;
};

// The same luck for the same tile, whenever it comes into view.
class TileLuck {
public:
    // The last constant keeps tile 0, 0 from starting at state 0, which the shifts in upTo could
    // never leave.
    explicit TileLuck(const Tile& tile) : state_(std::uint32_t(tile.x) * 0x9E3779B1u ^ std::uint32_t(tile.y) * 0x85EBCA77u ^ 0x27D4EB2Fu) {}
    // Gives 0 to count - 1 and moves the state on, so an added or swapped call changes what later
    // calls for the tile return. A count of 0 would divide by zero.
    std::uint32_t upTo(std::uint32_t count)
    {
        state_ ^= state_ << 13;
        state_ ^= state_ >> 17;
        state_ ^= state_ << 5;
        return state_ % count;
    }
    float between(float least, float most) { return least + (most - least) * float(upTo(1000)) / 1000; }
    Vec2 around(Vec2 place, float x, float y)
    {
        const float right = between(-x, x);
        return {place.x + right, place.y + between(-y, y)};
    }
    std::string_view oneOf(Things things) { return things[upTo(std::uint32_t(things.size()))]; }

private:
    std::uint32_t state_;
};

constexpr std::array<std::string_view, 4> pines{"map_pine", "map_pine2", "map_pine3", "map_mixed"};
constexpr std::array<std::string_view, 4> leaves{"map_leaves", "map_leaves2", "map_leaves3", "map_mixed2"};
constexpr std::array<std::string_view, 5> mixed{"map_mixed", "map_mixed2", "map_pine", "map_leaves", "map_leaves3"};
constexpr std::array<std::string_view, 2> smallPines{"map_pine_small", "map_pine_sparse"};
constexpr std::array<std::string_view, 2> smallLeaves{"map_leaves_small", "map_leaves_sparse"};
constexpr std::array<std::string_view, 3> flowers{"map_flowers", "map_flowers2", "map_flowers3"};
constexpr std::array<std::string_view, 6> stones{"map_pebbles", "map_pebbles2", "map_rocks", "map_rocks2", "map_rocks3", "map_rocks4"};
constexpr std::array<std::string_view, 3> boulders{"map_boulder", "map_boulder2", "map_boulder3"};
constexpr std::array<std::string_view, 2> weeds{"map_plant", "map_plant2"};
constexpr std::array<std::string_view, 5> landmarks{"map_cairn", "map_monolith", "map_well", "map_oak", "map_ruin"};
constexpr std::array<std::string_view, 5> acres{"map_wheat", "map_barley", "map_greens", "map_vines", "map_fallow"};
constexpr std::array<std::string_view, 4> cottages{"map_cottage", "map_cottage2", "map_hut", "map_hut2"};
constexpr std::array<std::string_view, 3> clayHouses{"map_clay_house", "map_clay_house2", "map_hut"};
constexpr std::array<std::string_view, 3> palms{"map_palms", "map_palms2", "map_palms3"};

class Planter {
public:
    // The first matching case wins. The court comes before the neighbours, or its tiles next to a
    // building would become clearings or fields. Water or mountain beside a city ends in clearing,
    // which leaves water empty and gives a mountain tile stones at most.
    Planter(int map, const Tile& tile, Neighbour neighbour) : map_(map), tile_(tile), place_{float(tile.x), float(tile.y)}, luck_(tile)
    {
        const Terrain::Land land = Terrain::landAt(map_, tile.x, tile.y);
        if (neighbour == Neighbour::Wall)
            wall();
        else if (throneCourt::pavedAt(place_) > 0)
            court();
        else if (neighbour == Neighbour::City && land != Water && land != Mountain)
            farmland(land);
        else if (neighbour != Neighbour::None)
            clearing(land);
        else if (land == Mountain)
            mountains();
        else if (Terrain::hasTrees(map_, tile.x, tile.y))
            woods();
        else if (land == Grass)
            meadow();
        else if (land == Dry)
            heath();
        else if (land == Sand)
            beach();
        else
            sea();
    }
    std::vector<Piece> pieces;

private:
    // What a player sees as one wood is mostly of one kind.
    Things trees() const
    {
        // thicket reads the same noise, so small trees in a meadow match the wood next to them.
        // From -0.12 to 0.12 lies a belt of mixed trees.
        const float kind = noiseAt(21, place_, 7);
        return kind > 0.12f ? Things{pines} : kind < -0.12f ? Things{leaves} : Things{mixed};
    }
    Things thicket() const { return noiseAt(21, place_, 7) > 0 ? Things{smallPines} : Things{smallLeaves}; }

    void strew(Things things, std::uint32_t oneIn, float least = 0.9f, float most = 1.1f, bool isTurned = false)
    {
        // A miss costs one draw and a hit several, so changing oneIn also shifts what is strewn
        // after it on the tile.
        if (luck_.upTo(oneIn) != 0)
            return;
        const Vec2 place = luck_.around({}, 84, 40);
        const float scale = luck_.between(least, most);
        pieces.push_back({luck_.oneOf(things), place, scale, isTurned ? luck_.between(0, 2 * std::numbers::pi_v<float>) : 0});
    }

    void woods()
    {
        const Things kind = trees();
        for (const Vec2 corner : {Vec2{8, 34}, Vec2{-62, 4}, Vec2{66, 0}, Vec2{-4, -30}}) {
            const Vec2 place = luck_.around(corner, 26, 14);
            pieces.push_back({luck_.oneOf(luck_.upTo(6) == 0 ? Things{mixed} : kind), place, luck_.between(0.75f, 1.2f)});
        }
    }

    // Lower towards the plains, with pines in the valleys, and at the sea, which would show where a mountain's foot is cut.
    void mountains()
    {
        // map_mountain is listed twice, so it comes up in two of seven draws. The smaller mountain
        // below picks from the first three entries alone, so keep the ranges behind them.
        constexpr std::array<std::string_view, 7> all{
            "map_mountain", "map_mountain2", "map_mountain", "map_range", "map_range2", "map_range3", "map_range4"};
        int beside = 0, sea = 0;
        Vec2 inland;
        for (int dx = -1; dx <= 1; ++dx)
            for (int dy = -1; dy <= 1; ++dy) {
                const Terrain::Land land = Terrain::landAt(map_, tile_.x + dx, tile_.y + dy);
                beside += land == Mountain;
                if (land == Water) {
                    ++sea;
                    // Turns the step in tiles into a direction on the display and subtracts it, so
                    // inland points away from the water. Water at dx 1, dy 0 lies at (-1, -1),
                    // down to the left, and adds (1, 1).
                    inland = inland - Vec2{float(dy - dx), -float(dx + dy)};
                }
            }
        // The tile itself is counted in beside: a lone mountain gets about 0.81, one surrounded by
        // mountains 1.25.
        const float height = 0.75f + 0.5f * float(beside) / 9;
        if (luck_.upTo(5) == 0 || sea > 0) {
            for (int i = 0; i < 3; ++i) {
                // Dividing by sea averages the directions, and max covers a valley without water.
                // One water tile leaves a spread of 65 by 34; with eight, the most there can be,
                // the directions cancel out and 30 by 20 remains.
                const Vec2 place = luck_.around(inland * (24.0f / float(std::max(1, sea))), 70 - 5 * float(sea), 36 - 2 * float(sea));
                pieces.push_back({luck_.oneOf(pines), place, luck_.between(0.8f, 1)});
            }
            return;
        }
        const Vec2 place = luck_.around({}, 84, 42);
        const std::string_view picture = luck_.oneOf(all);
        pieces.push_back({picture, place, height * luck_.between(0.8f, 1.25f)});
        if (luck_.upTo(2) != 0)
            return;
        // Puts the second mountain on the other side of the first: a first at x 50 gives -60.
        const float side = place.x > 0 ? -110 : 110;
        const Vec2 beyond{place.x + side, place.y + luck_.between(-20, 30)};
        pieces.push_back({luck_.oneOf(Things{all}.first(3)), beyond, height * luck_.between(0.45f, 0.65f)});
    }

    // Rocks that nobody climbs, side by side.
    void wall()
    {
        constexpr std::array<std::string_view, 3> rocks{"WorldMapCityWall_1", "WorldMapCityWall_2", "WorldMapCityWall_3"};
        const Vec2 place = luck_.around({}, 16, 8);
        pieces.push_back({luck_.oneOf(rocks), place, luck_.between(0.95f, 1.2f)});
    }

    // Only what lies low.
    void clearing(Terrain::Land land)
    {
        if (land == Grass)
            strew(flowers, 3, 0.5f, 0.9f, true);
        else if (land == Sand)
            strew(weeds, 3, 0.7f, 1);
        if (land != Water)
            strew(stones, 4, 0.7f, 1);
    }

    // Thickets here, flowers there, open grass between them.
    void meadow()
    {
        // heath and beach read the same noise, so a wild patch can run on from one kind of land
        // into the next. From -0.15 to 0.15 the grass stays open but for the rare things at the
        // end.
        const float wild = noiseAt(22, place_, 4);
        if (wild > 0.15f) {
            strew(thicket(), 2, 0.75f, 1.1f);
            strew(thicket(), 2, 0.6f, 0.9f);
            strew(stones, 4, 0.8f, 1.1f);
        } else if (wild < -0.15f) {
            strew(flowers, 2, 0.6f, 1.2f, true);
            strew(flowers, 3, 0.5f, 0.9f, true);
        }
        strew(trees(), 12, 0.75f, 1);
        strew(boulders, 22, 0.7f, 1.1f);
        strew(landmarks, 50);
    }

    void heath()
    {
        strew(stones, 2, 0.8f, 1.2f);
        strew(weeds, 2, 0.7f, 1.1f);
        strew(noiseAt(22, place_, 4) > 0.1f ? thicket() : Things{stones}, 3, 0.7f, 1);
        strew(boulders, 8, 0.7f, 1.2f);
        strew(landmarks, 25);
    }

    void beach()
    {
        constexpr std::array<std::string_view, 4> groves{"map_palms", "map_palms2", "map_palms3", "map_oasis"};
        strew(weeds, 3, 0.7f, 1.1f);
        strew(stones, 4, 0.8f, 1.1f);
        strew(groves, noiseAt(22, place_, 4) > 0.1f ? 3 : 14, 0.8f, 1.1f);
    }

    // Ships keep to the open sea.
    void sea()
    {
        constexpr std::array<std::string_view, 3> ships{"map_ship", "map_boat", "map_boat"};
        for (const auto& [x, y] : {std::pair{-2, 0}, std::pair{2, 0}, std::pair{0, -2}, std::pair{0, 2}})
            if (Terrain::landAt(map_, tile_.x + x, tile_.y + y) != Water)
                return;
        strew(ships, 24, 0.9f, 1.1f);
    }

    // Stones at the court's corners, and fires on both sides of its ways.
    void court()
    {
        constexpr std::array<std::string_view, 3> monoliths{"map_monolith", "map_monolith2", "map_monolith3"};
        const ThroneSite& throne = L_Throne().front();
        // Steps from the throne. Where x equals y the way runs up and down the display, so fires
        // stand left and right; where x + y is near 0 it runs across, so they stand above and
        // below. At 1, 1 no case matches and the tile stays empty.
        const int x = tile_.x - throne.x, y = tile_.y - throne.y;
        if (std::abs(x) + std::abs(y) == 2 && x * y == 0)
            pieces.push_back({luck_.oneOf(monoliths), {0, 0}, 1.2f});
        else if (x == y && x != 1)  // there the throne's name is written
            pieces = {{"map_brazier", {-74, 0}}, {"map_brazier", {74, 0}}};
        else if (std::abs(x + y) <= 1)
            pieces = {{"map_brazier", {0, 50}}, {"map_brazier", {0, -44}}};
    }

    // Acres that share their hedges, a quarter of a tile each. Neighbours often grow the same, and meadows lie between them.
    void farmland(Terrain::Land land)
    {
        const bool isDesert = land == Sand, isBeach = isDesert && isNearWater();
        for (const Vec2 quarter : {Vec2{0, 32}, Vec2{-64, 0}, Vec2{64, 0}, Vec2{0, -32}}) {
            // Noise and crop are read at the quarter's own spot, in fractions of a tile, so acres
            // that meet across a tile border are judged by places close together.
            const Vec2 at = MapGrid::tilesAt(MapGrid::placeOf(tile_) + quarter);
            if (!isBeach && noiseAt(23, at, 1.3f) + 0.7f * noiseAt(25, at, 0.6f) > -0.04f) {
                pieces.push_back({cropAt(at), quarter});
                continue;
            }
            // 0 and 1 build a house, 2 to 4 plant greenery, 5 to 7 leave the quarter open. On a
            // beach all four quarters come here.
            const std::uint32_t luck = luck_.upTo(8);
            if (luck < 2)
                pieces.push_back(
                    {luck_.oneOf(isDesert ? Things{clayHouses} : Things{cottages}), luck_.around(quarter, 10, 4), luck_.between(0.85f, 1)});
            else if (luck < 5)
                pieces.push_back({luck_.oneOf(isDesert ? Things{palms} : thicket()), luck_.around(quarter, 16, 8), luck_.between(0.6f, 0.9f)});
        }
    }

    bool isNearWater() const
    {
        for (int dx = -1; dx <= 1; ++dx)
            for (int dy = -1; dy <= 1; ++dy)
                if (Terrain::landAt(map_, tile_.x + dx, tile_.y + dy) == Water)
                    return true;
        return false;
    }

    int map_;
    Tile tile_;
    Vec2 place_;
    TileLuck luck_;
};

NodePtr<> makeScenery(int map, const Tile& tile, Neighbour neighbour)
{
    Planter planter{map, tile, neighbour};
    if (planter.pieces.empty())
        return nullptr;
    // Where its foremost piece stands, so that it hides only what is behind that.
    const float foot = std::ranges::min(planter.pieces, {}, [](const Piece& piece) { return piece.place.y; }).place.y;
    // Pieces at 34 and -30 give a foot of -30: they move to 64 and 0 while the node goes down by
    // 30. Nothing shifts on the map, but the node's depth is now that of its lowest piece.
    for (Piece& piece : planter.pieces)
        piece.place.y -= foot;
    auto scenery = std::make_unique<Scenery>(std::move(planter.pieces));
    scenery->setPosition(MapGrid::placeOf(tile) + Vec2{0, foot});
    return scenery;
}

}

int depthAt(Vec2 mapPos)
{
    // Counts down from the map's upper edge in steps of 8: 100 below it gives 12, 108 gives 13.
    // Nodes within one step share an order.
    return int(MapGrid::mapSize.height - mapPos.y) / 8;
}

Rect standingRoom(const Rect& view)
{
    constexpr float around = 140;  // beside the view, nodes stand ready
    constexpr float below = 220;   // towers reach up into it
    // Y grows upwards, so the room below starts at a lower y. A view of 1000 by 600 at 0, 0
    // becomes 1280 by 960 at -140, -220.
    return {view.x - around, view.y - below, view.width + 2 * around, view.height + below + around};
}

std::string_view cropAt(Vec2 tiles)
{
    // Noise 0 gives 2.5, cut to 2, which is map_greens; 0.5 gives 5, which clamp brings back to 4,
    // the last acre.
    const int crop = int(2.5f + 5 * noiseAt(24, tiles, 0.9f));
    return acres[std::size_t(std::clamp(crop, 0, int(acres.size()) - 1))];
}

// bare must hold all tiles wanted now, as the others are removed. A tile whose neighbour changed
// loses its scene in the first pass and is planted anew in the second.
void SceneryInView::show(const std::map<Tile, Neighbour>& bare)
{
    std::erase_if(scenes_, [&](auto& entry) {
        const auto there = bare.find(entry.first);
        const bool goes = there == bare.end() || there->second != entry.second.neighbour;
        // The entry has only a pointer to a child of among_, so the node must be taken out before
        // the entry is forgotten.
        if (goes && entry.second.node)
            entry.second.node->remove();
        return goes;
    });
    constexpr int belowCity = 24;  // fields lie under the walls of the city behind them
    // Tiles with an entry are left alone, even those without a node, so land that turned out bare
    // isn't planted again on each call.
    for (const auto& [tile, neighbour] : bare)
        if (const auto [entry, isNew] = scenes_.try_emplace(tile, Scene{neighbour}); isNew)
            if (NodePtr<> scenery = makeScenery(map_, tile, neighbour)) {
                // Worked out before the scenery is moved away. 24 steps of depthAt set fields as
                // far back as something 192 further up the map.
                const int order = depthAt(scenery->position()) - (neighbour == Neighbour::City ? belowCity : 0);
                entry->second.node = &among_.addChild(std::move(scenery), order);
            }
}
