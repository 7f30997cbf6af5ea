/*
 * Keeps nodes for the tiles around the view and gives the rest to the scenery. show drops what has
 * left the area, then asks for the block of each tile in it: one that counts as there gets or
 * refreshes a CitiesLayer, a bare one goes to the scenery with what stands next to it. Blocks come
 * from worldMapMgr first and from found_ second. News of vanished blocks must pass through
 * removeGone, since show leaves the old node of an emptied tile standing.
 */
#include "app/views/map/MapCitiesLayer.h"

#include "app/models/world/CrossServerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/map/MapGrid.h"
#include "app/views/map/MapGround.h"
#include "app/views/map/MapMark.h"
#include "app/views/map/MapScenery.h"
#include "app/views/march/PlaceView.h"
#include "engine/base/LookUp.h"
#include "engine/widget/Image.h"

bool isThere(const BlockPtr& block)
{
    return block && !block->isIdle() && block->GetBlockCate() != MapBlockCate::Block_ProtectBlock;
}

MapCitiesLayer::MapCitiesLayer(int kingdom, Node& plates, std::function<void(const Tile&)> tapped)
    : kingdom_(kingdom), plates_(plates), tapped_(std::move(tapped)), scenery_(*this, crossServerMgr().map())
{}

CitiesLayer* MapCitiesLayer::at(const Tile& tile) const
{
    const auto city = cities_.find(tile);
    return city == cities_.end() ? nullptr : city->second.get();
}

// The throne names its occupant beside its owner, so either id counts.
void MapCitiesLayer::refreshPlatesOf(std::int64_t player)
{
    for (const auto& [tile, city] : cities_)
        if (city && (city->block().ownerID() == player || city->block().data().thronedata().occupantkingid() == player))
            city->refreshPlate();
}

void MapCitiesLayer::refreshPlates()
{
    for (const auto& [tile, city] : cities_)
        if (city)
            city->refreshPlate();
}

void MapCitiesLayer::removeGone(const std::vector<tutorial::MapPointPB>& tiles)
{
    for (const auto& point : tiles) {
        const Tile tile{point};
        const BlockPtr block = worldMapMgr().GetPointData(tile);
        if (const auto city = cities_.find(tile); city != cities_.end() && !isThere(block)) {
            // The map no longer has a block that counts here, so the kind is read from the node's
            // own. A monster's node is left to its death animation while its entry goes at once,
            // which frees the tile for something new.
            if (city->second && city->second->block().GetBlockCate() == MapBlockCate::Block_Monster) {
                city->second->playDeathAnimation();
                trodden_.insert(tile);
            } else if (city->second) {
                city->second->remove();
            }
            cities_.erase(city);
        }
    }
}

// Nothing large grows beside what the player wants to see and to tap.
Neighbour MapCitiesLayer::neighbourOf(const Tile& tile) const
{
    Neighbour found = Neighbour::None;
    for (int dx = -1; dx <= 1; ++dx)
        for (int dy = -1; dy <= 1; ++dy) {
            const Tile other{kingdom_, tile.x + dx, tile.y + dy};
            const BlockPtr block = blockAt(other);
            if (!isThere(block) && !trodden_.contains(other))
                continue;
            // A city outweighs the rest, so the search ends with it.
            if (block && block->GetBlockCate() == MapBlockCate::Block_City)
                return Neighbour::City;
            // x and y grow down the screen, so -1,-1 is the tile straight behind. The diagonals
            // 1,1 and 1,-1 and -1,1 count for nothing unless a city or a throne site stands there.
            const bool isClose = dx == 0 || dy == 0 || dx + dy == -2;  // beside it, or straight behind
            if (isClose || (block && block->isThroneSite()))
                found = Neighbour::Something;
        }
    return found;
}

bool MapCitiesLayer::isHiddenBehind(Vec2 place) const
{
    return std::ranges::any_of(cities_, [place](const auto& entry) {
        const Vec2 away = MapGrid::placeOf(entry.first) - place;
        return entry.second && std::abs(away.x) < 96 && std::abs(away.y) < 80;
    });
}

std::vector<DrawnLand::Garden> MapCitiesLayer::gardensIn(const Rect& view) const
{
    // A garden whose middle lies out of view may still reach into it.
    constexpr float beside = largestGarden * MapGrid::tileSize.width;
    std::vector<DrawnLand::Garden> gardens;
    MapGrid::forTilesIn({view.x - beside, view.y - beside, view.width + 2 * beside, view.height + 2 * beside}, [&](int x, int y) {
        const BlockPtr block = blockAt({kingdom_, x, y});
        if (const float radius = block ? gardenOf(*block) : 0; radius > 0)
            gardens.push_back({{float(x), float(y)}, radius});
    });
    return gardens;
}

void MapCitiesLayer::alsoShow(const std::vector<BlockPtr>& found)
{
    // The new list replaces the earlier one, and none of its blocks may be null.
    found_.clear();
    for (const BlockPtr& block : found)
        found_[Tile{block->GetPoint()}] = block;
}

BlockPtr MapCitiesLayer::blockAt(const Tile& tile) const
{
    // Even an idle block known to the map hides one from found_, as just a missing one falls
    // through.
    if (BlockPtr known = worldMapMgr().GetPointData(tile))
        return known;
    return lookUp(found_, tile, nullptr);
}

// False makes the tile bare for the scenery. A city still without its city data is false too, but
// neighbourOf includes the tile itself and so answers City there.
bool MapCitiesLayer::show(const Tile& tile)
{
    const BlockPtr block = blockAt(tile);
    if (!isThere(block))
        return false;
    // A city waits for its lord.
    if (block->GetBlockCate() == MapBlockCate::Block_City && !block->GetCityData())
        return false;
    auto& city = cities_[tile];
    if (city) {
        city->refreshLayer(block);
        return true;
    }
    auto view = std::make_unique<CitiesLayer>(block, plates_);
    view->setPosition(MapGrid::placeOf(tile));
    view->refreshPlate();
    view->onTap([this, tile] { tapped_(tile); });
    city = addChild(std::move(view), depthAt(MapGrid::placeOf(tile)));
    return true;
}

// What only this player sees. It may come, go or move at any time.
void MapCitiesLayer::showMarks()
{
    for (const MapMark* const mark : MapMark::all()) {
        const auto place = mark->find();
        NodeRef<>& node = marks_[mark];
        if (!place || place->kingdom() != kingdom_) {
            if (node)
                node->remove();
            continue;
        }
        const Tile tile{*place};
        if (!node) {
            Node& picture = add<Image>(mark->picture);
            picture.setName(std::string{mark->name});
            picture.setAnchor({0.5f, 0.3f});
            picture.onTap(mark->tap);
            node = picture;
        }
        node->setPosition(MapGrid::placeOf(tile));
        node->setOrder(depthAt(MapGrid::placeOf(tile)) + 1);
    }
}

void MapCitiesLayer::show(const Rect& view)
{
    const Rect area = standingRoom(view);
    // Entries whose node has gone on its own leave as well, so that show can make a new one.
    std::erase_if(cities_, [&](auto& entry) {
        if (entry.second && !area.contains(MapGrid::placeOf(entry.first)))
            entry.second->remove();
        return !entry.second || !area.contains(MapGrid::placeOf(entry.first));
    });
    // Out of view, woods may grow there again.
    std::erase_if(trodden_, [&](const Tile& tile) { return !area.contains(MapGrid::placeOf(tile)); });
    std::map<Tile, Neighbour> bare;
    MapGrid::forTilesIn(area, [&](int x, int y) {
        const Tile tile{kingdom_, x, y};
        if (tile.isOnMap() && !show(tile))
            bare.emplace(tile, neighbourOf(tile));
    });
    scenery_.show(bare);
}
