#pragma once

#include "engine/node/Action.h"
#include "engine/node/Node.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace engine {

// Members that only some nodes have.
struct Node::Extra {
    std::optional<Placement> placement;
    std::shared_ptr<Node*> self;  // what NodeRefs look at
    std::vector<Listener> listeners;
    std::vector<std::shared_ptr<Action>> actions;
    const Action* stepping = nullptr;
    std::vector<std::function<void()>> entered;
    std::vector<std::function<void()>> exited;
    std::vector<std::function<void()>> cleanedUp;
    std::function<void()> tapHandler;
    TouchHandlers touchHandlers;
    bool handlesTouch = false;
    bool pressed = false;
};

bool isUnder(const Node* node, const Node& above);  // or the same one

}  // namespace engine
