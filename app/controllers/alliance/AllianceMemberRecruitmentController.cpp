/*
 * Sends the call for new members and sets whether the alliance lets them in by itself. One class
 * serves two screen names: with isDoor the part for the call is hidden. Text, tick and waiting
 * time come from the model, and a timer shows the time anew each second and asks for fresh data
 * once the wait is over.
 */
#include "app/controllers/alliance/AllianceMemberRecruitmentController.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/util/TimeTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"

namespace {

const ListedScreens allianceMemberRecruitment{[](ScreenList& list) {
    list.add<AllianceMemberRecruitmentController>("AllianceMemberRecruitmentController");
    list.add<AllianceMemberRecruitmentController>("AllianceSetRecruitController", [] {
        return std::make_unique<AllianceMemberRecruitmentController>(true);
    });
}};
const AllianceEntry call{
    {.place = 120,
     .name = "btn_recruit",
     .title = "alliance_member_recruitment",
     .picture = "good_herald_horn",
     .open = [] { functionCommon::openListed("AllianceMemberRecruitmentController"); },
     .lowest = PositionNum::AORG_APOS_ELITE}};

}

AllianceMemberRecruitmentController::AllianceMemberRecruitmentController(bool isDoor)
{
    title = textOf(isDoor ? "alliance_right_7" : "alliance_member_recruitment");
    setHorizon("place_council");
    addChild(loadLayout("alliance_recruitment")).get("call").setVisible(!isDoor);
    bindNodes(*this, {{"check_open", check_open}});
    // The tick stays as tapped until the next redraw sets it from the model.
    keep(check_open->changed().connect([](bool isOpen) { allianceBaseMgr().SetAutoJoin(isOpen); }));
    get<Button>("btn_modify").onTap([] { functionCommon::openListed("AllianceRecruitDescribeController"); });
    get<Button>("btn_recruit").onTap([this] {
        WaitingView::startWaiting(&get<Button>("btn_recruit"));
        // The masked form of the text is sent, while the page shows the text as the model holds
        // it.
        allianceBaseMgr().getAllianceRecruitSend(PlayerLT::CheckLeachKeyWord(allianceBaseMgr().recruitContent()).masked);
    });
}

void AllianceMemberRecruitmentController::viewDidLoad()
{
    redrawOn(allianceBaseMgr());
    keep(engine::scheduler().every(std::chrono::seconds{1}, [this] { showTime(); }));
    allianceBaseMgr().getAllianceRecruitData();
    refreshViewdata();
}

void AllianceMemberRecruitmentController::refreshViewdata()
{
    const auto* const own = allianceBaseMgr().GetAllianceInfo();
    // As long as nothing is known of the alliance, the tick is shown set; a redraw with the data
    // puts it right.
    const bool isOpen = !own || own->info.isautojoin() != 0;
    check_open->setChecked(isOpen);
    get("panel_open").setVisible(allianceBaseMgr().CheckPositionAuthority(AllianceLogic::Operation::OpenAutoRecruit));
    get<Label>("lab_recruit_des").setText(own ? valueText(own->info.name(), allianceBaseMgr().recruitContent()) : allianceBaseMgr().recruitContent());
    showTime();
}

void AllianceMemberRecruitmentController::showTime()
{
    const std::int64_t left = allianceBaseMgr().secondsToNextRecruit();
    get("panel_time").setVisible(left > 0);
    get<Button>("btn_recruit").setEnabled(left == 0);
    get<Label>("lab_time").setText(textOf("alliance_recruitment_time_after", {{"time", functionCommon::getTimeStringBySeconds(left)}}));
    // exchange stores whether a wait is on and returns whether one was, so the request goes out
    // only at the step to 0. With 2, 1, 0, 0 seconds left it is sent at the third call alone. The
    // redraw after the answer also comes through here and, with the flag down, does not ask again.
    if (std::exchange(isWaiting_, left > 0) && left == 0)
        allianceBaseMgr().getAllianceRecruitData();
}
