#pragma once

#include "engine/using.h"
#include "engine/widget/ListView.h"

// What the castle's levels bring, as a page of its screen: each gift once, from its level on.
class LVGiftLayer final : public Node {
public:
    LVGiftLayer();

private:
    void refresh();

    ListView* list = nullptr;
};
