/*
 * Two screens that list tasks, and the handlers behind two items that open quests. Both screens
 * share one frame, which draws when the view loads and redraws for the task and achievement
 * managers, emptying the list before the derived class fills it. One screen shows a single battle
 * with its scene, the other a tile for each kind of task with progress and badge. The quest tiles
 * and the items go through the same two functions, so both lead to the same place.
 */
#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/controllers/base/TitleBar.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/task/TaskScene.h"
#include "app/controllers/task/TimeRewardController.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/task/AchievementMgr.h"
#include "app/models/task/TaskMgr.h"
#include "app/views/bag/ItemUse.h"
#include "app/views/task/TaskPanel.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/ProgressBar.h"
#include "engine/widget/ScrollView.h"

// Two short ways into the tasks, opened by their names.
namespace {

void openDailyQuests()
{
    functionCommon::openListed("DaliyTaskController");
}

// These quests need an alliance: with an id of 0 the screen listed as AllianceCreateController
// opens instead.
void openAllianceQuests()
{
    if (ownAlliance::id())
        gNavigationController->pushNew<TimeRewardController>(TimeRewardController::Alliance);
    else
        functionCommon::openListed("AllianceCreateController");
}

const ItemUse dailyPortal{SpecialItem::DAILY_PORTIAL, "items_hint_quests", openDailyQuests};
const ItemUse alliancePortal{SpecialItem::ALLIANCE_PORTIAL, "items_hint_quests", openAllianceQuests};

class TaskScreen : public SimpleControllerBase {
public:
    explicit TaskScreen(const char* name)
    {
        title = textOf(name);
        setHorizon("horizon");
        addChild(loadLayout("task_screen"));
    }

protected:
    void viewDidLoad() override
    {
        redrawOn(taskMgr());
        redrawOn(achievementMgr());
        refreshViewdata();
    }
    void refreshViewdata() override
    {
        // The old children must go first, because fill only appends; otherwise each redraw would
        // add the same entries once more.
        Node& list = get<ScrollView>("list").content();
        list.removeChildren();
        fill(list);
    }
    // Runs for the first draw and again for each redraw, so an implementation must read the
    // managers afresh and hold on to no node that it added earlier.
    virtual void fill(Node& list) = 0;
};

// The fight that comes next: one that is won and waits for its prize, else the first that is open.
class RecommendBattleTask final : public TaskScreen {
public:
    RecommendBattleTask() : TaskScreen("task_advice") {}

private:
    void fill(Node& list) override
    {
        constexpr float edges = 32;
        // The state is the outer loop, so the whole battle table is searched for a finished task
        // before a pending one counts: with the first row pending and the fifth finished, the
        // fifth is shown. Within one state the order of the table decides. Rows for which mainTask
        // gives null are passed over.
        for (const int state : {EmpireTaskStates::FinishQuest, EmpireTaskStates::PendingQuest})
            for (const TaskIndexRow& entry : TaskLT::BattleTask())
                if (const tutorial::TaskPB* const task = taskMgr().mainTask(entry.TaskID); task && task->status() == state) {
                    auto& panel = list.add<TaskPanel>(TaskPanel::Kind::Recommended, *task);
                    panel.setRoom(screen().size().height - belowTitleBar - edges);
                    // Leaves both loops, so there is at most one panel, and the heading below
                    // appears only when nothing matched.
                    return showScene(panel, *task);
                }
        list.addChild(loadLayout("heading")).get<Label>("lab_title").setText(textOf("task_none"));
    }
};

// Each kind of tasks with what waits there to be fetched.
class TaskCell final : public TaskScreen {
public:
    TaskCell() : TaskScreen("task_title") {}

private:
    void fill(Node& list) override
    {
        add(list, "task_cate_2610", 20000, taskMgr().finishedCount(objectCateID::EMPIRE_TASK), taskMgr().mainTasks().size(),
            [] { functionCommon::openListed("MainTaskController"); });
        add(list, "achieventment_title", 20002, achievementMgr().getAchievementCanGetNum(), achievementMgr().achievements().size(),
            [] { functionCommon::openListed("AchievementViewController"); });
        addQuests(list, "task_cate_2611", objectCateID::DAILY_TASK, openDailyQuests);
        addQuests(list, "task_cate_2612", objectCateID::ALLIANCE_TASK, openAllianceQuests);
    }
    static void addQuests(Node& list, const char* name, int cate, void (*open)())
    {
        // The first quest lends its object id as the picture. An empty list has to be caught
        // before quests[0] is read; the picture is then 0.
        const auto& quests = taskMgr().quests(cate).questlist();
        add(list, name, quests.empty() ? 0 : quests[0].questid().objectid(), taskMgr().finishedCount(cate), static_cast<std::size_t>(quests.size()),
            open);
    }
    static void add(Node& list, const char* name, int picture, int finished, std::size_t all, void (*open)())
    {
        Node& tile = list.addChild(loadLayout("achievement_type"));
        tile.get<ItemIcon>("icon").setIconByOid(picture);
        tile.get<Label>("lab_name").setText(textOf(name));
        auto& bar = tile.get<ProgressBar>("bar");
        // A total of 0 is caught here, as it would be the divisor. For 3 finished of 12 the bar
        // gets 100 * 3 / 12 = 25 percent, and its text reads 3 / 12.
        bar.setPercent(all ? 100.0f * float(finished) / float(all) : 0);
        bar.setText(std::to_string(finished) + " / " + std::to_string(all));
        BadgeLayer::show(tile.get("img_bk"), finished);
        tile.get("img_bk").onTap(open);
    }
};

const ListedScreens taskCategories{[](ScreenList& list) {
    list.add<RecommendBattleTask>("RecommendBattleTask");
    list.add<TaskCell>("TaskCell");
}};

} // namespace
