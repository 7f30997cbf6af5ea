/*
 * Plays a reward box on the battlefield: it drops, wobbles, opens by a tap or by itself, and sends
 * an item icon to a counter. drop() must come before open(), because showFind() aims at the
 * counter that drop() stores. The layer removes itself once the icon has arrived and the callback
 * has run.
 */
#include "app/views/battle/PVEPopCompleteLayer.h"

#include "app/util/Sounds.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/effect/Effect.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <utility>

using namespace std::chrono_literals;

PVEPopCompleteLayer::PVEPopCompleteLayer(int object, std::function<void()> counted) : object_(object), counted_(std::move(counted))
{
    setSize({72, 64});
    setAnchor({0.5f, 0.5f});
    setOrder(10);
    auto& box = add<Image>("REWARD_BOX");
    box.setName("box");
    box.setPlacement({.middleX = true, .middleY = true});
    onTap([this] { open(); });
}

void PVEPopCompleteLayer::drop(Vec2 place, const Node& counter)
{
    counter_ = &counter;
    setPosition(place + Vec2{0, 30});
    run(sequence(jumpTo(420ms, place, 46), delay(500ms), repeat(4, sequence(rotateTo(60ms, 7), rotateTo(60ms, -7), rotateTo(50ms, 0), delay(180ms))),
                 call([this] { open(); })));
}

void PVEPopCompleteLayer::open(bool isHurried)
{
    // The tap, the timer and a caller may all ask to open; the first wins and later calls do
    // nothing.
    if (std::exchange(isOpen_, true))
        return;
    // Also ends the pending call to open(); the rotation is then reset in case a wobble was cut
    // short.
    stopActions();
    setRotation(0);
    setTouchable(false);
    get<Image>("box").setPicture("item_chest_plain_open");
    if (isHurried)
        return showFind(true);
    playEffect(*this, "BaoxiangKaiqi");
    functionCommon::playSoundDeffect(Sound::ShowGood);
    run(sequence(delay(250ms), call([this] { showFind(false); })));
}

void PVEPopCompleteLayer::showFind(bool isHurried)
{
    auto& find = add<ItemIcon>(object_, 84.f);
    find.closeTip();
    find.setAnchor({0.5f, 0.5f});
    find.setPosition({width() / 2, height() / 2});
    find.setScale(isHurried ? 1.f : 0.f);
    // The field moves under the view, the counter doesn't.
    const Vec2 way = parent()->convertToNode(counter_->convertToWorld({30, 20})) - position();
    const Seconds stay = isHurried ? Seconds{} : Seconds{0.5};
    // The icon rises by 44 and then moves by `way` minus 44, so both moves add up to the way to
    // the counter. Unhurried this takes 150 + 500 + 250 = 900 ms, while the box has faded after
    // 150 + 500 + 200 = 850 ms, before remove() ends the layer.
    find.run(sequence(together(eased(ease::backOut, scaleTo(150ms, 1)), moveBy(150ms, Vec2{0, 44})), delay(stay),
                      together(eased(ease::in, moveBy(250ms, way - Vec2{0, 44})), scaleTo(250ms, 0.3f)), call(std::exchange(counted_, {})),
                      call([this] { remove(); })));
    get<Image>("box").run(sequence(delay(stay + 150ms), fadeOut(200ms)));
}
