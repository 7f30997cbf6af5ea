/*
 * Keeps a node's running actions in its extra data and moves them on frame by frame. run() appends
 * and starts an action, stepActions() steps the list, and stopping or pausing merely sets a flag
 * on the action. A stopped action therefore stays in the list until the end of the next
 * stepActions(), which clears it out, so the list can't shrink under a loop that walks it.
 */
#include "engine/node/NodeExtra.h"

#include "engine/node/ActionRunner.h"

namespace engine {

ActionHandle Node::run(std::unique_ptr<Action> action, int tag)
{
    if (dead_)
        return {};
    std::shared_ptr<Action> running = std::move(action);
    running->tag_ = tag;
    extra().actions.push_back(running);
    running->start(*this);
    if (running_)
        ActionRunner::instance().add(*this);
    return ActionHandle{running};
}

ActionHandle Node::animate(std::chrono::duration<double> time, std::function<void(float part)> step)
{
    return run(eachPart(time, std::move(step)));
}

void Node::stopActions()
{
    if (!extra_)
        return;
    for (const auto& action : extra_->actions)
        action->stopped_ = true;
}

void Node::stopActions(int tag)
{
    if (!extra_)
        return;
    for (const auto& action : extra_->actions) {
        if (action->tag_ == tag)
            action->stopped_ = true;
    }
}

bool Node::stepActions(std::chrono::duration<double> time)
{
    // Needs extra_ to exist already, which run() has seen to for a node with actions.
    auto& actions = extra_->actions;
    const std::size_t count = actions.size();  // what an action begins goes on with the next frame
    for (std::size_t i = 0; i < count; ++i) {
        // The copied pointer keeps the action alive and reachable while its step starts others,
        // which may move the vector's elements.
        const std::shared_ptr<Action> action = actions[i];
        if (action->stopped_ || action->paused_)
            continue;
        extra_->stepping = action.get();
        bool over = true;  // also when it throws
        guarded([&] { over = action->step(*this, time).has_value(); });
        extra_->stepping = nullptr;
        if (over)
            action->stopped_ = true;
        // A step may have taken the node out of the running scene; the remaining actions then keep
        // their state.
        if (!running_)
            break;
    }
    std::erase_if(actions, [](const auto& action) { return action->stopped_; });
    return !actions.empty();
}

bool Node::actionMayGoOn() const
{
    const Action* const action = extra_->stepping;
    return running_ && action && !action->stopped_ && !action->paused_;
}

void ActionHandle::stop()
{
    if (const auto action = action_.lock())
        action->stopped_ = true;
}

void ActionHandle::pause(bool paused)
{
    if (const auto action = action_.lock())
        action->paused_ = paused;
}

}  // namespace engine
