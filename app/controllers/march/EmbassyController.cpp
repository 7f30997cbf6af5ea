#include "app/controllers/march/EmbassyController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/march/WarMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/city/BuildingScene.h"
#include "app/views/march/ArmyWindow.h"
#include "app/views/player/PlayerRow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

namespace {

const BuildingScreen embassies{Build_Cate::Build_Embassy, building<EmbassyController>};
const ListedScreens embassyScreen{[](ScreenList& list) {
    list.add<EmbassyController>("EmbassyController", [] { return std::make_unique<EmbassyController>(ObjectId{Build_Cate::Build_Embassy, 1}); });
}};

PlayerLine lineOf(const EmbassyMgr::Reinforcement& guest)
{
    PlayerLine line{.player = guest.playerID,
                    .about = guest.isArrived ? textOf("embassy_armycount", {{"populCount", functionCommon::convertkDecimalStyle(guest.populCount)}})
                                             : textOf("title_troop_not_arrived"),
                    .picture = "sign_account_multiple",
                    .number = functionCommon::convertkDecimalStyle(guest.count)};
    if (guest.isArrived)
        line.acts = {{.title = textOf("btn_tittle_look"), .tap = [troops = guest.troopDataList] { showTroopTable(troops); }},
                     {.title = textOf("btn_tittle_back"), .tap = [player = guest.playerID] { armyMgr().ReqEmbassySendbackArmy(player); }}};
    return line;
}

}

EmbassyController::EmbassyController(ObjectId embassy) : BuildingBaseController(embassy)
{
    title = DescriptionLT::GetName(embassy.ObjectID);
    setHorizon("horizon_camp");
    hasMoreInfo = true;
    showBuildingScene(addChild(loadLayout("embassy")), embassy);
    bindNodes(*this, {{"list", list}});
}

void EmbassyController::viewDidLoad()
{
    auto& mgr = embassyMgr();
    redrawOn(mgr);
    mgr.RequestEmbassyList();
    redrawOn(otherMgr());
    warMgr().AllianceSupportList();  // the alliance's research adds places
    refreshViewdata();
}

void EmbassyController::refreshViewdata()
{
    const auto guests = embassyMgr().GetEmbassyData();
    std::int64_t taken = 0;
    std::vector<PlayerLine> lines;
    for (const auto& guest : guests) {
        taken += guest.populCount;
        PlayerLine& line = lines.emplace_back(lineOf(guest));
        line.place = static_cast<int>(lines.size());
        line.post = otherMgr().GetPlayerData(guest.playerID).player->alliancepost();
    }
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const CityRecordPtr known = otherMgr().GetCityData(playerMgr().GetPlayerid(), city ? city->id() : ObjectId{});
    const std::int64_t places =
        std::max<std::int64_t>(city ? BuildingLogic::GetMarchSize(*city, building_.ObjectID) : 0, known ? known->embassymarchsize() : 0);
    get<Label>("lab_num").setText(functionCommon::convertkDecimalStyle(taken) + " / " + functionCommon::convertkDecimalStyle(places));
    get<ProgressBar>("bar_room").setPercent(places > 0 ? std::min(100.0f, 100 * static_cast<float>(taken) / static_cast<float>(places)) : 0);
    get("lab_none").setVisible(lines.empty());
    list->show<PlayerRow>(std::move(lines));
}
