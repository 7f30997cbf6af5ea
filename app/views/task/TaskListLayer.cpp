/*
 * Lists the quests of one category, cate_: the one that runs or waits to be collected stands
 * above, the others in the list. refresh() parts them with questAbove() and draws everything when
 * the page is entered and upon each task event of that category; the time to the reset is redrawn
 * each second. Taps send requests through taskMgr() or open a window, and the page changes with
 * the event that follows. DAILY_TASK has its own item, VIP level and texts; any other category
 * gets those of the alliance.
 */
#include "app/views/task/TaskListLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/TaskMgr.h"
#include "app/models/vip/OwnVip.h"
#include "app/util/NodeEffects.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/bag/PropWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ListView.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr int vipForDaily = 7;
constexpr int vipForAlliance = 8;

// The quest goes along as a copy, with its category, because stateOf() asks for both.
struct Shown {
    int cate;
    tutorial::QuestPB quest;
};

// What runs, else the first whose reward waits.
const tutorial::QuestPB* questAbove(int cate)
{
    const auto& quests = taskMgr().quests(cate).questlist();
    for (const int state : {TaskStates::Starting, TaskStates::Collect})
        if (const auto found = std::ranges::find(quests, state, &tutorial::QuestPB::state); found != quests.end())
            return &*found;
    return nullptr;
}

void collect(Button& button, ObjectId quest)
{
    WaitingView::startWaiting_widget(&button);
    taskMgr().GetTaskReward(quest);
}

// A quest the table has no reward for gives an empty list, not an error.
std::vector<Gain> rewardsOf(int quest)
{
    const PairList* const reward = TaskLT::GetQuestReward(quest);
    return reward ? gainsOf(*reward) : std::vector<Gain>{};
}

class DailyTaskCell final : public Row {
public:
    DailyTaskCell() : Row("ren_wu_huadong_1") {}
    static int rowId(const Shown& shown) { return shown.quest.questid().objectid(); }
    void setData(const Shown& shown)
    {
        const int id = shown.quest.questid().objectid();
        // stateOf() decides here as it does in completeAll(), so a row that offers to finish at
        // once is also one that the button for all takes.
        const int state = taskMgr().stateOf(shown.cate, shown.quest);
        get<ItemIcon>("icon").setIconByOid(id);
        get<Label>("lab_name").setText(DescriptionLT::GetName(id));
        get<RewardLine>("rewards").show(rewardsOf(id));
        auto& button = get<Button>("btn_begin");
        const bool isAtOnce = state == TaskStates::AutoComplete;
        const bool isReady = state == TaskStates::Collect;
        // The whole time the quest takes, not what is left of it; a quest without one in the table
        // shows zero.
        get<Label>("lab_time")
            .setText(isReady ? textOf("task_waits") : functionCommon::getTimeStringBySeconds(TaskLT::GetQuestNeedTime(id).value_or(0s).count()));
        functionCommon::setButtonLook(button, isReady ? "button_green_small" : "button_slate_small");
        button.setTitle(textOf(isReady ? "task_finish" : isAtOnce ? "task_direct_finish" : "task_begin"));
        button.setEnabled(state != TaskStates::Waitting);
        // What the tap does is settled together with the title, by the same two flags, so the
        // button does what it says until setData() runs again.
        button.onTap([&button, isAtOnce, isReady, quest = toObjectId(shown.quest.questid())] {
            if (isReady)
                return collect(button, quest);
            WaitingView::startWaiting_widget(&button);
            if (isAtOnce)
                taskMgr().AutoFinishTask(quest);
            else
                taskMgr().StartTask(quest);
        });
    }
};

} // namespace

// Nothing is drawn here yet: onEnter() does that, and does it again on each return to the page.
TaskListLayer::TaskListLayer(int cateid) : cate_(cateid)
{
    addChild(loadLayout("ren_wu"));
    get("btn_refresh").onTap([this] { refreshQuests(); });
    get("btn_accomplish").onTap([this] { completeAll(); });
    get("btn_info").onTap([this] { tellMore(); });
    keep(taskMgr().addModuleEventListener([this](const TaskEvent& event) {
        if (event.CateID == cate_)
            refresh();
    }));
    keep(scheduler().every(1s, [this] { showReset(); }));
}

void TaskListLayer::onEnter()
{
    refresh();  // a page above may have brought new rights
}

void TaskListLayer::refresh()
{
    std::vector<Shown> others;
    const tutorial::QuestPB* const above = questAbove(cate_);
    // Compared by address, so only the very quest that showRunning() puts above is left out.
    // Others in the same state stay in the list.
    for (const tutorial::QuestPB& quest : taskMgr().quests(cate_).questlist())
        if (&quest != above)
            others.push_back({cate_, quest});
    // This asks only whether there are others. Whether the VIP level suffices is told after the
    // tap, and which quests can be finished is sorted out there, too.
    get<Button>("btn_accomplish").setEnabled(!others.empty());
    const std::int64_t portals = playerMgr().GetGoodsCount(portal());
    get<Button>("btn_refresh").setTitle(portals > 0 ? textOf("task_refresh_owned", {{"num", portals}}) : textOf("task_refresh"));
    get<ListView>("list").show<DailyTaskCell>(std::move(others));
    showRunning();
    showReset();
}

void TaskListLayer::showRunning()
{
    const tutorial::QuestPB* const quest = questAbove(cate_);
    const bool isReady = quest && quest->state() == TaskStates::Collect;
    const int id = quest ? quest->questid().objectid() : 0;
    auto& icon = get<ItemIcon>("panel_running/icon");
    icon.setIconByOid(id);
    // Has to come after setIconByOid(), which was given 0, so that the scroll is what remains.
    if (!quest)
        icon.setIconName("icon_scroll_red");
    get<Label>("panel_running/lab_name").setText(quest ? DescriptionLT::GetName(id) : textOf("task_idle"));
    get<Label>("lab_state").setText(textOf(isReady ? "task_waits" : quest ? "task_runs" : "task_tips"));
    get<RewardLine>("panel_running/rewards").show(quest ? rewardsOf(id) : std::vector<Gain>{});
    auto& button = get<Button>("btn_reward");
    button.setVisible(isReady);
    // The button is hidden unless the reward waits, so a handler left from an earlier quest can't
    // be tapped.
    if (isReady)
        button.onTap([&button, id = toObjectId(quest->questid())] { collect(button, id); });

    const TimeInfoPtr running = taskMgr().running(cate_);
    // The bar belongs to one TimeInfo, so each refresh makes a new one. bar_ is emptied before the
    // old node goes and stays null when nothing runs.
    if (bar_)
        std::exchange(bar_, nullptr)->remove();
    if (quest && !isReady && ::isRunning(running)) {
        bar_ = &get("panel_bar").add<TimeLoadingBarWithSpeed>(TimeLoadingBarBase::Param{.timeInfo = running});
        bar_->setPlacement({.left = 0, .right = 0, .middleY = true});
    }
}

void TaskListLayer::showReset()
{
    // Once the time is over the line is blank until new data brings the next one.
    const std::int64_t left = taskMgr().quests(cate_).refreshtime().remaining();
    get<Label>("lab_reset").setText(left > 0 ? textOf("task_resets_time", {{"time", functionCommon::getTimeStringBySeconds(left)}}) : "");
}

int TaskListLayer::portal() const
{
    return cate_ == objectCateID::DAILY_TASK ? SpecialItem::DAILY_PORTIAL : SpecialItem::ALLIANCE_PORTIAL;
}

// With an item of the player's; without one it is bought and used at once.
void TaskListLayer::refreshQuests()
{
    const int item = portal();
    // Makes the action for either case. It captures the category and not the page, so the window
    // can keep it without depending on this layer.
    const auto refresh = [cate = cate_](bool isBought) { return [cate, isBought] { taskMgr().refreshQuests(cate, isBought); }; };
    if (playerMgr().GetGoodsCount(item) > 0) {
        WaitingView::startWaiting_widget(&get("btn_refresh"));
        return refresh(false)();
    }
    openWindow<PropWindow>({.item = item, .use = refresh(false), .buyAndUse = refresh(true)});
}

void TaskListLayer::completeAll()
{
    const int needed = cate_ == objectCateID::DAILY_TASK ? vipForDaily : vipForAlliance;
    // An expired VIP is turned away whatever his level. With an active level 7 the daily quests
    // can be finished, those of the alliance not.
    if (!ownVip::IsVipActive() || ownVip::level() < needed) {
        openWindow<SimpleTipWindow>({.title = textOf("tip_default_title"), .content = textOf("task_accomplish_tip", {{"lv", needed}})});
        return;
    }
    std::vector<ObjectId> quests;
    // Only what can be finished at once is gathered; quests that would have to be started first
    // are passed over. All ids go out in one request.
    for (const tutorial::QuestPB& quest : taskMgr().quests(cate_).questlist())
        if (taskMgr().stateOf(cate_, quest) == TaskStates::AutoComplete)
            quests.push_back(toObjectId(quest.questid()));
    if (quests.empty())
        return;
    // The waiting starts only after the check for an empty list, or it would begin with no request
    // under way.
    WaitingView::startWaiting_widget(&get("btn_accomplish"));
    taskMgr().reqNewTaskAutoComplete(quests);
}

void TaskListLayer::tellMore() const
{
    // The daily kind leads to the texts task_daily_info_title and task_daily_info_desc; a new kind
    // needs both.
    const std::string kind = cate_ == objectCateID::DAILY_TASK ? "task_daily_info" : "task_alliance_info";
    openWindow<WindowWithALabel>(textOf(kind + "_title"), textOf(kind + "_desc"));
}
