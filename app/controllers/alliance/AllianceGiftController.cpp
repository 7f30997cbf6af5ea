/*
 * Lists the gifts that wait for the player and shows how far the alliance's gift level has come.
 * viewDidLoad() listens to the model before it asks for the list, then draws what is already
 * known; the answer redraws the page. Opening a gift sends its index. The menu entry and the sign
 * on the building read the same list, so they agree with the page.
 */
#include "app/controllers/alliance/AllianceGiftController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/util/NumberTexts.h"
#include "app/views/city/scene/BuildingsLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/Place.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

namespace {

const ListedScreens allianceGift{[](ScreenList& list) { list.add<AllianceGiftController>("AllianceGiftController"); }};

const AllianceEntry giftEntry{
    {.place = 0,
     .name = "btn_gift",
     .title = "alliance_gift",
     .picture = "sign_gift",
     .open = [] { functionCommon::openListed("AllianceGiftController"); },
     .count = [] { return static_cast<int>(allianceExtMgr().GetAllianceGiftList().size()); }}};

const BuildingWaits giftWaits{Build_Cate::Build_Pray, [] { return !allianceExtMgr().GetAllianceGiftList().empty(); }};

}

AllianceGiftController::AllianceGiftController()
{
    speaker = WhoSpeaks::knight;
    title = textOf("alliance_gift");
    addChild(loadLayout("alliance_gift"));
    bindNodes(*this, {{"place", place}, {"list", list}});
}

void AllianceGiftController::viewDidLoad()
{
    redrawOn(allianceExtMgr());
    // Shows the rows afresh so that the times left go on; level, bar and the list's height wait
    // for a change in the model.
    keep(scheduler().every(std::chrono::seconds{1}, [this] { list->show<AllianceGiftCell>(allianceExtMgr().GetAllianceGiftList()); }));
    allianceExtMgr().ReqAllianceGiftList();
    refreshViewdata();
}

void AllianceGiftController::refreshViewdata()
{
    refreshGiftInfo();
    constexpr float heightOfGift = 112;
    const auto& gifts = allianceExtMgr().GetAllianceGiftList();
    // The room asked for grows with the number of gifts: three ask for 3 * 112 = 336.
    place->shareRoom(*list, heightOfGift * float(gifts.size()), heightOfGift);
    list->show<AllianceGiftCell>(gifts);
}

void AllianceGiftController::refreshGiftInfo()
{
    // A level below 1 or beyond the table is shown as the nearest valid one. std::clamp needs the
    // highest level to be at least 1.
    const int level = std::clamp(allianceExtMgr().giftLevel(), 1, AllianceLT::GetMaxGiftLevel());
    const std::int64_t exp = allianceExtMgr().giftExp();
    const int needed = AllianceLT::GetEXP(level).value_or(0);
    get<Label>("lab_level").setText(textOf("alliance_gift_level_count", {{"level", level}, {"count", AllianceLT::GetGiftCount(level)}}));
    auto& bar = get<ProgressBar>("bar");
    // Computed in whole numbers and rounded down: 250 of 400 gives 62. More than needed stays at
    // 100, and a level without a required amount, where needed is 0, shows a full bar and avoids
    // the division.
    bar.setPercent(needed > 0 ? static_cast<float>(std::min<std::int64_t>(100, exp * 100 / needed)) : 100);
    bar.setText(functionCommon::convertNumberWithUnit(static_cast<double>(exp)) + " / " + functionCommon::convertNumberWithUnit(needed));
}

AllianceGiftCell::AllianceGiftCell() : Row("alliance_gift_cell")
{
    get<Button>("btn_open").onTap([this] {
        WaitingView::startWaiting(&get<Button>("btn_open"));
        // Reads index_ when pressed, so it names the gift that setData() put into this row last.
        allianceExtMgr().ReqGetAllianceGift(index_);
    });
}

void AllianceGiftCell::setData(const AllianceExtMgr::Gift& gift)
{
    index_ = gift.index;
    get<ItemIcon>("icon").setIconByOid(gift.object);
    get<Label>("lab_name").setText(DescriptionLT::GetCount(gift.object, gift.count));
    get<Label>("lab_time").setText(functionCommon::getTimeStringBySeconds(gift.left));
}
