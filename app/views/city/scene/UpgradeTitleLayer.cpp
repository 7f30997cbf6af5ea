#include "app/views/city/scene/UpgradeTitleLayer.h"

#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

const ListedScreens upgradeTitle{[](ScreenList& list) {
    list.add<UpgradeTitleLayer>("UpgradeTitleLayer",
                                [] { return std::make_unique<UpgradeTitleLayer>(ObjectId{Build_Cate::Build_Barrack, 1}); });
}};

} // namespace

UpgradeTitleLayer::UpgradeTitleLayer(ObjectId building) : building_(building)
{
    auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    Node& layout = addChild(loadLayout("upgrade_title_common"));
    setSize(layout.size());
    const auto starts = [&](std::string_view button, ProductionMode mode) {
        layout.get(button).onTap([&cityMgr, building, mode] { cityMgr.UpgradeBuilding(building, mode); });
    };
    starts("btn_upgrade", ProductionMode::PM_Resources);
    starts("btn_instant_build", ProductionMode::PM_Instant);
    starts("btn_upgrade_now", ProductionMode::PM_Replace);

    keep(cityMgr.addModuleEventListener([this] { refresh(); }));
    for (const int resource :
         {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER})
        keep(gModuleMgr.sharedMgr<PlayerMgr>().addObjectIDEventListener(resource, 0, [this] { refresh(); }));
    refresh();
}

void UpgradeTitleLayer::refresh()
{
    const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    if (!city)
        return;
    const auto info = BuildingLogic::GetBuildingInfo(*city, building_);
    const auto check = BuildingLogic::IsCanUpgradeBuilding(*city, building_);
    const auto time = [](std::chrono::seconds span) { return functionCommon::getTimeStringBySeconds(span.count()); };
    const std::string price = functionCommon::convertkDecimalStyle(check.InstantCraft.value_or(0));
    get<Image>("img_building").setPicture(BuildLT::GetModelID(building_.ObjectID, std::max(info.level, 1)) + "_large");
    get<Label>("lab_cur_level").setText(std::to_string(info.level) + "/" + std::to_string(info.max_level));
    get<Label>("lab_original_time").setText(textOf("original_time", {{"time", time(check.OriginalTime)}}));
    get<Label>("lab_real_time").setText(textOf("real_time", {{"time", time(check.RealTime)}}));
    get<Label>("lab_gold").setText(price);
    get<Label>("lab_gold_now").setText(price);

    const bool isShort = check.state == OperateState::ResourceLack;
    get("panel_upgrade").setVisible(!isShort);
    get("panel_upgrade_now").setVisible(isShort);
    const bool canRise = info.level < info.max_level && check.state != OperateState::PrepositionLack;
    get<Button>("btn_upgrade").setEnabled(canRise && check.state == OperateState::NotCond);
    get<Button>("btn_instant_build").setEnabled(canRise && check.InstantCraft);
    get<Button>("btn_upgrade_now").setEnabled(canRise && check.InstantCraft);
}
