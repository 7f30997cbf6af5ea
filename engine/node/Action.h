#pragma once

#include "engine/Geometry.h"

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

// An action is what a node does over time. Actions belong to their node: they pause while it is out of the running tree and end
// when it is removed.
//
//     icon.run(sequence(scaleTo(100ms, 1.2f), scaleTo(100ms, 1), call([this] { showReward(); })));
//     icon.run(forever(rotateBy(2s, 360)));
namespace engine {

class Node;
using Seconds = std::chrono::duration<double>;

// Maps the part of the time that is over to the part of the way that is done.
using Easing = float (*)(float part);
namespace ease {
float in(float part);  // quadratic
float out(float part);
float inOut(float part);
float exponentialOut(float part);
float backIn(float part);   // first a little the other way
float backOut(float part);  // a little too far, then back
float bounceOut(float part);
float elasticOut(float part);
}  // namespace ease

class Action {
public:
    virtual ~Action() = default;

    virtual void start(Node& node) = 0;  // also begins a repetition
    // Goes on by `time`. When it's over it says how much of the time is left, so that a sequence loses none.
    virtual std::optional<Seconds> step(Node& node, Seconds time) = 0;
    virtual Seconds duration() const { return {}; }
    virtual void setEasing(Easing easing) = 0;

private:
    friend class Node;
    friend class ActionHandle;
    int tag_ = 0;
    bool stopped_ = false;
    bool paused_ = false;
};
using ActionPtr = std::unique_ptr<Action>;

ActionPtr moveTo(Seconds time, Vec2 position);
ActionPtr moveBy(Seconds time, Vec2 way);
ActionPtr jumpTo(Seconds time, Vec2 position, float height, int jumps = 1);
ActionPtr jumpBy(Seconds time, Vec2 way, float height, int jumps = 1);
ActionPtr bezierTo(Seconds time, Vec2 control1, Vec2 control2, Vec2 position);
ActionPtr scaleTo(Seconds time, float scale);
ActionPtr scaleTo(Seconds time, Vec2 scale);
ActionPtr scaleBy(Seconds time, float factor);
ActionPtr rotateTo(Seconds time, float degrees);
ActionPtr rotateBy(Seconds time, float degrees);
ActionPtr fadeTo(Seconds time, float opacity);
ActionPtr fadeIn(Seconds time);
ActionPtr fadeOut(Seconds time);
ActionPtr tintTo(Seconds time, Color color);  // leaves the opacity alone
ActionPtr blink(Seconds time, int times);
ActionPtr eachPart(Seconds time, std::function<void(float part)> step);

ActionPtr delay(Seconds time);
ActionPtr call(std::function<void()> function);
ActionPtr show();
ActionPtr hide();
ActionPtr removeSelf();

ActionPtr sequence(std::vector<ActionPtr> actions);
ActionPtr together(std::vector<ActionPtr> actions);  // over when the last one is
ActionPtr repeat(int times, ActionPtr action);
ActionPtr forever(ActionPtr action);
ActionPtr eased(Easing easing, ActionPtr action);

template <class... More>
ActionPtr sequence(ActionPtr first, More... more)
{
    std::vector<ActionPtr> actions;
    actions.push_back(std::move(first));
    (actions.push_back(std::move(more)), ...);
    return sequence(std::move(actions));
}
template <class... More>
ActionPtr together(ActionPtr first, More... more)
{
    std::vector<ActionPtr> actions;
    actions.push_back(std::move(first));
    (actions.push_back(std::move(more)), ...);
    return together(std::move(actions));
}

}  // namespace engine
