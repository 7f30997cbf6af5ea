/*
 * Keeps one touch-swallowing node over the current window and decides when it goes away. A wait
 * with a time ends by its timer or by stopWaiting(). A wait without one notes the number of
 * questions asked at its start and again once the tap is over, and hides when those between are
 * answered, with the timer as a last resort. The public functions begin the wait first and place
 * the turning sign afterwards, since the sign needs the overlay's position.
 */
#include "app/views/overlay/WaitingView.h"

#include "app/component/global.h"
#include "app/models/base/Questions.h"
#include "app/util/Windows.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/widget/Image.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::duration<double> longestWait = 15s;

// The smallest rectangle that holds both: {0, 0, 100, 50} and {80, 20, 100, 50} give {0, 0, 180,
// 70}.
Rect around(Rect one, Rect other)
{
    const float x = std::min(one.x, other.x);
    const float y = std::min(one.y, other.y);
    return {x, y, std::max(one.right(), other.right()) - x, std::max(one.top(), other.top()) - y};
}

class Overlay final : public Node {
public:
    Overlay()
    {
        setName("waiting");
        onTouch({});  // who taps meanwhile has to pause before he meets what comes next
        setSwallows(true);
    }

    // A brief lock leaves a wait for answers as it is; a second wait for answers adds to the first.
    void begin(Rect area, WaitingView::Time time, bool locksButtons)
    {
        if (first_ && time)
            return;
        // Here the wait is for answers and so is the one already running, so what was covered
        // stays covered. After a timed wait the new area simply replaces the old.
        if (first_)
            area = around(area, {position().x, position().y, width(), height()});
        setPosition({area.x, area.y});
        setSize({area.width, area.height});
        setVisible(true);
        if (locksButtons)
            lock_ = global.btnStatus.lock();
        // The timer starts anew with each wait that gets this far, so a second wait for answers
        // has the full 15 seconds again.
        endIn(time.value_or(longestWait));
        if (!time)
            waitForAnswers();
    }

    void endIn(std::chrono::duration<double> time)
    {
        timeout_ = scheduler().after(std::chrono::duration_cast<Duration>(time), [this] { hide(); });
    }

    void turnAt(Vec2 middle)
    {
        removeChildren();
        Image& sign = add<Image>("indicator");
        // The sign is a child of the overlay, so the screen position is made relative to it.
        // begin() must have set the position by now.
        sign.setPosition(middle - position());
        sign.run(forever(rotateBy(1s, 300)));
    }

    void hide()
    {
        // An empty first_ marks the overlay as free for timed waits again. The node itself stays,
        // invisible, for the next wait.
        first_.reset();
        counting_.end();
        answered_.end();
        timeout_.end();
        lock_.reset();
        removeChildren();
        setVisible(false);
        input().quickTaps().renew();
    }

    bool isForAnswers() const { return first_.has_value(); }

protected:
    // Lets go of the buttons if the overlay is cleaned up while a wait is still on and hide()
    // hasn't run.
    void onCleanup() override { lock_.reset(); }

private:
    void waitForAnswers()
    {
        if (!first_)
            first_ = questions().asked();
        // With end_ empty, look() can't end the wait, so an early answer doesn't hide the overlay
        // while the tap may still ask more. If 7 were asked at the start and the tap asks two,
        // end_ becomes 9 and the range is 7 to 9. A second wait keeps the 7 and moves the end.
        end_.reset();
        answered_ = questions().ANSWERED.connect([this] { look(); });
        // By then the tap has been dealt with.
        counting_ = scheduler().after(0ms, [this] {
            end_ = questions().asked();
            look();
        });
    }

    void look()
    {
        if (end_ && questions().areAnswered(*first_, *end_))
            hide();
    }

    std::optional<int> first_, end_;  // the questions that it waits for, by their numbers
    Listener counting_, answered_, timeout_;
    TapSwitch::Lock lock_;
};

NodeRef<Overlay> shownWaiting;

void wait(Rect area, WaitingView::Time time, bool locksButtons = true)
{
    // The overlay is made when the reference is empty and used again otherwise.
    if (!shownWaiting)
        shownWaiting = NodeRef<Overlay>(functionCommon::addWidgetToCurWindow(std::make_unique<Overlay>(), SceneOrder::Order_Waiting));
    shownWaiting->begin(area, time, locksButtons);
}

Rect wholeScreen()
{
    const Size size = screen().size();
    return {0, 0, size.width, size.height};
}

} // namespace

void WaitingView::startWaiting(Node* btn, Time time)
{
    wait(wholeScreen(), time);
    shownWaiting->turnAt(btn ? btn->worldBox().middle() : wholeScreen().middle());
}

void WaitingView::starWaitingNoIndicator(Time time)
{
    wait(wholeScreen(), time);
}

void WaitingView::startWaitingCustom(Time time, Rect area)
{
    wait(area, time);
}

void WaitingView::startWaitingWithWidget(Node& btn, Time time)
{
    // The buttons' lock isn't taken here, because the rest of the screen stays usable.
    wait(btn.worldBox(), time, false);
    shownWaiting->turnAt(btn.worldBox().middle());
}

void WaitingView::setWaitingTime(std::chrono::duration<double> time)
{
    if (isWaiting())
        shownWaiting->endIn(time);
}

void WaitingView::stopWaiting()
{
    // A wait for answers isn't cut short from outside, since other code may still depend on it.
    if (shownWaiting && !shownWaiting->isForAnswers())
        shownWaiting->hide();
}

bool WaitingView::isWaiting()
{
    return shownWaiting && shownWaiting->isVisible();
}
