/*
 * Finds the nodes under a point, front-most first, and leads touches, the wheel and the mouse
 * pointer to them. A touch lives in touches_ from touchBegan() until finish(), with the nodes that
 * take part in it; take() hands it to a single one. Handlers may remove nodes or end the touch
 * itself, so the code works on copies and looks the touch up again after calling them.
 */
#include "engine/node/Input.h"

#include "engine/base/LookUp.h"
#include "engine/base/Scheduler.h"
#include "engine/node/NodeExtra.h"
#include "engine/widget/Button.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ScrollArea.h"

#include <algorithm>

namespace engine {

// Goes from front to back: children of order 0 and above from the last to the first, then the
// node, then those of negative order. This relies on children being sorted by order. The point is
// turned into each node's own coordinates on the way down.
static void collectTouchable(Node& node, Vec2 inParent, std::vector<Node*>& found)
{
    if (!node.isVisible())
        return;
    const Transform transform = node.toParent();
    // Such a transform has no inverse, so it must be left out before the next step.
    if (transform.a * transform.d == transform.b * transform.c)
        return;  // shrunk to nothing
    const Vec2 point = transform.inverse()(inParent);
    const auto children = node.children();
    std::size_t i = children.size();
    // If the node doesn't let the point through, its children are passed over, but it can still be
    // found itself.
    const bool reachesBelow = node.letsThrough(point);
    for (; reachesBelow && i > 0 && children[i - 1]->order() >= 0; --i)
        collectTouchable(*children[i - 1], point, found);
    if (node.isTouchable() && node.contains(point))
        found.push_back(&node);
    for (; reachesBelow && i > 0; --i)
        collectTouchable(*children[i - 1], point, found);
}

std::vector<Node*> Input::touchableAt(Vec2 point) const
{
    root_.settle();
    std::vector<Node*> found;
    collectTouchable(root_, point, found);
    return found;
}

// The first that does something when it is touched. Whatever lies behind one that swallows isn't met.
static Node* firstToAnswer(const std::vector<Node*>& nodes)
{
    for (Node* const node : nodes) {
        if (node->answersTouch())
            return node;
        if (node->swallows())
            break;
    }
    return nullptr;
}

void Input::touchBegan(int id, Vec2 point, float pixel)
{
    lastUse_ = scheduler().now();
    touchCancelled(id);  // a finger whose end got lost
    if (focused_ && !focused_->typingArea().contains(point))
        focus(nullptr);

    const std::vector<Node*> met = touchableAt(point);
    Active& active = touches_[id];
    // The slack of the mouse grows with the pixel but is at least 5: a pixel of 2 gives 10.
    // Fingers have 12.
    active.touch = {.id = id, .start = point, .previous = point, .point = point, .slack = id == Touch::mouse ? 5 * std::max(pixel, 1.0f) : 12};
    if (Node* const first = firstToAnswer(met)) {
        active.target.emplace(*first);
        // A tap that comes too quickly starts out as wandered and jumped, so it can't count as one
        // later.
        active.touch.hasWandered = active.touch.hasJumped = !quickTaps_.allows(point, *active.target);
    }
    const Touch touch = active.touch;
    const Node* swallower = nullptr;
    for (Node* node : met) {
        // Behind a swallower only those still get the touch that ask to see it and hold the
        // swallower below them, such as a list around its button.
        if (!node->isAlive() || (swallower && !(node->seesTouchesBelow() && isUnder(swallower, *node))))
            continue;
        bool takesPart = false;
        guarded([&] { takesPart = node->touchBegan(touch); });
        const auto found = touches_.find(id);
        if (found == touches_.end())
            return;  // taken back by a handler
        if (takesPart && node->isAlive()) {
            found->second.nodes.emplace_back(*node);
            if (node->swallows_ && !swallower)
                swallower = node;
        }
    }
}

void Input::touchMoved(int id, Vec2 point)
{
    lastUse_ = scheduler().now();
    const auto found = touches_.find(id);
    if (found == touches_.end() || found->second.touch.point == point)
        return;
    Touch& moving = found->second.touch;
    moving.previous = std::exchange(moving.point, point);
    const Vec2 step = moving.moved();
    // Both flags stay set once they are. With a slack of 12, three steps of 5 in one direction
    // make a touch wander, at 15 from its start, but not jump.
    moving.hasJumped = moving.hasJumped || std::abs(step.x) >= moving.slack || std::abs(step.y) >= moving.slack;
    moving.hasWandered = moving.hasWandered || (point - moving.start).length() > moving.slack;
    const Touch touch = moving;
    // Runs over a copy, as a handler may call take() and replace the list; each node is then
    // checked against the current one.
    for (const NodeRef<>& node : std::vector(found->second.nodes)) {
        // Whoever took the touch over has ended it for the others.
        const auto still = touches_.find(id);
        if (still == touches_.end())
            return;
        const auto& nodes = still->second.nodes;
        const bool takesPart = std::any_of(nodes.begin(), nodes.end(), [&](const auto& each) { return each.get() == node.get(); });
        if (node && takesPart)
            guarded([&] { node->touchMoved(touch); });
    }
}

void Input::finish(int id, void (Node::*hook)(const Touch&))
{
    const auto found = touches_.find(id);
    if (found == touches_.end())
        return;
    const Active active = std::move(found->second);
    // Erased before the hooks are called, so one that cancels or ends the same touch again finds
    // nothing and can't call them twice.
    touches_.erase(found);
    for (const NodeRef<>& node : active.nodes) {
        if (node)
            guarded([&] { (node.get()->*hook)(active.touch); });
    }
}

void Input::touchEnded(int id, Vec2 point)
{
    // The last point counts as a move first, so a jump made on lifting still prevents the tap.
    touchMoved(id, point);
    if (auto* const found = lookUp(touches_, id); found && found->target && !found->touch.hasJumped)
        quickTaps_.tapped(point, std::move(*found->target));
    finish(id, &Node::touchEnded);
    lifted_.dispatch(point);
}

void Input::touchCancelled(int id)
{
    finish(id, &Node::touchCancelled);
}

void Input::cancelTouches()
{
    // Starts from the front each time, as hooks may change the map; finish() erases the touch
    // before calling them.
    while (!touches_.empty())
        touchCancelled(touches_.begin()->first);
}

void Input::take(Node& node, int touchId)
{
    const auto found = touches_.find(touchId);
    if (found == touches_.end())
        return;
    const Touch touch = found->second.touch;
    found->second.target.reset();
    // The new list is in place before the others hear of it, so a touchMoved() under way leaves
    // them out. The taker isn't cancelled, even if it took part before.
    const auto others = std::exchange(found->second.nodes, {NodeRef<>(node)});
    for (const NodeRef<>& other : others) {
        if (other && other.get() != &node)
            guarded([&] { other->touchCancelled(touch); });
    }
}

void Input::wheelTurned(Vec2 point, float steps)
{
    turnWheel(point, [&](Node& node) { return node.wheelTurned(point, steps); });
}

// Only rows and pages move: the city and the map would zoom.
void Input::wheelTurnedAcross(Vec2 point, float steps)
{
    turnWheel(point, [&](Node& node) {
        const auto* const area = dynamic_cast<ScrollArea*>(&node);
        const bool isRow = area && area->direction() == ScrollArea::Direction::Horizontal;
        // A turn to the right is passed on as a negative one, unless the row is mirrored.
        return isRow && node.wheelTurned(point, node.isMirrored() ? steps : -steps);
    });
}

void Input::turnWheel(Vec2 point, const std::function<bool(Node&)>& turn)
{
    lastUse_ = scheduler().now();
    const Node* swallower = nullptr;  // a window keeps the wheel from the list behind it, a button not from its own
    for (Node* node : touchableAt(point)) {
        if (swallower && !isUnder(swallower, *node))
            continue;
        bool done = false;
        guarded([&] { done = turn(*node); });
        if (done)
            return;
        if (node->swallows_ && !swallower)
            swallower = node;
    }
}

Pointer Input::hover(std::optional<Vec2> point)
{
    const std::vector<Node*> met = point ? touchableAt(*point) : std::vector<Node*>{};
    Node* const first = firstToAnswer(met);
    auto* const button = dynamic_cast<Button*>(first);
    // Buttons are told only when the pointer passes from one to another, not with each movement.
    if (hovered_.get() != button) {
        if (hovered_)
            hovered_->setHovered(false);
        hovered_ = button ? NodeRef<Button>(*button) : NodeRef<Button>();
        if (button)
            button->setHovered(true);
    }
    if (!met.empty() && dynamic_cast<const EditBox*>(met.front()))
        return Pointer::Text;
    // Whoever taps beside a window closes it, and a page that says "Tap to go on" is no button either.
    const bool isBackground = first && first->worldBox().width >= root_.size().width && first->worldBox().height >= root_.size().height / 2;
    return first && !isBackground ? Pointer::Hand : Pointer::Arrow;
}

}  // namespace engine
