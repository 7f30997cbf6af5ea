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

    void cover(Rect area, bool locksButtons)
    {
        setPosition({area.x, area.y});
        setSize({area.width, area.height});
        setVisible(true);
        lock_ = locksButtons ? global.btnStatus.lock() : nullptr;
    }

    void endIn(std::chrono::duration<double> time)
    {
        timeout_ = scheduler().after(std::chrono::duration_cast<Duration>(time), [this] { hide(); });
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
        timeout_.end();
        lock_.reset();
        removeChildren();
        setVisible(false);
    }

protected:
    void onCleanup() override { lock_.reset(); }

private:
    TapSwitch::Lock lock_;
    Listener timeout_;
};

NodeRef<Overlay> current;

void wait(Rect area, WaitingView::Time time, bool locksButtons = true)
{
    if (!current)
        current = NodeRef<Overlay>(
            functionCommon::addWidgetToCurWindow(std::make_unique<Overlay>(), SceneOrder::Order_Waiting));
    current->cover(area, locksButtons);
    current->endIn(time.value_or(longestWait));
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
        current->endIn(time);
}

void WaitingView::stopWaiting()
{
    if (current)
        current->hide();
}

bool WaitingView::isWaiting()
{
    return current && current->isVisible();
}
