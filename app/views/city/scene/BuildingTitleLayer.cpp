/*
 * Shows one building's picture and level, and switches between an upgrade panel and a countdown
 * panel. Everything visible comes from refresh(), which runs once in the constructor and again on
 * each city event for this building. It reads the building's record anew and, if a job is running,
 * has showCountdown() build a new bar and set the two buttons for that job.
 */
#include "app/views/city/scene/BuildingTitleLayer.h"

#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/city/DestroyOrDeconstructWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

const ListedScreens buildingTitle{[](ScreenList& list) {
    list.add<BuildingTitleLayer>("BuildingTitleLayer", [] { return std::make_unique<BuildingTitleLayer>(ObjectId{Build_Cate::Build_Barrack, 1}); });
}};

} // namespace

BuildingTitleLayer::BuildingTitleLayer(ObjectId building) : building_(building)
{
    Node& layout = addChild(loadLayout("junying_dingbu"));
    setSize(layout.size());
    // The callbacks copy the id and so don't depend on this object.
    layout.get("btn_upgrade").onTap([building] { functionCommon::openFor(LongUpgradeWish{building}); });
    layout.get("btn_deconstruct").onTap([building] { openWindow<DestroyOrDeconstructWindow>(building); });
    keep(cityMgr().addModuleEventListener([this](const CityEvent& event) {
        if (event.building == building_)
            refresh();
    }));
    refresh();
}

void BuildingTitleLayer::refresh()
{
    // With no record, the last picture and texts stay as they are.
    const BuildingItem* const item = ownCity().GetBuilding(building_);
    if (!item)
        return;
    const int kind = building_.ObjectID;
    // A building of level 0 borrows the picture of level 1, though the label still says 0.
    get<Image>("img_building").setPicture(BuildLT::GetModelID(kind, std::max(item->lv(), 1)));
    get<Label>("lab_cur_level").setText(std::to_string(item->lv()) + "/" + std::to_string(BuildLT::GetBuildingMaxLevel(kind)));

    const bool isWorkedOn = ::isRunning(item->timeInfo());
    get("panel_upgrade").setVisible(!isWorkedOn);
    get("panel_upgrading").setVisible(isWorkedOn);
    get("panel_countdown").removeChildren();
    // The panel was emptied just before, so repeated refreshes don't pile up bars. The text names
    // the level being worked towards: 5 for a building at level 4.
    if (isWorkedOn)
        showCountdown(item->timeInfo(), textOf("lab_upgrade_time_prefix", {{"level", item->lv() + 1}}));
}

// A hammer rides on the bar's end.
void BuildingTitleLayer::showCountdown(const TimeInfoPtr& time, const std::string& tip)
{
    // The bar must exist before its mark, which is a child of the progress bar and is then given
    // to it as its edge.
    auto& bar = get("panel_countdown").add<TimeLoadingBarWithTip>(TimeLoadingBarBase::Param{.timeInfo = time}, std::vector{tip});
    bar.setPlacement({.left = 0, .right = 0, .middleY = true});
    bar.removeLightEffect();
    Image& mark = bar.progressbar->add<Image>("icon_building_queue");
    mark.setName("image_upgrade_mark");
    mark.setSize({36, 36});
    bar.progressbar->setEdge(&mark);
    get("btn_speed_up").onTap([time, building = building_] {
        // The time is captured with the callback, so each refresh during a job points the button
        // at the job that is current then.
        functionCommon::openFor(SpeedUpWish{.timeInfo = time,
                                            .cateid = objectCateID::SEEP_UP_ITEM,
                                            .title = QueueLogic::speedTitle(QueueType(time->queuecate())),
                                            .owner = building});
    });
    get("btn_cancel").onTap([time, button = NodeRef<>(get("btn_cancel"))] {
        // The answer comes later, when a refresh or a closed screen may have changed things, so
        // the callback keeps a NodeRef to the button and its own copy of the time, not this
        // object.
        openWindow<SimpleWindow>({.title = textOf("tip_cancle_title"), .content = textOf("tip_build_cancle_content"), .lBtnCallback = [time, button] {
                                      WaitingView::startWaiting(button.get());
                                      timeQueueMgr().CancelTimeQueue(time->timeid());
                                  }});
    });
}
