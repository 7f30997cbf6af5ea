/*
 * Shows a building's next level and orders it. start sends the order to the city manager and takes
 * no answer from the call: the result comes back as a CityEvent, on which updataView either leaves
 * for the city or shows the level after. level_ keeps the level last drawn, which is how showNext
 * knows that the building has risen.
 */
#include "app/controllers/city/BuildingFastUpgradeController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/TopLayer.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/city/CityMgr.h"
#include "app/util/Buildings.h"
#include "app/views/city/BuildingFacts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/effect/Effect.h"
#include "engine/node/Action.h"

using namespace std::chrono_literals;

namespace {

constexpr ObjectId example{Build_Cate::Build_Barrack, 1}, castle{Build_Cate::Build_Castle, 1};

const BuildingScreen forRequirement{InsteadOfBuilding::ForFastUpgrade, building<BuildingFastUpgradeController>};
const MakerOf<FastUpgradeWish, UIViewController> upgradeWished{[](const FastUpgradeWish& wish) {
    return std::make_unique<BuildingFastUpgradeController>(wish.building);
}};
const ListedScreens buildingFastUpgrade{[](ScreenList& list) {
    list.add<BuildingFastUpgradeController>("BuildingFastUpgradeController", [] { return std::make_unique<BuildingFastUpgradeController>(example); });
    list.add<BuildingFastUpgradeController>("BuildingFastUpgradeController_castle", [] {
        return std::make_unique<BuildingFastUpgradeController>(castle);
    });
}};

} // namespace

BuildingFastUpgradeController::BuildingFastUpgradeController(ObjectId building)
    : BuildingUpgradeBaseController(BuildingUpgradeBaseEnum::Upgrade), building_(building)
{
    title = DescriptionLT::GetName(building.ObjectID);
}

BuildingLogic::UpgradeCheck BuildingFastUpgradeController::check() const
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a city the state is PrepositionLack, for which the base class closes both ways and
    // disables both buttons.
    return city ? BuildingLogic::IsCanUpgradeBuilding(*city, building_) : BuildingLogic::UpgradeCheck{.state = OperateState::PrepositionLack};
}

std::string BuildingFastUpgradeController::purpose() const
{
    return DescriptionLT::GetDes(building_.ObjectID);
}

void BuildingFastUpgradeController::viewDidLoad()
{
    keep(cityMgr().addModuleEventListener([this](const CityEvent& event) { updataView(event); }));
    // The base class must still have its turn: it adds the listeners for goods and queues and
    // draws the screen for the first time.
    BuildingUpgradeBaseController::viewDidLoad();
}

void BuildingFastUpgradeController::showJob()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    const auto info = BuildingLogic::GetBuildingInfo(*city, building_);
    level_ = info.level;
    showBuilding(building_.ObjectID, level_, info.next_level);
    showLevel(textOf("prison_lv", {{"lv", info.level}}), std::to_string(info.next_level));
    loadflagdata(info.level);
}

// What the next level changes, opens and gives. The castle's seventh opens the prison, which matters more than numbers.
void BuildingFastUpgradeController::loadflagdata(int lv)
{
    const int kind = building_.ObjectID;
    // Emptiness is tested before the castle's numbers are dropped, so a castle at level 6 still
    // gets its gains panel, with the unlocks and the gift of level 7 alone. lv is the present
    // level; whatever comes next is looked up at lv + 1.
    const auto lines = BuildingFacts::upgradeLines(building_);
    const bool isCastle = Build_Cate::isCastle(kind);
    if (lines.empty())
        showDescription(DescriptionLT::GetMoreInfo(kind));
    else
        showGains(isCastle && lv == 6 ? std::vector<BuildingFacts::Line>{} : lines, BuildingFacts::unlocksAt(kind, lv + 1),
                  isCastle ? BuildingFacts::giftOf(lv + 1) : nullptr);
}

void BuildingFastUpgradeController::start(ProductionMode mode)
{
    const bool isAtOnce = mode != ProductionMode::PM_Resources;
    if (isAtOnce)
        WaitingView::startWaiting_widget(btn_upgrade_now);
    else
        WaitingView::startWaitingWithWidget(*btn_upgrade);  // one tap, one order
    if (building_.ObjectID == Build_Cate::Build_Castle)
        cityMgr().SetIsUpgradeNow(isAtOnce);
    cityMgr().UpgradeBuilding(building_, mode);
}

void BuildingFastUpgradeController::updataView(const CityEvent& event)
{
    if (event.building != building_)
        return;
    const BuildingItem* const item = ownCity().GetBuilding(building_);
    // Three cases end the screen: the building is gone, its timer runs, or it has reached the top
    // level. The null test has to come first, since the other two read the item.
    if (!item || ::isRunning(item->timeInfo()) || item->lv() >= BuildLT::GetBuildingMaxLevel(building_.ObjectID))
        functionCommon::popToMain();
    else
        showNext();
}

// After an upgrade at once the house has its moment before the player's eyes.
void BuildingFastUpgradeController::showNext()
{
    // refresh overwrites level_ through showJob, so the old value has to be saved first. From 4 to
    // 5 the effect plays; an event that leaves it at 5 just redraws the screen.
    const int before = level_;
    refresh();
    if (level_ <= before)
        return;
    Node& house = get("img_building");
    // The house drops to 0.8 at once and grows back to 1, going a little beyond it on the way
    // because of backOut.
    house.setScale(0.8f);
    house.run(eased(ease::backOut, scaleTo(450ms, 1)));
    playEffect(house, "Update");
}
