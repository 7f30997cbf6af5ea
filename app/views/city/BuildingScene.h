#pragma once

#include "app/constant/ObjectId.h"
#include "engine/node/Node.h"
#include "engine/using.h"

// A building among those who work there: `img_yard` and `img_building` of a layout, such as "building_scene".
void showBuildingScene(const Node& layout, int kind, int level);
void showBuildingScene(const Node& layout, ObjectId building);  // as it stands in the player's city
