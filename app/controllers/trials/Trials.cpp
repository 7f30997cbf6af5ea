/*
 * Gathers what the trial screens share: opening a zone, naming what keeps a chapter closed,
 * showing stamina and selling more of it. `openBuyWindow` reads how often something has been
 * bought and, where a VIP limit applies, asks `mayBuyMore`. If that refuses, `refuseMore` picks
 * the hint that fits the player's VIP state; otherwise a window shows the price and sends the
 * request when confirmed.
 */
#include "app/controllers/trials/Trials.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/vip/VIPLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/trials/TrialsGetVitalityWin.h"
#include "app/controllers/trials/TrialsPVEController.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/models/vip/OwnVip.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/bag/ItemActions.h"
#include "app/views/shop/TrialsTopWindow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

void offerVip(const std::string& text)
{
    openWindow<SimpleWindow>(
        {.content = text, .lBtnTitle = textOf("btn_title_goto"), .lBtnCallback = [] { functionCommon::openListed("VIPController"); }});
}

// The shortest that he owns, or 0.
int passInBag()
{
    // The order of the list makes the choice: a pass for one day is taken before one for seven or
    // thirty.
    for (const int pass : {GoodsID::VipActive1Day, GoodsID::VipActive7Days, GoodsID::VipActive30Days})
        if (playerMgr().GetGoodsCount(pass) > 0)
            return pass;
    return 0;
}

int vipLevel()
{
    return int(playerMgr().GetGoodsCount(objectCateID::VIP_LV));
}

// The table is keyed by VIP level, so the limit follows the player's present level.
int limitOf(const PairList& ofVipLevels)
{
    return int(ofVipLevels.value(vipLevel()));
}

void ask(TrialsTopWindow::Param param)
{
    openWindow<TrialsTopWindow>(std::move(param));
}

} // namespace

bool mayBuyMore(int made, int limit)
{
    // `made` is what has been bought already: with a limit of 5, a player who has bought 4 may buy
    // once more, and one with 5 may not.
    return ownVip::IsVipActive() && made < limit;
}

void refuseMore(std::string_view withoutVip)
{
    // With an active VIP the limit must have been reached, so a higher level is offered, or only a
    // tip at the top level. Without one, a pass from the bag goes before the VIP page.
    if (ownVip::IsVipActive())
        return vipLevel() < VIPLT::topLevel ? offerVip(textOf("lab_tip_up_vip")) : ErrHandle::PopupTip({.content = textOf("lab_tip_max_buy")});
    if (const int pass = passInBag())
        return ErrHandle::SureTip(
            {.content = textOf("tip_vip_in_bag", {{"name", DescriptionLT::GetName(pass)}}), .lBtnCallback = [pass] { useFromBag({pass, 0}); }});
    offerVip(textOf(withoutVip));
}

std::string whatOpens(int chapter)
{
    // Goes through the conditions in their order and returns the first unmet one, so the player
    // sees one goal at a time. Other kinds of condition are passed over, and an empty text means
    // that nothing is in the way.
    for (const Pair& cond : TrialsLogic::GetPVEChapterUnlockCond(chapter)) {
        const int wanted = int(cond.value);
        if (cond.key == PVEZoneCond::ZC_level && cityMgr().GetBuildCastleLv() < wanted)
            return textOf("tip_errdefine_cityLv", {{"lv", wanted}});
        if (cond.key == PVEZoneCond::ZC_Zone && !trialsMgr().CheckZoneIsCross(wanted))
            return textOf("tip_cross_normal",
                          {{"chapterNum", TrialsLogic::changeZoneIdToChapter(wanted)}, {"zoneNum", TrialsLogic::changeZoneIdToLvel(wanted)}});
    }
    return {};
}

void openZoneWindow(int zone)
{
    // The screen is pushed first and told to enter the zone afterwards, so the chapter is already
    // there beneath it.
    auto& screen = gNavigationController->pushNew<TrialsPVEController>(
        TrialsPVEController::Param{.chapterID = TrialsLogic::changeZoneIdToChapterID(zone), .zoneID = zone});
    screen.enterZone(zone);
}

void openVitalityWindow()
{
    functionCommon::addWidgetToCurWindowEx(std::make_unique<TrialsGetVitalityWin>());
}

void showStamina(Label& label, int kind, int most)
{
    const std::int64_t left = playerMgr().GetGoodsCount(kind);
    label.setText(std::to_string(left) + " / " + std::to_string(most));
    // More than the most also counts as full: 12 of 10 is written as "12 / 10" in the full colour.
    applyStyle(label, left >= most ? "label.count.full" : "label.count");
}

void openBuyWindow(const BuyPortion& portion)
{
    TrialsMgr& trials = trialsMgr();
    const auto& data = trials.GetPVEZoneData();
    switch (portion.what) {
    case BuyPortion::HeroStamina:
        if (!mayBuyMore(data.num(), limitOf(WorldMapLT::GetPVEVitalityBuyMax())))
            return refuseMore("tip_vitality_less_up_vip");
        // The text names the purchase about to be made, one more than those done: after two it
        // says 3.
        return ask({.titleDes = textOf("lab_pve_buy_vitality"),
                    .text = textOf("pve_trials_vitality_buy", {{"number", WorldMapLT::GetPVEVitalitySingleNum()}, {"times", data.num() + 1}}),
                    .money = data.money(),
                    .callBack = [&trials] { trials.ReqBuyPVEVitality(); }});
    case BuyPortion::TroopStamina: {
        // Only this kind is turned away for being full, and no VIP limit is checked for it here.
        if (playerMgr().GetGoodsCount(objectCateID::Vitality) >= WholeDefine::MAX_Vitality) {
            openWindow<SimpleTipWindow>({.title = textOf("btn_tittle_notity"), .content = textOf("hp_enough_tip")});
            return;
        }
        const auto& troops = troopTrialsMgr().getChapterListdata();
        return ask({.titleDes = textOf("trials_buy_strength"),
                    .text = textOf("trials_vitality_buy", {{"number", WorldMapLT::GetBuyValue().value_or(0)}, {"times", troops.num() + 1}}),
                    .money = troops.money(),
                    .callBack = [] { troopTrialsMgr().getVitality(); }});
    }
    case BuyPortion::Tries: {
        const auto* const zone = trials.GetPVEZoneIDInfo(portion.zone);
        // A zone without data yet counts as never bought for.
        const int made = zone ? zone->buyexplorenum() : 0;
        const PairList& prices = WorldMapLT::GetPVEExploreMoney();
        if (!mayBuyMore(made, limitOf(WorldMapLT::GetPVEExploreBuyMax())))
            return refuseMore("tip_explore_less_up_vip");
        // The price is looked up by the number of this purchase, but no further than the number of
        // entries: with 3 entries the fifth purchase still asks for key 3. The callback copies the
        // zone id, because `portion` is only a reference and may be gone when the player confirms.
        return ask({.titleDes = textOf("lab_pve_buy_explore"),
                    .text = textOf("pve_trials_explore_buy", {{"number", WorldMapLT::GetPVEExploreSingleNum()}, {"times", made + 1}}),
                    .money = std::int64_t(prices.value(std::min(made + 1, int(prices.size())))),
                    .callBack = [&trials, id = portion.zone] { trials.ReqBuyPVEExploreNum(id); }});
    }
    }
}
