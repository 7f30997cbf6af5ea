/*
 * Shows the monthly VIP's progress in gold, the benefits by level and a gift to buy for the chosen
 * level. The base class draws the strip and the table and calls showHead, which ends in showGift,
 * so the gift follows the chosen level. Buying only sends a request; the screen changes when the
 * model's event arrives.
 */
#include "app/controllers/vip/MVIPController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/vip/MvipMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/TimeTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

using functionCommon::convertkDecimalStyle;

namespace {

constexpr int topMonthlyLevel = 10;

const ListedScreens mvipScreen{[](ScreenList& list) { list.add<MVIPController>("MVIPController"); }};

// Both the shown price and the check in buyGift come from here, so they can't differ.
std::int64_t priceOf(int level)
{
    return std::int64_t(VIPLT::GetCostGold(mvipMgr().levels(), level).value(objectCateID::GOLD));
}

}

MVIPController::MVIPController() : LevelRightsController("mvip_head", topMonthlyLevel)
{
    title = textOf("Mvip_title_activity");
    setHorizon("place_market");
    hasMoreInfo = true;
    get("gift").setVisible(true);
    get("gift").addChild(loadLayout("mvip_gift"));
    get("btn_gift").onTap([this] { buyGift(); });
    get("btn_left").setVisible(false);
    get<Button>("btn_right").setTitle(textOf("recharge_title"));
    get("btn_right").onTap([] { functionCommon::openListed("FirstPayLayer"); });
    // Comes last, because choose draws at once and showGift needs the gift's layout in place. A
    // player at level 0 sees level 1.
    choose(ownLevel());
}

void MVIPController::viewDidLoad()
{
    // An event moves the choice back to one's own level, even if another one was being looked at,
    // and redraws the screen.
    keep(mvipMgr().addModuleEventListener([this] { choose(ownLevel()); }));
}

void MVIPController::btnMoreInfoCallback()
{
    ErrHandle::PopupTip({.title = textOf("tip_default_title"), .content = textOf("Mvip_tip")});
}

int MVIPController::ownLevel() const
{
    return mvipMgr().GetMvipLv();
}

void MVIPController::showHead()
{
    const int level = ownLevel();
    const std::int64_t gold = mvipMgr().exp();
    // The gold still missing is counted up to the chosen level, but at least up to the next one:
    // at level 3, choosing 6 aims at 6, choosing 2 aims at 4.
    const int target = std::max(chosen(), level + 1);
    const std::int64_t next = VIPLT::GetMvipExp(mvipMgr().levels(), level + 1);
    const bool isTop = level >= topMonthlyLevel;
    get<Label>("lab_level").setText(textOf("mvip_lv", {{"lv", level}}));
    auto& bar = get<ProgressBar>("bar_gold");
    // Gold and thresholds are both totals, not amounts within a level: 300 of 1200 gives 25
    // percent. A threshold of 0 or less fills the bar instead of dividing by it.
    bar.setPercent(isTop || next <= 0 ? 100 : 100 * float(gold) / float(next));
    bar.setText(isTop ? textOf("recharge_max") : convertkDecimalStyle(gold) + " / " + convertkDecimalStyle(next));
    const std::int64_t missing = VIPLT::GetMvipExp(mvipMgr().levels(), target) - gold;
    get<Label>("lab_missing")
        .setText(isTop ? "" : textOf("mvip_recharge_again", {{"money", convertkDecimalStyle(std::max<std::int64_t>(missing, 0))}, {"lv", target}}));
    get<Label>("lab_time")
        .setText(textOf("Mvip_time", {{"begintime", functionCommon::convertToDataByTimeStr(mvipMgr().time().begintime())},
                                      {"endtime", functionCommon::convertToDataByTimeStr(mvipMgr().time().endtime())}}));
    showGift();
}

void MVIPController::showGift()
{
    get<Label>("lab_gift").setText(textOf("Mvip_title_gift", {{"lv", chosen()}}));
    get<RewardLine>("gift_goods").show(gainsOf(VIPLT::GetMvipReward(mvipMgr().levels(), chosen())));
    const bool isBought = mvipMgr().isGiftBought(chosen());
    functionCommon::setPrice(get("btn_gift"), objectCateID::GOLD, isBought ? 0 : priceOf(chosen()));
    // Set after setPrice, so that this text is the one that stays when the gift has been bought.
    if (isBought)
        get<Label>("lab_price").setText(textOf("tip_repeat_get"));
    get("img_price").setVisible(!isBought);
    // Gifts of lower levels can still be bought: at level 3 those of 1 to 3, but not 4. Choice
    // starts at 1, so level 0 can buy none.
    get<Button>("btn_gift").setEnabled(ownLevel() >= 1 && chosen() <= ownLevel() && !isBought);
}

void MVIPController::buyGift()
{
    // Level and earlier purchase are not checked again here; the disabled button keeps those taps
    // out.
    if (playerMgr().GetGoodsCount(objectCateID::GOLD) < priceOf(chosen()))
        return ErrHandle::PopGoToRecharge();
    WaitingView::startWaiting(&get("btn_gift"));
    mvipMgr().sendRequestMvipOperateData(chosen());
}

std::vector<LevelRightsController::Right> MVIPController::rightsOf(int level) const
{
    std::vector<Right> rights;
    // The benefit's key serves as the id by which the base class pairs the two levels.
    for (const Pair& benefit : VIPLT::GetMvipBenefits(mvipMgr().levels(), level))
        rights.push_back({benefit.key, DescriptionLT::GetName(benefit.key), benefit.value, "+" + functionCommon::convertPercent(benefit.value)});
    return rights;
}
