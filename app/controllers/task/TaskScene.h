#pragma once

class TaskPanel;
namespace tutorial {
class TaskPB;
}

// Where a task is done: its house, or the enemies in their field. Once it is done nobody threatens there any more.
void showScene(TaskPanel& panel, const tutorial::TaskPB& task);
