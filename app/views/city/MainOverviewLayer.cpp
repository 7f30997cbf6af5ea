/*
 * Lays out one tile for each building of the current city, in two groups. It is filled once, in
 * the constructor, and listens to nothing.
 */
#include "app/views/city/MainOverviewLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/city/BuildLT.h"
#include "app/models/city/CityMgr.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <string>
#include <vector>

MainOverviewLayer::MainOverviewLayer()
{
    addChild(loadLayout("castle_overview"));
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    std::vector<const BuildingItem*> buildings = city->all();
    // By id, and for equal ids the higher level first: levels 3 and 7 compare as -3 and -7.
    std::ranges::sort(buildings, {}, [](const BuildingItem* building) { return std::pair{building->GetObjectID(), -building->lv()}; });
    for (const BuildingItem* const building : buildings) {
        Node& tile = get(building->isOutside() ? "outside" : "inside").addChild(loadLayout("castle_building"));
        // A building at level 0 is shown with the picture of level 1.
        tile.get<Image>("img_building").setPicture(BuildLT::GetModelID(building->GetObjectID(), std::max(building->lv(), 1)));
        tile.get<Label>("lab_name").setText(DescriptionLT::GetName(building->GetObjectID()));
        tile.get<Label>("lab_level").setText(std::to_string(building->lv()));
    }
}
