/*
 * Draws a trough at full size and over it a fill whose width, or whose angle in a radial bar,
 * follows percent_. The setters only store values and ask for a redraw or a layout; draw() works
 * the shape out afresh each time. The optional edge is a node of its own, so it is moved in
 * layOut() instead of being drawn here.
 */
#include "engine/widget/ProgressBar.h"

#include "engine/layout/Attributes.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <fmt/format.h>

#include <algorithm>
#include <numbers>

namespace engine {

ProgressBar::ProgressBar(std::string_view trough, std::string_view fill)
{
    setAnchor({0.5f, 0.5f});
    setPictures(trough, fill);
}

void ProgressBar::setPictures(std::string_view trough, std::string_view fill)
{
    // An empty name means no picture. Only the frame's address is kept, so the frame must outlive
    // its use here.
    trough_ = trough.empty() ? nullptr : &pictures().frame(trough);
    fill_ = fill.empty() ? nullptr : &pictures().frame(fill);
    invalidateSize();
}

void ProgressBar::setPercent(float percent)
{
    // NaN would pass through the clamp and never equal the old value. Infinity becomes 0 too, not
    // 100.
    percent = std::isfinite(percent) ? std::clamp(percent, 0.0f, 100.0f) : 0;
    if (percent == percent_)
        return;
    percent_ = percent;
    // The fill needs only a redraw, but the edge has a position that depends on the percentage, so
    // it needs a layout.
    if (edge_) {
        edge_->setVisible(percent > 0 && percent < 100);
        invalidateLayout();
    }
    redraw();
}

void ProgressBar::setEdge(Node* child)
{
    edge_ = child ? NodeRef<>(*child) : NodeRef<>();
    // Set at once, since setPercent() returns early when the value stays the same.
    if (child)
        child->setVisible(percent_ > 0 && percent_ < 100);
    invalidateLayout();
}

void ProgressBar::layOut()
{
    Node::layOut();
    if (!edge_)
        return;
    // With width 208, inset 4 and 25 percent the edge stands at 4 + 200 * 0.25 = 54, or mirrored
    // at 154.
    const float filled = inset_ + (width() - 2 * inset_) * percent_ / 100;
    edge_->setPosition({isMirrored() ? width() - filled : filled, height() / 2});
}

void ProgressBar::setRadial(bool radial)
{
    radial_ = radial;
    redraw();
}

Label& ProgressBar::label()
{
    // Made on first use, so a bar without text carries no label and shownText() falls back to the
    // percentage.
    if (!label_) {
        label_ = &add<Label>("", 18.0f);
        label_->setOutline(1.5f);
        label_->setAlign(Align::Middle);
        label_->setPlacement({.middleX = true, .middleY = true});
    }
    return *label_;
}

void ProgressBar::setText(std::string text)
{
    label().setText(std::move(text));
}

std::string ProgressBar::shownText() const
{
    return label_ ? label_->text() : fmt::format("{}%", std::lround(percent_));
}

Size ProgressBar::measure(Size given)
{
    // The trough decides the natural size, and the fill only where there is no trough. A given
    // width or height above 0 wins, each for itself.
    const Frame* const frame = trough_ ? trough_ : fill_;
    const Size own = frame ? frame->size : Size{};
    return {given.width > 0 ? given.width : own.width, given.height > 0 ? given.height : own.height};
}

void ProgressBar::draw(Canvas& canvas, const Paint& paint)
{
    const Size size = this->size();
    if (trough_)
        drawFrame(canvas, *trough_, {0, 0, size.width, size.height}, paint);
    if (!fill_ || percent_ <= 0)
        return;
    // The inset is the trough's border, so without a trough the fill takes the whole area.
    const float inset = trough_ ? inset_ : 0;
    Rect area{inset, inset, size.width - 2 * inset, size.height - 2 * inset};
    if (radial_) {
        drawRadial(canvas, area, paint);
        return;
    }
    const float whole = area.width;
    area.width = whole * percent_ / 100;
    // Mirrored, the right end stays in place: of 200 units at 25 percent 50 are filled, and the
    // area moves right by 150.
    if (isMirrored())
        area.x += whole - area.width;
    drawFrame(canvas, *fill_, area, paint);
}

void ProgressBar::drawRadial(Canvas& canvas, const Rect& area, const Paint& paint) const
{
    // A fan from the middle to the edge of the square; corners are always among its points.
    const float end = percent_ / 100 * 2 * std::numbers::pi_v<float>;
    const auto at = [&](float angle) {
        const float sine = std::sin(angle);
        const float cosine = std::cos(angle);
        // Dividing by the larger of the two stretches the circle to a square. At 45 degrees 0.5 /
        // 0.707 gives 0.707, which puts the point at the corner, uv (1, 1).
        const float reach = 0.5f / std::max(std::abs(sine), std::abs(cosine));
        const Vec2 uv{0.5f + sine * reach * (isMirrored() ? -1 : 1), 0.5f + cosine * reach};
        return Vertex{{area.x + uv.x * area.width, area.y + uv.y * area.height}, uv, {}};
    };
    const Vertex middle{area.middle(), {0.5f, 0.5f}, {}};
    std::vector<Vertex> fan;
    for (float angle = 0; angle < end;) {
        // The next corner lies at an odd multiple of 45 degrees.
        const float quarter = std::numbers::pi_v<float> / 2;
        // From 0 this gives 45 degrees, from 45 it gives 135. The small addition matters at a
        // corner: rounding could otherwise yield the same corner again, and the loop would not
        // advance.
        const float corner = (std::floor(angle / quarter + 0.5f + 1e-4f) + 0.5f) * quarter;
        const float next = std::min(corner, end);
        // Separate triangles, each with its own middle; a full bar takes five, as the first side
        // is split at the top.
        fan.insert(fan.end(), {middle, at(angle), at(next)});
        angle = next;
    }
    canvas.triangles(fill_, fan, paint);
}

void ProgressBar::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    // Starting from the present names lets attributes replace one picture and keep the other.
    std::string trough = trough_ ? trough_->name : "";
    std::string fill = fill_ ? fill_->name : "";
    const bool hasTrough = attributes.read("picture", trough);
    // hasTrough comes last because || stops at the first true: the fill has to be read in either
    // case.
    if (attributes.read("fill", fill) || hasTrough)
        setPictures(trough, fill);
    attributes.read("inset", inset_);
    if (float percent = 0; attributes.read("percent", percent))
        setPercent(percent);
    if (bool flag = false; attributes.read("radial", flag))
        setRadial(flag);
    if (attributes.has("title"))
        label().apply(attributes.part("title"));
    // After the title, so that a text given here is set last.
    if (std::string text; attributes.read("text", text))
        setText(std::move(text));
}

}  // namespace engine
