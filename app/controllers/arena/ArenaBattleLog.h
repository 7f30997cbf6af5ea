#pragma once

#include "app/views/WindowView/WindowBase.h"

// The player's last battles in the arena, to be shared or watched again.
class ArenaBattleLog final : public WindowBase {
public:
    ArenaBattleLog();

private:
    void refresh();
};
