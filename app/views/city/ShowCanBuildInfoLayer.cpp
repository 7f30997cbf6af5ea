/*
 * Fills a window with the name of a beaten monster and one cell for each kind of building that
 * BuildLT lists for it. The constructor does all the work, and onExit() sends the navigation event
 * when the window goes.
 */
#include "app/views/city/ShowCanBuildInfoLayer.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/controllers/base/ScreenList.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

namespace {

constexpr int exampleMonster = 31000;

const ListedScreens showCanBuildInfo{[](ScreenList& list) {
    list.add<ShowCanBuildInfoLayer>("ShowCanBuildInfoLayer", [] { return std::make_unique<ShowCanBuildInfoLayer>(exampleMonster); });
}};

}

ShowCanBuildInfoLayer::ShowCanBuildInfoLayer(int monster) : WindowBase(textOf("title_conquered_panel"), "Medium")
{
    setSpeaker(WhoSpeaks::steward);
    Node& layout = addToWindow(loadLayout("show_can_build"));
    layout.get<Label>("lab_conquered").setText(textOf("tip_conquered_panel", {{"name", DescriptionLT::GetName(monster)}}));
    layout.get<Label>("lab_build").setText(textOf("title_build_tip"));
    // Without a list for this monster the window still opens, with no cells in it.
    if (const auto* const kinds = BuildLT::GetMonsterUnlockBuildList(monster))
        for (const int kind : *kinds) {
            Node& cell = layout.get("buildings").addChild(loadLayout("show_can_build_cell"));
            // Kind 12 asks for the picture "12_1".
            cell.get<Image>("img_building").setPicture(std::to_string(kind) + "_1");
            cell.get<Label>("lab_name").setText(DescriptionLT::GetName(kind));
        }
    layout.get<Button>("btn_sure").onTap([this] { closeWindow(); });
    // The height may only be read here, after the last cell was added. Buildings 200 high make
    // 462.
    fitTo(layout.get("buildings").height() + 262);
}

void ShowCanBuildInfoLayer::onExit()
{
    gViewEvent.dispatchEvent(event_navigation_controller_pop_to_root{});
}
