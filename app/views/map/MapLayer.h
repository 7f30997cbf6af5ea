#pragma once

#include "app/component/events/WorldEvents.h"
#include "app/views/main/WorldMapView.h"
#include "app/views/map/LandView.h"
#include "app/views/map/MapCitiesLayer.h"
#include "app/views/map/MarchesOnMap.h"
#include "engine/using.h"

#include <optional>

// The world map: land, what stands on it, and who marches across. Only what the player sees exists as nodes. It asks the
// host for the land around whatever lies in the middle.
class MapLayer final : public WorldMapView {
public:
    explicit MapLayer(const WorldMapWish& wish);

    void jumpToTilePos(const tutorial::MapPointPB& tile) override;
    void jumpToHome() override;
    void gotoArmyPos(std::int64_t queueID) override;
    bool isInView(const Tile& tile) const override;

private:
    void onEnter() override;
    void onExit() override;

    void scrolled();
    void askForLand();
    void hearBird();
    void refreshHomeArrow();
    Tile middle() const;

    void mapdataCallBack(const event_worldmap_data& news);
    void showNearby();  // what came into view or left it
    void interactPosition(const Tile& tile);

    MainLayer& mainLayer_;
    std::optional<tutorial::MapPointPB> start_;
    int kingdom_;
    LandView* scroll_ = nullptr;
    MapCitiesLayer* objects_ = nullptr;
    MarchesOnMap* marches_ = nullptr;
    std::optional<Vec2> shownAt_;  // when the nodes were last chosen
    std::optional<Vec2> askedAt_;  // when the host was last asked
    std::optional<Tile> told_;     // what the position bar says
    engine::Listener resized_;
    engine::Listener nextBird_;
};
