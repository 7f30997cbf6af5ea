#pragma once

#include "app/component/Screens.h"
#include "engine/using.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <string>
#include <string_view>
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

// "event_step" is a row, "event_step_tile" half as wide and without a button, "event_step_next" the large one of a page.
class StepRow final : public engine::Row {
public:
    explicit StepRow(std::string_view layout = "event_step");

    static int rowId(const EventStep& step) { return step.id; }
    void setData(const EventStep& step);
};

// Steps that wait have a row with a button, all others are tiles, two a row, or one where it brings much.
void showStepTiles(ListView& list, const std::vector<EventStep>& steps);
void addStepTiles(Node& column, const std::vector<EventStep>& steps);  // which scrolls with something else
