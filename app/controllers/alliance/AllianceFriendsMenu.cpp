/*
 * Makes four entries for the alliance menu: the hall of war, reinforcements, requested goods and a
 * letter to all members. They are built at program start as constants of this namespace, but what
 * they open and count is given as functions, so the managers are asked when these are called. War
 * and goods carry a number; the other two have none.
 */
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/GoodsRequestMgr.h"
#include "app/models/march/WarMgr.h"
#include "app/models/player/PlayerMgr.h"

// What friends do for each other on the map, and a letter to all of them.
namespace {

// Without a city or without the hall in it, a tip takes the place of the building's layer.
void openHallOfWar()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city || !city->IsBuildingExist(Build_Cate::Build_WarHalls))
        return ErrHandle::PopupTip({.content = textOf("tip_warhalls_tip")});
    functionCommon::openBuildingLayerByObjID(Build_Cate::Build_WarHalls);
}

int wantedGoods()
{
    const auto& requests = goodsRequestMgr();
    // The player's own request stands in the same list, and he cannot serve himself. Five requests
    // with his among them give 5 - 1 = 4, without his 5.
    const bool asksHimself = requests.requestOf(playerMgr().GetPlayerid()) != nullptr;
    return static_cast<int>(requests.GetAllMemberResList().size()) - int{asksHimself};
}

void writeToAll()
{
    const auto* const own = allianceBaseMgr().GetAllianceInfo();
    if (!own || !own->memberlist)
        return;  // it has been asked for
    std::vector<std::int64_t> members;
    for (const auto& member : *own->memberlist)
        members.push_back(member.pid());  // he keeps a copy himself
    // The list includes the writer, so a single member means that there is nobody to write to.
    if (members.size() < 2)
        return ErrHandle::PopupTip({.content = textOf("mail_nobody_else")});
    gNavigationController->pushNew<MailSendController>(MailSendController::Param{.receiveList = members, .isToAll = true});
}

const AllianceEntry war{
    {.place = 30, .name = "btn_war", .title = "alliance_battle", .picture = "icon_crossed_sword_and_hammer", .open = openHallOfWar, .count = [] {
         // Wars declared by the alliance and against it are added up: two and three show as 5.
         return static_cast<int>(warMgr().GetDeclareList().size() + warMgr().GetBeDeclareList().size());
     }}};
const AllianceEntry reinforcements{{.place = 70, .name = "btn_reinforce", .title = "alliance_reinfoce", .picture = "attack_sword_human", .open = [] {
                                        functionCommon::openListed("AllianceSupportController");
                                    }}};
const AllianceEntry goods{
    {.place = 80,
     .name = "btn_goods",
     .title = "alliance_resource_help",
     .picture = "good_material_crate",
     .open = [] { functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Market); },
     .count = wantedGoods}};
const AllianceEntry letter{{.place = 100, .name = "btn_mail_all", .title = "mail_all", .picture = "icon_letter", .open = writeToAll}};

}
