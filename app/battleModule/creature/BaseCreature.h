/*
 * Declares the flat creature, which is a node in the scene and a CreaturePlayer at once. Acts
 * arrive through the overridden methods, and what they change shows in child nodes that the
 * constructor adds.
 */
#pragma once

#include "app/battleModule/creature/CreatureEvents.h"
#include "engine/node/Node.h"

namespace engine {
class Figure;
class Label;
}

// The same for a flat picture. Over it stands what it does and how it is.
class BaseCreature final : public Node, public CreaturePlayer {
public:
    BaseCreature(std::shared_ptr<CreatureVO> vo, Finder getPlayerByIndex);

    void attacked(const CreatureAct& blow) override;
    void setStateType(CreatureState state) override;
    void setHp(int change);

    const std::shared_ptr<CreatureVO>& getVO() const { return vo_; }
    double getSpeed() const { return speed_; }  // points a second
    void setSpeed(double speed) { speed_ = speed; }
    Figure& getBody() { return body_; }
    Node& getBackEffectLayer() { return backEffects_; }
    Node& getFrontEffectLayer() { return frontEffects_; }

private:
    void walk(const CreatureAct& act) override;
    void attack(const CreatureAct& act) override;
    void strike(const CreatureAct& act);

    // These refer to children of this node. They are initialised in this order, ahead of the
    // constructor's body, which uses them.
    Node& backEffects_;
    Figure& body_;
    Node& frontEffects_;
    Label& title_;
    Label& life_;
    double speed_;
};
