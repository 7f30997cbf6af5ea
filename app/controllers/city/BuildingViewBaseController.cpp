#include "app/controllers/city/BuildingViewBaseController.h"

#include "app/config/city/BuildLT.h"
#include "app/views/main/ResourceBarLayer.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

constexpr float titleBarHeight = 104;
constexpr int panelCount = 9;

} // namespace

BuildingViewBaseController::BuildingViewBaseController()
{
    addChild(loadLayout("building_detail"));
    add<ResourceBarLayer>().setPlacement({.left = 0, .right = 0, .top = titleBarHeight});
}

void BuildingViewBaseController::showBuilding(int kind, int lv)
{
    get<Image>("img_building").setPicture(BuildLT::GetModelID(kind, std::max(lv, 1)) + "_large");
}

void BuildingViewBaseController::showLevel(const std::string& level, const std::string& next)
{
    get<Label>("lab_build_level").setText(level);
    get<Label>("lab_level_next").setText(next);
    get("lab_level_next").setVisible(!next.empty());
    get("img_next_level").setVisible(!next.empty());
}

void BuildingViewBaseController::hidePanels()
{
    for (int panel = 1; panel <= panelCount; ++panel)
        get("panel_type_" + std::to_string(panel)).setVisible(false);
}

void BuildingViewBaseController::showDescription(const std::string& text)
{
    hidePanels();
    get("panel_type_5").setVisible(!text.empty());
    get<Label>("lab_tip_1_5").setText(text);
}
