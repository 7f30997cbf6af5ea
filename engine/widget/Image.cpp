/*
 * Sizes and draws one picture frame as a node. The setters ask for a redraw, or for a new size
 * where measure() depends on the value. measure() starts from the part's size or else the frame's,
 * and draw() picks one way to draw: covering goes before a part, a part before a slice, and a
 * slice before the frame's own borders.
 */
#include "engine/widget/Image.h"

#include "engine/layout/Attributes.h"

#include <algorithm>

namespace engine {

void drawFrame(Canvas& canvas, const Frame& frame, const Rect& area, const Paint& paint)
{
    // At its own size a frame needs no stretching, so it is drawn in nine pieces only when it has
    // borders and the size differs.
    if (frame.slice == Insets{} || Size{area.width, area.height} == frame.size)
        canvas.picture(frame, area, paint);
    else
        canvas.nineSlice(frame, frame.slice, area, paint);
}

Image::Image(std::string_view picture)
{
    setAnchor({0.5f, 0.5f});
    if (!picture.empty())
        setPicture(picture);
}

void Image::setPicture(std::string_view name)
{
    setFrame(name.empty() ? nullptr : &pictures().frame(name));
}

void Image::setFrame(const Frame* frame)
{
    if (frame == frame_)
        return;
    // A picture of the same size, such as the next one of an animation, moves nothing.
    const bool sameSize = frame && frame_ && frame->size == frame_->size;
    frame_ = frame;
    if (sameSize)
        redraw();
    else
        invalidateSize();
}

void Image::setKeepsShape(bool keepsShape)
{
    keepsShape_ = keepsShape;
    invalidateSize();
}

void Image::setCovers(bool covers)
{
    covers_ = covers;
    redraw();
}

void Image::setFlipped(bool flipped)
{
    flipped_ = flipped;
    redraw();
}

void Image::setTurns(bool turns)
{
    turns_ = turns;
    redraw();
}

void Image::setPart(Rect part)
{
    part_ = part;
    invalidateSize();
}

void Image::setSlice(Insets slice)
{
    slice_ = slice;
    redraw();
}

Size Image::measure(Size given)
{
    const Size own = part_ != Rect{} ? Size{part_.width, part_.height} : frame_ ? frame_->size : Size{};
    // Own sides of zero end here too, before the divisions below.
    if (!keepsShape_ || own.width <= 0 || own.height <= 0)
        return {given.width > 0 ? given.width : own.width, given.height > 0 ? given.height : own.height};
    // A side that isn't given counts as the largest float, so the other one decides. A 200 x 100
    // picture given 300 x 100 has the factors 1.5 and 1 and stays as it is; given only a width of
    // 100 it becomes 100 x 50.
    const float across = given.width > 0 ? given.width / own.width : std::numeric_limits<float>::max();
    const float up = given.height > 0 ? given.height / own.height : std::numeric_limits<float>::max();
    const float factor = given.width > 0 || given.height > 0 ? std::min(across, up) : 1;
    return {own.width * factor, own.height * factor};
}

void Image::draw(Canvas& canvas, const Paint& paint)
{
    if (!frame_)
        return;
    const Size size = this->size();
    const Rect area{0, 0, size.width, size.height};
    Paint own = paint;
    // A flipped picture that also turns in a mirrored layout is back to normal. The transform
    // takes x to width - x, which keeps the picture inside the node.
    if (flipped_ != (turns_ && isMirrored()))
        own.transform = own.transform * Transform{-1, 0, 0, 1, size.width, 0};
    if (covers_) {
        const Size whole = frame_->size;
        // The larger ratio leaves no side uncovered. A 200 x 100 frame in a 100 x 100 node has 0.5
        // and 1, so the factor is 1 and the middle 100 of its width is seen.
        const float factor = std::max(size.width / whole.width, size.height / whole.height);
        const float seen = size.width / factor;
        canvas.picturePart(*frame_, {(whole.width - seen) / 2, 0, seen, whole.height}, {0, 0, size.width, whole.height * factor}, own);
    } else if (part_ != Rect{})
        canvas.picturePart(*frame_, part_, area, own);
    else if (slice_ != Insets{})
        canvas.nineSlice(*frame_, slice_, area, own);
    else
        drawFrame(canvas, *frame_, area, own);
}

void Image::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    if (std::string name; attributes.read("picture", name))
        setPicture(name);
    if (bool flag = false; attributes.read("keeps_shape", flag))
        setKeepsShape(flag);
    if (bool flag = false; attributes.read("covers", flag))
        setCovers(flag);
    if (bool flag = false; attributes.read("flipped", flag))
        setFlipped(flag);
    if (bool flag = false; attributes.read("turns", flag))
        setTurns(flag);
    if (Insets slice; attributes.read("slice", slice))
        setSlice(slice);
    // The distance from the top becomes one from the bottom: in a frame 100 high, [10, 20, 30, 40]
    // gets y = 100 - 20 - 40 = 40. That takes the frame's height, so "picture" has to be read
    // first.
    if (Insets part; attributes.read("part", part))  // [x, y, width, height], from the picture's upper left
        setPart({part.left, frame_ ? frame_->size.height - part.top - part.bottom : part.top, part.right, part.bottom});
}

}  // namespace engine
