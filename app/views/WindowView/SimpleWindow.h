#pragma once

#include "app/views/WindowView/WindowWithALabel.h"

#include <functional>

// A question with two buttons. Each runs what it stands for and closes the window; every other way out runs neither.
//
//     openWindow<SimpleWindow>({.content = textOf("tip_cancle_content"), .lBtnCallback = [=] { queue.cancel(timeID); }});
class SimpleWindow final : public WindowWithALabel {
public:
    struct Param {
        std::string title{};
        std::string content{};
        std::string coordinate{};
        std::string lBtnTitle{};  // "Confirm" if empty
        std::function<void()> lBtnCallback{};
        std::string rBtnTitle{};  // "Cancel" if empty
        std::function<void()> rBtnCallback{};
    };
    explicit SimpleWindow(Param param);

    Button* btn_left = nullptr;
    Button* btn_right = nullptr;
};

// The same buttons below whatever a window shows; its class adds that.
class WindowWithTwoButton : public WindowBase {
public:
    explicit WindowWithTwoButton(const std::string& title = {}, std::string_view wType = "Small");

    void addLeftButtonListener(std::function<void()> callback);
    void addRightButtonListener(std::function<void()> callback);
    void setLeftButtonTitleText(const std::string& text) { btn_left->setTitle(text); }
    void setRightButtonTitleText(const std::string& text) { btn_right->setTitle(text); }

    Button* btn_left = nullptr;
    Button* btn_right = nullptr;
};
