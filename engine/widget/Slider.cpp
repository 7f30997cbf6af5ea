/*
 * Turns touches, attributes and calls into one value within a range, and draws it as a bar, a
 * filled part and a thumb. Changes of the value all go through setValue, which rounds, clamps and
 * reports them; a finger gets there by follow and moveTo, which adds the notice for moves. held_
 * and valueBefore_ carry a touch from its beginning to its end or its cancelling.
 */
#include "engine/widget/Slider.h"

#include "engine/layout/Attributes.h"
#include "engine/node/Input.h"
#include "engine/widget/Image.h"

#include <fmt/format.h>

#include <algorithm>

namespace engine {

Slider::Slider()
{
    setAnchor({0.5f, 0.5f});
    setTouchable(true);
}

void Slider::setPictures(std::string_view bar, std::string_view fill, std::string_view thumb)
{
    const auto frame = [](std::string_view name) { return name.empty() ? nullptr : &pictures().frame(name); };
    bar_ = frame(bar);
    fill_ = frame(fill);
    thumb_ = frame(thumb);
    invalidateSize();
}

void Slider::setRange(double least, double most)
{
    least_ = least;
    most_ = std::max(least, most);
    // setValue doesn't redraw when the value stays the same, but the thumb's place depends on the
    // range too.
    redraw();
    setValue(value_);
}

void Slider::setStep(double step)
{
    step_ = step;
    setValue(value_);
}

void Slider::setValue(double value)
{
    if (!std::isfinite(value))
        value = least_;
    // The largest value can be reached even when it is no whole number of steps away.
    if (step_ > 0 && value < most_)
        value = least_ + std::round((value - least_) / step_) * step_;
    // Rounding can pass the end, so the limits come last: from 0 to 7 in steps of 4, a 6 becomes 8
    // and then 7.
    value = std::clamp(value, least_, most_);
    if (value == value_)
        return;
    value_ = value;
    redraw();
    changed_.dispatch(value);
}

void Slider::setEnabled(bool enabled)
{
    enabled_ = enabled;
    setGrey(!enabled);
}

std::string Slider::shownText() const
{
    return fmt::format("{:g} of {:g}", value_, most_);
}

float Slider::thumbWidth() const
{
    return thumb_ ? thumb_->size.width : 0;
}

Size Slider::measure(Size given)
{
    const Size own = bar_ ? bar_->size : Size{};
    return {given.width > 0 ? given.width : own.width, given.height > 0 ? given.height : own.height};
}

bool Slider::contains(Vec2 own) const
{
    const Size drawn = size();
    // A low bar takes touches in a height of 60: one that is 20 high gets 20 more above and below.
    // Half a thumb is added at each end, because the thumb's middle goes right to the ends.
    const float up = std::max(0.0f, 60 - drawn.height) / 2;
    const float across = thumbWidth() / 2;
    return Rect{-across, -up, drawn.width + 2 * across, drawn.height + 2 * up}.contains(own);
}

void Slider::follow(const Touch& touch)
{
    const float width = size().width;
    if (width <= 0)
        return;
    const float place = std::clamp(convertToNode(touch.point).x / width, 0.0f, 1.0f);
    moveTo(least_ + (most_ - least_) * double(isMirrored() ? 1 - place : place));
}

void Slider::moveTo(double value)
{
    const double before = value_;
    setValue(value);
    if (value_ != before)
        moved_.dispatch(value_);
}

bool Slider::touchBegan(const Touch& touch)
{
    // A plain tap is held from the start, so that touchEnded brings the thumb to it. A touch that
    // has wandered must first pass the test in touchMoved.
    held_ = enabled_ && !touch.wandered();
    valueBefore_ = value_;
    return enabled_;
}

void Slider::touchMoved(const Touch& touch)
{
    const Vec2 way = touch.point - touch.start;
    // Steep ways don't move the thumb: 10 across and 30 down is ignored, 20 across and 30 down is
    // followed.
    if (!touch.wandered() || std::abs(way.x) < std::abs(way.y) / 2)
        return;
    held_ = true;
    input().take(*this, touch.id);  // a list below doesn't scroll meanwhile
    follow(touch);
}

void Slider::touchEnded(const Touch& touch)
{
    if (!std::exchange(held_, false))
        return;
    follow(touch);
    released_.dispatch(value_);
}

void Slider::touchCancelled(const Touch&)
{
    if (std::exchange(held_, false))
        moveTo(valueBefore_);
}

void Slider::draw(Canvas& canvas, const Paint& paint)
{
    const Size size = this->size();
    const auto part = float(most_ > least_ ? (value_ - least_) / (most_ - least_) : 0);
    if (bar_)
        drawFrame(canvas, *bar_, {0, 0, size.width, size.height}, paint);
    if (fill_ && part > 0) {
        constexpr float inset = 4;
        const float filled = (size.width - 2 * inset) * part;
        drawFrame(canvas, *fill_, {isMirrored() ? size.width - inset - filled : inset, inset, filled, size.height - 2 * inset}, paint);
    }
    if (thumb_) {
        const float middle = size.width * (isMirrored() ? 1 - part : part);
        const Size thumb = thumb_->size;
        canvas.picture(*thumb_, {middle - thumb.width / 2, (size.height - thumb.height) / 2, thumb.width, thumb.height}, paint);
    }
}

void Slider::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    // setPictures replaces all three, so those that the attributes leave out are passed again by
    // their present names.
    std::string bar = bar_ ? bar_->name : "";
    std::string fill = fill_ ? fill_->name : "";
    std::string thumb = thumb_ ? thumb_->name : "";
    const bool hasBar = attributes.read("picture", bar);
    const bool hasFill = attributes.read("fill", fill);
    if (attributes.read("thumb", thumb) || hasBar || hasFill)
        setPictures(bar, fill, thumb);
    // The range comes before the value, which would otherwise be cut to the old one: 500 in a new
    // range up to 1000 would end at 100.
    if (Vec2 range; attributes.read("range", range))
        setRange(range.x, range.y);
    if (float step = 0; attributes.read("step", step))
        setStep(step);
    if (float value = 0; attributes.read("value", value))
        setValue(value);
}

}  // namespace engine
