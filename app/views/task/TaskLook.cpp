/*
 * Finds the object id whose picture stands for a task, falling back from its first target to its
 * building and last to its own id.
 */
#include "app/views/task/TaskLook.h"

#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"

int pictureOf(const TaskTarget& target)
{
    const bool isCountedDeed = target.targetClass == TaskClass::FINISH_COUNT;
    return target.object ? target.object : isCountedDeed ? 0 : target.goods;
}

int pictureOf(const TaskRow& task)
{
    const int object = task.Target.empty() ? 0 : pictureOf(task.Target.front());
    return object ? object : task.BuildID.value_or(task.TaskID);
}
