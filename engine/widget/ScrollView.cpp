/*
 * Turns two offsets and a zoom into the position and scale of a single content node. Offsets are
 * counted in view units after zooming, so zoom, limits and offsets have to change together, as in
 * setZoom(). A timed showPoint() runs as a tagged action that sets zoom and offset each frame; a
 * drag, a glide or a zooming wheel stops it, or both would pull at the same offset.
 */
#include "engine/widget/ScrollView.h"

#include "engine/layout/Attributes.h"
#include "engine/widget/Arrange.h"

#include <algorithm>

namespace engine {

static constexpr int showing = -7601;  // tag of the way to a point: a new goal or a finger ends it

ScrollView::ScrollView() : content_(&add<Node>()) {}

Node& ScrollView::setContent(NodePtr<> content)
{
    content_->remove();
    content_ = &addChild(std::move(content));
    // showOffset() places the lower left corner, which this anchor makes the content's origin.
    content_->setAnchor({0, 0});
    invalidateLayout();
    return *content_;
}

void ScrollView::updateLimits()
{
    const Size view = size();
    const Size inner = content_->size();
    // Content of 1000 at zoom 1.5 in a view of 600 can scroll by 900.
    x_.setLimit(double(inner.width) * zoom_ - view.width);
    y_.setLimit(double(inner.height) * zoom_ - view.height);
}

void ScrollView::layOut()
{
    // A column that scrolls up and down is as wide as the view, so that its texts know where to wrap.
    if (content_->kind() == "column" && direction() == Direction::Vertical)
        content_->setWidth(size().width);
    if (content_->kind() == "row" && direction() == Direction::Horizontal)
        content_->setHeight(size().height);
    // The limits depend on the content's size set above, and a waiting scroll is clamped to them,
    // so it may only run at the end.
    updateLimits();
    showOffset();
    sizeIsKnown();
}

void ScrollView::showOffset()
{
    const Size view = size();
    const Size inner = content_->size();
    double x = isMirrored() ? view.width - double(inner.width) * zoom_ + x_.offset() : -x_.offset();
    // y grows upwards but offsets count from the top: a view of 400 over content of 1000 puts its
    // lower edge at -600, which aligns the upper edges at offset 0.
    double y = view.height - double(inner.height) * zoom_ + y_.offset();
    if (zoom_ == 1) {
        // On whole units, or frames and letters would jump to their pixels one by one.
        x = std::round(x);
        y = std::round(y);
    }
    content_->setScale(zoom_);
    content_->setPosition({float(x), float(y)});
}

Vec2 ScrollView::viewMiddle() const
{
    const Size view = size();
    return {view.width / 2, view.height / 2};
}

void ScrollView::setZoomLimits(float least, float most)
{
    leastZoom_ = least;
    // A clamp needs its bounds in order, so the upper one is never below the lower.
    mostZoom_ = std::max(least, most);
    setZoom(zoom_);
}

void ScrollView::setZoom(float zoom, Vec2 fixedPoint)
{
    zoom = std::clamp(zoom, leastZoom_, mostZoom_);
    if (zoom == zoom_)
        return;
    const double factor = double(zoom) / zoom_;
    const Size view = size();
    const double fromLeft = isMirrored() ? view.width - fixedPoint.x : fixedPoint.x;
    const double fromTop = view.height - fixedPoint.y;
    // The fixed point stays where it is on screen. Zooming from 1 to 2 at offset 100, 50 from the
    // left: (100 + 50) * 2 - 50 = 250, and content unit 150, now at 300, is again 50 from the
    // left.
    const Vec2 offset{float((x_.offset() + fromLeft) * factor - fromLeft), float((y_.offset() + fromTop) * factor - fromTop)};
    zoom_ = zoom;
    updateLimits();
    // Shifted, not jumped, so that a glide or momentum survives the zoom. The clamp needs the new
    // limits, hence the update before it.
    x_.shift(std::clamp(double(offset.x), 0.0, x_.limit()) - x_.offset());
    y_.shift(std::clamp(double(offset.y), 0.0, y_.limit()) - y_.offset());
    zoomed_.dispatch();
    offsetChanged();
}

void ScrollView::showPoint(Vec2 inContent, Seconds time, float zoom)
{
    if (waitsForSize([this, inContent, zoom] { showPoint(inContent, {}, zoom); }))
        return;
    const float goalZoom = zoom > 0 ? std::clamp(zoom, leastZoom_, mostZoom_) : zoom_;
    // Sizes and limits are read on each call, since the zoom changes between calls. Near a border
    // the offset is clamped, and the point is then not in the middle.
    const auto show = [this](Vec2 point) {
        const Size view = size();
        const Size inner = content_->size();
        const float fromStart = isMirrored() ? inner.width - point.x : point.x;
        updateLimits();
        scrollTo({fromStart * zoom_ - view.width / 2, (inner.height - point.y) * zoom_ - view.height / 2});
    };
    if (time.count() <= 0) {
        // The zoom comes first, because show() computes its offset with zoom_.
        setZoom(goalZoom);
        show(inContent);
        return;
    }
    const Vec2 from = shownPoint();
    const float fromZoom = zoom_;
    // A former way must end before the new one starts under the same tag.
    stopActions(showing);
    run(eased(ease::inOut, eachPart(time,
                                    [=, this](float part) {
                                        // Always from the starting values, so no error adds up:
                                        // halfway from zoom 1 to 2 it is 1.5.
                                        setZoom(fromZoom + (goalZoom - fromZoom) * part);
                                        show(from + (inContent - from) * part);
                                    })),
        showing);
}

Vec2 ScrollView::shownPoint() const
{
    const Size view = size();
    const Size inner = content_->size();
    // The reverse of what show() does: offset 300 in a view of 400 at zoom 2 has content unit 250
    // in the middle.
    const auto x = float((x_.offset() + view.width / 2) / zoom_);
    return {isMirrored() ? inner.width - x : x, float(inner.height - (y_.offset() + view.height / 2) / zoom_)};
}

void ScrollView::pinched(Vec2 middle, float factor)
{
    setZoom(zoom_ * factor, middle);
}

void ScrollView::touchMoved(const Touch& touch)
{
    ScrollArea::touchMoved(touch);
    // Asked after the base, which decides whether this move is a drag. A finger that only rests
    // doesn't end the way.
    if (isDragged())
        stopActions(showing);
}

bool ScrollView::glideBy(Vec2 way)
{
    stopActions(showing);
    return ScrollArea::glideBy(way);
}

bool ScrollView::wheelTurned(Vec2 point, float steps)
{
    // With equal limits there is nothing to zoom, so the wheel scrolls.
    if (leastZoom_ == mostZoom_)
        return ScrollArea::wheelTurned(point, steps);
    stopActions(showing);
    // As a power, steps back and forth cancel out: two steps give 1.2544, and two back return to
    // the start. The point under the pointer stays in place.
    setZoom(zoom_ * std::pow(1.12f, steps), convertToNode(point));
    return true;
}

void ScrollView::apply(const Attributes& attributes)
{
    enum class Content { Free, Column, Row };
    // The content is replaced before the other attributes are read, so that an inner size given
    // with it reaches the new node.
    if (Content kind{}; attributes.read("content", kind, {{"free", Content::Free}, {"column", Content::Column}, {"row", Content::Row}})) {
        auto line = std::make_unique<Arrange>(kind == Content::Row ? Arrange::Kind::Row : Arrange::Kind::Column);
        line->setStretch(true);
        if (kind == Content::Free)
            setContent(std::make_unique<Node>());
        else
            setContent(std::move(line)).apply(attributes.part("line"));
    }
    ScrollArea::apply(attributes);
    if (Vec2 size; attributes.read("inner_size", size))
        setInnerSize({size.x, size.y});
    if (Vec2 limits; attributes.read("zoom", limits))
        setZoomLimits(limits.x, limits.y);
}

}  // namespace engine
