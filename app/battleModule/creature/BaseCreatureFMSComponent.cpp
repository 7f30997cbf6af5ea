/*
 * Plays a creature's acts on a 3D actor that it only refers to. An act sets the state, which picks
 * the animation, and runs a movement or a timed sequence that ends with endAct(). Strikes go from
 * component to component: each target found takes the damage, turns towards the creature named in
 * the blow and gets an effect at its place.
 */
#include "app/battleModule/creature/BaseCreatureFMSComponent.h"

#include "app/battleModule/creature/CreatureFactory.h"
#include "app/constant/BattleViewDefine.h"
#include "engine/base/Log.h"
#include "engine/effect/Particles.h"
#include "engine/node/Action.h"

#include <algorithm>

using enum CreatureEvent;
using enum CreatureState;

namespace {

constexpr Seconds actorFrame{BattleConfig::FRAME_PER_TIME};
constexpr Vec3 overTheHead{0, 50, 0};

}

BaseCreatureFMSComponent::BaseCreatureFMSComponent(Actor3d& host, std::shared_ptr<CreatureVO> vo, Finder getPlayerByIndex)
    : CreaturePlayer(std::move(vo), std::move(getPlayerByIndex)), host_(host)
{
    setStateType(STATE_IDLE);
}

void BaseCreatureFMSComponent::setStateType(CreatureState state)
{
    // Death is final, so an animation that ends late can't bring the creature back to idle.
    // Walking while walking is ignored to keep the steps going; any other state starts its
    // animation afresh, even if repeated.
    if (state_ == STATE_DEATH || (state == STATE_WALK && state_ == STATE_WALK))
        return;
    state_ = state;
    const auto once = [this](std::string_view action) { host_.getSprite3d().playOnce(action, [this] { setStateType(STATE_IDLE); }); };
    switch (state) {
    case STATE_IDLE: host_.playAnimation3D(ActionDefine::idle, true); return;
    case STATE_WALK: host_.playAnimation3D(ActionDefine::walk, true); return;
    case STATE_ATTACK: return once(ActionDefine::attack);
    case STATE_ATTACKED: return once(ActionDefine::attacked);
    case STATE_DEATH: host_.playAnimation3D(ActionDefine::death); return;
    default: engine::logError("error creature state {}", nameOf(state));
    }
}

void BaseCreatureFMSComponent::walk(const CreatureAct& act)
{
    // Here the position is a place on the field, not a way, so the distance is taken from where
    // the host stands.
    vo_->line = int(act.pos.y) * direction();
    setStateType(STATE_WALK);
    const float way = (act.pos - host_.place()).length();
    host_.setGesture(act.pos, Seconds{way / std::max(1e-3, vo_->speed)}, [this] { endAct(); });
}

void BaseCreatureFMSComponent::face(int index)
{
    // An index that leads to no creature of this kind leaves the facing as it is.
    if (const auto* const other = dynamic_cast<const BaseCreatureFMSComponent*>(player(index)))
        host_.setFacing(other->place() - host_.place());
}

void BaseCreatureFMSComponent::attack(const CreatureAct& act)
{
    constexpr int untilTheBlow = 20, afterIt = 15;
    setStateType(STATE_ATTACK);
    const int first = act.targets.empty() ? 0 : act.targets.front();
    face(first);
    const auto* const target = dynamic_cast<const BaseCreatureFMSComponent*>(player(first));
    Node* const field = host_.parent();
    // Without a bow, a target or a field the blow falls after 20 frames, and the act ends 15
    // frames later.
    if (!shoots() || !target || !field) {
        run(sequence(delay(actorFrame * untilTheBlow), call([this, act] { strike(act); }), delay(actorFrame * afterIt), call([this] { endAct(); })));
        return;
    }
    constexpr Seconds flight{0.5};
    auto& arrow = CreatureFactory::add<Actor3d>(*field, "creatureSkill", CreatureVO::get("arrow"), field, "Ranged_Arrow");
    arrow.setPlace(host_.place() + overTheHead);
    arrow.getSprite3d().setRotation(target->place().x < host_.place().x ? -90 : 90);  // the picture points upwards
    // The arrow removes itself on arrival. It flies to where the target stands now and doesn't
    // follow it.
    arrow.setGesture(target->place() + overTheHead, flight, [&arrow] { arrow.remove(); }, Actor3d::Flight::line, true);
    // Waits as long as the arrow flies, so blow and arrival fall together. Only the first target
    // is shot at, but strike() hits them all.
    run(sequence(delay(flight), call([this, act] {
                     strike(act);
                     endAct();
                 })));
}

void BaseCreatureFMSComponent::strike(const CreatureAct& act)
{
    for (const int index : act.targets)
        if (auto* const target = dynamic_cast<BaseCreatureFMSComponent*>(player(index))) {
            target->attacked(act);
            showHit(target->place());
        }
}

void BaseCreatureFMSComponent::showHit(Vec3 place)
{
    constexpr int stays = 360;
    if (!host_.parent())
        return;
    // The effect hangs on a body of its own in the field, so it stays where the blow fell even if
    // the target moves on. Removing that body takes the effect with it.
    auto& spot = CreatureFactory::add<Body>(*host_.parent(), "emptyNode", CreatureVO::get("effect"));
    spot.setPlace(place);
    CreatureFactory::add(spot, "effect", CreatureVO::get("effect"), nullptr, "EffectTest");
    spot.run(sequence(delay(actorFrame * stays), removeSelf()));
}

void BaseCreatureFMSComponent::attacked(const CreatureAct& blow)
{
    // Set before the hit points change, so that death has the last word. As in the flat creature,
    // damage is added and a loss is negative.
    setStateType(STATE_ATTACKED);
    vo_->hp += blow.damage;
    if (!isLive())
        setStateType(STATE_DEATH);
    face(blow.index);
}
