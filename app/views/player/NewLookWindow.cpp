/*
 * Offers a new portrait or march look as soon as its event arrives, unless it is already worn. The
 * base class fills the common layout and ties the button to the look's use function; the derived
 * constructors then put a picture into panel_look, which the base has bound by that time. Using
 * the look runs that function and then closes the window by way of the virtual btnCloseCheck().
 */
#include "app/views/player/NewLookWindow.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/events/ItemEvents.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/controllers/base/PopsUp.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/views/march/MarchCompany.h"
#include "app/views/task/ToDoMgr.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

namespace {

void wear(int look)
{
    armyMgr().ReqUseArmyView(look);
}

// Whoever has put it on meanwhile isn't asked.
const PopsUp<event_get_newhead_icon> newPortrait{[](const event_get_newhead_icon& event) -> NodePtr<> {
    // A null result means that no window comes up for this event.
    if (playerMgr().GetIcon() == event.iconid)
        return nullptr;
    return std::make_unique<GetNewheadLayer>(event.iconid);
}};
const PopsUp<event_open_march_view_layer> newMarch{[](const event_open_march_view_layer& event) -> NodePtr<> {
    if (armyMgr().getCurMarchviewIconID() == event.iconID)
        return nullptr;
    // wear is handed over here, so the button really changes the look. The window from the list of
    // screens gets no function and changes nothing.
    return std::make_unique<GetMarchViewLayer>(event.iconID, wear);
}};
const ListedScreens newLook{[](ScreenList& list) {
    list.add<GetNewheadLayer>("GetNewheadLayer", [] { return std::make_unique<GetNewheadLayer>(7003); });
    list.add<GetMarchViewLayer>("GetMarchViewLayer", [] { return std::make_unique<GetMarchViewLayer>(); });
}};

}

NewLookWindow::NewLookWindow(const Look& look)
{
    Node& layout = addChild(loadLayout("get_newhead_icon"));
    bindNodes(layout, {{"panel_look", panel_look}});
    layout.get<Label>("lab_title").setText(look.title);
    layout.get<Label>("lab_des").setText(look.text);
    layout.get<Button>("btn_cancel").setTitle(look.cancel);
    // The call is virtual and made at the tap, so a derived window closes in its own way.
    layout.get("btn_cancel").onTap([this] { btnCloseCheck(); });
    // The function is copied into the tap, because the Look is a temporary that is gone once the
    // constructor ends.
    layout.get("btn_use").onTap([this, use = look.use] {
        // The look is put on first: closing removes the window to which this tap belongs.
        use();
        btnCloseCheck();
    });
}

GetNewheadLayer::GetNewheadLayer(int icon)
    : NewLookWindow(
          {.title = textOf("lab_get_new_head_title"), .text = textOf("lab_get_new_head_des"), .cancel = textOf("btn_title_cancel"), .use = [icon] {
               playerMgr().SetIcon(icon);
           }})
{
    auto& portrait = panel_look->add<ItemIcon>(0, panel_look->height());
    portrait.setPlacement({.middleX = true, .middleY = true});
    portrait.setIconName(PlayerLT::GetIcon(icon));
    portrait.closeTip();
}

void GetNewheadLayer::btnCloseCheck()
{
    remove();
    // The flag is in the manager and not in the window, so it can be set after the removal. Both
    // buttons come through here, so it is set whether the portrait was taken or not.
    toDoMgr().tipTag = true;
}

GetMarchViewLayer::GetMarchViewLayer(int look, std::function<void(int look)> use)
    : NewLookWindow(
          {.title = textOf("march_view_tip_1"), .text = textOf("march_view_tip_2"), .cancel = textOf("btn_title_cancel"), .use = [look, use] {
               // An empty std::function would throw when called, and empty is the default.
               if (use)
                   use(look);
           }})
{
    get<Image>("img_yard").setPicture("feast_yard");  // among other soldiers one couldn't tell which are new
    auto& company = panel_look->add<MarchCompany>(look, false, 1.7f);
    // Set a little right of the middle and below it: in a panel 400 by 300 the company stands at
    // (250, 90).
    company.setPosition({panel_look->width() / 2 + 50, panel_look->height() / 2 - 60});
    company.play("walk");
}
