#pragma once

#include "app/config/PairList.h"
#include "app/constant/ObjectId.h"
#include "app/views/WindowView/MoreInformation.h"

#include <span>
#include <vector>

// Contents of the information windows beside buildings: technologies, the sums of all bonuses, chests.
namespace MoreInfoLogic {

std::vector<MoreInformation::Section> GetTechnologyMoreInfo(int technology);
std::vector<MoreInformation::Section> GetPlayerEconomyGainInfo();
std::vector<MoreInformation::Section> GetPlayerArmyGainInfo(ObjectId hero);          // nothing without a hero
std::vector<MoreInformation::Section> GetTroopAdditionInfo(int troop, ObjectId hero);  // without one the city's own alone
std::span<const int> GetTroopAdditionList(int troop);  // what counts for troops of its type
std::vector<MoreInformation::Section> GetChestsMoreInfo();
std::vector<MoreInformation::Section> GetPVEHeroExpMoreInfo(int maxLv, int currLv);  // castle levels

}
