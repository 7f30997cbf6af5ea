#pragma once

#include "app/constant/ObjectId.h"

class CityHost;

// Wishes of the city and its building screens for what shall open (see MakerOf).

struct BuildingDetailWish {
    ObjectId building;
};
struct FastUpgradeWish {
    ObjectId building;
};
struct LongUpgradeWish {  // the same with all that it takes, from the head of a building's screen
    ObjectId building;
};
struct NewBuildingWish {  // what could stand on an empty block
    bool isInner;
    int block;
    int wanted;  // by a task; 0: nothing
};
struct PeopleWish {  // whose the castle shall be
    ObjectId castle;
    int block;
    CityHost& host;
};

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
