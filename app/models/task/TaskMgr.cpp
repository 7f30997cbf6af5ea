#include "app/models/task/TaskMgr.h"

#include "app/component/Screens.h"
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
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/push/PushSchedule.h"
#include "app/models/task/AchievementMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/models/vip/OwnVip.h"

#include <algorithm>

using namespace objectCateID;

namespace {

TaskMgr& taskMgr()
{
    return gModuleMgr.sharedMgr<TaskMgr>();
}

const DataLoadMgr::FirstData<TaskMgr> firstData{"TaskMgr", &TaskMgr::InitTask};
const TimeQueueMgr::Owns<TaskMgr> owns{{QueueType::OnlineQuestProQue, QueueType::DailyQuestProQue, QueueType::AllianceQuestProQue}};
const QueueLogic::Jobs dailyJobs{QueueType::DailyQuestProQue, [] { return taskMgr().jobs(DAILY_TASK); }};
const QueueLogic::Jobs allianceJobs{QueueType::AllianceQuestProQue, [] { return taskMgr().jobs(ALLIANCE_TASK); }};
const QueueLogic::Jobs onlineJobs{QueueType::OnlineQuestProQue, [] { return taskMgr().jobs(ONLINE_TASK); }};
const MainNews::Count tasks{MainPart::Tasks, [] { return taskMgr().finishedCount(EMPIRE_TASK) + gModuleMgr.sharedMgr<AchievementMgr>().getAchievementCanGetNum(); }};
const MainNews::Count rewards{MainPart::Rewards, [] {
    return taskMgr().finishedCount(DAILY_TASK) + taskMgr().finishedCount(ONLINE_TASK) +
           (ownAlliance::id() ? taskMgr().finishedCount(ALLIANCE_TASK) : 0);
}};

// Of new quests, which come when the countdown of their list ends.
std::vector<PushEntry> newQuests(int cateid, PushType kind, const char* name)
{
    const std::int64_t left = taskMgr().quests(cateid).refreshtime().remaining();
    if (left <= 0)
        return {};
    return {{left, textOf("push_task_refresh", {{"task", textOf(name)}}), gModuleMgr.sharedMgr<PlayerMgr>().GetPushState(kind)}};
}
const PushSchedule::Reminder dailyQuests{
    "dailytaskrefresh", [] { return newQuests(DAILY_TASK, PushType::PushDailyTaskRefresh, "lab_queue_quest_daily"); }};
const PushSchedule::Reminder allianceQuests{
    "alliancetaskrefresh", [] { return newQuests(ALLIANCE_TASK, PushType::PushAllianceTaskRefresh, "lab_queue_quest_alliance"); }};

// The first load waits for these, whether they hold anything or not.
constexpr std::array questCategories{ACHIEVEMENT_TASK, DAILY_TASK, ALLIANCE_TASK, ONLINE_TASK};

bool isAtFront(int state)
{
    return state == TaskStates::Starting || state == TaskStates::Collect;
}

template <class List>
auto* findTask(List& list, int id)
{
    const auto found = std::ranges::find(list, id, &tutorial::TaskPB::taskid);
    return found == list.end() ? nullptr : &*found;
}

void sendQuest(int action, ObjectId quest)
{
    tutorial::QuestPB request;
    setObjectId(request.mutable_questid(), quest);
    CmdPB::sendpbtable(CMD_QUEST_MODULE, action, request);
}

} // namespace

TaskMgr::TaskMgr(Svrconn& svrconn)
{
    const auto onQuest = [this](int action, const char* failure) {
        return CommandHandler{CMD_QUEST_MODULE, action, CmdPB::reading<std::shared_ptr<tutorial::QuestCatePB>>(
                                                            [this, failure](const auto& reply) { questRsp(reply, failure); })};
    };
    const auto onRefresh = [this](int action, const char* failure) {
        return CommandHandler{CMD_QUEST_MODULE, action, CmdPB::reading<std::shared_ptr<tutorial::QuestCatePB>>(
                                                            [this, failure](const auto& reply) { refreshRsp(reply, failure); })};
    };
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_QUEST_MODULE, STC_GET_QUESTLIST_BACK, this, &TaskMgr::reqTaskListRsp},
        onQuest(STC_START_DAILY_QUEST_BACK, "tip_error_start_task_fail"),
        onQuest(STC_START_ALLIANCE_QUEST_BACK, "tip_error_start_task_fail"),
        onQuest(STC_GET_DAILY_REWARD_BACK, "tip_error_get_task_reward_fail"),
        onQuest(STC_GET_ALLIANCE_REWARD_BACK, "tip_error_get_task_reward_fail"),
        onQuest(STC_GET_ONLINE_REWARD_BACK, "tip_error_get_task_reward_fail"),
        onRefresh(STC_REFRESH_DAILY_QUESTLIST_BACK, "tip_error_refresh_dailytask_fail"),
        onRefresh(STC_REFRESH_ALLIANCE_QUESTLIST_BACK, "tip_error_refresh_alliancetask_fail"),
        {CMD_QUEST_MODULE, STC_QUEST_FINISH, this, &TaskMgr::TaskFinishRsp},
        {CMD_QUEST_MODULE, STC_AUTOREFREH_BACK, this, &TaskMgr::takeQuests},
        {CMD_QUEST_MODULE, STC_AUTO_COMPLETE_BACK, this, &TaskMgr::autoCompleteRsp},
        {CMD_QUEST_MODULE, STC_AUTO_COMPLETE_QUESTLIST_BACK, this, &TaskMgr::NewAutoFinishRsp},
        {CMD_GAME_TASK, STC_TASK_GET_TASK_LIST_BACK, this, &TaskMgr::getEmpireTaskListRsp},
        {CMD_GAME_TASK, STC_TASK_CLAIM_PRIZE_BACK, this, &TaskMgr::getEmpireTaskRewardRsp},
        {CMD_GAME_TASK, STC_SYN_CLIENT_TASK_PROCESS, this, &TaskMgr::updateEmpireTaskStateRsp},
    });
}

void TaskMgr::Refresh()
{
    mainTasks_.clear();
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
    if (cateid == EMPIRE_TASK)
        return CmdPB::sendpbtable(CMD_GAME_TASK, CTS_TASK_GET_TASK_LIST, tutorial::GroupTaskPB{});
    tutorial::QuestCatePB request;
    request.set_cate(cateid);
    CmdPB::sendpbtable(CMD_QUEST_MODULE, CTS_GET_QUESTLIST, request);
}

void TaskMgr::listCame(int cateid)
{
    if (cateid == EMPIRE_TASK)
        haveMainTasksCome_ = true;
    else
        quests_[cateid].hasCome = true;
    if (haveMainTasksCome_ && std::ranges::all_of(questCategories, [this](int cate) { return quests_[cate].hasCome; }))
        gViewEvent.dispatchEvent(event_initnotice{"TaskMgr"});
}

int TaskMgr::finishedCount(int cateid) const
{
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
    if (!haveMainTasksCome_)
        return false;
    if (const tutorial::TaskPB* const open = mainTask(task))
        return open->status() != EmpireTaskStates::PendingQuest;
    for (const TaskRow* row = TaskLT::GetTaskByTaskID(task); row && row->PTID; row = TaskLT::GetTaskByTaskID(row->PTID))
        if (mainTask(row->PTID))
            return false;
    return true;
}

void TaskMgr::claim(int task)
{
    tutorial::TaskPB request;
    request.set_taskid(task);
    CmdPB::sendpbtable(CMD_GAME_TASK, CTS_TASK_CLAIM_PRIZE, request);
    gModuleMgr.sharedMgr<DataAnalysisMgr>().FinishTask(EMPIRE_TASK);
}

void TaskMgr::getEmpireTaskListRsp(const tutorial::GroupTaskPB& reply)
{
    mainTasks_.assign(reply.taskgroup().begin(), reply.taskgroup().end());
    dispatchModuleEvent({EMPIRE_TASK});
    mainNews().refresh(MainPart::Tasks);
    listCame(EMPIRE_TASK);
}

void TaskMgr::getEmpireTaskRewardRsp(const tutorial::GroupTaskPB& reply)
{
    screens().stopWaiting();
    if (reply.error() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.error());
    std::erase_if(mainTasks_, [&](const tutorial::TaskPB& task) { return task.taskid() == reply.taskid(); });
    mainTasks_.insert(mainTasks_.end(), reply.taskgroup().begin(), reply.taskgroup().end());
    dispatchModuleEvent({EMPIRE_TASK});
    mainNews().refresh(MainPart::Tasks);
}

void TaskMgr::updateEmpireTaskStateRsp(const tutorial::GroupTaskPB& push)
{
    if (!haveMainTasksCome_)
        return;
    for (const tutorial::TaskPB& task : push.taskgroup()) {
        tutorial::TaskPB* const known = findTask(mainTasks_, task.taskid());
        if (!known) {
            mainTasks_.push_back(task);
            continue;
        }
        if (known->status() == EmpireTaskStates::PendingQuest && task.status() == EmpireTaskStates::FinishQuest) {
            screens().showToast({.type = InfoType::EmpireTask, .objectID = task.taskid()});
            screens().playSound(Sound::TimeOver);
            gModuleMgr.sharedMgr<DataAnalysisMgr>().FinishEmpireTask(task.taskid());
        }
        *known = task;
    }
    dispatchModuleEvent({EMPIRE_TASK});
    mainNews().refresh(MainPart::Tasks);
}

const tutorial::QuestCatePB& TaskMgr::quests(int cateid) const
{
    const auto found = quests_.find(cateid);
    return found == quests_.end() ? tutorial::QuestCatePB::default_instance() : *found->second.list;
}

int TaskMgr::stateOf(int cateid, const tutorial::QuestPB& quest) const
{
    const int right = cateid == DAILY_TASK ? Vip_cate::DailyQuestAutoComplete : Vip_cate::AllianceQuestAutoComplete;
    if (cateid == ONLINE_TASK || isAtFront(quest.state()) || ownVip::rights().count(right) <= 0)
        return quest.state();
    return TaskStates::AutoComplete;
}

TimeInfoPtr TaskMgr::running(int cateid) const
{
    const auto found = quests_.find(cateid);
    if (found == quests_.end() || found->second.list->timeinfo().interval() <= 0)
        return nullptr;
    return {found->second.list, found->second.list->mutable_timeinfo()};
}

std::vector<QueueJob> TaskMgr::jobs(int cateid) const
{
    const TimeInfoPtr timeInfo = running(cateid);
    return isRunning(timeInfo) ? std::vector<QueueJob>{{.timeInfo = timeInfo}} : std::vector<QueueJob>{};
}

void TaskMgr::StartTask(ObjectId quest)
{
    const int cate = ItemLibClassify::GetCateIDOID(quest.ObjectID);
    sendQuest(cate == DAILY_TASK ? CTS_START_DAILY_QUEST : CTS_START_ALLIANCE_QUEST, quest);
}

void TaskMgr::GetTaskReward(ObjectId quest)
{
    const int cate = ItemLibClassify::GetCateIDOID(quest.ObjectID);
    sendQuest(cate == DAILY_TASK    ? CTS_GET_DAILY_REWARD
              : cate == ONLINE_TASK ? CTS_GET_ONLINE_REWARD
                                    : CTS_GET_ALLIANCE_REWARD,
              quest);
    gModuleMgr.sharedMgr<DataAnalysisMgr>().FinishTask(cate);
}

void TaskMgr::AutoFinishTask(ObjectId quest)
{
    sendQuest(CTS_AUTO_COMPLETE, quest);
    gModuleMgr.sharedMgr<DataAnalysisMgr>().FinishTask(ItemLibClassify::GetCateIDOID(quest.ObjectID));
}

void TaskMgr::reqNewTaskAutoComplete(const std::vector<ObjectId>& quests)
{
    tutorial::QuestCatePB request;
    for (const ObjectId quest : quests)
        setObjectId(request.add_questlist()->mutable_questid(), quest);
    CmdPB::sendpbtable(CMD_QUEST_MODULE, CTS_AUTO_COMPLETE_QUESTLIST, request);
}

void TaskMgr::refreshQuests(int cateid, bool isBought)
{
    tutorial::SingleDataPB request;
    request.set_key(isBought);
    request.set_value(isBought);
    CmdPB::sendpbtable(CMD_QUEST_MODULE, cateid == DAILY_TASK ? CTS_REFRESH_DAILY_QUESTLIST : CTS_REFRESH_ALLIANCE_QUESTLIST, request);
    gModuleMgr.sharedMgr<DataAnalysisMgr>().RefreshTask(cateid);
}

// What runs or waits to be collected stands first, the newest before the others.
void TaskMgr::takeQuests(const std::shared_ptr<tutorial::QuestCatePB>& list)
{
    if (list->err() != ErrDefine::Err_None && list->questlist().empty())
        return;
    std::vector<tutorial::QuestPB> sorted;
    for (const tutorial::QuestPB& quest : list->questlist())
        sorted.insert(isAtFront(quest.state()) ? sorted.begin() : sorted.end(), quest);
    list->mutable_questlist()->Assign(sorted.begin(), sorted.end());

    const int cate = list->cate();
    Category& category = quests_[cate];
    const TimeInfoPtr before = running(cate);
    category.list = list;
    const TimeInfoPtr timeInfo{list, list->mutable_timeinfo()};
    category.timer.start(timeInfo);
    category.refreshTimer.start(TimeInfoPtr{list, list->mutable_refreshtime()});
    dispatchModuleEvent({cate});
    mainNews().refresh(MainPart::Rewards);

    const bool hasEnded = before && !isRunning(timeInfo);
    const TimeInfoPtr& told = hasEnded ? before : timeInfo;
    gModuleMgr.sharedMgr<TimeQueueMgr>().dispatchQueueEvent(hasEnded ? OperateType::REMOVE : OperateType::CHANGE,
                                                            static_cast<QueueType>(told->queuecate()), told->timeid());
}

void TaskMgr::UpdateTimeQueue(const TimeInfoPtr& timeInfo)
{
    for (auto& [cate, category] : quests_) {
        if (category.list->timeinfo().timeid() != timeInfo->timeid())
            continue;
        *category.list->mutable_timeinfo() = *timeInfo;
        category.timer.start(TimeInfoPtr{category.list, category.list->mutable_timeinfo()});
        dispatchModuleEvent({cate});
        gModuleMgr.sharedMgr<TimeQueueMgr>().dispatchQueueEvent(isRunning(timeInfo) ? OperateType::CHANGE : OperateType::REMOVE,
                                                                static_cast<QueueType>(timeInfo->queuecate()), timeInfo->timeid());
    }
}

void TaskMgr::reqTaskListRsp(const std::shared_ptr<tutorial::QuestCatePB>& reply)
{
    if (reply->err() == ErrDefine::Err_None)
        takeQuests(reply);
    listCame(reply->cate());
}

void TaskMgr::questRsp(const std::shared_ptr<tutorial::QuestCatePB>& reply, const char* failure)
{
    screens().stopWaiting();
    takeQuests(reply);
    if (reply->err() != ErrDefine::Err_None && reply->err() != ErrDefine::Err_Quest)
        ErrHandle::Handle(reply->err(), textOf(failure, {{"errcode", reply->err()}}));
}

void TaskMgr::refreshRsp(const std::shared_ptr<tutorial::QuestCatePB>& reply, const char* failure)
{
    if (reply->err() == ErrDefine::Err_None)
        takeQuests(reply);
    else
        ErrHandle::Handle(reply->err(), textOf(failure, {{"errcode", textOf("tip_errdefine_" + std::to_string(reply->err()))}}));
    screens().stopWaiting();
}

void TaskMgr::TaskFinishRsp(const std::shared_ptr<tutorial::QuestCatePB>& push)
{
    takeQuests(push);
    if (push->cate() == DAILY_TASK)
        screens().showToast({.type = InfoType::DailyTask});
    else if (push->cate() == ALLIANCE_TASK)
        screens().showToast({.type = InfoType::AllianceTask});
    screens().playSound(Sound::TimeOver);
}

void TaskMgr::autoCompleteRsp(const tutorial::QuestPB& reply)
{
    screens().stopWaiting();
    ReqTaskList(ItemLibClassify::GetCateIDOID(reply.questid().objectid()));
    if (reply.err() != ErrDefine::Err_None && reply.err() != ErrDefine::Err_Quest)
        ErrHandle::Handle(reply.err(), textOf("tip_error_autocomplete_task"));
}

void TaskMgr::NewAutoFinishRsp(const tutorial::QuestCatePB& reply)
{
    screens().stopWaiting();
    if (!reply.questlist().empty())
        ReqTaskList(ItemLibClassify::GetCateIDOID(reply.questlist(0).questid().objectid()));
    if (reply.err() != ErrDefine::Err_None)
        ErrHandle::Handle(reply.err(), textOf("tip_error_autocomplete_task"));
}
