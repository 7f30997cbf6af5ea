/*
 * Checks whether troops can go to a friend's city and then opens the march screen for it. The
 * first check that fails shows its reason and ends the call, so the player gets one tip at a time.
 * The city's position is tested first, since the distance check at the end relies on it.
 */
#include "app/controllers/march/Reinforcing.h"

#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/march/MarchController.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/BattleLogic.h"

void sendReinforcement(std::int64_t lord, const tutorial::NotityCityPB& city)
{
    const auto refuse = [](const char* reason) { ErrHandle::PopupTip({.title = textOf("notice"), .content = textOf(reason)}); };
    if (city.point().x() < 0)
        return refuse("exile_err");
    const CityItem* const own = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    if (!own || !own->IsBuildingExist(Build_Cate::Build_Embassy))
        return refuse("tip_help_embassy_disable");
    if (city.embassycapacity() <= 0)
        return refuse("tip_embassy_capacity_not_enough");
    if (!BattleLogic::CheckMoveTime(city.point()))
        return refuse("tip_over_limit_distance");
    // The free room in the friend's embassy, above 0 by now, becomes the limit for the march.
    MarchController::March({.mType = BattleQueue_Cate::BattleQueue_Help, .point = city.point(), .maxCount = city.embassycapacity(), .playerID = lord});
}
