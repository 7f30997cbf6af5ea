#pragma once

#include "app/views/WindowView/WindowBase.h"

// The arena's rules, and what each rank brings every night.
class ArenaMoreInfo final : public WindowBase {
public:
    ArenaMoreInfo();

private:
    void showRewards();
    void refresh();

    bool isLadderAsked_ = false;  // since the last prize
};
