#pragma once

#include "app/constant/ObjectId.h"

// What the building screens want opened that other features show (see MakerOf).

struct PropWish {  // the ways to get an item
    int item;
};
struct WallDefenceWish {  // who stands on the wall
    ObjectId wall;
};
struct WallProsperityWish {
    ObjectId wall;
};
struct CastleGiftsWish {  // the gifts for the castle's levels, as a page of the castle's screen
    ObjectId castle;
};
