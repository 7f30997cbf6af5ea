/*
 * Shows the price of scouting a place and sends the scout once the player agrees. Callers come in
 * through askForScout, which may turn a plain tile away before the window opens. The constructor
 * works out the price after the heroes' discount, and send picks one of three requests by the
 * site, where 0 means a plain tile.
 */
#include "app/views/world/DetectCostWindow.h"

#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/models/throne/ThroneMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/world/TileWindow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <cmath>

namespace {

const ListedScreens detectCost{[](ScreenList& list) {
    list.add<DetectCostWindow>("DetectCostWindow", [] { return std::make_unique<DetectCostWindow>(Tile{1, 175, 80}.point()); });
}};

// Both ends count, so the guardians' ids have to stay in one unbroken run from SouthGuardian to
// WestGuardian.
bool isGuardian(int site)
{
    return site >= Thorne::SouthGuardian && site <= Thorne::WestGuardian;
}

}

DetectCostWindow::DetectCostWindow(const tutorial::MapPointPB& point, int site) : WindowBase(textOf("detect_title")), point_(point), site_(site)
{
    setSpeaker(WhoSpeaks::scout);
    Node& layout = addToWindow(loadLayout("scout_cost"));
    const double discount =
        functionCommon::getHeroAddtionByposition({City_Position::Aediles, City_Position::Commander}, PropertyAdditionID::InvestigateFree);
    // The discount is a fraction of the price and the rest is rounded up: 1001 silver at 0.25
    // gives 750.75, shown as 751. A discount above 1 would turn the price negative, so it is held
    // at 0.
    const auto cost = std::int64_t(std::ceil(std::max(0.0, static_cast<double>(BattleLogic::GetInvestigateSilver(point)) * (1 - discount))));
    layout.get<Label>("lab_point_info").setText(positionText(point));
    layout.get<Label>("lab_desc").setText(textOf("detect_desc"));
    layout.get<Label>("lab_cost_title").setText(textOf("detect_cost"));
    layout.get<Label>("lab_cost").setText(functionCommon::convertkDecimalStyle(cost));
    if (cost > playerMgr().GetGoodsCount(objectCateID::SILVER))
        applyStyle(layout.get("lab_cost"), "label.missing");
    layout.get<Button>("btn_cancel").onTap([this] { closeWindow(); });
    functionCommon::keepFromFinger(layout.get("btn_sure"));
    // send reads point_ and site_ from this window, so it runs before the closing.
    layout.get<Button>("btn_sure").onTap([this] {
        send();
        closeWindow();
    });
    settle();
    fitTo(layout.height());
}

void DetectCostWindow::send()
{
    // A plain tile is asked for by its point, the throne and its guardians further down by their
    // site id.
    if (site_ == 0)
        return worldMapMgr().ReqInvestigate(point_);
    if (BattleLogic::GetInvestigateSilver(point_) > playerMgr().GetGoodsCount(objectCateID::SILVER))
        return ErrHandle::Handle(ErrDefine::Err_Silver);
    auto& throne = throneMgr();
    if (isGuardian(site_))
        throne.reqGuardianDetect(site_);
    else
        throne.reqThroneDetect(site_);
}

void askForScout(const tutorial::MapPointPB& point, int site)
{
    // Only plain tiles need this check; a site of the throne opens the window at once. On failure
    // the tip's button leads to the research of InvestigateTec.
    if (site == 0 && !worldMapMgr().CheckCanInvestigate())
        return ErrHandle::PopupTip(
            {.title = textOf("tip_error_title"), .content = textOf("tip_error_detect_fail"), .btnTitle = textOf("btn_title_goto"), .callback = [] {
                 functionCommon::openFor(ResearchWish{{WholeDefine::InvestigateTec, 0}});
             }});
    openWindow<DetectCostWindow>(point, site);
}
