/*
 * A screen of three tabs, and a separate one that lists the open main tasks by kind. Choosing a
 * tab removes the old page and builds a new one, so nothing within a page outlives the switch. The
 * badges on the tabs follow the task and achievement managers whichever page is open. The page of
 * tasks picks one task for its large panel, leaves it out of the rows beneath, and rebuilds itself
 * at task events and when the window changes its size.
 */
#include "app/controllers/task/TaskNewViewController.h"

#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/task/AchievementController.h"
#include "app/controllers/task/AchievementSpecialPowerLayer.h"
#include "app/controllers/task/TaskScene.h"
#include "app/models/task/AchievementMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/task/TaskMgr.h"
#include "app/views/task/TaskPanel.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/ScrollView.h"

#include <algorithm>
#include <iterator>

namespace {

const ListedScreens taskNew{[](ScreenList& list) {
    list.add<TaskNewViewController>("TaskNewViewController");
    // The same class under a second name, which opens on the achievements; the first name takes
    // the default tab.
    list.add<TaskNewViewController>("AchievementViewController", [] {
        return std::make_unique<TaskNewViewController>(TaskNewViewController::Achievements);
    });
}};

constexpr float belowTabs = 186;
// Indexed by Tab, so the order has to stay Tasks, Achievements, Powers.
constexpr const char* taskTitles[]{"task_title", "achieventment_title", "achievement_powers"};

void addHeading(Node& list, const std::string& text)
{
    list.addChild(loadLayout("heading")).get<Label>("lab_title").setText(textOf(text));
}

// What comes next with its reward, then what waits to be fetched, then one of each kind.
class TaskViewController final : public Node {
public:
    TaskViewController()
    {
        addChild(loadLayout("task_list"));
        keep(taskMgr().addModuleEventListener([this] { refresh(); }));
        keep(screen().resized().connect([this] { refresh(); }));
        refresh();
    }

private:
    void refresh()
    {
        Node& list = get<ScrollView>("list").content();
        list.removeChildren();
        // A finished task has precedence. Only without one is the recommended row looked up, and
        // as the manager may hold no task for that row, first can still be null afterwards.
        const tutorial::TaskPB* first = TaskLogic::GetrEecommendFinishTask();
        if (const TaskRow* const next = first ? nullptr : TaskLogic::GetRecommendTask())
            first = taskMgr().mainTask(next->TaskID);
        const int above = first ? first->taskid() : 0;
        std::vector<tutorial::TaskPB> others = TaskLogic::GetFinishedTask();
        // The panel already shows this task, and it can be among the finished ones too, so it
        // would appear twice. The vector is a local copy, and erasing from it leaves the manager's
        // tasks alone.
        std::erase_if(others, [above](const tutorial::TaskPB& task) { return task.taskid() == above; });
        std::ranges::copy(TaskLogic::oneOfEachKind(above), std::back_inserter(others));
        if (first) {
            constexpr float headingAndEdges = 80, heightOfRow = 136, most = 840;
            auto& panel = list.add<TaskPanel>(TaskPanel::Kind::Recommended, *first);
            // Each row beneath takes 136 from the panel, so that the rows stay in view. On a
            // screen 1400 high with three rows that leaves 1400 - 186 - 80 - 408 = 726; with one
            // row it would be 998, and the limit of 840 applies.
            panel.setRoom(std::min(screen().size().height - belowTabs - headingAndEdges - heightOfRow * float(others.size()), most));
            showScene(panel, *first);
        }
        // The text for no tasks needs both to be missing, the panel and the rows; a panel alone
        // still gets the usual heading.
        addHeading(list, first || !others.empty() ? "task_cate_2610" : "task_none");
        for (const tutorial::TaskPB& task : others)
            list.add<TaskPanel>(TaskPanel::Kind::Common, task);
    }
};

// Every open task: what to do next, what waits to be fetched, then all that there is to build, to study and to fight.
class MainTaskController final : public SimpleControllerBase {
public:
    MainTaskController()
    {
        title = textOf("task_cate_2610");
        setHorizon("horizon");
        addChild(loadLayout("task_screen"));
    }
    void viewDidLoad() override
    {
        redrawOn(taskMgr());
        refreshViewdata();
    }
    void refreshViewdata() override
    {
        get<ScrollView>("list").content().removeChildren();
        const TaskRow* const next = TaskLogic::GetRecommendTask();
        if (const tutorial::TaskPB* const task = next ? taskMgr().mainTask(next->TaskID) : nullptr)
            showScene(get<ScrollView>("list").content().add<TaskPanel>(TaskPanel::Kind::Recommended, *task), *task);
        // The loop below takes pending tasks only, so finished ones are not repeated there. Unlike
        // on the tab page, the task in the large panel is not filtered out of these lists.
        add("task_type_3", TaskLogic::GetFinishedTask());
        // Walks the kinds as plain numbers, so those from construction to battle must follow each
        // other without a gap. The number also makes the key of the heading: a kind of 1 would ask
        // for task_type_1.
        for (int kind = EmpireTaskKinds::construction; kind <= EmpireTaskKinds::battle; ++kind) {
            std::vector<tutorial::TaskPB> open;
            std::ranges::copy_if(taskMgr().mainTasks(), std::back_inserter(open), [kind](const tutorial::TaskPB& task) {
                return task.status() == EmpireTaskStates::PendingQuest && TaskLT::GetTaskType(task.taskid()) == kind;
            });
            add("task_type_" + std::to_string(kind), open);
        }
    }

private:
    void add(const std::string& heading, const std::vector<tutorial::TaskPB>& tasks)
    {
        Node& list = get<ScrollView>("list").content();
        if (!tasks.empty())
            addHeading(list, heading);
        for (const tutorial::TaskPB& task : tasks)
            list.add<TaskPanel>(TaskPanel::Kind::Common, task);
    }
};
const ListedScreens allTasks{[](ScreenList& list) { list.add<MainTaskController>("MainTaskController"); }};

} // namespace

// The tab is only remembered here; viewDidLoad builds its page. tabs_ is a reference, so the bar
// has to be added in the initialiser list.
TaskNewViewController::TaskNewViewController(int tab) : tabs_(add<TabBarThreeBtnLayer>()), tab_(tab)
{
    title = textOf(taskTitles[tab]);
    setHorizon("horizon");
    tabs_.setTitle({textOf(taskTitles[Tasks]), textOf(taskTitles[Achievements]), textOf(taskTitles[Powers])},
                   [this](int chosen) { showTab(chosen); });
}

void TaskNewViewController::viewDidLoad()
{
    keep(taskMgr().addModuleEventListener([this] { setTaskFinishedCount(); }));
    keep(achievementMgr().addModuleEventListener([this] { setTaskFinishedCount(); }));
    setTaskFinishedCount();
    showTab(tab_);
}

void TaskNewViewController::showTab(int tab)
{
    tab_ = tab;
    // The bar counts its buttons from 1 and Tab from 0, hence the + 1 here and at the badges:
    // Powers is 2 and selects button 3.
    tabs_.selectBtn(tab + 1);
    if (gNavigationController)
        gNavigationController->SetTopTitle(textOf(taskTitles[tab]));
    // Achievements and powers both rest on the achievement list, so it is asked for on each switch
    // to either of them.
    if (tab != Tasks)
        achievementMgr().getAchievementList();
    // Empty on the first call, when no page has been added yet.
    if (page_)
        page_->remove();
    NodePtr<> page;
    switch (tab) {
    case Tasks: page = std::make_unique<TaskViewController>(); break;
    case Achievements: page = std::make_unique<AchievementController>(); break;
    // Stands for Powers, and as the default it also makes sure that page is never null when it is
    // placed below.
    default: page = std::make_unique<AchievementSpecialPowerLayer>(); break;
    }
    page->setPlacement({.left = 0, .right = 0, .top = belowTabs, .bottom = 0});
    page_ = addChild(std::move(page));
}

void TaskNewViewController::setTaskFinishedCount()
{
    tabs_.setNotice(Tasks + 1, taskMgr().finishedCount(objectCateID::EMPIRE_TASK));
    tabs_.setNotice(Achievements + 1, achievementMgr().getAchievementCanGetNum());
}
