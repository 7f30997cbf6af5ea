/*
 * Keeps the tree of nodes: adding and releasing children, telling them when they enter, leave or
 * end, and finding them by name. A removed node is cleaned up at once but only put into a
 * graveyard, which buryRemovedNodes() empties later, so pointers to it hold until then. Hooks may
 * change the tree at almost any step. The loops that call them therefore run over copies and check
 * parent and state again before each child.
 */
#include "engine/node/NodeExtra.h"

#include "engine/base/Log.h"
#include "engine/node/ActionRunner.h"

#include <algorithm>
#include <stdexcept>

namespace engine {

// Never destroyed, as nodes may still come here while the program ends.
static std::vector<Node*>& graveyard()
{
    static auto& removed = *new std::vector<Node*>;
    return removed;
}

// Ends the node now and leaves only its memory for later. A node that was cleaned up together with
// its parent is already dead and isn't ended twice.
void Bury::operator()(Node* node) const
{
    if (!node->dead_)
        node->cleanup();
    graveyard().push_back(node);
}

void buryRemovedNodes()
{
    auto& nodes = graveyard();
    while (!nodes.empty()) {
        std::vector<Node*> now;
        // Taken out before deleting, because a destructor may let go of further nodes and so add
        // to the graveyard. The outer loop goes on until none are left.
        now.swap(nodes);
        for (Node* node : now)
            delete node;
    }
}

Node::Node() = default;

Node::~Node()
{
    if (running_)
        ActionRunner::instance().drop(*this);
    // Released from its NodePtr first, since Bury would put the child into the graveyard instead
    // of freeing it with its parent.
    for (auto& child : children_)
        delete child.release();
}

void Node::adopt(NodePtr<> child, int order)
{
    if (!child || child->dead_)
        throw std::logic_error("a removed node can't be added again; detach() it instead");
    Node& added = *child;
    added.parent_ = this;
    added.order_ = order;
    // upper_bound needs a sorted list, and setOrder() may have left it unsorted.
    if (unsorted_)
        sortChildren();
    // Goes behind all of the same order, so what is added later is drawn later: with orders 0, 0
    // and 5, another 0 lands third.
    children_.insert(std::ranges::upper_bound(children_, order, {}, [](const NodePtr<>& each) { return each->order_; }), std::move(child));
    childResized(added);
    // The child may have changed while it had no parent to tell, so the new parents learn of it
    // now.
    if (added.sizeStale_ || added.needsLayout_ || added.needsLayoutBelow_)
        added.tellParentsOfLayout();
    // Only after the child is in the list and has its parent, so that its hooks find the tree
    // complete.
    if (running_)
        added.enter();
    redraw();
}

NodePtr<> Node::release(Node& child)
{
    if (child.running_) {
        child.redraw();
        // The child leaves while it still has its parent, so its onExit() can still look upwards.
        child.exit();
    }
    // Looked up only now: a hook may have changed the list.
    const auto found = std::find_if(children_.begin(), children_.end(), [&](const auto& each) { return each.get() == &child; });
    // A hook has already taken the child out, so whoever did that has it and the caller gets
    // nothing.
    if (found == children_.end())
        return nullptr;
    NodePtr<> released = std::move(*found);
    children_.erase(found);
    childResized(child);
    childLeaves(child);
    child.parent_ = nullptr;
    return released;
}

void Node::remove()
{
    // Resetting the released pointer runs Bury, which calls the cleanup hooks before this returns.
    // Without a parent nothing happens.
    if (parent_)
        parent_->release(*this).reset();
}

NodePtr<> Node::detach()
{
    return parent_ ? parent_->release(*this) : nullptr;
}

void Node::removeChildren()
{
    // The last child is looked up anew each time, as hooks may change the list. Children they add
    // meanwhile are removed too.
    while (!children_.empty())
        children_.back()->remove();
}

// The children as they are now. None is freed before the end of the frame, so the pointers hold whatever the hooks do.
static std::vector<Node*> snapshot(std::span<const NodePtr<>> children)
{
    std::vector<Node*> nodes;
    nodes.reserve(children.size());
    for (const auto& child : children)
        nodes.push_back(child.get());
    return nodes;
}

static void callAll(const std::vector<std::function<void()>>& hooks)
{
    // Runs over a copy, since a hook may add another to the same list, and that could move its
    // elements.
    for (const auto& hook : std::vector(hooks))
        guarded(hook);
}

void Node::enter()
{
    // Set before the hooks, so that children added in onEnter() enter through adopt(). The loop
    // below then skips them as already running, and stops entering children if a hook took this
    // node out.
    running_ = true;
    if (extra_ && !extra_->actions.empty())
        ActionRunner::instance().add(*this);
    guarded([this] { onEnter(); });
    if (extra_ && !extra_->entered.empty())
        callAll(extra_->entered);
    if (children_.empty())
        return;
    for (Node* child : snapshot(children_)) {
        if (running_ && child->parent_ == this && !child->running_)
            child->enter();
    }
}

void Node::exit()
{
    if (!children_.empty()) {
        for (Node* child : snapshot(children_)) {
            if (child->parent_ == this && child->running_)
                child->exit();
        }
    }
    // A child's hook may have taken this node out already; onExit() must not come twice.
    if (!running_)
        return;
    running_ = false;
    // The actions stay in extra_ and are only taken from the runner, so enter() can let them go on
    // when a detached node returns.
    if (extra_ && !extra_->actions.empty())
        ActionRunner::instance().drop(*this);
    guarded([this] { onExit(); });
    if (extra_ && !extra_->exited.empty())
        callAll(extra_->exited);
}

void Node::cleanup()
{
    if (dead_)
        return;
    // Leaving comes before the end, so onExit() is heard before onCleanup().
    if (running_)
        exit();
    if (!children_.empty()) {
        for (Node* child : snapshot(children_)) {
            if (child->parent_ == this)
                child->cleanup();
        }
    }
    // From here on self() answers null and keep() drops what it is given, even when called from
    // the cleanup hooks.
    dead_ = true;
    guarded([this] { onCleanup(); });
    if (!extra_)
        return;
    if (!extra_->cleanedUp.empty())
        callAll(extra_->cleanedUp);
    // NodeRefs made earlier turn null with this, although the memory is still there.
    extra_->self.reset();
    extra_->listeners.clear();
    // Marked, not destroyed, so an action that ends its own node isn't freed while it runs.
    for (const auto& action : extra_->actions)
        action->stopped_ = true;
}

void Node::setOrder(int order)
{
    if (order_ == order)
        return;
    order_ = order;
    if (parent_) {
        // Only marked: the parent sorts when its children are next asked for or one is added, so
        // several changes cost one sort.
        parent_->unsorted_ = true;
        if (parent_->arrangesChildren())
            parent_->invalidateLayout();
    }
    redraw();
}

void Node::sortChildren() const
{
    unsorted_ = false;
    const auto before = [](const NodePtr<>& a, const NodePtr<>& b) { return a->order_ < b->order_; };
    // Stable, so children of the same order keep their sequence and don't swap places on the
    // screen.
    if (!std::is_sorted(children_.begin(), children_.end(), before))
        std::stable_sort(children_.begin(), children_.end(), before);
}

// Direct children come first, then each branch to its full depth. With children a and b, a match
// in a/c is found before one directly in b.
static Node* findNamed(const Node& below, std::string_view name)
{
    for (const auto& child : below.children()) {
        if (child->name() == name)
            return child.get();
    }
    for (const auto& child : below.children()) {
        if (Node* found = findNamed(*child, name))
            return found;
    }
    return nullptr;
}

Node* Node::find(std::string_view path) const
{
    const std::size_t slash = path.find('/');
    // Only the first match of each part is followed. For "row/btn", if the first row found has no
    // btn, the answer is null even if another row has one.
    Node* const found = findNamed(*this, path.substr(0, slash));
    return found && slash != path.npos ? found->find(path.substr(slash + 1)) : found;
}

void Node::throwMissing(std::string_view path) const
{
    const Node* const found = find(path);
    if (!found)
        throw std::invalid_argument(fmt::format("there is no '{}' below '{}'", path, name_));
    throw std::invalid_argument(fmt::format("'{}' below '{}' is a {}, which isn't what was asked for", path, name_, found->kind()));
}

void bindNodes(const Node& layout, std::initializer_list<NodeBinding> bindings)
{
    std::string missing;
    for (const NodeBinding& binding : bindings) {
        // Goes on after a failure to name all that are missing. By the time of the throw, found
        // targets are filled in and the others are null.
        if (!binding.bind(layout))
            missing.append(missing.empty() ? "" : ", ").append(binding.name());
    }
    if (!missing.empty())
        throw std::invalid_argument(fmt::format("the layout '{}' lacks, or has as another kind: {}", layout.name(), missing));
}

Node::Extra& Node::extra()
{
    if (!extra_)
        extra_ = std::make_unique<Extra>();
    return *extra_;
}

std::shared_ptr<Node*> Node::self()
{
    if (dead_)
        return nullptr;
    // Made once and then shared, so that resetting it in cleanup() reaches the NodeRefs together.
    // For a dead node the null result gives a NodeRef that is empty from the start.
    if (!extra().self)
        extra_->self = std::make_shared<Node*>(this);
    return extra_->self;
}

void Node::keep(Listener listener)
{
    // On a dead node the listener is dropped on return, as the cleanup that would end it has
    // passed.
    if (!dead_)
        extra().listeners.push_back(std::move(listener));
}

// Concerns later entries only: if the node is already running, the call waits until it enters
// again.
void Node::whenEntered(std::function<void()> call)
{
    extra().entered.push_back(std::move(call));
}
void Node::whenExited(std::function<void()> call)
{
    extra().exited.push_back(std::move(call));
}
void Node::whenCleanedUp(std::function<void()> call)
{
    extra().cleanedUp.push_back(std::move(call));
}

}  // namespace engine
