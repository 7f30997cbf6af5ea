#pragma once

#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"

// Beside a feature's manager: whether what a target asks for can be begun this minute. Without one it is never advised.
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

// What the player should do next: in the order of the task index the first that his city has not reached, and of those
// rather one for which nobody has to become free first. Deeds that only the server counts are left out. Nothing when all
// is done.
const TaskRow* GetRecommendTask();
bool canBegin(const TaskTarget& target);
bool mustWait(int task);  // until the builders have finished something else

}
