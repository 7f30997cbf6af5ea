#pragma once

#include "app/constant/BuildCate.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"

#include <optional>
#include <string>
#include <vector>

class BuildingItem;

// The buildings of the player's city by their kind. Castle, barracks, institute and smithy exist once for every people;
// who asks for the default kind gets the one that stands.
namespace functionCommon {

int getBuildingType(int kind);  // the kind that stands, or the same
std::vector<const BuildingItem*> getBuildingData(int kind);
int getMainCityLv();            // at least 1
std::optional<Race> getMaincityIdtoRace(int castle);

bool getBuildCateIsBarrack(int kind);
bool getBuildCateIsSmithy(int kind);
bool getBuildCateIsInstitute(int kind);
QueueType getProductQueue(int kind);     // of what is made there
bool needProductScheduleLayer(int kind);  // does the city show what is being made there?
bool needMovePosition(int kind);          // is anything?

struct CityLook {
    int surFace = 0;  // CityModtype, or a look that was won
    ObjectId cityID{};
    int cityLv = 1;
};
std::string getCityLook(const CityLook& city);  // its picture on the map

}
