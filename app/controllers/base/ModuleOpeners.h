#pragma once

#include <cstdint>
#include <functional>

// Jumps to a feature that an item, a reward or a button names.
namespace generalUtil {

bool checkGoldEnough(std::int64_t gold);
void jumpToAlliance();           // the own one, or where one finds one
void openModuleById(int module);  // a moduleID, or a kind of building
bool GetLayerViewType();          // does the main screen show the world map?

}

namespace functionCommon {

void itemCallBack(int objectID);  // what a reward's icon tells in a window; resources explain themselves

// Shops that open after a loss: calls `suggest` with the to-do kind of each that is worth a visit.
void RevengeShopPopControl(const std::function<void(int todoCate)>& suggest);

}
