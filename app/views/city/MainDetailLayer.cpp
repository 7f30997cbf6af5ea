#include "app/views/city/MainDetailLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/util/MarchRules.h"
#include "app/util/NumberTexts.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

using functionCommon::convertkDecimalStyle;
using Cell = MainDetailLayer::Cell;

class MainDetailCellLayer final : public Row {
public:
    MainDetailCellLayer() : Row("zhu_chen_huadong") {}
    void setData(const Cell& cell)
    {
        get<Image>("img_icon").setPicture(cell.icon);
        get<Label>("lab_title").setText(cell.title);
        std::string lines;
        for (const std::string& line : cell.lines)
            lines += (lines.empty() ? "" : "\n") + line;
        get<Label>("lab_lines").setText(lines);
        get<Label>("lab_warning").setText(cell.warning);
        get("lab_warning").setVisible(!cell.warning.empty());
    }
};

std::string counted(std::string_view text, std::int64_t count)
{
    return textOf(text, {{"count", convertkDecimalStyle(count)}});
}

Cell cityCell()
{
    const std::int64_t player = playerMgr().GetPlayerid();
    const CityRecordPtr known = otherMgr().GetCityData(player, cityMgr().id());
    const tutorial::NotityCityPB city = known ? *known : tutorial::NotityCityPB{};
    return {.icon = "icon_city",
            .title = textOf("city_name", {{"name", city.cityname()}}),
            .lines = {textOf("player_ID", {{"ID", player}}),
                      textOf("main_position", {{"K", city.point().kingdom()}, {"X", city.point().x()}, {"Y", city.point().y()}})}};
}

Cell battleCell()
{
    const auto& barracks = barracksMgr();
    const auto size = static_cast<std::int64_t>(BattleLogic::GetCurCityBattlePeopleLimit());
    return {.icon = "icon_new_power",
            .title = textOf("main_battle"),
            .lines = {counted("main_army_total_count", barracks.GetIdleTroopTotalCount()),
                      counted("main_troops_count", functionCommon::getTroopArmyMax().max), counted("main_per_troops_max", size),
                      counted("main_max_res_carry", std::int64_t(BarracksLogic::GetTroopLoad(barracks, size)))}};
}

Cell resourceCell(const CityItem& city, int resource)
{
    const auto info = BuildingLogic::GetResourceInfo(city, resource);
    Cell cell{
        .icon = DescriptionLT::GetIcon(resource),
        .title = textOf("main_production", {{"mtype", DescriptionLT::GetName(resource)}}),
        .lines = {counted("main_total_income", info.TotalOutPut), counted("main_own", info.TotalOwn), counted("main_capacity", info.TotalCapacity)}};
    if (resource == objectCateID::FOOD)
        cell.warning = textOf("main_army_cost", {{"num", convertkDecimalStyle(functionCommon::round(city.troopUpKeep()))}});
    return cell;
}

} // namespace

MainDetailLayer::MainDetailLayer()
{
    list_ = &addChild(loadLayout("castle_page")).get<ListView>("list");
    keep(cityMgr().addModuleEventListener([this] { refresh(); }));
    for (const int resource : {objectCateID::FOOD, objectCateID::ORE, objectCateID::STONE, objectCateID::WOOD, objectCateID::SILVER})
        keep(playerMgr().addObjectIDEventListener(resource, 0, [this] { refresh(); }));
    refresh();
}

void MainDetailLayer::refresh()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    std::vector<Cell> cells{cityCell(), battleCell()};
    for (const int resource : {objectCateID::FOOD, objectCateID::ORE, objectCateID::STONE, objectCateID::WOOD, objectCateID::SILVER})
        cells.push_back(resourceCell(*city, resource));
    list_->show<MainDetailCellLayer>(std::move(cells));
}
