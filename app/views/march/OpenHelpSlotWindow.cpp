/*
 * Builds a window that asks whether to spend seals on a further rally place, and keeps the owned
 * number and the confirm button in step with the player's goods.
 */
#include "app/views/march/OpenHelpSlotWindow.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/march/WarMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Taps.h"
#include "engine/layout/Layout.h"

namespace {

constexpr int seal = 102020;

const ListedScreens openHelpSlot{[](ScreenList& list) {
    // Opened by its name, the window has no caller to tell the need, so one seal is set here.
    list.add<OpenHelpSlotWindow>("OpenHelpSlotWindow", [] { return std::make_unique<OpenHelpSlotWindow>(1); });
}};

}

OpenHelpSlotWindow::OpenHelpSlotWindow(int need) : WindowBase(textOf("open_slot"))
{
    Node& layout = addToWindow(loadLayout("open_slot"));
    setThing(seal);
    layout.get<Label>("lab_desc").setText(textOf("open_slot_desc", {{"name", DescriptionLT::GetCount(seal, need)}}));
    // More than a way out: it opens the wish for seals before it closes the window.
    layout.get<Button>("btn_cancel").onTap([this] {
        functionCommon::openFor(PropWish{seal});
        closeWindow();
    });
    functionCommon::keepFromFinger(layout.get("btn_sure"));
    layout.get<Button>("btn_sure").onTap([this] {
        warMgr().OpenHelpSlot();
        closeWindow();
    });
    // Run once by hand for the first display, then by the listener for seals. With a need of 2,
    // owning 1 leaves the button off and owning 2 turns it on.
    const auto showOwned = [&layout, need] {
        const std::int64_t owned = playerMgr().GetGoodsCount(seal);
        layout.get<Label>("lab_own").setText(textOf("items_lab_own", {{"num", owned}}));
        layout.get<Button>("btn_sure").setEnabled(owned >= need);
    };
    keep(playerMgr().addObjectIDEventListener(seal, 0, showOwned));
    showOwned();
    settle();
    fitTo(layout.height());
}
