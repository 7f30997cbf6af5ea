#include "engine/node/Node.h"

#include "engine/base/Log.h"
#include "engine/layout/Attributes.h"
#include "engine/node/Action.h"
#include "engine/node/ActionRunner.h"
#include "engine/node/Input.h"

#include <algorithm>
#include <numbers>
#include <stdexcept>

namespace engine {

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

static bool somethingChanged = true;
static bool rightToLeft = false;
static bool layoutIsRunning = false;

// Never destroyed, as nodes may still come here while the program ends.
static std::vector<Node*>& graveyard()
{
    static auto& removed = *new std::vector<Node*>;
    return removed;
}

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
        now.swap(nodes);
        for (Node* node : now)
            delete node;
    }
}

bool takeVisibleChange() { return std::exchange(somethingChanged, false); }

void setRightToLeft(bool value) { rightToLeft = value; }
bool isRightToLeft() { return rightToLeft; }

// --- tree

Node::Node() = default;

Node::~Node()
{
    if (running_)
        ActionRunner::instance().drop(*this);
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
    if (unsorted_)
        sortChildren();
    children_.insert(std::ranges::upper_bound(children_, order, {}, [](const NodePtr<>& each) { return each->order_; }), std::move(child));
    childResized(added);
    if (added.sizeStale_ || added.needsLayout_ || added.needsLayoutBelow_)
        added.tellParentsOfLayout();
    if (running_)
        added.enter();
    redraw();
}

NodePtr<> Node::release(Node& child)
{
    if (child.running_) {
        child.redraw();
        child.exit();
    }
    // Looked up only now: a hook may have changed the list.
    const auto found = std::find_if(children_.begin(), children_.end(), [&](const auto& each) { return each.get() == &child; });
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
    if (parent_)
        parent_->release(*this).reset();
}

NodePtr<> Node::detach() { return parent_ ? parent_->release(*this) : nullptr; }

void Node::removeChildren()
{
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
    for (const auto& hook : std::vector(hooks))
        guarded(hook);
}

void Node::enter()
{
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
    if (!running_)
        return;
    running_ = false;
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
    if (running_)
        exit();
    if (!children_.empty()) {
        for (Node* child : snapshot(children_)) {
            if (child->parent_ == this)
                child->cleanup();
        }
    }
    dead_ = true;
    guarded([this] { onCleanup(); });
    if (!extra_)
        return;
    if (!extra_->cleanedUp.empty())
        callAll(extra_->cleanedUp);
    extra_->self.reset();
    extra_->listeners.clear();
    for (const auto& action : extra_->actions)
        action->stopped_ = true;
}

void Node::setOrder(int order)
{
    if (order_ == order)
        return;
    order_ = order;
    if (parent_) {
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
    if (!std::is_sorted(children_.begin(), children_.end(), before))
        std::stable_sort(children_.begin(), children_.end(), before);
}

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
    Node* const found = findNamed(*this, path.substr(0, slash));
    return found && slash != path.npos ? found->find(path.substr(slash + 1)) : found;
}

Node* Node::childWithTag(int tag) const
{
    const auto found = std::find_if(children_.begin(), children_.end(), [&](const auto& child) { return child->tag_ == tag; });
    return found == children_.end() ? nullptr : found->get();
}

void Node::throwMissing(std::string_view path) const
{
    const Node* const found = find(path);
    if (!found)
        throw std::invalid_argument(fmt::format("there is no '{}' below '{}'", path, name_));
    throw std::invalid_argument(
        fmt::format("'{}' below '{}' is a {}, which isn't what was asked for", path, name_, found->kind()));
}

void bindNodes(const Node& layout, std::initializer_list<NodeBinding> bindings)
{
    std::string missing;
    for (const NodeBinding& binding : bindings) {
        if (!binding.bind(layout))
            missing.append(missing.empty() ? "" : ", ").append(binding.name());
    }
    if (!missing.empty())
        throw std::invalid_argument(fmt::format("the layout '{}' lacks, or has as another kind: {}", layout.name(), missing));
}

// --- place

void Node::setPosition(Vec2 position)
{
    if (position == position_)
        return;
    position_ = position;
    redraw();
}

Vec2 Node::position() const
{
    if (placedByParent_ && !layoutIsRunning)
        placeNow();
    return position_;
}

void Node::setAnchor(Vec2 anchor)
{
    if (anchor == anchor_)
        return;
    anchor_ = anchor;
    if (parent_)
        parent_->childResized(*this);
    redraw();
}

void Node::setScale(Vec2 scale)
{
    if (scale == scale_)
        return;
    scale_ = scale;
    redraw();
}

void Node::setRotation(float degrees)
{
    if (degrees == rotation_)
        return;
    rotation_ = degrees;
    redraw();
}

void Node::setWidth(float width)
{
    if (width == given_.width)
        return;
    given_.width = width;
    invalidateSize();
}

void Node::setHeight(float height)
{
    if (height == given_.height)
        return;
    given_.height = height;
    invalidateSize();
}

void Node::setSize(Size size)
{
    setWidth(size.width);
    setHeight(size.height);
}

Size Node::size() const
{
    if (placedByParent_ && !layoutIsRunning)
        placeNow();
    return measuredSize();
}

Size Node::measuredSize() const
{
    if (sizeStale_) {
        Node& self = const_cast<Node&>(*this);  // NOLINT: a late answer to an earlier change
        const Size size = self.measure(given_);
        sizeStale_ = false;  // only now: what the children reported meanwhile is already taken into account
        if (size != size_) {
            size_ = size;
            self.invalidateLayout();
        }
    }
    return size_;
}

void Node::invalidateSize()
{
    redraw();
    if (sizeStale_)
        return;
    sizeStale_ = true;
    tellParentsOfLayout();
    if (parent_)
        parent_->childResized(*this);
}

void Node::childResized(Node& child)
{
    if (arrangesChildren()) {
        if (given_.width > 0 && given_.height > 0)
            sizeStale_ = true;  // it measures its children again, but the parents have nothing to fear
        else
            invalidateSize();
        invalidateLayout();
        if (needsLayout_)
            tellParentsOfLayout();
    } else if (child.placedByParent_) {
        invalidateLayout();
    }
}

void Node::invalidateLayout()
{
    if (needsLayout_)
        return;
    needsLayout_ = true;
    tellParentsOfLayout();
}

void Node::tellParentsOfLayout()
{
    for (Node* above = parent_; above && !above->needsLayoutBelow_; above = above->parent_)
        above->needsLayoutBelow_ = true;
}

void Node::setPlacement(const Placement& placement)
{
    extra().placement = placement;
    placedByParent_ = true;
    if (parent_)
        parent_->childResized(*this);
}

const Placement* Node::placement() const { return extra_ && extra_->placement ? &*extra_->placement : nullptr; }

// Sets a flag while nodes are laid out: then their sizes and positions are taken as they are.
class LayoutPass {
public:
    LayoutPass() : outer_(std::exchange(layoutIsRunning, true)) {}
    ~LayoutPass() { layoutIsRunning = outer_; }

private:
    bool outer_;
};

void Node::placeNow() const
{
    if (!parent_)
        return;
    parent_->placeNow();
    if (parent_->needsLayout_ || parent_->sizeStale_) {
        const LayoutPass pass;
        parent_->measuredSize();
        if (parent_->needsLayout_) {
            parent_->layOut();
            parent_->needsLayout_ = false;
        }
    }
}

void Node::settle()
{
    if (!visible_)
        return;
    const LayoutPass pass;
    measuredSize();
    if (needsLayout_) {
        layOut();
        needsLayout_ = false;  // likewise
    }
    if (!needsLayoutBelow_)
        return;
    needsLayoutBelow_ = false;
    for (std::size_t i = 0; i < children_.size(); ++i) {
        Node& child = *children_[i];
        if (child.sizeStale_ || child.needsLayout_ || child.needsLayoutBelow_)
            child.settle();
    }
}

void Node::layOut()
{
    for (const auto& child : children_) {
        if (child->placedByParent_ && child->visible_)
            place(*child);
    }
}

void Node::place(Node& child)
{
    const Placement& where = *child.extra_->placement;
    const auto given = [](float distance) { return !std::isnan(distance); };
    const auto orZero = [&](float distance) { return given(distance) ? distance : 0; };

    // A parent that doesn't know its own size yet can't say anything about its children's.
    if (given(where.left) && given(where.right) && !where.middleX && size_.width > 0)
        child.setWidth(std::max(size_.width - where.left - where.right, 1.0f));
    if (given(where.top) && given(where.bottom) && !where.middleY && size_.height > 0)
        child.setHeight(std::max(size_.height - where.top - where.bottom, 1.0f));
    const Size size = child.measuredSize();
    const Size shown{size.width * std::abs(child.scale_.x), size.height * std::abs(child.scale_.y)};

    float x = orZero(where.left);
    if (given(where.atX))
        x = where.atX - shown.width / 2;
    else if (where.middleX)
        x = (size_.width - shown.width) / 2 + orZero(where.left) - orZero(where.right);
    else if (!given(where.left) && given(where.right))
        x = size_.width - where.right - shown.width;
    if (isMirrored())
        x = size_.width - x - shown.width;

    float y = size_.height - orZero(where.top) - shown.height;
    if (given(where.atY))
        y = size_.height - where.atY - shown.height / 2;
    else if (where.middleY)
        y = (size_.height - shown.height) / 2 - orZero(where.top) + orZero(where.bottom);
    else if (!given(where.top) && given(where.bottom))
        y = where.bottom;
    child.placeAt({x, y});
}

void Node::placeAt(Vec2 lowerLeft)
{
    const Size size = measuredSize();
    setPosition({lowerLeft.x + anchor_.x * size.width * std::abs(scale_.x),
                 lowerLeft.y + anchor_.y * size.height * std::abs(scale_.y)});
}

bool Node::isMirrored() const
{
    if (!rightToLeft)
        return false;
    for (const Node* node = this; node; node = node->parent_) {
        if (node->upright_)
            return false;
    }
    return true;
}

Transform Node::toParent() const
{
    if (placedByParent_ && !layoutIsRunning)
        placeNow();
    measuredSize();
    return settledTransform();
}

Transform Node::settledTransform() const
{
    const Vec2 anchor{anchor_.x * size_.width, anchor_.y * size_.height};
    Transform own{scale_.x, 0, 0, scale_.y, 0, 0};
    if (rotation_ != 0) {
        const float angle = -rotation_ * std::numbers::pi_v<float> / 180;
        const float cosine = std::cos(angle);
        const float sine = std::sin(angle);
        own = {cosine * scale_.x, sine * scale_.x, -sine * scale_.y, cosine * scale_.y, 0, 0};
    }
    own.tx = position_.x - own.a * anchor.x - own.c * anchor.y;
    own.ty = position_.y - own.b * anchor.x - own.d * anchor.y;
    return own;
}

Transform Node::toWorld() const
{
    Transform world = toParent();
    for (const Node* above = parent_; above; above = above->parent_)
        world = above->toParent() * world;
    return world;
}

Rect Node::box() const
{
    const Size size = this->size();
    return toParent().bounds({0, 0, size.width, size.height});
}

Rect Node::worldBox() const
{
    const Size size = this->size();
    return toWorld().bounds({0, 0, size.width, size.height});
}

// --- looks

void Node::redraw()
{
    if (!somethingChanged && running_ && isShown())
        somethingChanged = true;
}

void Node::setVisible(bool visible)
{
    if (visible == visible_)
        return;
    redraw();
    visible_ = visible;
    redraw();
    if (parent_)
        parent_->childResized(*this);
    if (visible && (sizeStale_ || needsLayout_ || needsLayoutBelow_))
        tellParentsOfLayout();
}

bool Node::isShown() const
{
    for (const Node* node = this; node; node = node->parent_) {
        if (!node->visible_)
            return false;
    }
    return true;
}

void Node::setOpacity(float opacity)
{
    Color color = color_;
    color.a = std::uint8_t(std::lround(std::clamp(opacity, 0.0f, 1.0f) * 255));
    setTint(color);
}

void Node::setTint(Color color)
{
    if (color == color_)
        return;
    const bool wasInvisible = color_.a == 0;
    color_ = color;
    if (!wasInvisible || color.a != 0)
        redraw();
}

void Node::setGrey(bool grey)
{
    grey_ = grey;
    redraw();
}

void Node::setBlend(Blend blend)
{
    blend_ = blend;
    redraw();
}

void Node::setShader(const Shader* shader)
{
    shader_ = shader;
    redraw();
}

void Node::paint(Canvas& canvas, const Paint& parent)
{
    if (!visible_ || color_.a == 0)
        return;
    Paint own;
    if (rotation_ == 0 && scale_ == Vec2{1, 1}) {
        own.transform = parent.transform;
        const Vec2 corner = parent.transform({position_.x - anchor_.x * size_.width, position_.y - anchor_.y * size_.height});
        own.transform.tx = corner.x;
        own.transform.ty = corner.y;
    } else {
        own.transform = parent.transform * settledTransform();
    }
    own.color = color_ == Color{} ? parent.color : parent.color * color_;
    own.blend = blend_;
    own.grey = parent.grey || grey_;
    own.shader = shader_;
    drawAll(canvas, own);
}

void Node::drawAll(Canvas& canvas, const Paint& paint)
{
    if (unsorted_)
        sortChildren();
    std::size_t i = 0;
    for (; i < children_.size() && children_[i]->order_ < 0; ++i)
        children_[i]->paint(canvas, paint);
    draw(canvas, paint);
    for (; i < children_.size(); ++i)
        children_[i]->paint(canvas, paint);
}

// --- touch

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

bool Node::answersTap() const { return extra_ && extra_->tapHandler; }

void Node::tapped()
{
    if (extra_ && extra_->tapHandler)
        std::function(extra_->tapHandler)();  // a copy: the handler may replace itself
}

bool Node::touchBegan(const Touch& touch)
{
    Extra& own = extra();
    if (own.handlesTouch && own.touchHandlers.began && !own.touchHandlers.began(touch))
        return false;
    own.pressed = true;
    setPressed(true);
    return true;
}

void Node::touchMoved(const Touch& touch)
{
    Extra& own = extra();
    if (own.handlesTouch && own.touchHandlers.moved)
        own.touchHandlers.moved(touch);
    if (own.pressed && touch.wandered()) {
        own.pressed = false;
        setPressed(false);
    }
}

void Node::touchEnded(const Touch& touch)
{
    Extra& own = extra();
    const bool pressed = std::exchange(own.pressed, false);
    if (pressed)
        setPressed(false);
    if (own.handlesTouch && own.touchHandlers.ended)
        own.touchHandlers.ended(touch);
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

// --- life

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
    if (!extra().self)
        extra_->self = std::make_shared<Node*>(this);
    return extra_->self;
}

void Node::keep(Listener listener)
{
    if (!dead_)
        extra().listeners.push_back(std::move(listener));
}

void Node::whenEntered(std::function<void()> call) { extra().entered.push_back(std::move(call)); }
void Node::whenExited(std::function<void()> call) { extra().exited.push_back(std::move(call)); }
void Node::whenCleanedUp(std::function<void()> call) { extra().cleanedUp.push_back(std::move(call)); }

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

void Node::pauseActions(bool paused)
{
    if (!extra_)
        return;
    for (const auto& action : extra_->actions)
        action->paused_ = paused;
}

bool Node::stepActions(std::chrono::duration<double> time)
{
    auto& actions = extra_->actions;
    const std::size_t count = actions.size();  // what an action begins goes on with the next frame
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Action> action = actions[i];
        if (action->stopped_ || action->paused_)
            continue;
        extra_->stepping = action.get();
        bool over = true;  // also when it throws
        guarded([&] { over = action->step(*this, time).has_value(); });
        extra_->stepping = nullptr;
        if (over)
            action->stopped_ = true;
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

bool ActionHandle::isGoingOn() const
{
    const auto action = action_.lock();
    return action && !action->stopped_;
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
