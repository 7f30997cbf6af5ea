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
        setTouchable(true);
        setSwallows(true);
    }

    void wait(Rect area, WaitingView::Time time)
    {
        setPosition({area.x, area.y});
        setSize({area.width, area.height});
        setVisible(true);
        const auto longest = std::chrono::duration_cast<Duration>(time.value_or(longestWait));
        timeout_ = scheduler().after(longest, WaitingView::stopWaiting);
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
        timeout_.end();
    }

protected:
    void onCleanup() override { global.btnStatus = true; }

private:
    Listener timeout_;
};

NodeRef<Overlay> current;

Overlay& overlay()
{
    if (!current)
        current = NodeRef<Overlay>(
            functionCommon::addWidgetToCurWindow(std::make_unique<Overlay>(), SceneOrder::Order_Waiting));
    return *current.get();
}

Rect wholeScreen()
{
    const Size size = screen().size();
    return {0, 0, size.width, size.height};
}

} // namespace

void WaitingView::startWaiting(Node* btn, Time time)
{
    overlay().wait(wholeScreen(), time);
    overlay().turnAt(btn ? btn->worldBox().middle() : wholeScreen().middle());
    global.btnStatus = false;
}

void WaitingView::starWaitingNoIndicator(Time time)
{
    startWaitingCustom(time, wholeScreen());
}

void WaitingView::startWaitingCustom(Time time, Rect area)
{
    overlay().wait(area, time);
    global.btnStatus = false;
}

void WaitingView::startWaitingWithWidget(Node& btn, Time time)
{
    overlay().wait(btn.worldBox(), time);
    overlay().turnAt(btn.worldBox().middle());
}

void WaitingView::stopWaiting()
{
    global.btnStatus = true;
    if (current)
        current->hide();
}

bool WaitingView::isWaiting()
{
    return current && current->isVisible();
}
