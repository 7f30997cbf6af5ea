#pragma once

// The land of every kingdom. It follows from the place alone, so host, map and small map agree without a file.
namespace Terrain {

enum class Land { Water, Sand, Grass, Dry, Mountain };

Land landAt(int x, int y);     // outside of the map the sea
bool hasTrees(int x, int y);   // woods give way to whatever is built among them
bool isOpen(int x, int y);     // may something stand there?

}
