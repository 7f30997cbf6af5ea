#pragma once

#include "engine/using.h"
#include "engine/widget/ListView.h"

#include <functional>

// A portrait to choose, with a lock while it isn't the player's.
struct IconChoice {
    int icon;
    bool isLocked = false;
    bool isUsed = false;
    std::function<void()> tap{};
};

class IconCellLayer final : public Row {
public:
    IconCellLayer() : Row("icon_cell") {}

    static int rowId(const IconChoice& choice) { return choice.icon; }
    void setData(const IconChoice& choice);
};
