/*
 * Shows the reward for binding a mail address, with one button whose meaning depends on the
 * binding status. The status and the goods come from the shared manager, and the page is redrawn
 * on its news. A tap either fetches the reward or opens the account centre.
 */
#include "app/controllers/settings/BundingEmailController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/settings/SharedMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "native/NativeLogin.h"

namespace {

// The values are compared with the manager's plain number. A 2 has no name here and is drawn like
// 3: the button is off and says tip_repeat_get.
enum Binding { Unbound = 0, ToBeFetched = 1, Fetched = 3 };

const ListedScreens bundingEmail{[](ScreenList& list) { list.add<BundingEmailController>("BundingEmailController"); }};

}

BundingEmailController::BundingEmailController()
{
    title = textOf("bunding_mail_title");
    setHorizon("place_talk");
    addChild(loadLayout("bunding_email"));
    get("btn_bind").onTap([this] { bind(); });
}

void BundingEmailController::viewDidLoad()
{
    redrawOn(sharedMgr());
    sharedMgr().requestBundingEmailRewardList();
    refreshViewdata();
}

void BundingEmailController::refreshViewdata()
{
    const int status = sharedMgr().getBundingEmailStatus();
    get<RewardLine>("goods").show(sharedMgr().getBundingEmailRewardList());
    auto& button = get<Button>("btn_bind");
    button.setTitle(textOf(status == Unbound ? "bunding_mail_btn" : status == ToBeFetched ? "get_reward" : "tip_repeat_get"));
    // Enabled for the two statuses that bind() has an answer to.
    button.setEnabled(status == Unbound || status == ToBeFetched);
}

void BundingEmailController::bind()
{
    // The status is asked again at the tap and not remembered from the last drawing. Whatever
    // isn't ToBeFetched goes on to the account centre.
    if (sharedMgr().getBundingEmailStatus() == ToBeFetched) {
        WaitingView::startWaiting(&get("btn_bind"));
        return sharedMgr().getBundingEmailReward();
    }
    nativeLogin().UserCenter();
    // Back to the first page, so this one isn't left open behind the account centre.
    gNavigationController->popToRootViewControllerAnimated();
}
