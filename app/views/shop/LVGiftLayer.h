#pragma once

#include "engine/using.h"
#include "engine/widget/ListView.h"

// Gifts for the castle's levels, as a page of its screen: each once, from its level on.
class LVGiftLayer final : public Node {
public:
    LVGiftLayer();

private:
    void refresh();

    ListView* list = nullptr;
};
