#pragma once

#include "app/views/WindowView/WindowBase.h"

// Seals open one more place in the player's own rallies.
class OpenHelpSlotWindow final : public WindowBase {
public:
    explicit OpenHelpSlotWindow(int need);
};
