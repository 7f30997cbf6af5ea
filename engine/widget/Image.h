#pragma once

#include "engine/node/Node.h"

namespace engine {

// A picture. Frames with borders stretch as nine-slices, all others as a whole.
class Image : public Node {
public:
    explicit Image(std::string_view picture = {});

    void setPicture(std::string_view name);
    void setFrame(const Frame* frame);
    const Frame* frame() const { return frame_; }
    // The largest size with the picture's own shape that fits into the given width and height.
    void setKeepsShape(bool keepsShape);
    // In its own shape and nowhere smaller than the node: it stands on the lower edge, both sides are cut, above it may go on.
    void setCovers(bool covers);
    void setFlipped(bool flipped);  // mirrored left to right
    void setTurns(bool turns);      // an arrow: it points along the reading direction
    void setPart(Rect part);        // only this piece of the picture; wider than the picture, it repeats
    void setSlice(Insets slice);    // instead of the frame's own borders

    std::string_view kind() const override { return "image"; }
    void apply(const Attributes& attributes) override;

protected:
    void draw(Canvas& canvas, const Paint& paint) override;
    Size measure(Size given) override;

private:
    const Frame* frame_ = nullptr;
    Rect part_;  // empty: all
    Insets slice_;
    bool keepsShape_ = false;
    bool covers_ = false;
    bool flipped_ = false;
    bool turns_ = false;
};

// Draws a frame as it wants to be stretched.
void drawFrame(Canvas& canvas, const Frame& frame, const Rect& area, const Paint& paint);

}  // namespace engine
