#include "app/util/Taps.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/constant/DrawingOrder.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/widget/Image.h"

#include <map>

namespace functionCommon {

namespace {

using namespace std::chrono_literals;

constexpr float rippleSize = 90;

std::map<const Node*, std::string_view> otherSounds;
Listener spending;

std::string_view soundOf(const Node& widget)
{
    const auto found = otherSounds.find(&widget);
    return found == otherSounds.end() ? Sound::BUTTON_COMMON : found->second;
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

void guardTaps()
{
    input().setTapGate([](Node& widget) {
        if (!global.btnStatus)
            return false;
        playSoundDeffect(soundOf(widget));
        return true;
    });
    spending = gViewEvent.addEventListener<event_spent>([] { input().quickTaps().paid(); });
}

void setTapSound(Node& widget, std::string_view sound)
{
    if (otherSounds.insert_or_assign(&widget, sound).second)
        widget.whenCleanedUp([&widget] { otherSounds.erase(&widget); });
}

void addUIWidgetTouchEventListener(Node& widget, Tap tap, std::string_view sound)
{
    if (sound != Sound::BUTTON_COMMON)
        setTapSound(widget, sound);
    if (dynamic_cast<Button*>(&widget)) {
        widget.onTap(std::move(tap));
        return;
    }
    widget.onTap([&widget, tap = std::move(tap)] {
        widget.run(sequence(fadeTo(50ms, 0.6f), fadeTo(100ms, 1)));
        tap();
    });
}

void addTouchEffect(Node& layer)
{
    layer.keep(input().lifted().connect(showRipple));
}

}
