#pragma once

#include "engine/base/Signal.h"

#include <chrono>
#include <vector>

namespace engine {

class Node;

// Moves the actions of all running nodes. It asks for frames only while there is something to move.
class ActionRunner {
public:
    static ActionRunner& instance();

    void add(Node& node);
    void drop(Node& node);
    bool moves(const Node& node) const;

private:
    void step(std::chrono::duration<double> time);

    std::vector<Node*> nodes_;  // a dropped one leaves a gap until the end of the step
    Listener frames_;
    bool stepping_ = false;
};

}  // namespace engine
