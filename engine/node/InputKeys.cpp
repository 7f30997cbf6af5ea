/*
 * Takes in keys, typed text, back and right clicks, and finds who should answer them. A key goes
 * first to whoever holds focused_, and what it declines falls through to the next empty field, the
 * return handlers or a list to scroll. Typing and Tab choose a field among those in reach when
 * needed, in the order in which the tree is walked. Targets and handlers may change the focus or
 * remove nodes while they are called, so state is read before the call or checked again after it.
 */
#include "engine/base/Scheduler.h"
#include "engine/node/Input.h"
#include "engine/node/NodeExtra.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ScrollArea.h"

#include <algorithm>

namespace engine {

void Input::back()
{
    lastUse_ = scheduler().now();
    callNewest(backHandlers_);
}

void Input::clickedRight(Vec2 point)
{
    lastUse_ = scheduler().now();
    rightClicks_.dispatch(point);
}

// Newest first, until one answers true. The locked pointer keeps a handler alive during its own
// call, even if it lets go of its Listener, and expired ones are passed over.
void Input::callNewest(KeyHandlers& handlers)
{
    const KeyHandlers known = handlers;  // more may come meanwhile
    for (auto each = known.rbegin(); each != known.rend(); ++each) {
        bool done = false;
        if (const auto handler = each->lock())
            guarded([&] { done = (*handler)(); });
        if (done)
            return;
    }
}

// The list holds only weak pointers and the Listener takes the owning one, so a handler lasts as
// long as its Listener. Entries that have expired stay in the list until the next handler is
// added.
Listener Input::add(KeyHandlers& handlers, std::function<bool()> handler)
{
    std::erase_if(handlers, [](const auto& each) { return each.expired(); });
    auto kept = std::make_shared<std::function<bool()>>(std::move(handler));
    handlers.push_back(kept);
    return Listener{std::move(kept)};
}

Listener Input::onBack(std::function<bool()> handler)
{
    return add(backHandlers_, std::move(handler));
}
Listener Input::onReturn(std::function<bool()> handler)
{
    return add(returnHandlers_, std::move(handler));
}

void Input::focus(TextTarget* target)
{
    if (target == focused_)
        return;
    // Exchanged before anyone is told, so that a focusChanged() which asks for the focus again
    // finds the new state.
    TextTarget* const before = std::exchange(focused_, target);
    if (before)
        guarded([&] { before->focusChanged(false); });
    // The old target may have moved the focus on while losing it. Then this target no longer has
    // it and must not hear that it does.
    if (target && focused_ == target)
        guarded([&] { target->focusChanged(true); });
}

static void collectFields(Node& node, std::vector<EditBox*>& fields)
{
    // A hidden node hides its whole branch, while a disabled field is only left out itself.
    if (!node.isVisible())
        return;
    if (auto* const field = dynamic_cast<EditBox*>(&node); field && field->isEnabled())
        fields.push_back(field);
    for (const auto& child : node.children())
        collectFields(*child, fields);
}

// Those that a finger would meet.
static std::vector<EditBox*> fieldsInReach(const Input& input, Node& root)
{
    std::vector<EditBox*> fields;
    collectFields(root, fields);
    std::erase_if(fields, [&](const EditBox* field) {
        // A field counts only if it is the foremost touchable node at its own middle, so one that
        // lies behind another touchable node there is left out.
        const std::vector<Node*> met = input.touchableAt(field->worldBox().middle());
        return met.empty() || met.front() != field;
    });
    return fields;
}

// Of all fields, if none is written into.
static NodeRef<EditBox> nextEmptyField(const std::vector<EditBox*>& fields)
{
    const auto writing = std::ranges::find_if(fields, &EditBox::isEditing);
    // The search starts behind the field being written into and doesn't wrap round. With A empty,
    // B being written and C filled, the answer is none, although A is empty.
    const auto first = writing == fields.end() ? fields.begin() : writing + 1;
    const auto next = std::find_if(first, fields.end(), [](const EditBox* field) { return field->text().empty(); });
    return next == fields.end() ? NodeRef<EditBox>() : NodeRef<EditBox>(**next);
}

// Who writes without having chosen a field means the first empty one, or goes on in the only one.
void Input::typed(std::string_view text)
{
    lastUse_ = scheduler().now();
    if (!focused_) {
        const std::vector<EditBox*> fields = fieldsInReach(*this, root_);
        if (const auto empty = std::ranges::find_if(fields, [](const EditBox* field) { return field->text().empty(); }); empty != fields.end())
            (*empty)->beginEditing();
        else if (fields.size() == 1)
            fields.front()->beginEditing();
        // Asked again, since focused_ was null above and is set by now only if a field took the
        // focus.
        if (focused_ && focused_->wantsNumbers())
            focused_->keyPressed(Key::SelectAll, false);  // another number takes the place of the one that stands there
    }
    if (focused_)
        guarded([&] { focused_->typed(text); });
}

void Input::goToField(bool backwards)
{
    std::vector<EditBox*> fields = fieldsInReach(*this, root_);
    if (fields.empty())
        return;
    if (backwards)
        std::ranges::reverse(fields);
    const auto writing = std::ranges::find_if(fields, &EditBox::isEditing);
    // Wraps round. With fields A, B, C and writing in C, Tab leads to A; backwards the list is C,
    // B, A, so from B it leads to A. If none is being written into, it starts with the first of
    // the list.
    EditBox& next = writing == fields.end() || writing + 1 == fields.end() ? *fields.front() : *writing[1];
    next.beginEditing();
    if (focused_)
        focused_->keyPressed(Key::SelectAll, false);  // what is typed takes the place of what stands there
}

void Input::keyPressed(Key key, bool selects)
{
    lastUse_ = scheduler().now();
    if (key == Key::Tab)
        return goToField(selects);
    // Looked up before the focused target gets the key, because that may end the editing and the
    // search would then start from the first field. The NodeRef notices if the field is removed
    // meanwhile.
    const NodeRef<EditBox> empty = key == Key::Return ? nextEmptyField(fieldsInReach(*this, root_)) : NodeRef<EditBox>();
    if (focused_) {
        // True from the start, so a call that ends without an answer keeps the key from going
        // further.
        bool isDone = true;
        guarded([&] { isDone = focused_->keyPressed(key, selects); });
        if (isDone)
            return;
    }
    if (key != Key::Return)
        scroll(key);
    else if (empty)
        empty->beginEditing();
    else
        callNewest(returnHandlers_);
}

void Input::tapByKey(Node& node)
{
    // One fixed place off the screen for all taps by key, so quickTaps_ is asked with the same
    // point each time.
    constexpr Vec2 keyboard{-1000, -1000};
    QuickTaps::Target target(node);
    if (!quickTaps_.allows(keyboard, target))
        return;
    quickTaps_.tapped(keyboard, std::move(target));
    // Read before the tap, which may move the node or take it out of the tree.
    const Vec2 place = node.worldBox().middle();
    node.tap();
    lifted_.dispatch(place);  // whoever follows the finger sees no difference
}

// The list that the eye falls on first: from the middle on.
void Input::scroll(Key key)
{
    const Size size = root_.size();
    // Tries the middle column, then the left and right ones, each from the middle outwards. On a
    // height of 1000 the points are 500, 550, 450, 600, 400 and so on to 950 and 50. A list whose
    // moveBy() answers false doesn't end the search.
    for (const float across : {0.5F, 0.2F, 0.8F})
        for (const float away : {0.F, 0.05F, 0.1F, 0.15F, 0.2F, 0.25F, 0.3F, 0.35F, 0.4F, 0.45F})
            for (const float up : {0.5F + away, 0.5F - away})
                if (scrollAt({size.width * across, size.height * up}, key))
                    return;
}

bool Input::scrollAt(Vec2 point, Key key)
{
    const Node* swallower = nullptr;
    for (Node* const node : touchableAt(point)) {
        // Behind the first swallowing node, only nodes that isUnder() ties to it may still scroll.
        // The swallower is noted after its own turn, so a list that swallows touches can move
        // itself.
        if (swallower && !isUnder(swallower, *node))
            continue;
        auto* const area = dynamic_cast<ScrollArea*>(node);
        if (area && area->moveBy(key))
            return true;
        if (node->swallows() && !swallower)
            swallower = node;
    }
    return false;
}

}  // namespace engine
