/*
 * Tells tasks about troop zones whether they can be done now, which widgets lead there and which
 * chapter to open. The check and the way both answer EVENT_UNLOCK for objects that isTroopZone
 * accepts, and each asks troopTrialsMgr anew when called.
 */
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ObjectRange.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/trials/TrialsController.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/views/task/TaskWay.h"

// What tasks ask of the troop trials.
namespace {

bool isTroopZone(int object)
{
    return TrialID::TroopZone.contains(object);
}

const TaskCheck troopZones(
    TaskClass::EVENT_UNLOCK,
    [](const TaskTarget& target) {
        const int next = troopTrialsMgr().nextZone();
        // A next zone of 0 is no zone: row stays null and the check fails.
        const ZoneChapterRow* const row = next ? WorldMapLT::GetChapterInfoByZoneID(next) : nullptr;
        // Zones count upwards, so a target of 5 passes while the next zone is 5 or less and no
        // longer once it is 6.
        return row && next <= target.object && BattleLogic::Wins(row->TroopList) &&
               double(playerMgr().GetGoodsCount(objectCateID::Vitality)) >= row->EnterCond.value(objectCateID::Vitality);
    },
    isTroopZone);

const TaskWay toTroopZones(
    TaskClass::EVENT_UNLOCK,
    [](const TaskTarget&) {
        return Way{"btn_trials", "btn_troop_trials", "zone_" + std::to_string(troopTrialsMgr().nextZone()), "troop_lineup/btn_attack"};
    },
    isTroopZone);

const TaskJump toTroopChapters(objectCateID::CHAPTER, [](const TaskRow& task) {
    // A task without BuildID asks for chapter 0.
    const int chapter = task.BuildID.value_or(0);
    if (troopTrialsMgr().checkChapterIsOpenByID(chapter))
        gNavigationController->pushNew<TrialsController>(TrialsLogic::changePVPChapterIDToChapter(chapter));
    else
        functionCommon::openListed("TrialsSelectController");
});

} // namespace
