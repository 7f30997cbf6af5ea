#pragma once

#include "app/views/WindowView/WindowBase.h"

// A few things to do within a time, with a reward for all of them together.
class LimitedChallengeLayer final : public WindowBase {
public:
    LimitedChallengeLayer();

private:
    void refresh();
    void showTime();
    void showTasks();
    void go(int task);
};
