#pragma once

#include "engine/base/Clock.h"
#include "engine/widget/ScrollAxis.h"
#include "engine/node/Node.h"

namespace engine {

enum class Key : std::uint8_t;

// Scrolling, for lists and scroll views alike: a window on something larger, dragged by a finger or turned by the wheel.
// Offsets are measured from the content's upper left corner; in a right-to-left language from its upper right one.
class ScrollArea : public Node {
public:
    enum class Direction : std::uint8_t { Vertical, Horizontal, Both };

    void setDirection(Direction direction);
    Direction direction() const { return direction_; }
    void setBounces(bool bounces);
    void setTopSpeed(float speed);
    void setScrollable(bool scrollable) { scrollable_ = scrollable; }
    bool isScrollable() const { return scrollable_; }
    void setShowsBar(bool showsBar);  // a thin mark at the edge, while it moves

    Vec2 offset() const { return {float(x_.offset()), float(y_.offset())}; }
    Vec2 largestOffset();
    void scrollTo(Vec2 offset, Seconds time = {}, Easing easing = ease::out);
    void scrollToStart(Seconds time = {}) { scrollTo({0, 0}, time); }
    void scrollToEnd(Seconds time = {}) { scrollTo(largestOffset(), time); }
    virtual bool moveBy(Key key);  // an arrow, a page or an end; false: it never moves that way
    void stopScrolling();
    bool isMoving() const { return x_.isMoving() || y_.isMoving(); }
    bool isDragged() const { return dragging_; }

    Signal<>& scrolled() { return scrolled_; }            // the offset changed
    Signal<>& dragged() { return dragged_; }              // a finger changed it
    Signal<>& movementEnded() { return movementEnded_; }  // it came to rest after a finger or a glide
    Signal<>& scrolledToStart() { return start_; }        // somebody pulled it there, and it has sprung back
    Signal<>& scrolledToEnd() { return end_; }            // likewise: time to load more

    void apply(const Attributes& attributes) override;
    bool letsThrough(Vec2 own) const override { return contains(own); }

protected:
    ScrollArea();

    virtual void showOffset() = 0;  // moves the content
    virtual void pinched(Vec2 /*middle*/, float /*factor*/) {}

    void onExit() override;
    void drawAll(Canvas& canvas, const Paint& paint) override;
    bool seesTouchesBelow() const override { return true; }
    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;
    bool wheelTurned(Vec2 point, float steps) override;
    virtual bool glideBy(Vec2 way);  // further than it is gliding already

    // A place may be asked for before anybody knows how large this is. Then it's done after the first layout.
    bool waitsForSize(std::function<void()> later);
    void sizeIsKnown();
    void offsetChanged();
    void keepMoving();

    ScrollAxis x_;
    ScrollAxis y_;

private:
    struct Finger {
        int id;
        Vec2 point;
    };
    bool wantsMove(Vec2 way) const;
    void drag(Vec2 way);
    void drawBar(Canvas& canvas, const Paint& paint) const;
    void lift(int id);
    void step(Seconds time);
    void rest();

    Direction direction_ = Direction::Vertical;
    std::vector<Finger> fingers_;
    Duration lastDrag_{};
    Listener frames_;
    std::function<void()> whenSizeIsKnown_;
    Signal<> scrolled_;
    Signal<> dragged_;
    Signal<> movementEnded_;
    Signal<> start_;
    Signal<> end_;
    bool scrollable_ = true;
    bool showsBar_ = true;
    bool dragging_ = false;
    bool stoppedByFinger_ = false;  // movementEnded() follows when it lets go
};

}  // namespace engine
