/*
 * Lets the player name a map place and hands the point and the name to the collect site manager;
 * either button closes the window.
 */
#include "app/views/world/CollectRemarkWindow.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/models/world/CollectSiteMgr.h"
#include "app/views/world/TileWindow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/Label.h"

namespace {

const ListedScreens collectRemark{[](ScreenList& list) {
    list.add<CollectRemarkWindow>("CollectRemarkWindow", [] {
        return std::make_unique<CollectRemarkWindow>(Tile{1, 175, 70}.point(), "Good fields");
    });
}};

}

CollectRemarkWindow::CollectRemarkWindow(const tutorial::MapPointPB& point, const std::string& name) : WindowBase(textOf("collect_title"))
{
    setSpeaker(WhoSpeaks::scout);
    Node& layout = addToWindow(loadLayout("collect_remark"));
    layout.get<Label>("lab_pos").setText(positionText(point));
    auto& edit = layout.get<EditBox>("edit_name");
    edit.setText(name);
    layout.get<Button>("btn_cancel").onTap([this] { closeWindow(); });
    // The edit box is taken by reference because its text is read at the tap, so it must stay in
    // the layout as long as this button does.
    layout.get<Button>("btn_sure").onTap([this, point, name, &edit] {
        const std::string wish = functionCommon::KillSign(edit.text());
        // Spaces alone count as no name: three spaces over a proposed "Good fields" send "Good
        // fields". Other text goes out as KillSign left it.
        const bool isBlank = wish.find_first_not_of(' ') == std::string::npos;
        collectSiteMgr().sendCollectSite(point, isBlank ? name : wish);
        closeWindow();
    });
    settle();
    fitTo(layout.height());
}
