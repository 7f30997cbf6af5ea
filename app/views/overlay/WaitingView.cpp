#include "app/views/overlay/WaitingView.h"

#include "app/component/global.h"
#include "app/util/Windows.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::duration<double> longestWait = 15s;

class Overlay final : public Node {
public:
    Overlay()
    {
        setName("waiting");
        setTouchable(true);
        setSwallows(true);
    }

    void cover(Rect area)
    {
        setPosition({area.x, area.y});
        setSize({area.width, area.height});
        setVisible(true);
    }

    void turnAt(Vec2 middle)
    {
        removeChildren();
        Image& sign = add<Image>("indicator");
        sign.setPosition(middle - position());
        sign.run(forever(rotateBy(1s, 300)));
    }

    void hide()
    {
        removeChildren();
        setVisible(false);
    }

protected:
    void onCleanup() override { global.btnStatus = true; }
};

NodeRef<Overlay> current;
// Not the overlay's own: whatever becomes of it, the buttons work again in time.
Listener timeout;

void endIn(std::chrono::duration<double> time)
{
    timeout = scheduler().after(std::chrono::duration_cast<Duration>(time), WaitingView::stopWaiting);
}

void wait(Rect area, WaitingView::Time time, bool locksButtons = true)
{
    if (!current)
        current = NodeRef<Overlay>(
            functionCommon::addWidgetToCurWindow(std::make_unique<Overlay>(), SceneOrder::Order_Waiting));
    current->cover(area);
    endIn(time.value_or(longestWait));
    global.btnStatus = !locksButtons;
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
    current->turnAt(btn ? btn->worldBox().middle() : wholeScreen().middle());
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
    wait(btn.worldBox(), time, false);
    current->turnAt(btn.worldBox().middle());
}

void WaitingView::setWaitingTime(std::chrono::duration<double> time)
{
    if (isWaiting())
        endIn(time);
}

void WaitingView::stopWaiting()
{
    timeout.end();
    global.btnStatus = true;
    if (current)
        current->hide();
}

bool WaitingView::isWaiting()
{
    return current && current->isVisible();
}
