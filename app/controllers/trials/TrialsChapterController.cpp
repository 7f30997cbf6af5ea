/*
 * Puts the map of one troop trial chapter into a screen with its number and the stamina. While an
 * army marches, `isConfirmExit` is set; the next event other than a chapter list clears it, closes
 * an open exit question and, for a result, shows the outcome. The map inside listens to the same
 * events on its own, so this class does not pass them on.
 */
#include "app/controllers/trials/TrialsChapterController.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/trials/MapCopiesLayer.h"
#include "app/controllers/trials/Trials.h"
#include "app/controllers/trials/TrialsController.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"

namespace {

const ListedScreens chapterMap{[](ScreenList& list) { list.add<TrialsChapterController>("TrialsChapterController"); }};

}

TrialsChapterController::TrialsChapterController(int chapterID, int chapterNum)
{
    speaker = WhoSpeaks::officer;
    title = textOf("trials_title");
    hasMoreInfo = true;
    addChild(loadLayout("chapter_map"));
    get("panel_center").add<MapCopiesLayer>(chapterID);
    // A given number wins; 0 or less means that it is worked out from the id.
    const int number = chapterNum > 0 ? chapterNum : TrialsLogic::changePVPChapterIDToChapter(chapterID);
    get<Label>("lab_chapter").setText(textOf("trials_chapter_num", {{"chapternum", number}}));
    get<Button>("img_plus").onTap([] { openBuyWindow({BuyPortion::TroopStamina}); });
}

void TrialsChapterController::viewDidLoad()
{
    keep(troopTrialsMgr().addModuleEventListener([this](const TroopTrialsEvent& event) {
        // Any kind but Marched would clear `isConfirmExit` below, so the list must not get that
        // far.
        if (event.kind == TroopTrialsEvent::Chapters)
            return;  // may come while an army is on its way
        isConfirmExit = event.kind == TroopTrialsEvent::Marched;
        // The question whether to leave the march has lost its point, and it goes before the
        // result is shown.
        if (!isConfirmExit && exitWindow_)
            exitWindow_->remove();
        if (event.kind == TroopTrialsEvent::Result)
            showTrialResult();
    }));
    keep(gViewEvent.addEventListener<event_refresh_chapter_list>([this] { refreshVitality(); }));
    refreshVitality();
    // Fetched only if the list is still empty, since buying stamina reads its count and price from
    // that data.
    if (troopTrialsMgr().getChapterListdata().chapterlist().empty())
        troopTrialsMgr().getChapterList();
}

void TrialsChapterController::refreshVitality()
{
    showStamina(get<Label>("lab_live"), objectCateID::Vitality, WholeDefine::MAX_Vitality);
}

void TrialsChapterController::btnMoreInfoCallback()
{
    openWindow<WindowWithALabel>(textOf("more_info"), textOf("trials_more_info_des"));
}

void TrialsChapterController::popConfirmExitWin(std::function<void()> goOn)
{
    exitWindow_ = openWindow<SimpleWindow>(
        {.title = textOf("tip_default_title"), .content = textOf("trials_exit_tip"), .lBtnCallback = [this, goOn = std::move(goOn)] {
             // Cleared before going on, so whatever `goOn` does no longer finds the march in the
             // way.
             isConfirmExit = false;
             goOn();
         }});
}
