#include "app/views/overlay/SlidingPanel.h"

#include "app/util/Sounds.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

using namespace std::chrono_literals;

namespace functionCommon {

void runSlideDownAction(Node& panel)
{
    const Vec2 place = panel.position();
    panel.setPosition(place + Vec2{0, screen().size().height});
    panel.run(sequence(moveTo(300ms, place - Vec2{0, 100}), moveTo(100ms, place + Vec2{0, 50}), moveTo(100ms, place)));
    playSoundDeffect(Sound::IRON_CHAIN);
    WaitingView::starWaitingNoIndicator(500ms);
}

void runSlideUpAction(Node& panel, std::function<void()> done)
{
    panel.run(sequence(moveBy(100ms, {0, -100}), moveBy(300ms, {0, screen().size().height + 100}), call(std::move(done))));
    playSoundDeffect(Sound::IRON_CHAIN);
    WaitingView::starWaitingNoIndicator(400ms);
}

}
