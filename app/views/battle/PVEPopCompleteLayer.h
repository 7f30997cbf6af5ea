#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <functional>

// A box that somebody left on the battlefield. A tap opens it, else it opens by itself; what was in it flies to the place
// where finds are counted.
class PVEPopCompleteLayer final : public Node {
public:
    PVEPopCompleteLayer(int object, std::function<void()> counted);

    void drop(Vec2 place, const Node& counter);
    void open(bool isHurried = false);

private:
    void showFind(bool isHurried);

    int object_;
    std::function<void()> counted_;
    const Node* counter_ = nullptr;  // stands as long as the field
    bool isOpen_ = false;
};
