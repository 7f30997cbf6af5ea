/*
 * Fills the page about the player's city from the city, player and troop models. The constructor
 * loads the layout and adds a row for each resource before it fits or refreshes anything, since
 * those steps look nodes up by name. Later notices from the goods or the city run refresh(), which
 * writes the city, army and resource parts anew, so no values are held here between calls. A
 * change of the screen's size runs fit() alone.
 */
#include "app/views/city/MainDetailLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/util/MarchRules.h"
#include "app/util/NumberTexts.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/city/BuildingPlace.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

namespace {

using functionCommon::convertkDecimalStyle;

// As in the bar of the main screen.
constexpr int goods[]{objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER};

std::string counted(std::string_view text, std::int64_t count)
{
    return textOf(text, {{"count", convertkDecimalStyle(count)}});
}

// The constructor names a row with this and showGood() finds it again the same way. Resource 7
// would be "good_7".
std::string rowOf(int resource)
{
    return "good_" + std::to_string(resource);
}

} // namespace

MainDetailLayer::MainDetailLayer(ObjectId castle)
{
    constexpr float rowWithWarning = 114;
    addChild(loadLayout("castle_details"));
    for (const int resource : goods) {
        Node& row = get("goods").addChild(loadLayout("castle_good"));
        row.setName(rowOf(resource));
        row.get<Image>("img_icon").setPicture(DescriptionLT::GetIcon(resource));
        row.get<Label>("lab_title").setText(textOf("main_production", {{"mtype", DescriptionLT::GetName(resource)}}));
        keep(playerMgr().addObjectIDEventListener(resource, 0, [this] { refresh(); }));
    }
    // Of the rows, the food row alone shows a warning, the upkeep of the army, so it is made
    // taller.
    Node& food = get(rowOf(objectCateID::FOOD));
    food.setHeight(rowWithWarning);
    food.get("lab_warning").setVisible(true);
    get<BuildingPlace>("place").show(castle);
    fit();
    keep(screen().resized().connect([this] { fit(); }));
    keep(cityMgr().addModuleEventListener([this] { refresh(); }));
    refresh();
}

// All of it is in sight where the display allows it.
void MainDetailLayer::fit()
{
    // A display 1000 high is below 1050, so the scene takes 210 and the list gets 1000 - 8 - 210 =
    // 782 less the tab bar, cut to 624 where that is more.
    constexpr float all = 624, gap = 8, lowDisplay = 1050;
    const float display = screen().size().height;
    const float scene = display < lowDisplay ? 210 : 300;
    get("list").setHeight(std::min(all, display - TabBar::below - gap - scene));
}

void MainDetailLayer::refresh()
{
    // A notice that comes while there is no current city leaves the page as it was.
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    showCity();
    showArmy();
    for (const int resource : goods)
        showGood(*city, resource);
}

void MainDetailLayer::showCity()
{
    const std::int64_t player = playerMgr().GetPlayerid();
    // Without a record an empty one stands in, with no name and coordinates of 0, so the lines
    // below need no second path.
    const CityRecordPtr known = otherMgr().GetCityData(player, cityMgr().id());
    const tutorial::NotityCityPB city = known ? *known : tutorial::NotityCityPB{};
    const std::string name = firstNames::chosenFor(player, city.cityname());
    // An empty name leaves the label blank instead of showing the city_name text with a gap in it.
    get<Label>("lab_city").setText(name.empty() ? "" : textOf("city_name", {{"name", name}}));
    get<Label>("lab_number").setText(textOf("player_ID", {{"ID", player}}));
    get<Label>("lab_where").setText(textOf("main_position", {{"K", city.point().kingdom()}, {"X", city.point().x()}, {"Y", city.point().y()}}));
}

void MainDetailLayer::showArmy()
{
    const auto& barracks = barracksMgr();
    // The limit for one march serves twice: as the size shown, and as the number of troops whose
    // load is reckoned.
    const auto size = static_cast<std::int64_t>(BattleLogic::GetCurCityBattlePeopleLimit());
    get<Label>("lab_home").setText(counted("main_army_total_count", barracks.GetIdleTroopTotalCount()));
    get<Label>("lab_marches").setText(counted("main_troops_count", functionCommon::getTroopArmyMax().max));
    get<Label>("lab_march").setText(counted("main_per_troops_max", size));
    get<Label>("lab_load").setText(counted("main_max_res_carry", std::int64_t(BarracksLogic::GetTroopLoad(barracks, size))));
}

void MainDetailLayer::showGood(const CityItem& city, int resource)
{
    constexpr float almostFull = 90;
    const auto info = BuildingLogic::GetResourceInfo(city, resource);
    Node& row = get(rowOf(resource));
    row.get<Label>("lab_harvest").setText(counted("main_total_income", info.TotalOutPut));
    auto& bar = row.get<ProgressBar>("bar");
    // A capacity of 0 gives an empty bar instead of a division by zero. A store above its capacity
    // stops at 100: 6000 of 5000 would be 120. 4500 of 5000 is exactly 90, which already turns the
    // bar gold.
    const float percent = info.TotalCapacity > 0 ? std::min(100.0f, 100 * float(info.TotalOwn) / float(info.TotalCapacity)) : 0;
    applyStyle(bar, percent < almostFull ? "bar.green" : "bar.gold");
    bar.setHeight(30);
    bar.setPercent(percent);
    bar.setText(convertkDecimalStyle(info.TotalOwn) + " / " + convertkDecimalStyle(info.TotalCapacity));
    if (resource == objectCateID::FOOD)
        row.get<Label>("lab_warning").setText(textOf("main_army_cost", {{"num", convertkDecimalStyle(functionCommon::round(city.troopUpKeep()))}}));
}
