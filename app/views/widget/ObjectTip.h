#pragma once

#include "engine/Geometry.h"
#include "engine/using.h"

#include <string>

class PveEquipCell;

// The tip about an object, beside the place that was tapped. The level is that of a hero or a skill; the name stands in place
// of the object's own.
void showObjectTip(int objID, Vec2 point, int level = 0, const std::string& name = {});
void showObjectTip(const PveEquipCell& cell, int level);
