#pragma once

#include "app/views/map/CitiesLayer.h"
#include "app/views/map/MapGround.h"
#include "app/views/map/MapScenery.h"
#include "engine/using.h"

#include <functional>
#include <map>
#include <set>
#include <vector>

struct MapMark;

bool isThere(const BlockPtr& block);  // more than land

// Everything that stands on the map: cities, fields, monsters, trees. Only what the player sees exists as nodes.
class MapCitiesLayer final : public Node {
public:
    MapCitiesLayer(int kingdom, Node& plates, std::function<void(const Tile&)> tapped);

    void show(const Rect& view);  // and no longer what has left it
    void alsoShow(const std::vector<BlockPtr>& found);  // where the map knows nothing yet
    void showMarks();
    void removeGone(const std::vector<tutorial::MapPointPB>& tiles);
    void refreshPlatesOf(std::int64_t player);
    void refreshPlates();
    std::vector<DrawnLand::Garden> gardensIn(const Rect& view) const;
    bool isHiddenBehind(Vec2 place) const;  // whether something stands where a button would cover it
    CitiesLayer* at(const Tile& tile) const;  // nothing out of view

private:
    bool show(const Tile& tile);
    BlockPtr blockAt(const Tile& tile) const;
    Neighbour neighbourOf(const Tile& tile) const;

    int kingdom_;
    Node& plates_;
    std::function<void(const Tile&)> tapped_;
    std::map<Tile, NodeRef<CitiesLayer>> cities_;
    std::map<Tile, BlockPtr> found_;
    std::set<Tile> trodden_;  // where monsters have fallen: no wood springs up before the player's eyes
    SceneryInView scenery_;
    std::map<const MapMark*, NodeRef<>> marks_;
};
