/*
 * Offers three ways on after a lesson: to the trials, to the city, or to stay on the current
 * screen. Each button goes through goOn(), which leaves first, then asks for the hand to be shown,
 * and removes the window last.
 */
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/views/WindowView/WindowBase.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"

namespace {

// The end of a lesson that leaves the player to himself: three ways to go on. With each the strip shows its hand again.
class GuidExitWindow final : public WindowBase {
public:
    GuidExitWindow() : WindowBase({}, "Medium")
    {
        constexpr int steward = 10004;
        addToWindow(loadLayout("guid_exit"));
        get<ItemIcon>("icon").setIconByOid(steward);
        get<Label>("lab_dialogue").setText(textOf("guide_dialogue_step_145_1"));
        fitTo(heightOfWays);
        goOn("btn_gotofuben", [] {
            functionCommon::popToMain();
            functionCommon::openListed("TrialsPVEController");
        });
        goOn("btn_gotocity", [] { gNavigationController->popToRootViewControllerAnimated(); });
        goOn("btn_gotoup", [] {});
    }

private:
    static constexpr float heightOfWays = 440;

    void goOn(std::string_view button, void (*leave)())
    {
        get(button).onTap([this, leave] {
            // Without a navigation controller there is nowhere to go, but the hand is still asked
            // for and the window still closes.
            if (gNavigationController)
                leave();
            gViewEvent.dispatchEvent(event_show_zhitou{});
            // Comes last, since the lambda belongs to a button inside this window.
            remove();
        });
    }
};

const ListedScreens guidExit{[](ScreenList& list) { list.add<GuidExitWindow>("GuidExitWindow"); }};

} // namespace
