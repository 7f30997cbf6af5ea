#pragma once

#include <utility>

// The land of the kingdoms. It follows from the map's number and the place alone, so host, map and small map agree without a file.
namespace Terrain {

enum class Land { Water, Sand, Grass, Dry, Mountain };

// Neighbouring kingdoms have different maps. Chapters are always fought on the first.
inline constexpr int firstMap = 0;
inline constexpr int maps = 6;

Land landAt(int map, int x, int y);    // outside of the map the sea
bool hasTrees(int map, int x, int y);  // woods give way to whatever is built among them
bool isOpen(int map, int x, int y);    // may something stand there?

// Where people live who would live at this place of the first map: each map is turned around its throne.
std::pair<int, int> settledAt(int map, int x, int y);

}
