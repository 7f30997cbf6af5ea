#pragma once

#include "app/battleModule/creature/CreatureEvents.h"
#include "app/core/Actor3d.h"

// Drives an actor on a stage, of which it is a child:
//
//     auto& soldier = actor.add<BaseCreatureFMSComponent>(actor, vo, [&](int index) { return players[index]; });
//     soldier.playEvent({{.type = CREATURE_WALK, .pos = {100, 0, 0}}, {.type = CREATURE_END}});
class BaseCreatureFMSComponent final : public Node, public CreaturePlayer {
public:
    BaseCreatureFMSComponent(Actor3d& host, std::shared_ptr<CreatureVO> vo, Finder getPlayerByIndex);

    void attacked(const CreatureAct& blow) override;
    void setStateType(CreatureState state) override;
    Vec3 place() const { return host_.place(); }

private:
    void walk(const CreatureAct& act) override;
    void attack(const CreatureAct& act) override;
    void strike(const CreatureAct& act);
    void showHit(Vec3 place);
    void face(int index);

    Actor3d& host_;
};
