#pragma once

#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"
#include "proto/GameTask.pb.h"

#include <vector>

// Beside a feature's manager: whether what a target asks for can be begun this minute, but for a queue that is busy. Without
// one it is never advised.
//
//     const TaskCheck drills{TaskClass::PRODUCE_ARMY, [](const TaskTarget& target) { return ...; }};
//
// `isMeant` tells features apart that share a class, by the target's object.
struct TaskCheck {
    using CanBegin = bool (*)(const TaskTarget&);
    using IsMeant = bool (*)(int object);

    TaskCheck(TaskClass kind, CanBegin canBegin, IsMeant isMeant = nullptr);
};

namespace TaskLogic {

// The recommended task: the first of the index that can be begun this minute. Heroes wait while a builder stands
// idle and has something to do. If everything waits for a queue, the first of these; nothing when all is done.
const TaskRow* GetRecommendTask();
// The next task of a kind (EmpireTaskType) that could be begun, whoever is busy; else one that something is still missing for.
const TaskRow* nextTask(int kind);
const TaskRow* GetTodoBuildTask();
bool mustWait(int task);  // until a queue is free
bool canBegin(const TaskTarget& target);
bool isBeingRaised(const TaskTarget& target);  // the building that it asks for is on its way

const tutorial::TaskPB* GetrEecommendFinishTask();  // the finished one to claim first
std::vector<tutorial::TaskPB> GetFinishedTask();    // at most five
// Of the open tasks one of each kind, in the order of EmpireTaskKinds: the recommended one, else the first that stands nowhere else.
std::vector<tutorial::TaskPB> oneOfEachKind(int except);

}
