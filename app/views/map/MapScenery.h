#pragma once

#include "app/logic/world/Tile.h"
#include "engine/using.h"

#include <map>
#include <string_view>

enum class Neighbour { None, Something, City, Wall };  // beyond the wall a small map has no tiles

// Scenery on the tiles of a map on which nobody has built: woods, mountains, meadows, and beside a city its fields.
// Only what the player sees exists, among everything that stands there.
class SceneryInView {
public:
    SceneryInView(Node& among, int map) : among_(among), map_(map) {}  // a map of Terrain
    void show(const std::map<Tile, Neighbour>& bare);

private:
    struct Scene {
        Neighbour neighbour;
        Node* node = nullptr;  // nothing where the land is bare, too
    };
    Node& among_;
    int map_;
    std::map<Tile, Scene> scenes_;
};

int depthAt(Vec2 mapPos);          // whatever stands further down hides what is behind it
Rect standingRoom(const Rect& view);  // everything that reaches into the view stands there
std::string_view cropAt(engine::Vec2 tiles);  // the picture of an acre, a quarter of a tile
