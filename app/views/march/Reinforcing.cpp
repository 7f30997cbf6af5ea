/*
 * Decides whether soldiers may go to a friend's city, and what a button about such help offers.
 * sendReinforcement goes through its checks in order and shows a tip for the first that fails;
 * when all pass, it opens the march with the embassy's capacity as the upper limit.
 */
#include "app/views/march/Reinforcing.h"

#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/views/march/ArmyWindow.h"
#include "app/views/march/MarchParam.h"

namespace {

void refuseHelp(const char* reason)
{
    ErrHandle::PopupTip({.title = textOf("notice"), .content = textOf(reason)});
}

}

bool hasEmbassy()
{
    const CityItem* const own = cityMgr().GetCurrentCityItem();
    return own && own->IsBuildingExist(Build_Cate::Build_Embassy);
}

void sendReinforcement(std::int64_t lord, const tutorial::NotityCityPB& city)
{
    // A negative x is answered as exile before CheckMoveTime is given the point.
    if (city.point().x() < 0)
        return refuseHelp("exile_err");
    if (!hasEmbassy())
        return refuseHelp("tip_help_embassy_disable");
    if (city.embassycapacity() <= 0)
        return refuseHelp("tip_embassy_capacity_not_enough");
    if (!BattleLogic::CheckMoveTime(city.point()))
        return refuseHelp("tip_over_limit_distance");
    functionCommon::openFor(
        MarchParam{.mType = BattleQueue_Cate::BattleQueue_Help, .point = city.point(), .maxCount = city.embassycapacity(), .playerID = lord});
}

HelpForFriend helpFor(std::int64_t lord, std::function<void()> send)
{
    // No army gives the send action, one on its way the same title switched off, and one that has
    // arrived a look at its troops.
    const auto* const sent = embassyMgr().GetSupportDatabyTarget(lord);
    // The list is copied into the action, which may run after this record has changed.
    if (sent && sent->isArrived)
        return {.title = textOf("btn_tittle_look"), .act = [troops = sent->troopDataList] { showTroopTable(troops); }, .isThere = true};
    return {.title = textOf("btn_title_save"), .act = std::move(send), .isOn = !sent};
}
