/*
 * Shows what raising one building by a level takes and brings, and sends the order. The head
 * offers the ways to start and calls back with a mode, while the rows below are built from a check
 * of the same building. News of the city, of the time queues or of a design drawing builds the
 * rows anew. Once the order is sent the screen closes without waiting, by one step or down to the
 * main screen, depending on whether the level after the ordered one is open too.
 */
#include "app/controllers/city/BuildingUpgradeViewController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/city/CityMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/Windows.h"
#include "app/views/city/MoreInfoLogic.h"
#include "app/views/city/ResourceRewardLayer.h"
#include "app/views/city/scene/UpgradeTitleLayer.h"
#include "engine/layout/Layout.h"

#include <array>

namespace {

// Turns a wish into this screen, so whoever wishes for it needs only the wish and not this class.
const MakerOf<LongUpgradeWish, UIViewController> longUpgradeWished{[](const LongUpgradeWish& wish) {
    return std::make_unique<BuildingUpgradeViewController>(wish.building);
}};
const ListedScreens buildingUpgradeView{[](ScreenList& list) {
    list.add<BuildingUpgradeViewController>("BuildingUpgradeViewController", [] {
        return std::make_unique<BuildingUpgradeViewController>(ObjectId{Build_Cate::Build_Barrack, 1});
    });
}};

// Could the player go on to this level at once?
bool isOpenTo(const CityItem& city, int kind, int level)
{
    // Only conditions from these groups of ids are weighed. Whatever else the level costs doesn't
    // close it.
    constexpr std::array prerequisites{
        specialID::PropsID, specialID::BuildingID, specialID::TechnologyID, specialID::PVPZoneID, specialID::PVEZoneID, specialID::MonsterID};
    // No list of conditions means that the level is open; the test for null must stay ahead of the
    // use of *cond.
    const PairList* const cond = BuildLT::GetBuildCond(kind, level);
    return !cond ||
           BuildingLogic::checkBuildingCond(city, GeneralLogic::SeparateCond(*cond, prerequisites).prerequisites).state == OperateState::NotCond;
}

} // namespace

BuildingUpgradeViewController::BuildingUpgradeViewController(ObjectId building) : building_(building)
{
    title = textOf("upgrade");
    setHorizon("place_site");
    hasMoreInfo = true;
    // The layout has to be in the tree before the lines below, which look up their nodes in it by
    // name. refresh() relies on conditions_ being bound here.
    addChild(loadLayout("building_upgrade"));
    get("panel_head").add<UpgradeTitleLayer>(UpgradeTitleLayer::Job{.subject = building}, [this](ProductionMode mode) { start(mode); });
    bindNodes(*this, {{"conditions", conditions_}});
    get<Label>("lab_purpose").setText(DescriptionLT::GetDes(building.ObjectID));
}

void BuildingUpgradeViewController::viewDidLoad()
{
    keep(cityMgr().addModuleEventListener([this] { refresh(); }));
    keep(timeQueueMgr().addModuleEventListener([this] { refresh(); }));
    for (const int drawing : designDrawingID)
        keep(playerMgr().addObjectIDEventListener(drawing, 0, [this] { refresh(); }));
    // The listeners tell only of later changes, so the first rows need a call of their own.
    refresh();
}

void BuildingUpgradeViewController::btnMoreInfoCallback()
{
    openWindow<MoreInformation>(DescriptionLT::GetName(building_.ObjectID), MoreInfoLogic::GetMoreInfo(building_));
}

void BuildingUpgradeViewController::refresh()
{
    const auto job = UpgradeTitleLayer::check({.subject = building_});
    // Costs come first and rewards follow in the same list, which replaces the former one as a
    // whole.
    std::vector<Condition> lines = conditionsOf(job);
    for (Condition& reward : rewardsOf(job))
        lines.push_back(std::move(reward));
    conditions_->setConditions(std::move(lines));
}

void BuildingUpgradeViewController::start(ProductionMode mode)
{
    cityMgr().UpgradeBuilding(building_, mode);
    upgradeJumpTo();
}

// Nobody waits here for the answer. Whoever can raise it once more goes back to where he came from.
void BuildingUpgradeViewController::upgradeJumpTo()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return functionCommon::popToMain();
    const auto info = BuildingLogic::GetBuildingInfo(*city, building_);
    // The level read here is taken as the one before the order. At level 4 of 10 the order leads
    // to 5, so the question is whether 6 is open. At 9 of 10 nothing follows, and the way leads to
    // the main screen.
    const bool goesOn = info.level + 1 < info.max_level;
    if (goesOn && isOpenTo(*city, building_.ObjectID, info.level + 2))
        return gNavigationController->popViewControllerAnimated();
    if (goesOn && building_.ObjectID == Build_Cate::Build_Castle)
        dataAnalysisMgr().mainBuildingUpagred(info.level + 1);
    functionCommon::popToMain();
}
