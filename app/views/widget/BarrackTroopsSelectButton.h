#pragma once

#include "engine/using.h"
#include "engine/widget/DropDown.h"

#include <functional>
#include <string>
#include <vector>

// The filter above a list: shows the choice, unfolds all options, and remembers a new one under the player's preferences.
class BarrackTroopsSelectButton final : public DropDown {
public:
    struct Option {
        std::string text;
        int typeValue;
    };
    struct Param {
        std::vector<Option> selectButton{};
        int defaultSelectValue = 1;
        std::string buttonSaveDataKey{};  // nothing is remembered without one
        std::function<void()> callback{};
        std::string everything{};  // stands on the button instead of the default, where several say "All"
    };
    explicit BarrackTroopsSelectButton(Param param);

    int getSelectType() const { return value_; }
    void resetSelectType() { resetSelectTypeByTag(1); }
    void resetSelectTypeByTag(int value);

private:
    void setSelectType(int value);
    void showChoice();
    int indexOf(int value) const;

    Param param_;
    int value_;
    Listener changes_;
};
