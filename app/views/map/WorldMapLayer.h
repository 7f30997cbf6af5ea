#pragma once

#include "app/component/events/WorldEvents.h"
#include "app/views/main/WorldMapView.h"
#include "app/views/map/CitiesLayer.h"
#include "app/views/march/MarchLine.h"
#include "engine/using.h"
#include "engine/widget/ScrollView.h"

#include <map>
#include <optional>
#include <set>

struct MapMark;

// The world map: land, what stands on it, and who marches across. Only what the player sees exists as nodes. It asks the
// host for the land around whatever lies in the middle.
class WorldMapLayer final : public WorldMapView {
public:
    explicit WorldMapLayer(const WorldMapWish& wish);

    void jumpToTilePos(const tutorial::MapPointPB& tile) override;
    void jumpToHome() override;
    void gotoArmyPos(std::int64_t queueID) override;

private:
    void onEnter() override;
    void onExit() override;

    void scrolled();
    void keepInside();
    void askForLand();
    void refreshHomeArrow();
    Tile middle() const;

    void mapdataCallBack(const event_worldmap_data& news);
    void showNearby();  // what came into view or left it
    void showMarks();
    bool show(const Tile& tile);
    bool isShaded(const Tile& tile) const;  // something large stands beside it, and trees would hide it

    void showMarches();
    void showMarch(const MarchPtr& march);
    void fight();

    void interactPosition(const Tile& tile);

    MainLayer& mainLayer_;
    std::optional<tutorial::MapPointPB> start_;
    int kingdom_;
    ScrollView* scroll_ = nullptr;
    Node* objects_ = nullptr;
    Node* lines_ = nullptr;
    Node* plates_ = nullptr;
    std::map<Tile, NodeRef<CitiesLayer>> cities_;
    std::map<Tile, Node*> scenery_;  // nothing for bare land
    std::map<const MapMark*, NodeRef<>> marks_;
    std::map<std::int64_t, MarchLine*> marches_;
    std::set<std::int64_t> fighting_;
    std::optional<Vec2> shownAt_;      // when the nodes were last chosen
    std::optional<Vec2> askedAt_;      // when the host was last asked
    std::optional<Tile> told_;         // what the position bar says
    NodeRef<> light_;
    bool keepsInside_ = false;
};
