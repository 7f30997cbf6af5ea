#pragma once

#include <cstdint>
#include <functional>

// Jumps to a feature that an item, a reward or a button names.
namespace generalUtil {

void jumpToAlliance();           // the own one, or where one finds one
void openModuleById(int module);  // a moduleID, or a kind of building

}

namespace functionCommon {

// Shops that open after a loss: calls `suggest` with the to-do kind of each that is worth a visit.
void RevengeShopPopControl(const std::function<void(int todoCate)>& suggest);

}
