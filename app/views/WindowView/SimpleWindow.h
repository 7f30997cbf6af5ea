#pragma once

#include "app/views/WindowView/WindowWithALabel.h"

#include <functional>

// A question with two buttons. Each runs what it stands for and closes the window; every other way out runs neither.
class SimpleWindow final : public WindowWithALabel {
public:
    struct Param {
        std::string title{};
        std::string content{};
        std::string coordinate{};
        std::string wType = "Small";
        std::string lBtnTitle{};  // "Confirm" if empty
        std::function<void()> lBtnCallback{};
        std::string rBtnTitle{};  // "Cancel" if empty
        std::function<void()> rBtnCallback{};
    };
    explicit SimpleWindow(Param param);

    void addSmallTip(const std::string& text);

    Button* btn_left = nullptr;
    Button* btn_right = nullptr;
};
