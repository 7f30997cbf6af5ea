#pragma once

#include "app/component/Screens.h"
#include "app/views/WindowView/WindowWithALabel.h"

#include <chrono>

// A text with one button: what the player is told, above all when something went wrong. Two errors offer more: without
// the right research its button leads there, and while a shield lasts its time is counted down.
class SimpleTipWindow final : public WindowWithALabel {
public:
    using Param = TipWindow;
    explicit SimpleTipWindow(Param tip);

    void Settime(std::chrono::seconds time);  // counts down in the text
    void setNeedCloseCallback() { tip_.needCloseCallback = true; }
    void cleanLayerCallback(std::function<void()> callback) { closed_ = std::move(callback); }  // not after the button
    void closeWindow() override;
    void closeQuietly() { WindowBase::closeWindow(); }  // without calling back

    Button* btn_sure = nullptr;

private:
    void btnSureCallback();
    void btnGotoTechCallback();
    void showTime();

    TipWindow tip_;
    std::function<void()> closed_;
    std::chrono::seconds time_{};
    Listener countdown_;
};
