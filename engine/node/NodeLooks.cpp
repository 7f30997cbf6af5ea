/*
 * Changes how a node looks and paints the tree. Setters store a value and call redraw(), which
 * raises one flag for the whole program; takeVisibleChange() reads and clears it, so that changes
 * between two calls count as one. paint() works out a node's transform and colours from its
 * parent's, and drawAll() passes them on to the children.
 */
#include "engine/node/Node.h"

#include <algorithm>
#include <cmath>

namespace engine {

static bool somethingChanged = true;

bool takeVisibleChange()
{
    return std::exchange(somethingChanged, false);
}

void Node::redraw()
{
    // The flag is tested first, which spares the walk up the parents in isShown() once a change is
    // known.
    if (!somethingChanged && running_ && isShown())
        somethingChanged = true;
}

void Node::setVisible(bool visible)
{
    if (visible == visible_)
        return;
    // Asked on both sides of the change, because redraw() counts only for a shown node: the first
    // call catches hiding, the second showing.
    redraw();
    visible_ = visible;
    redraw();
    if (parent_)
        parent_->childResized(*this);
    // settle() passes over hidden nodes and leaves their flags set, so the parents must hear of
    // the pending work again.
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
    // Clamped before scaling, so that the byte can't overflow: 0.5 gives 127.5 and is rounded to
    // 128, 1.7 gives 255.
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
    // Without rotation and scale only the lower left corner has to be mapped: position 100, anchor
    // 0.5 and width 40 put it at 80.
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
    // Grey passes down to everything below, while blend and shader are each node's own.
    own.grey = parent.grey || grey_;
    own.shader = shader_;
    drawAll(canvas, own);
}

void Node::drawAll(Canvas& canvas, const Paint& paint)
{
    if (unsorted_)
        sortChildren();
    // Children with a negative order lie behind the node's own drawing, the others in front; this
    // relies on the sorting above.
    std::size_t i = 0;
    for (; i < children_.size() && children_[i]->order_ < 0; ++i)
        children_[i]->paint(canvas, paint);
    draw(canvas, paint);
    for (; i < children_.size(); ++i)
        children_[i]->paint(canvas, paint);
}

}  // namespace engine
