#pragma once

#include "app/views/WindowView/WindowBase.h"

#include <cstdint>
#include <functional>
#include <string>

// One purchase for gold, asked for once more. Who can't pay is led to where gold is sold.
class TrialsTopWindow : public WindowBase {
public:
    struct Param {
        std::string titleDes{};
        std::string text{};
        std::int64_t money = 0;
        std::function<void()> callBack{};
    };
    explicit TrialsTopWindow(Param param);
};
