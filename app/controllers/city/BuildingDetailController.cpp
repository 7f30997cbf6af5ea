/*
 * Shows what a building does now and offers one button that either removes it or stops the work on
 * it. Events about this building refresh the button and the facts; updateDeconstructButtonState
 * stores what the button means in buildState, and btnDeconstructCallback acts on that stored
 * value. Both refreshes leave the screen as it is once the city no longer has the building.
 */
#include "app/controllers/city/BuildingDetailController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/Demolition.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/Buildings.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/city/BuildingFactRow.h"
#include "app/views/city/DestroyOrDeconstructWindow.h"
#include "app/views/city/MoreInfoLogic.h"
#include "engine/base/Scheduler.h"

using namespace std::chrono_literals;
using namespace Build_Cate;

namespace {

const MakerOf<BuildingDetailWish, UIViewController> detailWished{[](const BuildingDetailWish& wish) {
    return std::make_unique<BuildingDetailController>(wish.building);
}};
const ListedScreens buildingDetail{[](ScreenList& list) {
    list.add<BuildingDetailController>("BuildingDetailController", [] {
        return std::make_unique<BuildingDetailController>(ObjectId{Build_Farm, 1});
    });
}};

BuildingFacts::Line blessing()
{
    // Counts in seconds; with none left, the line is marked as a lack and carries no time.
    const std::int64_t left = ownCity().GetExecutionBuffTime();
    if (left <= 0)
        return {.name = textOf("temple_active_description"), .isLack = true};
    return {.name = textOf("altar_blessing"), .now = functionCommon::getTimeStringBySeconds(left)};
}

} // namespace

BuildingDetailController::BuildingDetailController(ObjectId building) : building_(building)
{
    title = DescriptionLT::GetName(building.ObjectID);
    bindNodes(*this, {{"btn_delete", btn_delete}, {"btn_more", btn_more}, {"list_facts", listview}});
    usePanels("panel_bottom_detail", "list_facts");
    get("img_frame").setVisible(false);
    showDescription(DescriptionLT::GetDes(building.ObjectID));
    get<Label>("lab_more").setText(textOf("res_home_btn_moreinfo"));
    btn_delete->onTap([this] { btnDeconstructCallback(); });
    btn_more->onTap([this] { moreBuildCallBack(); });
}

void BuildingDetailController::viewDidLoad()
{
    keep(cityMgr().addModuleEventListener([this](const CityEvent& event) {
        if (event.building == building_) {
            updateDeconstructButtonState();
            refreshBuildingData();
        }
    }));
    updateDeconstructButtonState();
    refreshBuildingData();
    // The blessing's time runs down without any event, so the altar redraws its facts each second.
    if (building_.ObjectID == Build_Altar)
        altarSchedule = scheduler().every(1s, [this] { refreshBuildingData(); });
}

void BuildingDetailController::refreshBuildingData()
{
    const BuildingItem* const item = ownCity().GetBuilding(building_);
    if (!item)
        return;
    showBuilding(building_.ObjectID, item->lv());
    auto lines = BuildingFacts::detailLines(building_);
    if (building_.ObjectID == Build_Altar)
        lines.push_back(blessing());
    // The blessing is already among the lines here, so the room is shared out for the full number
    // of them.
    shareRoom(*listview, lines.size());
    listview->show<BuildingFactRow>(std::move(lines));
}

void BuildingDetailController::updateDeconstructButtonState()
{
    const BuildingItem* const item = ownCity().GetBuilding(building_);
    if (!item)
        return;
    const auto state = BlockState(item->blockState());
    // Any other block state is stored as Normal_State, and the button then offers demolition.
    const bool isBusy = state == BlockState::Demolishing || state == BlockState::UnderConstruction || state == BlockState::Rebuilding;
    buildState = isBusy ? state : BlockState::Normal_State;
    get<Label>("lab_delete").setText(textOf(isBusy ? "btn_title_cancel" : "de_deconstruct"));
    // Work can be called off even for a kind that may not be demolished.
    btn_delete->setEnabled(isBusy || BuildingLogic::mayBeDemolished(building_.ObjectID));
}

void BuildingDetailController::btnDeconstructCallback()
{
    // Stopping a construction asks first; demolition and rebuilding are called off at once.
    if (buildState == BlockState::UnderConstruction) {
        openWindow<SimpleWindow>(
            {.title = textOf("tip_cancle_title"),
             .content = textOf("tip_build_cancle_content"),
             .lBtnTitle = textOf("builders_go"),
             .lBtnCallback =
                 [screen = NodeRef<BuildingDetailController>(*this)] {
                     // The window may outlive the screen, so the answer goes through a NodeRef
                     // that is empty once the screen is gone.
                     if (screen)
                         screen->sureCancle();
                 },
             .rBtnTitle = textOf("builders_stay")});
    } else if (buildState != BlockState::Normal_State) {
        sureCancle();
    } else if (functionCommon::getBuildCateIsInstitute(building_.ObjectID) && !QueueLogic::CheckQueue(QueueType::TechProQue)) {
        // Reached when CheckQueue finds the research queue taken: an institute can't go while it
        // is in use.
        ErrHandle::PopupTip({.content = textOf("tip_error_demolish_technology_is_researching")});
    } else {
        openWindow<DestroyOrDeconstructWindow>(building_);
    }
}

// Cancels the timed jobs of this building. ObjectID names just the kind, which several buildings
// may share, so PrivateID has to match too: with farms 1 and 2 at work, only the one on show is
// stopped.
void BuildingDetailController::sureCancle()
{
    for (const Queue& queue : QueueLogic::GetBuildingTimeQueue())
        if (ObjectId{queue.ObjectID, queue.PrivateID} == building_)
            timeQueueMgr().CancelTimeQueue(queue.timeInfo->timeid());
}

void BuildingDetailController::moreBuildCallBack()
{
    openWindow<MoreInformation>(title, MoreInfoLogic::GetMoreInfo(building_));
}
