#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/ObjectId.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/QueueJobs.h"
#include "app/models/time/TimerItem.h"
#include "engine/base/Signal.h"
#include "proto/GameTask.pb.h"
#include "proto/QuestPB.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

struct TaskEvent {
    int CateID;  // whose list has changed
};

// Main tasks and quests, as the host said them last.
class TaskMgr final : public ModuleEvent<TaskEvent> {
public:
    using Tasks = std::vector<tutorial::TaskPB>;

    explicit TaskMgr(Svrconn& svrconn);
    void Refresh();

    void InitTask();  // asks for all lists
    void ReqTaskList(int cateid);
    int finishedCount(int cateid) const;  // what waits to be claimed

    // --- main tasks: those that are open; a claimed one makes place for its successors
    const Tasks& mainTasks() const { return mainTasks_; }
    const tutorial::TaskPB* mainTask(int task) const;
    bool isDone(int task) const;  // also claimed
    void claim(int task);

    // --- quests: daily ones, those of the alliance, the gift for who stays
    const tutorial::QuestCatePB& quests(int cateid) const;  // empty until it has come
    int stateOf(int cateid, const tutorial::QuestPB& quest) const;  // TaskStates, with what the VIP's rights allow
    TimeInfoPtr running(int cateid) const;                          // nothing while none runs
    void StartTask(ObjectId quest);
    void GetTaskReward(ObjectId quest);
    void AutoFinishTask(ObjectId quest);
    void reqNewTaskAutoComplete(const std::vector<ObjectId>& quests);
    void refreshQuests(int cateid, bool isBought);  // else with an owned item

    // Called by the time queues.
    void UpdateTimeQueue(const TimeInfoPtr& timeInfo);
    std::vector<QueueJob> jobs(int cateid) const;

private:
    struct Category {
        std::shared_ptr<tutorial::QuestCatePB> list = std::make_shared<tutorial::QuestCatePB>();
        bool hasCome = false;
        TimerItem timer;
        TimerItem refreshTimer;
    };

    void listCame(int cateid);
    void takeQuests(const std::shared_ptr<tutorial::QuestCatePB>& list);
    void finishQuests(const std::shared_ptr<tutorial::QuestCatePB>& push);
    void askQuest(int question, ObjectId quest, const char* failure);

    void mainTasksChanged();
    void updateMainTasks(const tutorial::GroupTaskPB& push);
    void ring();

    Tasks mainTasks_;
    bool haveMainTasksCome_ = false;
    std::map<int, Category> quests_;
    engine::Listener ringing_;
    CommandCallbacks callbacks_;
};

TaskMgr& taskMgr();
