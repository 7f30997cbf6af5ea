#pragma once

#include "engine/using.h"
#include "engine/widget/ListView.h"
#include "proto/GameTask.pb.h"

// One open main task: what it asks for, how far the player is, what it brings, and the way there or the prize. The one that
// is recommended has a large panel, the others have rows.
class TaskPanel final : public Row {
public:
    enum class Kind { Recommended, Common };
    TaskPanel(Kind kind, const tutorial::TaskPB& task);
    void setRoom(float height);  // of the large one, which shows the place where it is done

private:
    void act();

    const int task_;
    Button* btn_go = nullptr;
};

bool isLedByHand();  // as long as the player is young

// To where a task is done, from anywhere: led by the hand, later at once.
void goToTask(int taskID);
