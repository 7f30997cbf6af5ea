/*
 * Leads a touch on a node from its beginning to its end or cancellation, and turns it into a tap
 * where it should be one. The pressed flag in the node's extra data links the steps: touchBegan()
 * sets it, sliding away or a jump clears it, and touchEnded() taps only if it has lasted. The
 * node's own touch handlers are called alongside, whether or not it is still pressed.
 */
#include "engine/node/NodeExtra.h"

#include "engine/node/Input.h"

namespace engine {

bool isUnder(const Node* node, const Node& above)
{
    while (node && node != &above)
        node = node->parent();
    return node != nullptr;
}

// Whoever slides that far off a button has thought better of it.
static bool hasLeft(const Node& node, Vec2 point)
{
    constexpr float far = 100;
    const Rect box = node.worldBox();
    const Rect near{box.x - far, box.y - far, box.width + 2 * far, box.height + 2 * far};
    // The margin is measured in world coordinates around the upright box. The second test keeps
    // nodes that are touched anywhere from ever being left.
    return !near.contains(point) && !node.contains(node.convertToNode(point));
}

bool Node::contains(Vec2 own) const
{
    const Size size = measuredSize();
    return touchedAnywhere_ || Rect{0, 0, size.width, size.height}.contains(own);
}

void Node::onTap(std::function<void()> handler)
{
    extra().tapHandler = std::move(handler);
    touchable_ = true;
}

void Node::onTouch(TouchHandlers handlers)
{
    extra().touchHandlers = std::move(handlers);
    extra().handlesTouch = true;
    touchable_ = true;
}

void Node::tap()
{
    if (answersTap() && input().allowsTap(*this))
        tapped();
}

bool Node::answersTouch() const
{
    return answersTap() || (extra_ && extra_->handlesTouch);
}
bool Node::answersTap() const
{
    return extra_ && extra_->tapHandler;
}

void Node::tapped()
{
    if (extra_ && extra_->tapHandler)
        std::function(extra_->tapHandler)();  // a copy: the handler may replace itself
}

bool Node::touchBegan(const Touch& touch)
{
    Extra& own = extra();
    // A began handler that returns false turns the touch down, and the node isn't pressed. Without
    // such a handler the touch is accepted.
    if (own.handlesTouch && own.touchHandlers.began && !own.touchHandlers.began(touch))
        return false;
    own.pressed = !touch.hasJumped;
    setPressed(own.pressed);
    return true;
}

void Node::touchMoved(const Touch& touch)
{
    Extra& own = extra();
    if (own.handlesTouch && own.touchHandlers.moved)
        own.touchHandlers.moved(touch);
    if (own.pressed && (touch.hasJumped || hasLeft(*this, touch.point))) {
        own.pressed = false;
        setPressed(false);
    }
}

void Node::touchEnded(const Touch& touch)
{
    Extra& own = extra();
    // Taken and cleared before the handlers run, so that none of them finds the node still
    // pressed.
    const bool pressed = std::exchange(own.pressed, false);
    if (pressed)
        setPressed(false);
    if (own.handlesTouch && own.touchHandlers.ended)
        own.touchHandlers.ended(touch);
    // The ended handler may have done away with the node, which then mustn't be tapped.
    if (pressed && isAlive())
        tap();
}

void Node::touchCancelled(const Touch& touch)
{
    Extra& own = extra();
    if (std::exchange(own.pressed, false))
        setPressed(false);
    if (own.handlesTouch && own.touchHandlers.cancelled)
        own.touchHandlers.cancelled(touch);
}

}  // namespace engine
