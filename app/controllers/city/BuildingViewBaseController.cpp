#include "app/controllers/city/BuildingViewBaseController.h"

#include "app/config/city/BuildLT.h"
#include "app/views/main/ResourceBarLayer.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

constexpr float titleBarHeight = 104;
constexpr int panelCount = 9;
constexpr int mostLines = 4;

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

void BuildingViewBaseController::showOnly(std::string_view buttons)
{
    for (const std::string_view panel : {"panel_bottom", "panel_bottom_detail", "panel_bottom_home"})
        get(panel).setVisible(panel == buttons);
    get("ScrollView").setVisible(false);
}

// The layout has a panel for each number of lines; the sixth has room for an unlocked building too.
void BuildingViewBaseController::showFacts(const std::vector<BuildingFacts::Line>& lines, const BuildingFacts::Unlock& unlock)
{
    hidePanels();
    const std::string panel = unlock.text.empty() ? std::to_string(std::min<int>(int(lines.size()), mostLines)) : "6";
    get("panel_type_" + panel).setVisible(true);
    const auto write = [&](int place, const std::string& text) {
        get<Label>("lab_tip_" + std::to_string(place) + "_" + panel).setText(text);
    };
    int place = 0;
    for (const auto& line : lines) {
        write(++place, line.name);
        write(++place, line.now);
        write(++place, line.next);
        if (place == 3 * mostLines)
            break;
    }
    if (!unlock.text.empty()) {
        write(++place, unlock.text);
        get<Image>("panel_building_1_8_1").setPicture(unlock.picture);
    }
}

void BuildingViewBaseController::showUnlock(const BuildingFacts::Unlock& unlock)
{
    hidePanels();
    get("panel_type_8").setVisible(true);
    get<Label>("lab_tip_1_8").setText(unlock.text);
    get<Image>("img_building_8").setPicture(unlock.picture);
}
