#pragma once

#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <string_view>

// One of several things to choose from: its picture, and its name below. Three of them share the width of the screen.
class ChoiceTile final : public engine::Button {
public:
    ChoiceTile(std::string_view picture, std::string_view text);

    void setChosen(bool isChosen);
    void setMark(std::string_view sign);  // in the upper corner: a tick for what one has, a lock for what can't be had
};
