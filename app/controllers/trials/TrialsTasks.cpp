/*
 * Connects the hero trials with the tasks, the to-do list, the pressing needs and the jumps from a
 * task. Most of these objects pair a question about the player's state with a way to the right
 * screen, and nearly all of them start from the next normal zone that trialsMgr names.
 */
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ObjectRange.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/hero/HeroEntries.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/views/task/PressingNeed.h"
#include "app/views/task/TaskWay.h"
#include "app/views/task/ToDo.h"

// What tasks ask of the hero trials. A zone is reached only through those before it.
namespace {

bool isHeroZone(int object)
{
    return TrialID::PveZoneNormal.contains(object);
}

// Worth advising only if the next zone can be fought now: not yet won, not too hard, and paid for
// by the stamina at hand. It needn't be the target itself: for target 340005 a next zone of 340002
// counts, as it lies on the way, while 340006 is past it.
const TaskCheck zones(
    TaskClass::EVENT_UNLOCK,
    [](const TaskTarget& target) {
        const TrialsMgr::Round next = trialsMgr().GetPVERoundIndex(PVEZoneType::PVENormalZone);
        return next.zone && !next.isCross && next.zone <= target.object && !trialsMgr().isTooHard(next.zone) &&
               playerMgr().GetGoodsCount(objectCateID::PVE_HERO_VITALITY) >= WorldMapLT::GetPVEZoneEnterCond(next.zone).value;
    },
    isHeroZone);

const ToDo staminaIsFull(
    todoCate::trials, "trials_select_title", "trials_pvp_logo",
    [] {
        const TrialsMgr::Round next = trialsMgr().GetPVERoundIndex(PVEZoneType::PVENormalZone);
        // A cost of 0 stands for no next zone and keeps the division below from running. With 25
        // stamina and a cost of 6 the count is 4, the fights that can be paid in full.
        const double cost = next.zone ? WorldMapLT::GetPVEZoneEnterCond(next.zone).value : 0;
        const auto own = double(playerMgr().GetGoodsCount(objectCateID::PVE_HERO_VITALITY));
        return ToDo::State{cost > 0 ? int(own / cost) : 0, {}};
    },
    [] { functionCommon::openListed("TrialsSelectController"); });

const TaskWay toZones(
    TaskClass::EVENT_UNLOCK,
    [](const TaskTarget&) {
        const int next = trialsMgr().GetPVERoundIndex(PVEZoneType::PVENormalZone).zone;
        // Leads to the next zone, not to the target. The steps are names of nodes:
        // TrialsSelectController gives its cell "btn_hero_trials" and the zone's window calls
        // itself "trials_zone_info", so a change there breaks this way.
        return Way{"btn_trials", "btn_hero_trials", "zone_" + std::to_string(next), "trials_zone_info/btn_attack", "trials_select_hero/btn_attack"};
    },
    isHeroZone);

// A fight that was lost isn't advised again before somebody is stronger, so it would wait for ever.
const PressingNeed growth(
    3, objectCateID::PVE_HERO_EXP,
    [] {
        const TrialsMgr::Round next = trialsMgr().GetPVERoundIndex(PVEZoneType::PVENormalZone);
        const bool isStuck = next.zone && !next.isCross && trialsMgr().isTooHard(next.zone);
        const bool areBuildersIdle = QueueLogic::CheckQueue(QueueType::BuildingProQue);  // they come first
        // Speaks up only when some hero can really grow; otherwise the text is empty.
        return isStuck && !areBuildersIdle && heroEntries::canAnyGrow(HeroLine::Trials) ? textOf("need_growth") : std::string{};
    },
    [] { functionCommon::openListed("HeroNewListView pve"); });

// Without chapters the jump only asks for them and opens nothing, just as the cell in
// TrialsSelectController does.
const TaskJump toHeroChapters(objectCateID::PVE_ZONE, [](const TaskRow&) {
    if (trialsMgr().GetPVEZoneData().chapterlist().empty())
        return trialsMgr().ReqPVEZoneData();
    functionCommon::openListed("TrialsPVEController");
});

} // namespace
