#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "app/views/widget/PveEquipCell.h"

#include <functional>
#include <string>
#include <vector>

// Heroes or pieces to turn to, all at one glance: what could take a step now is marked.
class ChoiceWindow final : public WindowBase {
public:
    struct Choice {
        std::string id;
        PveEquipCell::Cell cell;
        std::string name;
        std::function<void()> choose;
    };
    ChoiceWindow(const std::string& title, std::vector<Choice> choices);
};
