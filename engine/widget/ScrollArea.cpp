/*
 * Turns fingers, wheel, keys and calls into motion of two axes, and has the subclass move its
 * content through showOffset(). A touch holds both axes, drags them once it counts as a drag, and
 * lets go in lift(). Whatever moves by itself then is driven by one frame listener, which calls
 * step() until both axes rest and rest() ends it. A scroll asked for too early is kept until the
 * subclass's layout calls sizeIsKnown().
 */
#include "engine/widget/ScrollArea.h"

#include "engine/base/Scheduler.h"
#include "engine/layout/Attributes.h"
#include "engine/node/Input.h"

#include <algorithm>

namespace engine {

ScrollArea::ScrollArea()
{
    setTouchable(true);
    setSwallows(false);
}

void ScrollArea::setDirection(Direction direction)
{
    direction_ = direction;
    invalidateLayout();
}

void ScrollArea::setBounces(bool bounces)
{
    x_.setBounces(bounces);
    y_.setBounces(bounces);
}

void ScrollArea::setTopSpeed(float speed)
{
    x_.setTopSpeed(speed);
    y_.setTopSpeed(speed);
}

Vec2 ScrollArea::largestOffset()
{
    size();  // what changed since the last frame may have moved the limits
    settle();
    return {float(x_.limit()), float(y_.limit())};
}

bool ScrollArea::waitsForSize(std::function<void()> later)
{
    const Size own = size();
    if (own.width > 0 && own.height > 0)
        return false;
    // There is room for one request: a later one replaces it.
    whenSizeIsKnown_ = std::move(later);
    return true;
}

void ScrollArea::sizeIsKnown()
{
    const Size own = size();
    // Emptied before the call, since the function may itself ask to wait again and store a new
    // one.
    if (whenSizeIsKnown_ && own.width > 0 && own.height > 0)
        std::exchange(whenSizeIsKnown_, nullptr)();
}

void ScrollArea::scrollTo(Vec2 offset, Seconds time, Easing easing)
{
    // The time and easing are dropped: after the first layout it jumps there, as nothing has been
    // seen yet that could glide.
    if (waitsForSize([this, offset] { scrollTo(offset); }))
        return;
    if (time.count() <= 0) {
        x_.jumpTo(offset.x);
        y_.jumpTo(offset.y);
        offsetChanged();
        return;
    }
    x_.glideTo(offset.x, time, easing);
    y_.glideTo(offset.y, time, easing);
    keepMoving();
}

void ScrollArea::stopScrolling()
{
    x_.stop();
    y_.stop();
}

void ScrollArea::offsetChanged()
{
    showOffset();
    redraw();
    scrolled_.dispatch();
}

void ScrollArea::keepMoving()
{
    // One listener serves all motion; a second would step the axes twice a frame.
    if (!frames_)
        frames_ = scheduler().eachFrame([this](Duration time) { step(time); });
}

void ScrollArea::step(Seconds time)
{
    // Both results are taken first. Joined by || in one expression, the second axis would stand
    // still while the first moves.
    const bool across = x_.step(time);
    const bool up = y_.step(time);
    offsetChanged();
    if (!across && !up)
        rest();
}

void ScrollArea::rest()
{
    frames_.end();
    redraw();
    // Held axes report no motion, though the gesture isn't over. With this flag lift() starts the
    // frames again, and the next rest without a finger sends the signals.
    stoppedByFinger_ = !fingers_.empty();
    if (stoppedByFinger_)
        return;
    movementEnded_.dispatch();
    // Taking the ends also clears them, so one pull is reported once.
    const int reached = x_.takeReachedEnd() + y_.takeReachedEnd();
    if (reached < 0)
        start_.dispatch();
    else if (reached > 0)
        end_.dispatch();
}

void ScrollArea::onExit()
{
    // Nothing may stay held or half dragged for the next time it enters. Jumping to its own offset
    // ends glide and momentum, and brings a place beyond an end back inside the limits.
    frames_.end();
    fingers_.clear();
    dragging_ = false;
    x_.release();
    y_.release();
    x_.jumpTo(x_.offset());
    y_.jumpTo(y_.offset());
}

void ScrollArea::drawAll(Canvas& canvas, const Paint& paint)
{
    const Size size = this->size();
    // The clip covers the children and the bar, and must be popped after both.
    canvas.pushClip({.area = {0, 0, size.width, size.height}}, paint);
    Node::drawAll(canvas, paint);
    if (showsBar_ && direction_ != Direction::Both && (isMoving() || dragging_))
        drawBar(canvas, paint);
    canvas.popClip();
}

void ScrollArea::setShowsBar(bool showsBar)
{
    showsBar_ = showsBar;
    redraw();
}

void ScrollArea::drawBar(Canvas& canvas, const Paint& paint) const
{
    const Size view = size();
    const bool up = direction_ == Direction::Vertical;
    const ScrollAxis& axis = up ? y_ : x_;
    const float room = up ? view.height : view.width;
    if (axis.limit() <= 0)
        return;
    constexpr float thickness = 4;
    // A view of 300 with a limit of 600 gets a mark of 300 * 300 / 900 = 100, which at offset 300
    // stands at 200 * 0.5 = 100. It never gets shorter than 30, however long the content.
    const float length = std::max(room * float(room / (room + axis.limit())), 30.0f);
    const float place = (room - length) * float(std::clamp(axis.offset() / axis.limit(), 0.0, 1.0));
    Paint own = paint;
    own.color = own.color * Color::hex(0xD9AC5B, 150);
    // The vertical place is counted from the top while y grows upwards, hence the subtraction.
    if (up)
        canvas.rectangle({isMirrored() ? 1 : view.width - thickness - 1, room - place - length, thickness, length}, own);
    else
        canvas.rectangle({isMirrored() ? room - place - length : place, 1, length, thickness}, own);
}

bool ScrollArea::touchBegan(const Touch& touch)
{
    if (!scrollable_)
        return false;
    // A finger on a list that runs stops it, and presses nothing.
    const bool wasRunning = std::abs(x_.speed()) + std::abs(y_.speed()) > 100;
    fingers_.push_back({touch.id, touch.point});
    // Only now, since holding sets the speed to 0 and wasRunning needs the old one. A glide has
    // speed 0, so a finger that stops one may still become a tap.
    x_.hold();
    y_.hold();
    lastDrag_ = scheduler().now();
    if (wasRunning || fingers_.size() > 1) {
        dragging_ = true;
        // A copy is walked, so that fingers_ may change while take() runs.
        for (const Finger& finger : std::vector(fingers_))
            input().take(*this, finger.id);
    }
    return true;
}

bool ScrollArea::wantsMove(Vec2 way) const
{
    const float across = std::abs(way.x);
    const float up = std::abs(way.y);
    // With one direction the movement must be clearly along it; an exact diagonal counts for
    // neither.
    return direction_ == Direction::Both || (direction_ == Direction::Vertical ? up > across : across > up);
}

void ScrollArea::touchMoved(const Touch& touch)
{
    const auto finger = std::find_if(fingers_.begin(), fingers_.end(), [&](const Finger& each) { return each.id == touch.id; });
    if (finger == fingers_.end())
        return;
    if (!dragging_) {
        // Measured from where the finger came down. Until this is passed the touch can still be a
        // tap for something else.
        if (!touch.wandered() || !wantsMove(touch.point - touch.start))
            return;
        dragging_ = true;
        input().take(*this, touch.id);
    }
    // Touch points are in world units; the offset needs this node's own, which differ when it is
    // scaled or turned.
    const Transform toOwn = toWorld().inverse();
    const Vec2 before = toOwn(finger->point);
    const Vec2 now = toOwn(touch.point);
    if (fingers_.size() >= 2) {
        const Vec2 other = toOwn((finger == fingers_.begin() ? fingers_[1] : fingers_[0]).point);
        const float distance = (before - other).length();
        // Stored before drag(), whose listeners may cause fingers_ to change and leave this
        // iterator invalid.
        finger->point = touch.point;
        // Half for each finger: when both move 10 units, the two calls add up to 10.
        drag((now - before) * 0.5f);
        // Fingers going from 100 to 110 apart give a factor of 1.1. Very close together the
        // quotient would leap, or divide by 0.
        if (distance > 10)
            pinched((now + other) * 0.5f, (now - other).length() / distance);
        return;
    }
    finger->point = touch.point;
    drag(now - before);
}

void ScrollArea::drag(Vec2 way)
{
    const Duration now = scheduler().now();
    const Seconds time = now - std::exchange(lastDrag_, now);
    // Content follows the finger, so a finger going left raises the offset; mirrored it is the
    // other way round. Upwards y and the vertical offset grow together.
    if (direction_ != Direction::Vertical)
        x_.drag(isMirrored() ? way.x : -way.x, time);
    if (direction_ != Direction::Horizontal)
        y_.drag(way.y, time);
    dragged_.dispatch();
    offsetChanged();
}

void ScrollArea::lift(int id)
{
    std::erase_if(fingers_, [id](const Finger& finger) { return finger.id == id; });
    // The axes stay held until the last finger is gone.
    if (!fingers_.empty())
        return;
    x_.release();
    y_.release();
    const bool wasStopped = std::exchange(stoppedByFinger_, false);
    const bool wasDragged = std::exchange(dragging_, false);
    if (!wasDragged && !wasStopped && !isMoving())
        return;
    // It was held still before it was let go. What only a tap has set in motion goes on.
    if (wasDragged && scheduler().now() - lastDrag_ > std::chrono::milliseconds{100})
        stopScrolling();
    // Called even if nothing moves any more, because only a step leads to rest() and its signals.
    keepMoving();
}

void ScrollArea::touchEnded(const Touch& touch)
{
    lift(touch.id);
}
void ScrollArea::touchCancelled(const Touch& touch)
{
    lift(touch.id);
}

bool ScrollArea::glideBy(Vec2 way)
{
    const auto glide = [&](ScrollAxis& axis, double by) {
        // At an end nothing is used up, and the caller learns that this axis didn't move.
        if (by == 0 || (by < 0 ? axis.offset() <= 0 : axis.offset() >= axis.limit()))
            return false;
        // Added to the goal, not to the place: three quick steps of 90 from 0 lead to 270, even if
        // the first glide has hardly begun.
        axis.glideTo(axis.goal() + by, std::chrono::milliseconds{120});
        return true;
    };
    // Each axis has its own variable, so that a glide across doesn't keep the other from starting.
    const bool across = scrollable_ && direction_ != Direction::Vertical && glide(x_, way.x);
    const bool down = scrollable_ && direction_ != Direction::Horizontal && glide(y_, way.y);
    if (across || down)
        keepMoving();
    return across || down;
}

static constexpr float line = 90;

bool ScrollArea::wheelTurned(Vec2, float steps)
{
    const float way = -steps * line;
    return glideBy(direction_ == Direction::Horizontal ? Vec2{way, 0} : Vec2{0, way});
}

bool ScrollArea::moveBy(Key key)
{
    const bool isArrow = key == Key::Left || key == Key::Right || key == Key::Up || key == Key::Down;
    const bool isAcross = isArrow ? key == Key::Left || key == Key::Right : direction_ == Direction::Horizontal;
    const ScrollAxis& axis = isAcross ? x_ : y_;
    const float right = isMirrored() ? -line : line;
    // One line of the old page stays in view: 600 units give a page of 510. In a tiny view it is
    // still a whole line.
    const float page = std::max((isAcross ? size().width : size().height) - line, line);
    double way = 0;
    switch (key) {
    case Key::Left: way = -right; break;
    case Key::Right: way = right; break;
    case Key::Up: way = -line; break;
    case Key::Down: way = line; break;
    case Key::PageUp: way = -page; break;
    case Key::PageDown: way = page; break;
    // Ways are relative to the goal, since glideBy() adds them to it. During a glide to 270 this
    // gives -270 and ends at 0.
    case Key::Home: way = -axis.goal(); break;
    case Key::End: way = axis.limit() - axis.goal(); break;
    default: return false;
    }
    const bool isCorner = direction_ == Direction::Both && (key == Key::Home || key == Key::End);  // of a map: nobody looks for it
    if (!scrollable_ || axis.limit() <= 0 || isCorner)
        return false;
    // The result is ignored: at its end the area still counts as one that moves this way, so the
    // key is used up.
    glideBy(isAcross ? Vec2{float(way), 0} : Vec2{0, float(way)});
    return true;
}

void ScrollArea::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    if (Direction direction{}; attributes.read(
            "direction", direction, {{"vertical", Direction::Vertical}, {"horizontal", Direction::Horizontal}, {"both", Direction::Both}}))
        setDirection(direction);
    if (bool flag = false; attributes.read("bounces", flag))
        setBounces(flag);
}

}  // namespace engine
