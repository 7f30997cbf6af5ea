#include "app/controllers/city/BuildingViewBaseController.h"

#include "app/views/city/BuildingFactRow.h"
#include "app/views/city/BuildingScene.h"
#include "app/views/main/ResourceBarLayer.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

namespace {

constexpr float titleBarHeight = 104;

} // namespace

BuildingViewBaseController::BuildingViewBaseController()
{
    addChild(loadLayout("building_detail"));
    add<ResourceBarLayer>().setPlacement({.left = 0, .right = 0, .top = titleBarHeight});
}

void BuildingViewBaseController::makeRoomForCosts()
{
    constexpr float lowDisplay = 1050, less = 126;
    constexpr Size yard{640, 300 - less};
    if (screen().size().height >= lowDisplay)
        return;
    get<Image>("img_yard").setPart({0, 44, yard.width, yard.height});
    get("img_yard").setSize(yard);
    get("img_building").setPlacement({.top = 150, .middleX = true});
    get("img_building").setHeight(138);
    get("icon_job").setPlacement({.top = 164, .middleX = true});
    get("icon_job").setSize({108, 108});
    get("shade_foot").setPlacement({.left = 0, .right = 0, .top = 350 - less});
    get("panel_level").setPlacement({.right = 12, .top = 156});
    get("panel_level").setWidth(216);
    get("img_frame").setVisible(false);
    get("column").setPlacement({.left = 12, .right = 12, .top = 422 - less, .bottom = 214});
}

void BuildingViewBaseController::showBuilding(int kind, int lv)
{
    showBuildingScene(*this, kind, lv);
}

void BuildingViewBaseController::showLevel(const std::string& level, const std::string& next)
{
    get<Label>("lab_build_level").setText(level);
    get<Label>("lab_level_next").setText(next);
    get("lab_level_next").setVisible(!next.empty());
    get("img_next_level").setVisible(!next.empty());
}

void BuildingViewBaseController::showDescription(const std::string& text)
{
    get("panel_facts").setVisible(false);
    get("panel_desc").setVisible(!text.empty());
    get<Label>("lab_desc").setText(text);
}

void BuildingViewBaseController::showFacts(const std::vector<BuildingFacts::Line>& lines, const BuildingFacts::Unlock& unlock)
{
    constexpr float border = 10;
    Node& panel = get("panel_facts");
    Node& facts = get("facts");
    facts.removeChildren();
    for (const auto& line : lines) {
        Node& row = facts.addChild(loadLayout("building_change"));
        row.setName("fact_" + std::to_string(facts.children().size()));
        row.get("img_line").setVisible(facts.children().size() > 1);
        row.get<Label>("lab_name").setText(line.name);
        row.get<Label>("lab_now").setText(line.now);
        row.get<Label>("lab_next").setText(line.next);
        row.get("img_next").setVisible(!line.next.empty());
        row.get("btn_help").setVisible(line.isUpKeep);
        row.get("btn_help").onTap(tellOfUpKeep);
        if (!line.explanation.empty())
            facts.addChild(loadLayout("building_explanation")).get<Label>("lab_explanation").setText(line.explanation);
    }
    if (!unlock.text.empty()) {
        Node& row = facts.addChild(loadLayout("building_unlock"));
        row.get<Label>("lab_unlock").setText(unlock.text);
        row.get<Image>("img_unlock").setPicture(unlock.picture);
    }
    panel.setHeight(facts.height() + 2 * border);
    panel.setVisible(true);
    get("panel_desc").setVisible(false);
}

void BuildingViewBaseController::usePanels(std::string_view buttons, std::string_view list)
{
    for (const std::string_view panel : {"panel_bottom", "panel_bottom_detail", "panel_bottom_home"})
        get(panel).setVisible(panel == buttons);
    for (const std::string_view panel : {"ScrollView", "list_facts"})
        get(panel).setVisible(panel == list);
}
