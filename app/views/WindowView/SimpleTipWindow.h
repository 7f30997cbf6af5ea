#pragma once

#include "app/component/Screens.h"
#include "app/views/WindowView/WindowWithALabel.h"

#include <chrono>

// A text with one button: what the player is told, above all when something went wrong.
class SimpleTipWindow final : public WindowWithALabel {
public:
    explicit SimpleTipWindow(TipWindow tip, std::string_view wType = "Small");

    void Settime(std::chrono::seconds time);  // counts down in the text
    void closeWindow() override;
    void closeQuietly() { WindowBase::closeWindow(); }  // without calling back

    Button* btn_sure = nullptr;

private:
    void btnSureCallback();
    void showTime();

    TipWindow tip_;
    std::chrono::seconds time_{};
    Listener countdown_;
};
