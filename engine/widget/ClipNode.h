#pragma once

#include "engine/node/Node.h"

namespace engine {

// Shows what lies in it only inside a shape: its own rectangle, the circle in it, or what a picture paints.
class ClipNode : public Node {
public:
    explicit ClipNode(Clip::Shape shape = Clip::Shape::Rectangle) { clip_.shape = shape; }

    void setShape(Clip::Shape shape);
    void setPicture(std::string_view name);
    void setInverted(bool inverted);  // only outside the shape

    std::string_view kind() const override { return "clip"; }
    void apply(const Attributes& attributes) override;
    bool letsThrough(Vec2 own) const override;

protected:
    void drawAll(Canvas& canvas, const Paint& paint) override;

private:
    Clip clip_;
};

}  // namespace engine
