/*
 * Fills a panel for one open main task and takes the player to where that task is done. The texts
 * and the bar are set once from the task's record and its config row, but a tap reads the state
 * anew and either claims the prize or calls goToTask. That function tries a lesson, a building
 * already under way, a way from TaskWay and last the general jump, and stops at the first that
 * applies. The small predicates decide whether the hand leads there.
 */
#include "app/views/task/TaskPanel.h"

#include "app/component/Guide.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/task/TaskMgr.h"
#include "app/util/Buildings.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/task/TaskLook.h"
#include "app/views/task/TaskWay.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

namespace {

bool isFinished(int task)
{
    // A task without an open record counts as unfinished, so a tap goes to the task and claims
    // nothing.
    const tutorial::TaskPB* const open = taskMgr().mainTask(task);
    return open && open->status() == EmpireTaskStates::FinishQuest;
}

// What is done on the map needs no way through the city.
bool isDoneOutside(int task)
{
    const auto kind = TaskLT::GetTaskType(task);
    return kind == EmpireTaskKinds::battle || kind == EmpireTaskKinds::collection || kind == EmpireTaskKinds::copytrain;
}

// Fields and monsters come and go, so their place is shown to those, too, whom nobody leads.
bool isSomewhereOnTheMap(const TaskTarget& target)
{
    return target.targetClass == TaskClass::PICK_RES || (target.targetClass == TaskClass::KILL_MONSTER && target.object == 0);
}

// The place for a new building is a small sign on the ground, which nobody finds by himself.
bool isNewBuilding(const TaskTarget& target)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a city the answer is no for either class. With one, a target that counts buildings
    // needs a new plot, but a level target needs one only if no building of that type is below the
    // wanted level: a farm at 3 with 5 wanted can simply be raised.
    if (target.targetClass == TaskClass::BUILDING_COUNT || !city)
        return city != nullptr;
    return target.targetClass == TaskClass::EVENT_LEVEL && ItemLibClassify::GetCateIDOID(target.object) == objectCateID::BUILDING &&
           !city->GetBuildingLessThanLv(functionCommon::getBuildingType(target.object), int(target.targetNum));
}

// One of dozens, behind one of three doors.
bool isResearch(const TaskTarget& target)
{
    return target.targetClass == TaskClass::EVENT_LEVEL && TechnologyLT::GetTechnologyMaxLevel(target.object) > 0;
}

} // namespace

TaskPanel::TaskPanel(Kind kind, const tutorial::TaskPB& task)
    : Row(kind == Kind::Recommended ? "recommende_task" : "all_common_task"), task_(task.taskid())
{
    setName("task_" + std::to_string(task_));
    const TaskRow* const row = TaskLT::GetTaskByTaskID(task_);
    if (kind == Kind::Common)
        get<ItemIcon>("icon").setIconByOid(row ? pictureOf(*row) : 0);
    get<Label>("lab_name").setText(DescriptionLT::GetName(task_));
    if (Node* const description = find("lab_des"))
        static_cast<Label*>(description)->setText(DescriptionLT::GetDes(task_));
    // Only the first target group is shown. A task without groups reads 0 / 0, and the check on
    // `wanted` below then keeps the bar from dividing by zero; 3 of 12 puts it at 25.
    const auto [done, wanted] = task.targetgroup().empty() ? std::pair{std::int64_t{0}, std::int64_t{0}}
                                                           : std::pair{task.targetgroup(0).targetfinishnum(), task.targetgroup(0).targetnum()};
    auto& bar = get<ProgressBar>("bar");
    bar.setPercent(wanted ? 100.0f * float(done) / float(wanted) : 0);
    bar.setText(functionCommon::convertkDecimalStyle(done) + " / " + functionCommon::convertkDecimalStyle(wanted));
    if (row)
        get<RewardLine>("rewards").show(gainsOf(row->Prize));

    btn_go = &get<Button>("btn_go");
    btn_go->setTitle(textOf(isFinished(task_) ? "task_finish" : "btn_title_goto"));
    functionCommon::setButtonLook(*btn_go, kind == Kind::Recommended ? "button_green" : "button_slate");
    btn_go->onTap([this] { act(); });
    get("btn_info").onTap([id = task_] { functionCommon::openFor(TaskWish{id}); });
}

void TaskPanel::setRoom(float height)
{
    constexpr float least = 380;
    children().front()->setHeight(std::max(height, least));
}

// By its state at this moment, whatever the button said.
void TaskPanel::act()
{
    if (!isFinished(task_))
        return goToTask(task_);
    // Waiting starts on the button before the claim is made, so whatever the claim sets off finds
    // it already waiting.
    WaitingView::startWaiting_widget(btn_go);
    taskMgr().claim(task_);
}

bool isLedByHand()
{
    return cityMgr().GetBuildCastleLv() < CastleLevel::withoutHands;
}

void goToTask(int taskID)
{
    const TaskRow* const task = TaskLT::GetTaskByTaskID(taskID);
    if (!task || task->Target.empty())
        return;
    // From here on the open screens are gone; a task without a row or a target has returned before
    // and leaves them as they were.
    functionCommon::popToMain();
    if (guide().beginLesson(taskID))
        return;
    const TaskTarget& target = task->Target.front();
    if (isNewBuilding(target) && TaskLogic::isBeingRaised(target))  // nobody needs a second one
        return guide().lead({"time_queues/row_1/btn_state"});
    // Sent ahead of the lookup below, because a way may depend on how the city looks at that
    // moment.
    if (isNewBuilding(target))
        gViewEvent.dispatchEvent(event_city_wants_covered_plot{target.object});
    // Beginners are led to whatever has a way, others only to new plots and research. Where no way
    // is registered the empty Way lets the code go on to the general jump.
    const bool isLed = isLedByHand() || isNewBuilding(target) || isResearch(target);
    if (Way way = isLed || isSomewhereOnTheMap(target) ? TaskWay::to(target) : Way{}; !way.empty())
        return isLed ? guide().lead(std::move(way)) : void();
    // On the map, a task of the city is handed on as an event. One that is done outside, or is
    // tapped while the map isn't shown, goes to doBuildTask directly.
    if (playerMgr().getMainCityViewType() == MainCityViewType::kViewMap && !isDoneOutside(taskID))
        gViewEvent.dispatchEvent(event_task_inter_maincity{taskID});
    else
        functionCommon::doBuildTask(taskID);
}
