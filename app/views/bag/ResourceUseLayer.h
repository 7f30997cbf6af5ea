#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "app/views/widget/CountChooser.h"

#include <cstdint>
#include <functional>

// How many of something to use or to buy.
class ResourceUseLayer final : public WindowBase {
public:
    struct Param {
        bool isUse = true;  // else he buys
        int id = 0;         // whose name is shown
        std::string name{};  // in place of it
        std::string title{};  // also of the button, in place of "Use" and "Buy"
        std::int64_t maxNum = 10;
        std::int64_t price = 0;  // of one; the whole is shown if there is any
        int currency = 0;
        std::function<void(std::int64_t count)> callback{};  // not for a count of 0
        std::function<std::int64_t()> needed{};  // where time goes by and fewer will do
    };
    explicit ResourceUseLayer(Param param);

private:
    void refreshMost();
    void initData();
    void btnUseCallBack();

    Param param_;
    CountChooser* count = nullptr;
    Label* lab_num = nullptr;
};
