/*
 * Draws one fighter and moves him in layers: the node itself holds his place on the field with
 * shadow, ring and life bar, the body inside it makes lunges, recoils and falls as offsets that
 * mostly return to zero, and the picture in the body plays the actions. Tags decide which movement
 * replaces which. A pending blow is guarded by isStriking_, so that a flinch doesn't cancel it.
 * Once isFalling_ is set, new actions, flinches and spells are refused.
 */
#include "app/battleModule/hero/HeroFigure.h"

#include "app/battleModule/creature/CreatureFactory.h"
#include "app/core/FigureHeight.h"
#include "engine/Canvas.h"
#include "engine/effect/Particles.h"
#include "engine/effect/Streak.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

// Stopping by tag ends one kind of movement and leaves the others running. Striking and Flinching
// are used on the body, the others on the node itself.
enum Tag : int { Walking = 1, Striking, Flinching, Flashing, Acting, Darkening };

constexpr float barWidth = 66;

float scaleOf(std::string_view figure, HeroFigure::Kind kind)
{
    const bool isCaptain = kind == HeroFigure::Kind::Captain;
    const float wanted = isCaptain ? 2.9f : kind == HeroFigure::Kind::Hero ? 2.25f : 2.15f;
    // The wanted size gives way to a greatest width: a hero's picture 80 wide gets 1.75 instead of
    // 2.25. The 1 keeps an empty width from dividing by zero.
    return std::min(wanted, (isCaptain ? 180 : 140) / std::max(1.f, widthOf(figure)));
}

// What stands on its place: a shadow, a ring in the colour of the side, and the body, which moves above both.
Node& bodyOn(Node& place, bool isOwn)
{
    auto& shadow = place.add<Image>("shadow_soft");
    shadow.setScale(1.3f);
    shadow.setPosition({0, 2});
    auto& ring = place.add<Image>("fx_ring");
    ring.setSize({92, 40});
    ring.setTint(isOwn ? Color::hex(0x5FB4FF, 120) : Color::hex(0xFF6A50, 120));
    ring.setPosition({0, 4});
    return place.add<Node>();
}

}

HeroFigure::HeroFigure(std::string_view figure, Kind kind, bool isOwn)
    : body_(bodyOn(*this, isOwn)), figure_(body_.add<Figure>(figure)), bar_(add<ProgressBar>()), side_(isOwn ? 1 : -1)
{
    const float scale = scaleOf(figure, kind);
    figure_.setScale(scale);
    figure_.lookLeft(!isOwn);
    height_ = std::max(60.f, headOf(figure) * scale);
    width_ = widthOf(figure) * scale;
    // Turned round with the side, since the pictures of foes are mirrored.
    middle_ = middleOf(figure) * scale * side_;
    const engine::Motion* const death = engine::pictures().motion(figure, "die");
    constexpr float large = 150;
    // A large figure with only a single picture for dying has nothing to play, so fall() lets it
    // tremble and collapse instead.
    breaksDown_ = width_ > large && death && death->frames.size() == 1;
    applyStyle(bar_, isOwn ? "bar.blue" : "bar.red");
    bar_.setSize({kind == Kind::Captain ? 1.4f * barWidth : barWidth, 10});
    bar_.setPosition({0, height_ + 12});
    bar_.setOrder(2);
    setLife(1);
}

Vec2 HeroFigure::chest() const
{
    // Measured from his place and not from the body, so that effects and shots don't follow a
    // lunge.
    return position() + Vec2{0, 0.45f * height_};
}

Vec2 HeroFigure::head() const
{
    return position() + Vec2{0, height_};
}

float HeroFigure::reach(float side) const
{
    constexpr float least = 60;
    // With a width of 160 and a middle of 15 he reaches 95 to one side and 65 to the other; a slim
    // one still counts as 60.
    return std::max(least, width_ / 2 + side * middle_);
}

void HeroFigure::standStill()
{
    if (!isFalling_)
        figure_.play("stand");
}

void HeroFigure::walkTo(Vec2 place, Seconds time)
{
    goal_ = place;
    stopActions(Walking);
    if (time <= Seconds{}) {
        setPosition(place);
        // The lower he stands on the field, the further in front he is drawn: y 80 gives -80,
        // which lies over the -120 of y 120.
        setOrder(-int(place.y));
        return;
    }
    figure_.play("walk");
    // Starts from wherever he is now, so a new goal in the middle of a walk makes no jump.
    const Vec2 from = position();
    const auto walk = [this, from, place](float part) {
        setPosition(from + (place - from) * part);
        setOrder(-int(position().y));
    };
    run(sequence(eachPart(time, walk), call([this] { standStill(); })), Walking);
}

void HeroFigure::act(std::string_view action)
{
    if (!isFalling_)
        figure_.playOnce(action, [this] { standStill(); });
}

void HeroFigure::prepare(std::string_view action, Seconds until)
{
    // Begins so that three fifths of the action are over at the given time: for 1 s and an action
    // of 500 ms that is at 700 ms. If there is too little time, it begins at once.
    const Seconds begin = std::max(Seconds{}, until - 0.6 * figure_.duration(action));
    run(sequence(delay(begin), call([this, action = std::string{action}] { act(action); })), Acting);
}

void HeroFigure::leapAt(Vec2 foe)
{
    if (isFalling_)
        return;
    auto& trail = CreatureFactory::add<Streak>(*this, "motionStreak3d", CreatureVO::get("effect"), nullptr, "Hangewaer_Y");
    trail.setPosition({0, 0.5f * height_});
    trail.setOrder(-1);
    trail.follow(body_);
    trail.run(sequence(delay(1200ms), removeSelf()));
    constexpr float closeBy = 60;
    // An offset for the body, 60 short of the foe on his own side: from 100 to a foe at 500 it is
    // 340. His place doesn't change, so zero brings him home.
    const Vec2 there = foe - position() - Vec2{side_ * closeBy, 0};
    isStriking_ = false;
    // Drops a blow that is still waiting, along with its callback.
    body_.stopActions(Striking);
    body_.run(sequence(eased(ease::in, moveTo(140ms, there)), call([this] { act("attack"); }), delay(420ms), eased(ease::out, moveTo(240ms, Vec2{}))),
              Striking);
}

void HeroFigure::strike(Vec2 foe, Seconds until, Attack attack, std::function<void()> released)
{
    // The blow falls when three fifths of the action are over; the body is at its foremost then.
    const Seconds begin = std::max(Seconds{}, until - 0.6 * figure_.duration("attack"));
    run(sequence(delay(begin), call([this] { act("attack"); })), Acting);
    const Vec2 way = foe - position();
    const float length = std::max(1.f, std::hypot(way.x, way.y));
    // Only the direction of the foe counts, not how far away he is: 26 for a blow, 6 for a shot.
    // The lower limit of 1 above covers two who stand on one spot.
    const Vec2 ahead = way * ((attack == Attack::Shot ? 6.f : 26.f) / length);
    constexpr Seconds back = 90ms, lunge = 110ms;
    const auto blow = [this, released = std::move(released)] {
        isStriking_ = false;
        if (released)
            released();
    };
    isStriking_ = true;
    body_.stopActions(Striking);
    // Drawing back and lunging take 200 ms, so the callback comes at the given time: for 800 ms he
    // waits 600, draws back until 690 and hits at 800. With less than 200 ms to go, the blow comes
    // late, after the full 200.
    body_.run(sequence(delay(std::max(Seconds{}, until - back - lunge)), eased(ease::out, moveTo(back, ahead * -0.3f)),
                       eased(ease::in, moveTo(lunge, ahead)), call(blow), delay(70ms), eased(ease::inOut, moveTo(200ms, Vec2{}))),
              Striking);
}

// Calls the blow off before it lands: the callback given to strike() isn't run any more, and the
// body glides back.
void HeroFigure::stopStrike()
{
    isStriking_ = false;
    stopActions(Acting);
    body_.stopActions(Striking);
    body_.run(moveTo(120ms, Vec2{}), Striking);
}

// The flash is seen at once, the body follows.
void HeroFigure::flinch(float lostShare)
{
    if (isFalling_)
        return;
    figure_.setBlend(Blend::Add);
    run(sequence(delay(70ms), call([this] { figure_.setBlend(Blend::Normal); })), Flashing);
    // Losing a tenth of his life pushes him back by 12; from a third on it is 26.
    const float way = std::min(26.f, 6 + 60 * lostShare);
    // During a blow the recoil runs under its own tag, or it would stop the strike and its
    // callback with it. Otherwise it replaces whatever moves the body.
    body_.stopActions(isStriking_ ? Flinching : Striking);
    body_.run(sequence(eased(ease::out, moveTo(60ms, Vec2{-side_ * way, -0.5f * side_ * way})), eased(ease::inOut, moveTo(180ms, Vec2{}))),
              isStriking_ ? Flinching : Striking);
    // An attack or a walk is not broken off for the picture of being hit.
    if (figure_.action() == "stand" || figure_.action() == "hit")
        act("hit");
}

void HeroFigure::fall(std::function<void()> gone)
{
    isFalling_ = true;
    stopActions();
    body_.stopActions();
    // Stopping everything has also stopped the step that ends the flash, so the blend is put back
    // by hand.
    figure_.setBlend(Blend::Normal);
    bar_.setVisible(false);
    for (auto& [cause, spell] : spells_)
        if (spell)
            spell->remove();
    spells_.clear();
    if (breaksDown_) {
        figure_.play("stand");
        constexpr int trembling = 9;
        constexpr Seconds down = 240ms;
        const auto tremble = [] { return sequence(moveBy(trembles / (2 * trembling), Vec2{5, 0}), moveBy(trembles / (2 * trembling), Vec2{-5, 0})); };
        body_.run(sequence(repeat(trembling, tremble()), call([this] { add<Particles>("fallen_dust").setScale(2.4f); }),
                           eased(ease::in, together(scaleTo(down, Vec2{1.12f, 0.62f}), rotateTo(down, 7 * side_), moveBy(down, Vec2{0, -10}),
                                                    tintTo(down, Color::hex(0x4A3A34))))));
        // Gone after 2.2 s, against 1.2 s for the usual fall below; HeroField::die() counts on the
        // same times.
        run(sequence(delay(1700ms), fadeOut(500ms), call(std::move(gone))));
        return;
    }
    figure_.playOnce("die");
    add<Particles>("dust").setScale(1.3f);
    body_.run(eased(ease::out, moveTo(260ms, Vec2{-8 * side_, -4 * side_})));
    run(sequence(delay(700ms), fadeOut(500ms), call(std::move(gone))));
}

// Towards the right, over everybody's heads.
void HeroFigure::flyAway()
{
    // He doesn't fall, but this keeps others from making him act, flinch or stand still on the
    // way.
    isFalling_ = true;
    stopActions();
    body_.stopActions();
    bar_.setVisible(false);
    for (auto& [cause, spell] : spells_)
        if (spell)
            spell->remove();
    spells_.clear();
    // Shadow, ring and bar stay behind and fade. The dust is added only after this loop and so is
    // spared.
    for (const auto& child : children())
        if (child.get() != &body_)
            child->run(fadeOut(300ms));
    add<Particles>("fallen_dust").setScale(2);
    figure_.play("walk");
    figure_.lookLeft(false);
    constexpr Seconds flight = 1700ms;
    body_.run(eased(ease::in, together(moveBy(flight, Vec2{420, 760}), scaleTo(flight, 1.7f))));
    // He is only hidden here; removing him is left to the owner.
    run(sequence(delay(flight), hide()));
}

void HeroFigure::cheer()
{
    if (isFalling_)
        return;
    figure_.play("victory");
    // Goes on until another movement under the same tag takes over, such as a strike or a flinch.
    body_.run(forever(sequence(jumpBy(360ms, Vec2{}, 18), delay(240ms))), Striking);
}

// When the last foe of a wave has fallen, and after the blow that he may just have struck.
void HeroFigure::rejoice()
{
    constexpr Seconds blow = 250ms;
    // The body is first brought back to its place, so that the three jumps start from there and
    // not from a lunge.
    if (!isFalling_)
        body_.run(sequence(delay(blow), moveTo(80ms, Vec2{}), call([this] { act("victory"); }),
                           repeat(3, sequence(jumpBy(300ms, Vec2{}, 26), delay(40ms)))),
                  Striking);
}

void HeroFigure::setLife(float share)
{
    bar_.setPercent(100 * std::clamp(share, 0.f, 1.f));
}

void HeroFigure::setDark(bool isDark)
{
    // Stops the former tint first, so that after quick changes the last wish holds.
    stopActions(Darkening);
    run(tintTo(120ms, isDark ? Color::hex(0x616161) : Color{}), Darkening);
}

void HeroFigure::hold(int cause, std::string_view effect)
{
    if (isFalling_ || effect.empty())
        return;
    // An effect with the same cause is removed first, or it would stay on him with nothing left to
    // release it by.
    release(cause);
    auto& spell = add<Effect>(effect);
    spell.setAnchor({0.5f, 0.5f});
    constexpr float usual = 125;
    // Grows with tall figures only: a height of 250 gives 1.6, and anything up to 125 stays at
    // 0.8.
    spell.setScale(0.8f * std::max(1.f, height_ / usual));
    spell.setPosition({0, 0.5f * height_});
    spell.setOrder(-1);  // an aura: he himself stays to be seen
    spell.play("open", [&spell] { spell.loop("hold"); });
    spells_.insert_or_assign(cause, NodeRef<>{spell});
}

void HeroFigure::release(int cause)
{
    // Takes the entry out of the map in the same step. An unknown cause yields nothing, and the
    // effect may already be gone, so both are checked.
    if (const auto spell = spells_.extract(cause); spell && spell.mapped())
        spell.mapped()->remove();
}
