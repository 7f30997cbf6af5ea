#pragma once

#include "app/logic/world/Tile.h"
#include "engine/node/Node.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>
#include <optional>

class MainLayer;

// Views of the world map that the main screen shows and asks. Who builds them says so with MakerOf:
//
//     const MakerOf<WorldMapWish, WorldMapView> map{[](const WorldMapWish& wish) { return std::make_unique<MapLayer>(wish); }};
class WorldMapView : public engine::Node {
public:
    virtual void jumpToTilePos(const tutorial::MapPointPB& tile) = 0;
    virtual void jumpToHome() = 0;
    virtual void gotoArmyPos(std::int64_t queueID) = 0;
    virtual bool isInView(const Tile& /*tile*/) const { return false; }
};
struct WorldMapWish {
    MainLayer& mainLayer;
    std::optional<tutorial::MapPointPB> tile;  // nothing: the own city
    int copyMap = 0;                           // one of the small lands in place of the world
};

// The upper edge there. It can hide all bars to show more of the map.
class WorldMapHeader : public engine::Node {
public:
    virtual engine::Node* getGoldImg() const = 0;
    virtual void checkWorldHide() = 0;  // brings hidden bars back
};
struct WorldMapHeaderWish {
    MainLayer& mainLayer;
};

// Says which point lies in the middle.
class WorldMapPosition : public engine::Node {
public:
    virtual void setPos(const tutorial::MapPointPB& tile) = 0;
    virtual std::optional<tutorial::MapPointPB> getPos() const = 0;
    virtual void startIndicator() = 0;  // land was asked for
    virtual void stopIndicator() = 0;
};
struct WorldMapPositionWish {
    MainLayer& mainLayer;
};
