#include "app/util/Taps.h"

#include "app/component/global.h"
#include "app/constant/DrawingOrder.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/widget/Image.h"

namespace functionCommon {

namespace {

using namespace std::chrono_literals;

constexpr float rippleSize = 90;

Tap clicking(Tap tap, std::string_view sound)
{
    return [tap = std::move(tap), sound] {
        if (!global.btnStatus)
            return;
        playSoundDeffect(sound);
        tap();
    };
}

void showRipple(Vec2 point)
{
    auto ripple = std::make_unique<Image>("ripple");
    ripple->setSize({rippleSize, rippleSize});
    ripple->setPosition(point);
    ripple->setScale(0.3f);
    Node& added = addWidgetToCurWindow(std::move(ripple), SceneOrder::Order_Ripple);
    added.run(sequence(together(scaleTo(300ms, 1), fadeOut(300ms)), removeSelf()));
}

}

void addUIWidgetTouchEventListener(Node& widget, Tap tap, std::string_view sound)
{
    // A button shows by itself that it is pressed; anything else answers with a short flash.
    if (dynamic_cast<Button*>(&widget)) {
        addWidgetTouchEventListener(widget, std::move(tap), sound);
        return;
    }
    addWidgetTouchEventListener(widget, [&widget, tap = std::move(tap)] {
        widget.run(sequence(fadeTo(50ms, 0.6f), fadeTo(100ms, 1)));
        tap();
    }, sound);
}

void addWidgetTouchEventListener(Node& widget, Tap tap, std::string_view sound)
{
    widget.onTap(clicking(std::move(tap), sound));
}

void registerButtonEvent(Button& button, Tap tap, std::string_view sound)
{
    addWidgetTouchEventListener(button, std::move(tap), sound);
}

void addTouchEffect(Node& layer)
{
    layer.setSwallows(false);
    layer.onTouch({.began = [](const Touch&) { return true; }, .ended = [](const Touch& touch) { showRipple(touch.point); }});
}

}
