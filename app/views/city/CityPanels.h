#pragma once

#include "app/constant/ObjectId.h"
#include "engine/node/Node.h"

#include <functional>

class CityHost;

// What a tap on the city's ground opens. The building screens put themselves here:
//
//     const CityPanels::Ring ring{[](const RingTarget& target, CityHost& host) { ... }};
struct RingTarget {
    ObjectId building{};
    int posTag = 0;       // of its block
    int targetID = 0;     // the kind into which it may be rebuilt, or 0
    int racetype = 0;
    bool isMainCity = false;
    bool isMaxLevel = false;
};

namespace CityPanels {

// Answers the ring of actions round a building; nothing when one is open already. The city puts it beside the building.
using MakeRing = std::function<engine::NodePtr<>(const RingTarget& target, CityHost& host)>;
// Opens the list of what may be built on an empty block. `wanted` is the kind that a task asks for, or 0.
using ShowBuildingList = std::function<void(bool isInner, int posTag, int wanted, CityHost& host)>;

inline MakeRing makeRing;
inline ShowBuildingList showBuildingList;

struct Ring {
    explicit Ring(MakeRing make) { makeRing = std::move(make); }
};
struct BuildingList {
    explicit BuildingList(ShowBuildingList show) { showBuildingList = std::move(show); }
};

}
