/*
 * Shows how many places on the wall are taken by traps and a card for each kind, whose tap opens
 * the training window. refresh() rebuilds all of it from the city and the barracks, on load and
 * whenever refreshViewdata() runs. A production event leaves its kind in returnsTo_, and the next
 * refreshViewdata() on the running page opens the window for it again.
 */
#include "app/controllers/troop/CityWallTabController.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/troop/TroopCellLayer.h"
#include "app/views/troop/TroopJobBar.h"
#include "app/views/troop/TroopTrainLayer.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

namespace {

const BuildingScreen walls{Build_Cate::Build_Wall, building<CityWallTabController>, {"icon_function_trap_produce", "troop_btn_train"}};
const ListedScreens cityWallTab{[](ScreenList& list) {
    list.add<CityWallTabController>("CityWallTabController", [] {
        return std::make_unique<CityWallTabController>(ObjectId{Build_Cate::Build_Wall, 1});
    });
}};

void open(int trap)
{
    openWindow<TroopTrainLayer>(trap);
}

}

CityWallTabController::CityWallTabController(ObjectId wall) : BuildingBaseController(wall)
{
    hasMoreInfo = true;
    addChild(loadLayout("city_wall"));
    bindNodes(*this, {{"list", list}});
    get("panel_job").add<TroopJobBar>(QueueType::TrapProQue).takesPlaceOf(get("lab_tap"));
}

void CityWallTabController::viewDidLoad()
{
    redrawOn(barracksMgr());
    // The kind is only noted here; the window opens after the page has been redrawn.
    keep(gViewEvent.addEventListener<event_barrack_product_troop_id>([this](const auto& event) { returnsTo_ = event.troopID; }));
    refresh();
}

void CityWallTabController::refreshViewdata()
{
    refresh();
    // The exchange empties returnsTo_, so the window opens once per event. While the page is not
    // running the exchange is skipped and the kind waits for a later call; 0 means there is none.
    if (const int trap = isRunning() ? std::exchange(returnsTo_, 0) : 0)
        open(trap);
}

void CityWallTabController::refresh()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    // Counted by population and not by heads, to be comparable with the places.
    const std::int64_t built = barracksMgr().GetIdleTroopPopulCount(objectCateID::TRAP_ARMY);
    const std::int64_t places = BuildingLogic::GetMarchSize(*city, Build_Cate::Build_Wall);
    get<Label>("lab_places")
        .setText(textOf("barrack_lab_total_troops_max",
                        {{"num", functionCommon::convertkDecimalStyle(built)}, {"maxsize", functionCommon::convertkDecimalStyle(places)}}));
    // 450 of 600 places give 75. Too many traps stop at 100, and a wall without places shows 0
    // instead of dividing by zero.
    get<ProgressBar>("bar_places").setPercent(places > 0 ? std::min(100.0f, 100 * float(built) / float(places)) : 0);
    std::vector<TroopCard> cards;
    for (const int trap : BarracksLogic::GetTrapTroopList(*city, barracksMgr())) {
        TroopCard card = TroopCard::ofPlayer(trap);
        // The kind is captured by value, because the tap comes long after the loop.
        card.tapped = [trap] { open(trap); };
        cards.push_back(std::move(card));
    }
    constexpr float withGuards = 370;
    auto& place = get<BuildingPlace>("place");
    place.show(building_);
    // The height has to be measured before the cards are moved into the list, which leaves the
    // vector without them.
    place.leaveRoom(*list, heightOfOpen(cards), withGuards);
    list->show<TroopCellLayer>(std::move(cards));
}
