#pragma once

struct TaskRow;

namespace TaskLogic {

// What the player should do next: in the order of the task index the first that his city has not reached, and of those
// rather one for which nobody has to become free first. Deeds that only the server counts are left out. Nothing when all
// is done.
const TaskRow* GetRecommendTask();
bool mustWait(int task);  // until the builders have finished something else

}
