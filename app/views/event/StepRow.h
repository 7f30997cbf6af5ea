#pragma once

#include "app/component/Screens.h"
#include "engine/using.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <string>
#include <vector>

// A step of an event: what it takes, what it brings, and whether it is reached. Gifts that wait have a button.
struct EventStep {
    int id = 0;
    std::string title{};
    std::vector<Gain> rewards{};
    bool isDone = false;             // ticked
    std::function<void()> fetch{};   // with a button
    bool canFetch = true;
};

class StepRow final : public engine::Row {
public:
    StepRow();

    static int rowId(const EventStep& step) { return step.id; }
    void setData(const EventStep& step);
};
