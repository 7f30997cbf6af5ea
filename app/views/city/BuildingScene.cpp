/*
 * Puts the yard and building pictures into a layout. The overload that takes an id looks up the
 * building's level and hands it to the other one.
 */
#include "app/views/city/BuildingScene.h"

#include "app/config/city/BuildLT.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/models/city/CityMgr.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <string>

void showBuildingScene(const Node& layout, int kind, int level)
{
    layout.get<Image>("img_yard").setPicture("yard_" + std::to_string(plainKind(kind)));
    // Level 0 is drawn with the model of level 1.
    layout.get<Image>("img_building").setPicture(BuildLT::GetModelID(kind, std::max(level, 1)) + "_large");
}

void showBuildingScene(const Node& layout, ObjectId building)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a city, or without this building in it, level 1 is shown.
    const BuildingItem* const item = city ? city->GetBuilding(building) : nullptr;
    showBuildingScene(layout, building.ObjectID, item ? item->lv() : 1);
}
