/*
 * Registers a window by name whose one button opens the recharge screen and then closes the
 * window.
 */
#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"

// A gift for a member comes with what one buys: the window leads there.
namespace {

class AllianceMemGiftPopWin final : public WindowBase {
public:
    AllianceMemGiftPopWin() : WindowBase(textOf("alliance_gift_mode"))
    {
        setSpeaker(WhoSpeaks::goblin);
        Node& layout = addToWindow(loadLayout("alliance_member_gift"));
        layout.get("btn_goto_goldshop").onTap([this] {
            screens().openRecharge();
            closeWindow();
        });
        settle();
        // The height is read after settle and not before, so that the window is fitted to the
        // layout as it stands once its content is in place.
        fitTo(layout.height());
    }
};

const ListedScreens memberGift{[](ScreenList& list) { list.add<AllianceMemGiftPopWin>("AllianceMemGiftPopWin"); }};

}
