#pragma once

#include "engine/using.h"
#include "engine/widget/Label.h"

// A badge tells how many things wait behind a button. It hops now and then.
class BadgeLayer final : public Node {
public:
    BadgeLayer();

    void setCount(int count);  // 99 at most; a negative one leaves the badge empty
    bool isQuiet() const { return isQuiet_; }
    void setQuiet(bool isQuiet);  // at rest on the plate of levels: it is no news

    // The badge of a widget, on its upper outer corner: made, changed or, for a count of 0, taken away.
    static void show(Node& owner, int count, const Placement& where = {.right = -8, .top = -8}, bool isQuiet = false);

private:
    Node& layout_;
    bool isQuiet_ = true;
    Label* lab_count = nullptr;
};
