#pragma once

#include "app/views/city/Condition.h"
#include "engine/using.h"
#include "engine/widget/Arrange.h"

#include <vector>

// Costs of a job that the player can pay, side by side: the number that is needed. A tap tells what it is.
// In layouts: "kind": "costs". Below what is missing they are low.
class CostTiles final : public Arrange {
public:
    void show(std::vector<Condition> costs, bool areLow = false);
    std::string_view kind() const override { return "costs"; }

private:
    std::vector<Condition> shown_;
    bool areLow_ = false;
};
