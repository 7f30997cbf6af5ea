/*
 * Turns a drop-down of positions into a filter by type value. The value comes from the preferences
 * if a key is given, and falls back to the default when no option has it. After that it changes
 * only in setSelectType(), which both the listener and resetSelectTypeByTag() reach.
 */
#include "app/views/widget/BarrackTroopsSelectButton.h"

#include "engine/Preferences.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>

// value_ reads param_, not the argument that has been moved from, so param_ must stay declared
// before it.
BarrackTroopsSelectButton::BarrackTroopsSelectButton(Param param) : param_(std::move(param)), value_(param_.defaultSelectValue)
{
    if (!param_.buttonSaveDataKey.empty())
        value_ = static_cast<int>(preferences().integer(param_.buttonSaveDataKey, value_));
    if (indexOf(value_) == nothing)
        value_ = param_.defaultSelectValue;
    applyStyle(*this, "drop_down.filter");
    add<Image>("sign_menu_down").setPlacement({.right = 8, .bottom = 3, .middleY = true});
    std::vector<std::string> texts;
    for (const Option& option : param_.selectButton)
        texts.push_back(option.text);
    setEntries(std::move(texts));
    choose(indexOf(value_));
    showChoice();
    // Connected only after the first choice, so that setting up neither calls back nor writes a
    // preference.
    changes_ = changed().connect([this](int index) {
        showChoice();
        if (index != nothing)
            setSelectType(param_.selectButton[static_cast<std::size_t>(index)].typeValue);
    });
}

int BarrackTroopsSelectButton::indexOf(int value) const
{
    const auto found = std::ranges::find(param_.selectButton, value, &Option::typeValue);
    return found == param_.selectButton.end() ? nothing : static_cast<int>(found - param_.selectButton.begin());
}

void BarrackTroopsSelectButton::showChoice()
{
    if (!param_.everything.empty() && chosen() == indexOf(param_.defaultSelectValue))
        setTitle(param_.everything);
}

void BarrackTroopsSelectButton::resetSelectTypeByTag(int value)
{
    choose(indexOf(value));
    // If choose() has already brought the value here through the listener, this second call
    // returns at once, and the callback runs only once.
    setSelectType(value);
}

void BarrackTroopsSelectButton::setSelectType(int value)
{
    if (value == value_)
        return;
    // Set before the callback, which may ask getSelectType().
    value_ = value;
    if (param_.callback)
        param_.callback();
    if (!param_.buttonSaveDataKey.empty())
        preferences().set(param_.buttonSaveDataKey, value);
}
