/*
 * Works out sizes and positions as late as possible. Changes only mark a node's size or layout as
 * stale and leave a trail of needsLayoutBelow_ up to the root; settle() follows that trail down,
 * measuring and placing. Whoever asks for a size or position in between gets it through
 * placeNow(), which settles just the parents concerned. While a layout pass runs, a shared flag
 * turns this off, as the pass itself sets the values. The y axis points up, whereas placements
 * count from the top.
 */
#include "engine/node/NodeExtra.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine {

static bool rightToLeft = false;
static bool layoutIsRunning = false;

void setRightToLeft(bool value)
{
    rightToLeft = value;
}
bool isRightToLeft()
{
    return rightToLeft;
}

void Node::setPosition(Vec2 position)
{
    if (position == position_)
        return;
    position_ = position;
    redraw();
}

Vec2 Node::position() const
{
    // The parent may still owe this node a place, so it is made to catch up first.
    if (placedByParent_ && !layoutIsRunning)
        placeNow();
    return position_;
}

void Node::setAnchor(Vec2 anchor)
{
    if (anchor == anchor_)
        return;
    anchor_ = anchor;
    // A parent places by the lower left corner, and the same corner means another position once
    // the anchor has moved.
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
        // An unchanged size leaves the children where they are and saves a layout.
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

// A child's size or visibility can matter in two ways: a parent that arranges its children may
// change its own size, while any other parent only has to place the child again.
void Node::childResized(Node& child)
{
    if (arrangesChildren()) {
        if (given_.width > 0 && given_.height > 0)
            sizeStale_ = true;  // it measures its children again, but the parents have nothing to fear
        else
            invalidateSize();
        invalidateLayout();
        // invalidateLayout() returns early when the flag was set before, so the parents are told
        // here in any case.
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
    // Stops at the first marked parent, since those above it have been told already. The trail can
    // break at a hidden node, which is mended by setVisible().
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

const Placement* Node::placement() const
{
    return extra_ && extra_->placement ? &*extra_->placement : nullptr;
}

// Sets a flag while nodes are laid out: then their sizes and positions are taken as they are.
class LayoutPass {
public:
    // The former value is kept, so that the end of an inner pass doesn't switch off the flag of an
    // outer one.
    LayoutPass() : outer_(std::exchange(layoutIsRunning, true)) {}
    ~LayoutPass() { layoutIsRunning = outer_; }

private:
    bool outer_;
};

void Node::placeNow() const
{
    if (!parent_)
        return;
    // From the top down, because a parent's size may itself be set by the placement its own parent
    // gives it.
    parent_->placeNow();
    if (parent_->needsLayout_ || parent_->sizeStale_) {
        const LayoutPass pass;
        parent_->measuredSize();
        if (parent_->needsLayout_) {
            // The flag is still set during the call, so children that report a new size meanwhile
            // don't ask for another layout.
            parent_->layOut();
            parent_->needsLayout_ = false;
        }
    }
}

void Node::settle()
{
    // A hidden branch costs nothing and keeps its flags until it is shown.
    if (!visible_)
        return;
    const LayoutPass pass;
    // Measuring comes before layout, which needs the size, and layout before the children, whose
    // sizes it may change.
    measuredSize();
    if (needsLayout_) {
        layOut();
        needsLayout_ = false;  // likewise
    }
    if (needsLayoutBelow_) {
        // Cleared before the loop, so that a mark made while the children settle survives for the
        // next time.
        needsLayoutBelow_ = false;
        for (std::size_t i = 0; i < children_.size(); ++i) {
            Node& child = *children_[i];
            if (child.sizeStale_ || child.needsLayout_ || child.needsLayoutBelow_)
                child.settle();
        }
    }
    settled();
}

void Node::layOut()
{
    for (const auto& child : children_) {
        if (child->placedByParent_ && child->visible_)
            place(*child);
    }
}

// Turns distances from the parent's edges into a lower left corner. NaN stands for a distance that
// isn't given. The child must have a placement.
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
    // A negative scale flips the child but takes up the same room.
    const Size shown{size.width * std::abs(child.scale_.x), size.height * std::abs(child.scale_.y)};

    // The centre given by atX wins over middleX, that over left, and right counts only without
    // left. In a parent 400 wide, a child 100 wide with right 30 lands at 270.
    float x = orZero(where.left);
    if (given(where.atX))
        x = where.atX - shown.width / 2;
    else if (where.middleX)
        x = (size_.width - shown.width) / 2 + orZero(where.left) - orZero(where.right);
    else if (!given(where.left) && given(where.right))
        x = size_.width - where.right - shown.width;
    // Reflects the finished result, whichever rule gave it: 270 becomes 400 - 270 - 100 = 30.
    if (isMirrored())
        x = size_.width - x - shown.width;

    // Measured from the top: with height 200, top 10 and a child 50 high, y is 140.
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
    // The position is where the anchor lies: corner 270, anchor 0.5 and width 100 give 320.
    setPosition({lowerLeft.x + anchor_.x * size.width * std::abs(scale_.x), lowerLeft.y + anchor_.y * size.height * std::abs(scale_.y)});
}

bool Node::isMirrored() const
{
    if (!rightToLeft)
        return false;
    // A single upright node, here or further up, keeps its whole branch unmirrored.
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

// Uses size and position as they stand and starts no layout, which makes it fit for painting.
Transform Node::settledTransform() const
{
    const Vec2 anchor{anchor_.x * size_.width, anchor_.y * size_.height};
    Transform own{scale_.x, 0, 0, scale_.y, 0, 0};
    if (rotation_ != 0) {
        // Degrees turn clockwise, mathematical angles the other way, hence the minus.
        const float angle = -rotation_ * std::numbers::pi_v<float> / 180;
        const float cosine = std::cos(angle);
        const float sine = std::sin(angle);
        own = {cosine * scale_.x, sine * scale_.x, -sine * scale_.y, cosine * scale_.y, 0, 0};
    }
    // Shifts the result so that the anchor lands on the position: at scale 2, width 100, anchor
    // 0.5 and position 300, tx is 300 - 2 * 50 = 200.
    own.tx = position_.x - own.a * anchor.x - own.c * anchor.y;
    own.ty = position_.y - own.b * anchor.x - own.d * anchor.y;
    return own;
}

Transform Node::toWorld() const
{
    Transform world = toParent();
    // Each parent's transform is applied after those below it, so it goes on the left.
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

}  // namespace engine
