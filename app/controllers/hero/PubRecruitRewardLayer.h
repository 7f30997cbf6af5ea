#pragma once

#include "app/component/events/ItemEvents.h"
#include "app/views/Toast/PurpleFlagControllr.h"
#include "engine/node/Action.h"

#include <string>
#include <vector>

// Shows what the tavern, the exchange or the trials have just brought, if anything.
void showNewHeroes(const std::string& text);

// Heroes who have joined, one after the other, then everything that came with them. A tap goes on.
class PubRecruitRewardLayer final : public PurpleFlagControllr {
public:
    PubRecruitRewardLayer(std::vector<Gain> gains, std::string text);

    void btnCloseCheck() override { goOn(); }

private:
    void goOn();

    std::vector<Gain> gains_;
    std::vector<int> heroes_;  // who hasn't been greeted yet, the next one last
    std::string text_;
    NodeRef<> figure_;
};
