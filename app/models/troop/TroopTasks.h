#pragma once

struct TaskTarget;

namespace TroopTasks {

// The first kind that a target means and that can be trained now; 0 for none.
int soldiersFor(const TaskTarget& target);
int trapsFor(const TaskTarget& target);

}
