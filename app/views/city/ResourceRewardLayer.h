#pragma once

#include "app/views/city/Condition.h"
#include "engine/widget/ListView.h"

#include <vector>

// Conditions and rewards of a job, line by line. In layouts: "kind": "conditions".
class ResourceRewardLayer final : public engine::ListView {
public:
    ResourceRewardLayer();

    void setConditions(std::vector<Condition> conditions);  // lines that were there already keep their place

private:
    class Lines;
    Lines* lines_ = nullptr;
};
