/*
 * Shows one main task with its picture, texts and rewards, and the building it leads to if there
 * is one. The constructor fills in what comes from the tables; after that only the title of the
 * button follows the task, set again at each event of the task manager. Title and tap both ask
 * isFinished, so the button does what it says: it claims the reward or goes to the task.
 */
#include "app/controllers/task/TaskInfoController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/city/CityMgr.h"
#include "app/models/task/TaskMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/task/TaskLook.h"
#include "app/views/task/TaskPanel.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ListView.h"

namespace {

const MakerOf<TaskWish, UIViewController> taskWished{[](const TaskWish& wish) { return std::make_unique<TaskInfoController>(wish.task); }};
// Opening by name passes no task id, so the maker has to supply one itself, here 60008.
const ListedScreens taskInfo{[](ScreenList& list) {
    list.add<TaskInfoController>("TaskInfoController", [] { return std::make_unique<TaskInfoController>(60008); });
}};

class RewardRow final : public Row {
public:
    RewardRow() : Row("ren_wu_huadong_3") {}
    void setData(const Pair& reward)
    {
        get<ItemIcon>("icon").setIconByOid(reward.key);
        get<Label>("lab_name").setText(DescriptionLT::GetCount(reward.key, std::int64_t(reward.value)));
    }
};

} // namespace

TaskInfoController::TaskInfoController(int task) : task_(task)
{
    title = textOf("task_cate_2610");
    setHorizon("horizon");
    addChild(loadLayout("di_guo_ren_wu_xian_qing"));
    // The row is null for a task that the table does not know. The picture is then 0 and the
    // rewards and building are left out, while name and description are still looked up by the id.
    const TaskRow* const row = TaskLT::GetTaskByTaskID(task);
    get<ItemIcon>("icon").setIconByOid(row ? pictureOf(*row) : 0);
    get<Label>("lab_name").setText(DescriptionLT::GetName(task));
    get<Label>("lab_des").setText(DescriptionLT::GetDes(task));
    if (row) {
        get<ListView>("list").show<RewardRow>(std::vector<Pair>(row->Prize.begin(), row->Prize.end()));
        showBuilding(*row);
    }
    // Must be set before refreshViewdata runs, which uses the pointer without a check.
    btn_info = &get<Button>("btn_info");
    btn_info->onTap([this] { btnInfoCheck(); });
}

// Where it leads, as it stands in the player's city.
void TaskInfoController::showBuilding(const TaskRow& row)
{
    constexpr float beginOfList = 370, heightOfReward = 78;
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const int kind = row.BuildID.value_or(0);
    // A row without a BuildID counts as kind 0 and goes through the same test as the others: no
    // positive highest level, no building shown.
    if (!city || BuildLT::GetBuildingMaxLevel(kind) <= 0)
        return;
    auto& place = get<BuildingPlace>("place");
    place.show(kind, city->GetBuildingLevel(kind).lv);
    place.beginBelow(beginOfList, heightOfReward, row.Prize.size());
}

void TaskInfoController::viewDidLoad()
{
    keep(taskMgr().addModuleEventListener([this] { refreshViewdata(); }));
    refreshViewdata();
}

void TaskInfoController::refreshViewdata()
{
    btn_info->setTitle(textOf(isFinished() ? "task_finish" : "btn_title_goto"));
}

bool TaskInfoController::isFinished() const
{
    // A task that the manager does not hold gives null and counts as unfinished, so the button
    // then offers the way to it.
    const tutorial::TaskPB* const task = taskMgr().mainTask(task_);
    return task && task->status() == EmpireTaskStates::FinishQuest;
}

void TaskInfoController::btnInfoCheck()
{
    if (!isFinished())
        return goToTask(task_);
    // The claim comes before the pop because it reads task_, a member of the controller that is
    // being taken off.
    taskMgr().claim(task_);
    gNavigationController->popViewControllerAnimated();
}
