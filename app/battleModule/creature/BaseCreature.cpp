/*
 * Shows a creature as a flat figure with effect layers behind and before it and two labels above.
 * Walking and attacking set a state, which picks the animation, and then run a timed sequence that
 * ends with endAct(). A blow reaches the other creature through strike() and attacked(), which
 * changes the hit points in the shared vo_ and may lead to the dying state.
 */
#include "app/battleModule/creature/BaseCreature.h"

#include "app/battleModule/creature/CreatureFactory.h"
#include "app/constant/BattleViewDefine.h"
#include "app/core/Shot.h"
#include "engine/base/Log.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <fmt/format.h>

using enum CreatureEvent;
using enum CreatureState;

namespace {

constexpr Seconds pictureFrame{BattleConfig::FRAME_PER_TIME};
constexpr float titleSize = 12, lifeAbove = 20;

// Points that a line of the field takes.
float BATTLE_PER_MOVE_PIX()
{
    constexpr float margin = 80;
    return (screen().size().height - margin) / BattleConfig::BATTLE_TOTAL_LINE;
}

}

BaseCreature::BaseCreature(std::shared_ptr<CreatureVO> vo, Finder getPlayerByIndex)
    : CreaturePlayer(std::move(vo), std::move(getPlayerByIndex)),
      backEffects_(add<Node>()),
      body_(add<Figure>(vo_->name)),
      frontEffects_(add<Node>()),
      title_(add<Label>("", titleSize)),
      life_(add<Label>("", titleSize)),
      speed_(vo_->speed * BATTLE_PER_MOVE_PIX())
{
    using namespace BaseCreatureDefine;
    backEffects_.setOrder(ORDER_BACK_EFFECT);
    body_.setOrder(ORDER_BODY);
    frontEffects_.setOrder(ORDER_FRONT_EFFECT);
    title_.setOrder(ORDER_TITLE);
    life_.setOrder(ORDER_TITLE_HP);
    life_.setPosition({0, lifeAbove});
    setStateType(STATE_IDLE);
    // Adds nothing, but fills the label, and lets a creature that starts without life die at once.
    setHp(0);
}

void BaseCreature::setStateType(CreatureState state)
{
    // The same state again changes nothing, so a running animation is not restarted.
    if (state == state_)
        return;
    state_ = state;
    body_.stopActions();
    title_.setText(std::string{nameOf(state)});
    engine::logDebug("BaseCreature.state:{}", nameOf(state));
    switch (state) {
    case STATE_IDLE: body_.play("idle"); return;
    case STATE_WALK: body_.play("walk"); return;
    case STATE_ATTACK: body_.playOnce("attack"); return;
    case STATE_ATTACKED: return;
    case STATE_DIE:
        body_.play("die");
        title_.setColor(Color::hex(0xFF0000));
        return;
    default: engine::logError("error creature state {}", nameOf(state));
    }
}

void BaseCreature::setHp(int change)
{
    // The change is added, so a blow that hurts carries a negative damage. The y in the label is
    // the one at this moment and doesn't follow a later walk.
    vo_->hp += change;
    life_.setText(fmt::format("hp:{}y{:.0f}", vo_->hp, position().y));
    if (!isLive())
        setStateType(STATE_DIE);
}

void BaseCreature::attacked(const CreatureAct& blow)
{
    // Must come before setHp, so that dying replaces the attacked state and not the other way
    // round.
    setStateType(STATE_ATTACKED);
    setHp(blow.damage);
}

void BaseCreature::walk(const CreatureAct& act)
{
    // The position is a way from here, not a place: x in points, y in lines, turned by the
    // direction.
    const Vec2 way{act.pos.x, act.pos.y * BATTLE_PER_MOVE_PIX() * float(direction())};
    setStateType(STATE_WALK);
    if (way.x != 0)
        body_.lookTo(way);
    // A way of 100 points at speed 50 takes two seconds. The lower bound keeps a speed of zero
    // from dividing by zero.
    run(sequence(moveBy(Seconds{way.length() / std::max(1e-3, speed_)}, way), call([this] { endAct(); })));
}

void BaseCreature::attack(const CreatureAct& act)
{
    constexpr int untilTheBlow = 7, afterIt = 2;
    setStateType(STATE_ATTACK);
    const auto* const target = act.targets.empty() ? nullptr : dynamic_cast<const BaseCreature*>(player(act.targets.front()));
    if (!shoots() || !target || !parent()) {
        // Also the way for a shooter without a target or a parent. The act is captured by copy,
        // since the calls run after this method has returned.
        run(sequence(delay(pictureFrame * untilTheBlow), call([this, act] { strike(act); }), delay(pictureFrame * afterIt),
                     call([this] { endAct(); })));
        return;
    }
    const Shot shot{.model = "Ranged_Arrow", .from = position(), .to = target->position()};
    shoot(*parent(), shot);
    run(sequence(delay(shot.time), call([this, act] {
                     strike(act);
                     endAct();
                 })));
}

// Only the first one is hit.
void BaseCreature::strike(const CreatureAct& act)
{
    constexpr int stays = 360;
    // Looked up anew by its index when the blow falls, so no pointer has to outlast the delay.
    auto* const target = act.targets.empty() ? nullptr : dynamic_cast<BaseCreature*>(player(act.targets.front()));
    if (!target)
        return;
    target->attacked(act);
    Node& hit = CreatureFactory::add(target->getFrontEffectLayer(), "effect", CreatureVO::get("effect"), nullptr, "EffectTest");
    hit.run(sequence(delay(pictureFrame * stays), removeSelf()));
}
