#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/WindowView/MoreInformation.h"

#include <vector>

// Contents of the information windows: every level of a building with what it brings.
namespace MoreInfoLogic {

// Private id 0: of a kind that isn't built yet. A kind without levels worth telling has its description.
std::vector<MoreInformation::Section> GetMoreInfo(ObjectId building);
std::vector<MoreInformation::Section> GetBoomMoreInfo(ObjectId wall);  // how much prosperity the wall's levels hold

}
