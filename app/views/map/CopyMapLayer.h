#pragma once

#include "app/logic/world/Tile.h"
#include "app/views/main/WorldMapView.h"
#include "app/views/map/MapScenery.h"
#include "engine/base/Signal.h"
#include "engine/using.h"

#include <map>
#include <optional>
#include <set>
#include <span>

class CitiesLayer;
class LandView;
namespace tutorial {
class BlockDataPB;
}

// A small land of its own on the tiles of the world map, with the player's city and a wall of rocks around it. Nothing is asked
// of the host: whatever else stands there comes from whoever opens it.
class CopyMapLayer final : public WorldMapView {
public:
    explicit CopyMapLayer(int land);  // 1 to CopyMap::lands

    CitiesLayer& put(const tutorial::BlockDataPB& block);  // on its own tile
    void addPath(std::span<const Vec2> dots);  // the woods give way to it
    Node& objects() { return *objects_; }      // sorted by depthAt
    static Tile home();
    Vec2 mapPosFromTilePos(const Tile& tile) const;
    engine::Signal<const Tile&>& interactPosition() { return interactPosition_; }  // a tile was tapped; a drag taps none

    void jumpToTilePos(const tutorial::MapPointPB& tile) override;
    void jumpToHome() override;
    void gotoArmyPos(std::int64_t /*queueID*/) override {}
    void glideTo(const Tile& tile);

private:
    void onEnter() override;
    void tapAt(Vec2 place);
    Tile tileAt(Vec2 place) const;
    void showNearby();
    Neighbour neighbourOf(int x, int y) const;

    const Vec2 corner_;  // of this piece of the world
    LandView* land_;
    Node* paths_;
    Node* objects_;
    Node* plates_;
    std::optional<SceneryInView> scenery_;
    std::map<Tile, Neighbour> built_;
    std::set<Tile> trodden_;
    std::optional<Vec2> shownAt_;
    engine::Signal<const Tile&> interactPosition_;
};
