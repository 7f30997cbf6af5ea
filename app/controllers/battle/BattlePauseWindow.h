#pragma once

#include "app/views/WindowView/WindowBase.h"

#include <functional>

// Holds a battle: go on, leave, or turn the noise off.
class BattlePauseWindow final : public WindowBase {
public:
    BattlePauseWindow(std::function<void()> goOn, std::function<void()> leave, const std::string& leaveText);

    void closeWindow() override;  // goes on

private:
    void refresh();

    std::function<void()> goOn_;
    Button *btn_music, *btn_sound;
};
