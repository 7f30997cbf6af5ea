/*
 * Builds the page where gold is sold for money. The constructor loads the layout and sets what
 * stays the same, while refreshViewdata rebuilds the banner, the products and the recharge level
 * from what the managers hold. viewDidLoad ties redrawing to both managers before it asks for the
 * product list.
 */
#include "app/controllers/recharge/FirstPayLayer.h"

#include "app/config/Text.h"
#include "app/config/shop/ShopLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/recharge/RechargeRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/recharge/RechargeMgr.h"
#include "app/models/vip/MvipMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/recharge/FirstPay.h"
#include "app/views/recharge/FirstPayCell.h"
#include "app/views/shop/BannerRow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"
#include "launcher/Launcher.h"

using functionCommon::convertkDecimalStyle;

namespace {

const ListedScreens firstPay{[](ScreenList& list) { list.add<FirstPayLayer>("FirstPayLayer"); }};

}

FirstPayLayer::FirstPayLayer()
{
    title = textOf("recharge_title");
    setHorizon("place_market");
    auto& note = addChild(loadLayout("first_pay")).get<Label>("lab_play_money");
    note.setText(playMoney());
    // Without a text the label is hidden. This is decided once, not at each redraw.
    note.setVisible(!note.text().empty());
}

void FirstPayLayer::viewDidLoad()
{
    redrawOn(rechargeMgr());
    redrawOn(mvipMgr());
    rechargeMgr().ReqRechargeList();
    // Draws what is known already, without waiting for the list just asked for.
    refreshViewdata();
    // Either sign is enough: the manager's own word or a closedTill setting that isn't empty. The
    // page is drawn all the same, and the tip's callback leaves it.
    if (rechargeMgr().isClosed() || !Launcher::setting("closedTill").empty())
        ErrHandle::PopupTip({.title = textOf("tip_default_title"), .content = textOf("recharge_closed"), .callback = [] {
                                 gNavigationController->popViewControllerAnimated();
                             }});
}

void FirstPayLayer::refreshViewdata()
{
    showMonthlyVip();
    // Both parts are emptied first, or each redraw would add the same products again.
    for (const std::string_view part : {"offers", "packages"})
        get(part).removeChildren();
    // The fixed flag decides both the part of the page and how the cell is made. Within a part the
    // order of the list is kept.
    for (const RechargeProduct& product : rechargeMgr().GetRechargeList())
        get(product.fixed ? "packages" : "offers").add<FirstPayCell>(product.fixed).setData(product);
    showRechargeLevel(*this);
}

void FirstPayLayer::showMonthlyVip()
{
    Node& place = get("monthly_vip");
    // Removed before the check, so that a banner drawn earlier goes away once the activity is
    // over.
    place.removeChildren();
    const auto& mvip = mvipMgr();
    if (!mvip.HaveMvipActivity())
        return;
    // The time callback refers to the manager itself, not to a local copy, so it may be called
    // after this method returns and reads the time left anew.
    place.add<BannerRow>().setData(
        {.id = 1,
         .picture = "banner_vip",
         .title = textOf("Mvip_title_activity"),
         .about = textOf("mvip_lv", {{"lv", mvip.GetMvipLv()}}),
         .time = [&mvip] { return functionCommon::getTimeStringBySeconds(mvip.left()); },
         .open = [] { functionCommon::openListed("MVIPController"); }});
}
