#pragma once

#include "app/models/time/TimeInfo.h"
#include "engine/using.h"
#include "engine/widget/Button.h"

class TimeLoadingBarWithSpeed;

// The quests of one category. One at a time is done; it stands above the others.
class TaskListLayer final : public Node {
public:
    explicit TaskListLayer(int cateid);

private:
    void onEnter() override;
    void refresh();
    void showRunning();
    void showReset();
    int portal() const;  // what a change takes
    void refreshQuests();
    void completeAll();
    void tellMore() const;

    const int cate_;
    TimeLoadingBarWithSpeed* bar_ = nullptr;
};
