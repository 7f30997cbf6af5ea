#pragma once

#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"
#include "app/logic/city/BuildingLogic.h"

#include <vector>

// A building that the player thinks of: a new one on an empty block, or one of another people in place of one that stands.
struct BuildPlan {
    int kind = 0;
    int block = 0;   // tag of its ground
    ObjectId old{};  // what it takes the place of; nothing for a new one

    bool isRebuild() const { return static_cast<bool>(old); }
    BuildingLogic::UpgradeCheck check() const;
    bool isMaxCount() const;  // the city may not have another one
    void order(ProductionMode mode) const;  // and goes back to the city

    bool operator==(const BuildPlan&) const = default;
};

// Kinds of buildings for a block inside or outside of the wall; what can be built now comes first. The buildings of other
// peoples are never built new.
std::vector<int> newKinds(const CityView& city, bool isInner);
