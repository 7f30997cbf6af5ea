#pragma once

#include "app/config/battle/HBattleRows.h"

#include <map>
#include <string>
#include <vector>

// Values of a trial skill at a level: worked out from the cells that it is made of.
namespace HBattleDataLogic {

// For the places of the skill's description; a share ends in "%".
std::vector<std::string> getPveSkillDesValue(const std::vector<CellTarget>& cells, int lv);
std::vector<std::string> valuesOf(int skill, int lv);

// Gains of the last level, by the number of the text "hero_property_define_N".
std::map<int, std::string> getCustomUpgradeSkillValue(const std::vector<CellTarget>& cells, int lv);
std::map<int, std::string> gainsOf(int skill, int lv);

}
