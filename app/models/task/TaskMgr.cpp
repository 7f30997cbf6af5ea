/*
 * Holds the main tasks and the quest lists by category as the server last sent them, and starts
 * the countdowns of the quests. Main tasks change through a full list, a push or a claim, and each
 * of these ends in mainTasksChanged. Quest lists all go through takeQuests, which sorts and stores
 * them, starts their timers and informs listeners, news and queues. InitTask requests every list,
 * and listCame gives notice once all are in. Requests for a quest answer with its whole category
 * or lead to a new request for it.
 */
#include "app/models/task/TaskMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineSound.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/push/PushSchedule.h"
#include "app/models/task/AchievementMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/models/vip/OwnVip.h"
#include "engine/base/Scheduler.h"

#include <algorithm>

using namespace objectCateID;

namespace {

const DataLoadMgr::FirstData<TaskMgr> firstData{"TaskMgr", &TaskMgr::InitTask};
const TimeQueueMgr::Owns<TaskMgr> owns{{QueueType::OnlineQuestProQue, QueueType::DailyQuestProQue, QueueType::AllianceQuestProQue}};
// The lambdas here look up the manager when they are called, so building these static objects
// needs no manager yet.
const QueueJobs dailyJobs{QueueType::DailyQuestProQue, [] { return taskMgr().jobs(DAILY_TASK); }};
const QueueJobs allianceJobs{QueueType::AllianceQuestProQue, [] { return taskMgr().jobs(ALLIANCE_TASK); }};
const QueueJobs onlineJobs{QueueType::OnlineQuestProQue, [] { return taskMgr().jobs(ONLINE_TASK); }};
const MainNews::Count tasks{MainPart::Tasks, [] { return taskMgr().finishedCount(EMPIRE_TASK) + achievementMgr().getAchievementCanGetNum(); }};
const MainNews::Count rewards(MainPart::Rewards, [] {
    // Finished alliance quests may still be listed when the player has no alliance; they are then
    // left out of the count.
    return taskMgr().finishedCount(DAILY_TASK) + taskMgr().finishedCount(ONLINE_TASK) +
           (ownAlliance::id() ? taskMgr().finishedCount(ALLIANCE_TASK) : 0);
});

// Of new quests, which come when the countdown of their list ends.
std::vector<PushEntry> newQuests(int cateid, PushType kind, const char* name)
{
    // A category that has not come yet reads as an empty message with 0 remaining, and so yields
    // no reminder.
    const std::int64_t left = taskMgr().quests(cateid).refreshtime().remaining();
    if (left <= 0)
        return {};
    return {{left, textOf("push_task_refresh", {{"task", textOf(name)}}), playerMgr().GetPushState(kind)}};
}
const PushSchedule::Reminder dailyQuests{
    "dailytaskrefresh", [] { return newQuests(DAILY_TASK, PushType::PushDailyTaskRefresh, "lab_queue_quest_daily"); }};
const PushSchedule::Reminder allianceQuests{
    "alliancetaskrefresh", [] { return newQuests(ALLIANCE_TASK, PushType::PushAllianceTaskRefresh, "lab_queue_quest_alliance"); }};

// The first load waits for these, whether they hold anything or not.
constexpr std::array questCategories{ACHIEVEMENT_TASK, DAILY_TASK, ALLIANCE_TASK, ONLINE_TASK};

bool isAtFront(int state)
{
    // These two states share two rules: takeQuests puts such quests first, and stateOf never
    // replaces their state by AutoComplete.
    return state == TaskStates::Starting || state == TaskStates::Collect;
}

// Serves const and changeable lists alike, as auto* takes over the constness. The pointer is null
// for an unknown id and goes stale when the list grows or shrinks.
template <class List>
auto* findTask(List& list, int id)
{
    const auto found = std::ranges::find(list, id, &tutorial::TaskPB::taskid);
    return found == list.end() ? nullptr : &*found;
}

} // namespace

TaskMgr::TaskMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_QUEST_MODULE, STC_QUEST_FINISH, this, &TaskMgr::finishQuests},
        {CMD_QUEST_MODULE, STC_AUTOREFREH_BACK, this, &TaskMgr::takeQuests},
        {CMD_GAME_TASK, STC_SYN_CLIENT_TASK_PROCESS, this, &TaskMgr::updateMainTasks},
    });
    // Membership changes which alliance quests apply, so their list is requested again on
    // entering.
    callbacks_.push_back(gViewEvent.addEventListener<event_enter_alliance>([this] { ReqTaskList(ALLIANCE_TASK); }));
}

void TaskMgr::Refresh()
{
    mainTasks_.clear();
    // Until a new list comes, pushes are ignored and isDone answers no.
    haveMainTasksCome_ = false;
    quests_.clear();
}

void TaskMgr::InitTask()
{
    ReqTaskList(EMPIRE_TASK);
    for (const int cate : questCategories)
        ReqTaskList(cate);
}

void TaskMgr::ReqTaskList(int cateid)
{
    if (cateid == EMPIRE_TASK) {
        const auto take = [this](const tutorial::GroupTaskPB& list) {
            // The full list replaces everything, including what earlier pushes had added.
            mainTasks_.assign(list.taskgroup().begin(), list.taskgroup().end());
            mainTasksChanged();
            // Comes last, so that the tasks are in place when the notice of the first load goes
            // out.
            listCame(EMPIRE_TASK);
        };
        return CmdPB::ask<tutorial::GroupTaskPB>(CMD_GAME_TASK, CTS_TASK_GET_TASK_LIST, take, [] {});
    }
    tutorial::QuestCatePB wish;
    wish.set_cate(cateid);
    // Taken as a shared pointer, because the category keeps the message itself and the timers
    // point into it.
    const auto take = [this, cateid](const std::shared_ptr<tutorial::QuestCatePB>& list) {
        takeQuests(list);
        listCame(cateid);
    };
    // A failed request counts as come, too; otherwise one refused category would hold up the first
    // load for good.
    CmdPB::ask<tutorial::QuestCatePB>(CMD_QUEST_MODULE, CTS_GET_QUESTLIST, wish, take, [this, cateid] { listCame(cateid); });
}

void TaskMgr::listCame(int cateid)
{
    if (cateid == EMPIRE_TASK)
        haveMainTasksCome_ = true;
    else
        quests_[cateid].hasCome = true;
    // The condition stays true after the first load, so each later list sends the notice again and
    // listeners have to bear repeats.
    if (haveMainTasksCome_ && std::ranges::all_of(questCategories, [this](int cate) { return quests_[cate].hasCome; }))
        gViewEvent.dispatchEvent(event_initnotice{"TaskMgr"});
}

int TaskMgr::finishedCount(int cateid) const
{
    // Main tasks and quests use different state enums: FinishQuest here and Collect below both
    // mark what can be claimed.
    if (cateid == EMPIRE_TASK)
        return static_cast<int>(std::ranges::count(mainTasks_, int{EmpireTaskStates::FinishQuest}, &tutorial::TaskPB::status));
    return static_cast<int>(std::ranges::count(quests(cateid).questlist(), int{TaskStates::Collect}, &tutorial::QuestPB::state));
}

const tutorial::TaskPB* TaskMgr::mainTask(int task) const
{
    return findTask(mainTasks_, task);
}

// One that isn't listed was claimed, unless one before it is still open.
bool TaskMgr::isDone(int task) const
{
    // Before the list is in, every task is missing from it and would pass for claimed.
    if (!haveMainTasksCome_)
        return false;
    // A listed task is done as soon as it is no longer pending, even if its prize has not been
    // claimed.
    if (const tutorial::TaskPB* const open = mainTask(task))
        return open->status() != EmpireTaskStates::PendingQuest;
    // Follows PTID back through the predecessors. If 3 follows 2 and 2 follows 1, and only 1 is
    // listed, then 3 has not been reached and the answer is no. If none of them is listed, 3 was
    // claimed. The chain must end in a row whose PTID is 0, or in no row.
    for (const TaskRow* row = TaskLT::GetTaskByTaskID(task); row && row->PTID; row = TaskLT::GetTaskByTaskID(row->PTID))
        if (mainTask(row->PTID))
            return false;
    return true;
}

void TaskMgr::claim(int task)
{
    tutorial::TaskPB wish;
    wish.set_taskid(task);
    // The reply carries the tasks that the claimed one opens up. Until it arrives the task stays
    // in the list, so a refusal needs nothing undone.
    CmdPB::ask<tutorial::GroupTaskPB>(CMD_GAME_TASK, CTS_TASK_CLAIM_PRIZE, wish, [this, task](const tutorial::GroupTaskPB& successors) {
        std::erase_if(mainTasks_, [task](const tutorial::TaskPB& claimed) { return claimed.taskid() == task; });
        mainTasks_.insert(mainTasks_.end(), successors.taskgroup().begin(), successors.taskgroup().end());
        mainTasksChanged();
    });
    // Reported when the request goes out, without waiting for the reply.
    dataAnalysisMgr().FinishTask(EMPIRE_TASK);
}

void TaskMgr::mainTasksChanged()
{
    dispatchModuleEvent({EMPIRE_TASK});
    mainNews().refresh(MainPart::Tasks);
}

void TaskMgr::updateMainTasks(const tutorial::GroupTaskPB& push)
{
    // A push before the first list is dropped, since that list replaces all the contents anyway.
    if (!haveMainTasksCome_)
        return;
    for (const tutorial::TaskPB& task : push.taskgroup()) {
        tutorial::TaskPB* const known = findTask(mainTasks_, task.taskid());
        if (!known) {
            // A task that was unknown is added quietly, without toast or sound, even if it arrives
            // finished.
            mainTasks_.push_back(task);
            continue;
        }
        // Only the step from pending to finished is announced, so a repeated push for a finished
        // task stays silent. The old status must be compared before the entry is overwritten.
        if (known->status() == EmpireTaskStates::PendingQuest && task.status() == EmpireTaskStates::FinishQuest) {
            // The toast is over once the task has left the list, which happens when it is claimed.
            // The id is captured by value because the push is gone by the time this runs.
            screens().showToast(
                {.type = InfoType::EmpireTask, .objectID = task.taskid(), .isOver = [this, id = task.taskid()] { return !mainTask(id); }});
            ring();
            dataAnalysisMgr().FinishEmpireTask(task.taskid());
        }
        *known = task;
    }
    mainTasksChanged();
}

const tutorial::QuestCatePB& TaskMgr::quests(int cateid) const
{
    const auto found = quests_.find(cateid);
    // An unknown category gives the shared empty message, so callers can read it without a null
    // check.
    return found == quests_.end() ? tutorial::QuestCatePB::default_instance() : *found->second.list;
}

int TaskMgr::stateOf(int cateid, const tutorial::QuestPB& quest) const
{
    // Every category but the daily one is measured by the alliance right; online quests keep their
    // own state by the next test.
    const int right = cateid == DAILY_TASK ? Vip_cate::DailyQuestAutoComplete : Vip_cate::AllianceQuestAutoComplete;
    // Only a quest that neither runs nor waits to be collected can become AutoComplete, and only
    // if the VIP right for its category is above 0.
    if (cateid == ONLINE_TASK || isAtFront(quest.state()) || ownVip::rights().count(right) <= 0)
        return quest.state();
    return TaskStates::AutoComplete;
}

TimeInfoPtr TaskMgr::running(int cateid) const
{
    const auto found = quests_.find(cateid);
    // An interval of 0 means that the category has no timed quest, which callers see as null.
    if (found == quests_.end() || found->second.list->timeinfo().interval() <= 0)
        return nullptr;
    // Shares ownership of the whole list while pointing at its time, so the result outlives a
    // replacement of the list.
    return {found->second.list, found->second.list->mutable_timeinfo()};
}

std::vector<QueueJob> TaskMgr::jobs(int cateid) const
{
    const TimeInfoPtr timeInfo = running(cateid);
    // At most one job for each category; a time that has run out gives none.
    return isRunning(timeInfo) ? std::vector<QueueJob>{{.timeInfo = timeInfo}} : std::vector<QueueJob>{};
}

void TaskMgr::StartTask(ObjectId quest)
{
    const int cate = ItemLibClassify::GetCateIDOID(quest.ObjectID);
    // The category is derived from the quest's id, and whatever isn't daily is sent as an alliance
    // quest.
    askQuest(cate == DAILY_TASK ? CTS_START_DAILY_QUEST : CTS_START_ALLIANCE_QUEST, quest, "tip_error_start_task_fail");
}

void TaskMgr::GetTaskReward(ObjectId quest)
{
    const int cate = ItemLibClassify::GetCateIDOID(quest.ObjectID);
    askQuest(cate == DAILY_TASK    ? CTS_GET_DAILY_REWARD
             : cate == ONLINE_TASK ? CTS_GET_ONLINE_REWARD
                                   : CTS_GET_ALLIANCE_REWARD,
             quest, "tip_error_get_task_reward_fail");
    dataAnalysisMgr().FinishTask(cate);
}

void TaskMgr::askQuest(int question, ObjectId quest, const char* failure)
{
    tutorial::QuestPB wish;
    setObjectId(wish.mutable_questid(), quest);
    const auto refused = [this, failure](const std::shared_ptr<tutorial::QuestCatePB>& reply) {
        // A refusal can still bring a current list. takeQuests ignores it if it is empty, so the
        // known quests survive.
        takeQuests(reply);
        // Err_Quest gets no message; the list taken above is the only response to it.
        if (reply->err() != ErrDefine::Err_Quest)
            ErrHandle::Handle(reply->err(), textOf(failure, {{"errcode", reply->err()}}));
    };
    CmdPB::ask<tutorial::QuestCatePB>(
        CMD_QUEST_MODULE, question, wish, [this](const std::shared_ptr<tutorial::QuestCatePB>& list) { takeQuests(list); }, refused);
}

void TaskMgr::AutoFinishTask(ObjectId quest)
{
    const int cate = ItemLibClassify::GetCateIDOID(quest.ObjectID);
    tutorial::QuestPB wish;
    setObjectId(wish.mutable_questid(), quest);
    // Serves success and refusal alike: the reply is a single quest, so the category is requested
    // again to see where things stand.
    const auto told = [this, cate](const tutorial::QuestPB& reply) {
        ReqTaskList(cate);
        if (reply.err() != ErrDefine::Err_Quest)
            ErrHandle::Handle(reply.err(), textOf("tip_error_autocomplete_task"));
    };
    CmdPB::ask<tutorial::QuestPB>(CMD_QUEST_MODULE, CTS_AUTO_COMPLETE, wish, told, told);
    dataAnalysisMgr().FinishTask(cate);
}

void TaskMgr::reqNewTaskAutoComplete(const std::vector<ObjectId>& quests)
{
    // Also protects front() below, which needs at least one quest.
    if (quests.empty())
        return;
    tutorial::QuestCatePB wish;
    for (const ObjectId quest : quests)
        setObjectId(wish.add_questlist()->mutable_questid(), quest);
    // Only the first quest's category is requested again, so one call should hold quests of a
    // single category.
    const auto told = [this, cate = ItemLibClassify::GetCateIDOID(quests.front().ObjectID)](const tutorial::QuestCatePB& reply) {
        ReqTaskList(cate);
        ErrHandle::Handle(reply.err(), textOf("tip_error_autocomplete_task"));
    };
    CmdPB::ask<tutorial::QuestCatePB>(CMD_QUEST_MODULE, CTS_AUTO_COMPLETE_QUESTLIST, wish, told, told);
}

void TaskMgr::refreshQuests(int cateid, bool isBought)
{
    const bool isDaily = cateid == DAILY_TASK;
    tutorial::SingleDataPB wish;
    wish.set_key(isBought);
    wish.set_value(isBought);
    // Unlike askQuest, a refusal here leaves the stored list alone and only shows the error, with
    // a text looked up by its number.
    const auto refused = [isDaily](const tutorial::QuestCatePB& reply) {
        ErrHandle::Handle(reply.err(), textOf(isDaily ? "tip_error_refresh_dailytask_fail" : "tip_error_refresh_alliancetask_fail",
                                              {{"errcode", textOf("tip_errdefine_" + std::to_string(reply.err()))}}));
    };
    CmdPB::ask<tutorial::QuestCatePB>(
        CMD_QUEST_MODULE, isDaily ? CTS_REFRESH_DAILY_QUESTLIST : CTS_REFRESH_ALLIANCE_QUESTLIST, wish,
        [this](const std::shared_ptr<tutorial::QuestCatePB>& list) { takeQuests(list); }, refused);
    dataAnalysisMgr().RefreshTask(cateid);
}

// What runs or waits to be collected stands first, the newest before the others.
void TaskMgr::takeQuests(const std::shared_ptr<tutorial::QuestCatePB>& list)
{
    // A failed reply without quests would wipe the known list, so it is dropped. One that brings
    // quests is used despite its error.
    if (list->err() != ErrDefine::Err_None && list->questlist().empty())
        return;
    std::vector<tutorial::QuestPB> sorted;
    // Inserting at the beginning reverses the quests at the front, while the others keep their
    // order. From A to collect, B untouched and C running comes first A, then A, B and at last C,
    // A, B.
    for (const tutorial::QuestPB& quest : list->questlist())
        sorted.insert(isAtFront(quest.state()) ? sorted.begin() : sorted.end(), quest);
    list->mutable_questlist()->Assign(sorted.begin(), sorted.end());

    const int cate = list->cate();
    Category& category = quests_[cate];
    // Must be read before the list is replaced, because running looks at the stored one. The
    // pointer keeps the old list alive until the end of the method.
    const TimeInfoPtr before = running(cate);
    category.list = list;
    const TimeInfoPtr timeInfo{list, list->mutable_timeinfo()};
    category.timer.start(timeInfo);
    category.refreshTimer.start(TimeInfoPtr{list, list->mutable_refreshtime()});
    dispatchModuleEvent({cate});
    mainNews().refresh(MainPart::Rewards);

    // Something was timed before and nothing runs now. The queue is then told to remove the old
    // time by its own id, as the new list no longer carries it. In other cases the new time is
    // reported as a change.
    const bool hasEnded = before && !isRunning(timeInfo);
    const TimeInfoPtr& told = hasEnded ? before : timeInfo;
    timeQueueMgr().dispatchQueueEvent(
        hasEnded ? OperateType::REMOVE : OperateType::CHANGE, static_cast<QueueType>(told->queuecate()), told->timeid());
}

void TaskMgr::UpdateTimeQueue(const TimeInfoPtr& timeInfo)
{
    for (auto& [cate, category] : quests_) {
        // The time id tells which category an update belongs to; the others stay untouched.
        if (category.list->timeinfo().timeid() != timeInfo->timeid())
            continue;
        *category.list->mutable_timeinfo() = *timeInfo;
        // The new time was copied into the stored message, so pointers handed out by running see
        // it as well. The timer has to be started again with it.
        category.timer.start(TimeInfoPtr{category.list, category.list->mutable_timeinfo()});
        dispatchModuleEvent({cate});
        timeQueueMgr().dispatchQueueEvent(
            isRunning(timeInfo) ? OperateType::CHANGE : OperateType::REMOVE, static_cast<QueueType>(timeInfo->queuecate()), timeInfo->timeid());
    }
}

void TaskMgr::finishQuests(const std::shared_ptr<tutorial::QuestCatePB>& push)
{
    // Stored first, so that finishedCount in the toasts below already counts the quests of this
    // push.
    takeQuests(push);
    if (push->cate() == DAILY_TASK)
        screens().showToast({.type = InfoType::DailyTask, .isOver = [this] { return finishedCount(DAILY_TASK) == 0; }});
    else if (push->cate() == ALLIANCE_TASK)
        screens().showToast({.type = InfoType::AllianceTask, .isOver = [this] { return finishedCount(ALLIANCE_TASK) == 0; }});
    // Rings for every category, also for one without a toast, such as online quests.
    ring();
}

// A building that is ready often ends a quest, too: its hammer comes first.
void TaskMgr::ring()
{
    ringing_ = engine::scheduler().after(std::chrono::milliseconds{600}, [] { screens().playSound(Sound::TimeOver); });
}

TaskMgr& taskMgr()
{
    return gModuleMgr.sharedMgr<TaskMgr>();
}
