/*
 * Shows one of the small lands: views of places, trodden paths, and scenery around them. Tiles
 * here count from 0 at the land's corner, while MapGrid counts on the great map, so
 * mapPosFromTilePos() adds corner_ and tileAt() takes it off again. put() and addPath() record
 * which tiles are taken and clear shownAt_, the point for which scenery was last laid out; the
 * next scroll, jump or entry then leads to showNearby(), which lays it out anew.
 */
#include "app/views/map/CopyMapLayer.h"

#include "app/logic/world/CopyMap.h"
#include "app/logic/world/Terrain.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/map/CitiesLayer.h"
#include "app/views/map/LandView.h"
#include "app/views/map/MapGrid.h"
#include "app/views/map/MapGround.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

const CopyMap::Place& cornerOf(int land)
{
    // Lands are numbered from 1: land 2 is index 1, and 0 gives the first one.
    return CopyMap::corners[std::size_t(std::clamp(land, 1, CopyMap::lands) - 1)];
}

Tile tileOf(const CopyMap::Place& place)
{
    return {playerMgr().GetKingdom(), place.x, place.y};
}

}

CopyMapLayer::CopyMapLayer(int land) : corner_{float(cornerOf(land).x), float(cornerOf(land).y)}
{
    setName("copymap");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    constexpr float last = CopyMap::size - 1, beforeWall = 1;
    // The area given to the view lies one tile within the land on either side: with a size of 30,
    // `last` is 29 and the area is 27 wide.
    land_ = &add<LandView>(Rect{corner_.x + beforeWall, corner_.y + beforeWall, last - 2 * beforeWall, last - 2 * beforeWall}, [this](Vec2 place) {
        tapAt(place);
    });
    land_->ground().setEnd({corner_.x, corner_.y, last, last});
    // Added in this order, so that paths lie below objects and plates on top.
    paths_ = &land_->content().add<Node>();
    objects_ = &land_->content().add<Node>();
    plates_ = &land_->content().add<Node>();
    scenery_.emplace(*objects_, Terrain::firstMap);
    keep(land_->scrolled().connect([this] {
        if (!shownAt_ || (land_->shownPoint() - *shownAt_).length() > LandView::nodesFor)
            showNearby();
    }));
    // Zooming changes how much is seen, so the next scroll lays out the scenery whatever the
    // distance.
    keep(land_->zoomed().connect([this] { shownAt_.reset(); }));

    tutorial::BlockDataPB block = worldMapMgr().ConstructHomeBlockData();
    *block.mutable_point() = home().point();
    CitiesLayer& city = put(block);
    city.setName("home");
    if (Node* const dome = city.find("dome"))  // nobody attacks it here
        dome->remove();
}

Tile CopyMapLayer::home()
{
    return tileOf(CopyMap::home);
}

void CopyMapLayer::onEnter()
{
    // Whoever jumped before entering, with nothing put since, keeps that view.
    if (!shownAt_)
        jumpToTilePos(tileOf(CopyMap::firstView).point());
}

Vec2 CopyMapLayer::mapPosFromTilePos(const Tile& tile) const
{
    return MapGrid::placeOf(corner_ + Vec2{float(tile.x), float(tile.y)});
}

CitiesLayer& CopyMapLayer::put(const tutorial::BlockDataPB& block)
{
    const Tile tile{block.point()};
    const Vec2 place = mapPosFromTilePos(tile);
    auto& view = objects_->addChild(
        std::make_unique<CitiesLayer>(std::make_shared<BlockData>(std::make_shared<tutorial::BlockDataPB>(block)), *plates_), depthAt(place));
    view.setPosition(place);
    // The constructor placed the plate before the view had its position.
    view.refreshPlate();
    view.onTap([this, place] { tapAt(place); });
    built_[tile] = view.block().GetBlockCate() == MapBlockCate::Block_City ? Neighbour::City : Neighbour::Something;
    shownAt_.reset();
    return view;
}

void CopyMapLayer::addPath(std::span<const Vec2> dots)
{
    for (const Vec2 dot : dots) {
        Image& picture = paths_->add<Image>("brown_dot");
        picture.setPosition(dot);
        picture.setScale({0.9f, 0.55f});  // it lies on the ground
        trodden_.insert(tileAt(dot));
    }
    shownAt_.reset();
}

Tile CopyMapLayer::tileAt(Vec2 place) const
{
    // Rounds to the nearest tile and may fall outside the land, which tapAt() checks.
    const Vec2 at = MapGrid::tilesAt(place) - corner_;
    return tileOf({int(std::lround(at.x)), int(std::lround(at.y))});
}

void CopyMapLayer::tapAt(Vec2 place)
{
    const Tile tile = tileAt(place);
    if (land_->isMoving() || std::min(tile.x, tile.y) < 0 || std::max(tile.x, tile.y) >= CopyMap::size)
        return;
    land_->light(mapPosFromTilePos(tile), 1, [this, tile] { interactPosition_.dispatch(tile); });
}

void CopyMapLayer::jumpToTilePos(const tutorial::MapPointPB& tile)
{
    // A scroll still under way would carry the view off from the point.
    land_->stopScrolling();
    land_->showPoint(mapPosFromTilePos(Tile{tile}));
    showNearby();
}

void CopyMapLayer::jumpToHome()
{
    jumpToTilePos(home().point());
}

void CopyMapLayer::glideTo(const Tile& tile)
{
    land_->showPoint(mapPosFromTilePos(tile), 700ms);
}

Neighbour CopyMapLayer::neighbourOf(int x, int y) const
{
    if (std::min(x, y) < 0 || std::max(x, y) >= CopyMap::size)
        return Neighbour::Wall;
    if (trodden_.contains(tileOf({x, y})))
        return Neighbour::Something;
    Neighbour found = Neighbour::None;
    // The eight tiles around count, too: a city at (6, 4) is a neighbour of (5, 5), one at (7, 5)
    // is not. Where several are near, the highest value of the enum wins.
    for (const auto& [tile, kind] : built_)
        if (std::abs(tile.x - x) <= 1 && std::abs(tile.y - y) <= 1)
            found = std::max(found, kind);
    return found;
}

void CopyMapLayer::showNearby()
{
    const Rect view = shownArea(*land_);
    shownAt_ = view.middle();
    std::map<Tile, Neighbour> bare;
    MapGrid::forTilesIn(standingRoom(view), [&](int column, int row) {
        // The scenery's keys are of the great map, the lookups of this land: with the corner at
        // 100, column 103 is x = 3.
        const int x = column - int(corner_.x), y = row - int(corner_.y);
        if (!built_.contains(tileOf({x, y})))
            bare.emplace(Tile{0, column, row}, neighbourOf(x, y));
    });
    scenery_->show(bare);
}
