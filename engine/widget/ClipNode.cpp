/*
 * Cuts everything drawn in a node's subtree to a shape and tells whether a point falls in the part
 * left visible. The setters only record into one shared Clip and ask for a redraw, and drawAll
 * fills in the area from the current size on a copy.
 */
#include "engine/widget/ClipNode.h"

#include "engine/layout/Attributes.h"

namespace engine {

void ClipNode::setShape(Clip::Shape shape)
{
    clip_.shape = shape;
    redraw();
}

void ClipNode::setPicture(std::string_view name)
{
    clip_.picture = &pictures().frame(name);
    setShape(Clip::Shape::Picture);
}

void ClipNode::setInverted(bool inverted)
{
    clip_.inverted = inverted;
    redraw();
}

bool ClipNode::letsThrough(Vec2 own) const
{
    const Size size = this->size();
    bool inside = contains(own);
    // Both axes are scaled to run from -0.5 to 0.5, so in a 200 by 100 node the circle is an
    // ellipse: (150, 50) becomes (0.25, 0) and lies inside. The size check avoids dividing by
    // zero.
    if (clip_.shape == Clip::Shape::Circle && size.width > 0 && size.height > 0)
        inside = Vec2{own.x / size.width - 0.5f, own.y / size.height - 0.5f}.length() <= 0.5f;
    return inside != clip_.inverted;
}

void ClipNode::drawAll(Canvas& canvas, const Paint& paint)
{
    const Size size = this->size();
    Clip clip = clip_;
    clip.area = {0, 0, size.width, size.height};
    canvas.pushClip(clip, paint);
    Node::drawAll(canvas, paint);
    canvas.popClip();
}

void ClipNode::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    if (Clip::Shape shape{}; attributes.read("shape", shape, {{"rectangle", Clip::Shape::Rectangle}, {"circle", Clip::Shape::Circle}}))
        setShape(shape);
    if (std::string name; attributes.read("picture", name))
        setPicture(name);
    if (bool flag = false; attributes.read("inverted", flag))
        setInverted(flag);
}

}  // namespace engine
