#pragma once

#include "app/logic/alliance/AllianceRights.h"

#include <string>

// Alliances as the player reads them.
namespace AllianceLogic {

std::string badgePicture(int badge);  // an old or missing one shows the first
std::string memberCount(int members, int technologyLv);  // "23/50"
std::string languageName(int language);

}
