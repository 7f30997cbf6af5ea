/*
 * Offers two ways to leave, dissolving the alliance or quitting it, both built by one constructor
 * from a Param. The button merely asks; the action runs from the question's callback. Neither
 * closes the screen itself: viewDidLoad() waits for the event that reports alliance 0 and goes
 * back to the main screen then.
 */
#include "app/controllers/alliance/AllianceDismissController.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/world/WorldMapMgr.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"

namespace {

const ListedScreens allianceDismiss{[](ScreenList& list) {
    list.add<AllianceDismissController>("AllianceDismissController");
    list.add<AllianceExitController>("AllianceExitController");
}};

}

AllianceDismissController::AllianceDismissController()
    : AllianceDismissController({textOf("alliance_right_10"), textOf("alliance_dismiss_tips"), textOf("alliance_dismiss_notity"),
                                 [] { allianceBaseMgr().Dismiss(); }, "idle_table"})
{}

// Which question is asked is settled when the screen is built; armies that set out or return later
// do not change it.
AllianceExitController::AllianceExitController()
    : AllianceDismissController({textOf("alliance_right_11"), textOf("alliance_exit_tips"),
                                 textOf(worldMapMgr().GetPointArmyDataForThroneMove().empty() ? "alliance_exit_notity" : "alliance_exit_throne"),
                                 [] { allianceBaseMgr().Quit(); }, "idle_gate"})
{}

AllianceDismissController::AllianceDismissController(const Param& param)
{
    title = param.title;
    setHorizon(param.place);
    speaker = WhoSpeaks::knight;
    addChild(loadLayout("alliance_leave"));
    get<Label>("lab_tips").setText(param.tips);
    get<Button>("btn_check").setTitle(param.title);
    // Question and action are copied into the handler, since param refers to a temporary that is
    // gone once the constructor has finished.
    get<Button>("btn_check").onTap([question = param.question, leave = param.leave] {
        ErrHandle::SureTip({.title = textOf("btn_tittle_notity"), .content = question, .lBtnCallback = leave});
    });
}

void AllianceDismissController::viewDidLoad()
{
    keep(gViewEvent.addEventListener<event_own_alliance>([](const event_own_alliance& event) {
        if (event.aid == 0)
            functionCommon::popToMain();
    }));
}
