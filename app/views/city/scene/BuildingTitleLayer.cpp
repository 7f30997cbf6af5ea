#include "app/views/city/scene/BuildingTitleLayer.h"

#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

BuildingTitleLayer::BuildingTitleLayer(ObjectId building) : building_(building)
{
    Node& layout = addChild(loadLayout("junying_dingbu"));
    setSize(layout.size());
    layout.get("btn_upgrade").onTap([building] { functionCommon::openFor(FastUpgradeWish{building}); });
    layout.get("btn_deconstruct").onTap([building] { functionCommon::openFor(BuildingDetailWish{building}); });
    keep(gModuleMgr.sharedMgr<CityMgr>().addModuleEventListener([this](const CityEvent& event) {
        if (event.building == building_)
            refresh();
    }));
    refresh();
}

void BuildingTitleLayer::refresh()
{
    const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    const BuildingItem* const item = city ? city->GetBuilding(building_) : nullptr;
    if (!item)
        return;
    const int kind = building_.ObjectID;
    get<Image>("img_building").setPicture(BuildLT::GetModelID(kind, std::max(item->lv(), 1)) + "_large");
    get<Label>("lab_cur_level").setText(std::to_string(item->lv()) + "/" + std::to_string(BuildLT::GetBuildingMaxLevel(kind)));

    const bool isWorkedOn = ::isRunning(item->timeInfo());
    get("panel_upgrade").setVisible(!isWorkedOn);
    Node& countdown = get("panel_upgrading");
    countdown.setVisible(isWorkedOn);
    countdown.removeChildren();
    if (isWorkedOn) {
        const std::string tip = textOf("lab_upgrade_time_prefix", {{"level", item->lv() + 1}});
        countdown.add<TimeLoadingBarWithTip>(TimeLoadingBarBase::Param{.timeInfo = item->timeInfo()}, std::vector{tip})
            .setPlacement({.left = 0, .right = 0, .middleY = true});
    }
}
