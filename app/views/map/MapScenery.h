#pragma once

#include "app/logic/world/Tile.h"
#include "engine/using.h"

#include <string_view>

// What grows and lies on a tile of the map on which nobody has built: woods, mountains, meadows, and beside a city its fields.
// Nothing where the land is bare.
enum class Neighbour { None, Something, City };
NodePtr<> makeScenery(const Tile& tile, Neighbour neighbour);
std::string_view cropAt(engine::Vec2 tiles);  // the picture of an acre, a quarter of a tile
