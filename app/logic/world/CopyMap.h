#pragma once

#include <array>

// Small lands for whoever needs one of his own, such as the chapters of the trials. Each is a piece of the world, whose tiles are
// counted anew: so it looks and is drawn as the land that players know.
namespace CopyMap {

struct Place {
    int x, y;
};
constexpr int size = 22;  // tiles in each direction
constexpr Place home{15, 5}, firstView{12, 4};

constexpr std::array corners{
    Place{72, 206},   // meadows at the foot of the mountains
    Place{246, 6},    // woods by the sea
    Place{210, 56},   // dry land
    Place{254, 266},  // a valley
    Place{164, 198},  // heath
    Place{264, 28},   // an island
};
constexpr int lands = int(corners.size());  // "copymap_1" to "copymap_6"

}
