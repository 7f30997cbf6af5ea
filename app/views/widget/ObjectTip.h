#pragma once

#include "engine/Geometry.h"
#include "engine/using.h"

class PveEquipCell;

// The tip about an object, beside the place that was tapped. The level is that of a hero or a skill.
void showObjectTip(int objID, Vec2 point, int level = 0);
void showObjectTip(const PveEquipCell& cell, int level);
