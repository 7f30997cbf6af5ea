#pragma once

#include "app/views/WindowView/WindowBase.h"

// The player's portrait: those that everybody has, those that he has won, and those that achievements still hold.
class SetIconWindow final : public WindowBase {
public:
    SetIconWindow();

private:
    void refresh();
};

// The achievement that brings a portrait or a look of the marches.
class IconLockWindow final : public WindowBase {
public:
    explicit IconLockWindow(int icon, bool isMarch = false);
};
