#include "app/controllers/settings/BundingEmailController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/settings/SharedMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "native/NativeLogin.h"

namespace {

enum Binding { Unbound = 0, ToBeFetched = 1, Fetched = 3 };

const ListedScreens listed{[](ScreenList& list) { list.add<BundingEmailController>("BundingEmailController"); }};

SharedMgr& services()
{
    return gModuleMgr.sharedMgr<SharedMgr>();
}

}

BundingEmailController::BundingEmailController()
{
    title = textOf("bunding_mail_title");
    addChild(loadLayout("bunding_email"));
    get("btn_bind").onTap([this] { bind(); });
}

void BundingEmailController::viewDidLoad()
{
    redrawOn(services());
    services().requestBundingEmailRewardList();
    refreshViewdata();
}

void BundingEmailController::refreshViewdata()
{
    const int status = services().getBundingEmailStatus();
    get<RewardLine>("goods").show(services().getBundingEmailRewardList());
    auto& button = get<Button>("btn_bind");
    button.setTitle(textOf(status == Unbound ? "bunding_mail_btn" : status == ToBeFetched ? "get_reward" : "tip_repeat_get"));
    button.setEnabled(status == Unbound || status == ToBeFetched);
}

void BundingEmailController::bind()
{
    if (services().getBundingEmailStatus() == ToBeFetched) {
        WaitingView::startWaiting(&get("btn_bind"));
        return services().getBundingEmailReward();
    }
    nativeLogin().UserCenter();
    gNavigationController->popToRootViewControllerAnimated();
}
