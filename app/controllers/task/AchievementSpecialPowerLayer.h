#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

// Powers that achievements have unlocked: a bonus for a day, for gold. One is on at a time.
class AchievementSpecialPowerLayer final : public Node {
public:
    AchievementSpecialPowerLayer();

private:
    void refresh();
};
