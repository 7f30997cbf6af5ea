#include "app/config/world/WorldMapLT.h"
#include "app/constant/ObjectRange.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/views/task/TaskWay.h"
#include "app/views/task/ToDo.h"

// What tasks ask of the hero trials. One is reached only through those before it.
namespace {

const TrialsMgr& trials()
{
    return gModuleMgr.sharedMgr<TrialsMgr>();
}

bool isHeroZone(int object)
{
    return TrialID::PveZoneNormal.contains(object);
}

const TaskCheck zones{TaskClass::EVENT_UNLOCK, [](const TaskTarget& target) {
    const TrialsMgr::Round next = trials().GetPVERoundIndex(PVEZoneType::PVENormalZone);
    return next.zone && !next.isCross && next.zone <= target.object && !trials().isTooHard(next.zone) &&
           gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(objectCateID::PVE_HERO_VITALITY) >= WorldMapLT::GetPVEZoneEnterCond(next.zone).value;
}, isHeroZone};

const ToDo stamina{todoCate::trials, "trials_select_title", "icon_virality_PVE",
                   [] {
                       const TrialsMgr::Round next = trials().GetPVERoundIndex(PVEZoneType::PVENormalZone);
                       const double cost = next.zone ? WorldMapLT::GetPVEZoneEnterCond(next.zone).value : 0;
                       const auto own = double(gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(objectCateID::PVE_HERO_VITALITY));
                       return ToDo::State{cost > 0 ? int(own / cost) : 0, {}};
                   },
                   [] { functionCommon::openListed("TrialsSelectController"); }};

const TaskWay toZones{TaskClass::EVENT_UNLOCK, [](const TaskTarget&) {
    const int next = trials().GetPVERoundIndex(PVEZoneType::PVENormalZone).zone;
    return Way{"btn_trials", "btn_hero_trials", "zone_" + std::to_string(next), "trials_zone_info/btn_attack", "trials_select_hero/btn_attack"};
}, isHeroZone};

} // namespace
