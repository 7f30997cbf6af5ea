/*
 * Keeps a list of the nodes with actions and gives each its share of the frame time. The first
 * node added asks the scheduler for frames, and the listener is ended when the list runs empty.
 */
#include "engine/node/ActionRunner.h"

#include "engine/base/Scheduler.h"
#include "engine/node/Node.h"
#include "engine/node/Pace.h"

#include <algorithm>

namespace engine {

ActionRunner& ActionRunner::instance()
{
    static auto& runner = *new ActionRunner;  // outlives all nodes
    return runner;
}

void ActionRunner::add(Node& node)
{
    if (std::find(nodes_.begin(), nodes_.end(), &node) != nodes_.end())
        return;
    nodes_.push_back(&node);
    if (nodes_.size() == 1)
        frames_ = scheduler().eachFrame([this](Duration time) { step(time); });
}

void ActionRunner::drop(Node& node)
{
    const auto found = std::find(nodes_.begin(), nodes_.end(), &node);
    if (found == nodes_.end())
        return;
    // step() walks the list by index, so erasing here would make it skip a node. The gap is
    // cleared when it's done.
    if (stepping_) {
        *found = nullptr;
        return;
    }
    nodes_.erase(found);
    if (nodes_.empty())
        frames_.end();
}

bool ActionRunner::moves(const Node& node) const
{
    return std::find(nodes_.begin(), nodes_.end(), &node) != nodes_.end();
}

void ActionRunner::step(std::chrono::duration<double> time)
{
    stepping_ = true;
    const std::size_t count = nodes_.size();  // who joins now moves from the next frame on
    for (std::size_t i = 0; i < count; ++i) {
        Node* const node = nodes_[i];
        // At pace 0 a node stays in the list without being stepped; at 0.5 its actions get half
        // the time.
        const float pace = node ? paceOf(*node) : 0;
        if (!node || (pace > 0 && !node->stepActions(time * pace)))
            nodes_[i] = nullptr;
    }
    stepping_ = false;
    std::erase(nodes_, nullptr);
    if (nodes_.empty())
        frames_.end();
}

}  // namespace engine
