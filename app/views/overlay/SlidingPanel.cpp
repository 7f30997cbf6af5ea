/*
 * Moves a panel in from above or out again as a chain of timed steps that swing past their goal,
 * and starts a wait of the same length, so touches are kept off until the last step is over. The
 * first pair of functions reckons from where the panel stands, the login pair from the screen's
 * top edge.
 */
#include "app/views/overlay/SlidingPanel.h"

#include "app/util/Sounds.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

using namespace std::chrono_literals;

namespace {

void rattle(Duration time)
{
    functionCommon::playSoundDeffect(Sound::IRON_CHAIN);
    WaitingView::starWaitingNoIndicator(time);
}

// The middle of the panel's lower edge, this far below the place where its upper edge meets the screen's.
Vec2 belowTop(const Node& panel, float distance)
{
    const Size size = screen().size();
    const Vec2 anchor{panel.anchor().x * panel.width(), panel.anchor().y * panel.height()};
    // The sum before the anchor gives the lower left corner. A position refers to the anchor, so
    // its offset inside the panel is added.
    return Vec2{size.width / 2 - panel.width() / 2, size.height - panel.height() - distance} + anchor;
}

}

namespace functionCommon {

void runSlideDownAction(Node& panel)
{
    const Vec2 place = panel.position();
    // The resting place has to be read before this jump. From a place at y 400 on a screen 1000
    // high, the panel starts at 1400, drops to 300, springs to 450 and settles at 400.
    panel.setPosition(place + Vec2{0, screen().size().height});
    panel.run(sequence(moveTo(300ms, place - Vec2{0, 100}), moveTo(100ms, place + Vec2{0, 50}), moveTo(100ms, place)));
    rattle(500ms);
}

void runSlideUpAction(Node& panel, std::function<void()> done)
{
    panel.run(sequence(moveBy(100ms, {0, -100}), moveBy(300ms, {0, screen().size().height + 100}), call(std::move(done))));
    rattle(400ms);
}

void runSlideDownActionLoginView(Node& panel)
{
    panel.run(sequence(moveTo(300ms, belowTop(panel, 90)), moveTo(100ms, belowTop(panel, -20)), moveTo(100ms, belowTop(panel, 30))));
    rattle(500ms);
}

void runSlideUpActionLoginView(Node& panel, std::function<void()> done)
{
    // A negative distance lies above the edge: minus one screen height lifts the panel by a whole
    // screen.
    panel.run(sequence(moveTo(100ms, belowTop(panel, 100)), moveTo(300ms, belowTop(panel, -screen().size().height)), call(std::move(done))));
    rattle(400ms);
}

}
