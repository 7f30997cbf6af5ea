#include "app/controllers/vip/MVIPController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/vip/MvipMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

using functionCommon::convertkDecimalStyle;

namespace {

constexpr int topLevel = 10;

const ListedScreens listed{[](ScreenList& list) { list.add<MVIPController>("MVIPController"); }};

MvipMgr& mvip()
{
    return gModuleMgr.sharedMgr<MvipMgr>();
}

std::int64_t priceOf(int level)
{
    return std::int64_t(VIPLT::GetCostGold(mvip().levels(), level).value(objectCateID::GOLD));
}

}

MVIPController::MVIPController() : LevelRightsController("mvip_head", topLevel)
{
    title = textOf("Mvip_title_activity");
    hasMoreInfo = true;
    get("gift").setVisible(true);
    get("gift").addChild(loadLayout("mvip_gift"));
    get("btn_gift").onTap([this] { buyGift(); });
    get("btn_left").setVisible(false);
    get<Button>("btn_right").setTitle(textOf("recharge_title"));
    get("btn_right").onTap([] { functionCommon::openListed("FirstPayLayer"); });
    choose(ownLevel());
}

void MVIPController::viewDidLoad()
{
    keep(mvip().addModuleEventListener([this] { choose(ownLevel()); }));
}

void MVIPController::btnMoreInfoCallback()
{
    ErrHandle::PopupTip({.title = textOf("tip_default_title"), .content = textOf("Mvip_tip")});
}

int MVIPController::ownLevel() const
{
    return mvip().GetMvipLv();
}

void MVIPController::showHead()
{
    const int level = ownLevel();
    const std::int64_t gold = mvip().exp();
    const int target = std::max(chosen(), level + 1);
    const std::int64_t next = VIPLT::GetMvipExp(mvip().levels(), level + 1);
    const bool isTop = level >= topLevel;
    get<Label>("lab_level").setText(textOf("mvip_lv", {{"lv", level}}));
    auto& bar = get<ProgressBar>("bar_gold");
    bar.setPercent(isTop || next <= 0 ? 100 : 100 * float(gold) / float(next));
    bar.setText(isTop ? textOf("recharge_max") : convertkDecimalStyle(gold) + " / " + convertkDecimalStyle(next));
    const std::int64_t missing = VIPLT::GetMvipExp(mvip().levels(), target) - gold;
    get<Label>("lab_missing").setText(isTop ? "" : textOf("mvip_recharge_again", {{"money", convertkDecimalStyle(std::max<std::int64_t>(missing, 0))}, {"lv", target}}));
    get<Label>("lab_time").setText(textOf("Mvip_time", {{"begintime", functionCommon::convertToDataByTimeStr(mvip().time().begintime())},
                                                        {"endtime", functionCommon::convertToDataByTimeStr(mvip().time().endtime())}}));
    showGift();
}

void MVIPController::showGift()
{
    get<Label>("lab_gift").setText(textOf("Mvip_title_gift", {{"lv", chosen()}}));
    get<RewardLine>("gift_goods").show(gainsOf(VIPLT::GetMvipReward(mvip().levels(), chosen())));
    const bool isBought = mvip().isGiftBought(chosen());
    get<Label>("lab_price").setText(isBought ? textOf("tip_repeat_get") : convertkDecimalStyle(priceOf(chosen())));
    get("img_price").setVisible(!isBought);
    get<Button>("btn_gift").setEnabled(ownLevel() >= 1 && chosen() <= ownLevel() && !isBought);
}

void MVIPController::buyGift()
{
    if (gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(objectCateID::GOLD) < priceOf(chosen()))
        return ErrHandle::PopGoToRecharge();
    WaitingView::startWaiting(&get("btn_gift"));
    mvip().sendRequestMvipOperateData(chosen());
}

std::vector<LevelRightsController::Right> MVIPController::rightsOf(int level) const
{
    std::vector<Right> rights;
    for (const Pair& benefit : VIPLT::GetMvipBenefits(mvip().levels(), level))
        rights.push_back({benefit.key, DescriptionLT::GetName(benefit.key), benefit.value, "+" + functionCommon::convertPercent(benefit.value)});
    return rights;
}
