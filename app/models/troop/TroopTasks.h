#pragma once

struct TaskTarget;

namespace TroopTasks {

// The first kind of soldiers or traps that a target means and that can be trained now; 0 for none.
int trainable(const TaskTarget& target, bool traps);

}
