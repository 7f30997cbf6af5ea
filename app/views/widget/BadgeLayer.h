#pragma once

#include "engine/using.h"
#include "engine/widget/Label.h"

// How many things wait behind a button. It hops now and then.
class BadgeLayer final : public Node {
public:
    BadgeLayer();

    void setCount(int count);  // 99 at most; a negative one leaves the badge empty

    // The badge on a widget's upper outer corner: made, changed or, for a count of 0, taken away.
    static void show(Node& owner, int count);

private:
    Label* lab_count = nullptr;
};
