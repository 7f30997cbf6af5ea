/*
 * Plays one cast on a timer: the effects start, hurt is called when the blow falls, and at its end
 * the effects go and SkillEnd is called. The record has to be set before Star(), which uses its
 * stage unchecked.
 */
#include "app/battleModule/creature/SkillActor.h"

#include "app/battleModule/creature/ActorStage.h"
#include "engine/effect/Blow.h"
#include "engine/effect/Effect.h"
#include "engine/node/Action.h"

void SkillActor::Star()
{
    const ActorStage& stage = *record_.BattlePlayer;
    for (const int target : record_.TargetID)
        if (Node* const actor = stage.getActorByGIndex(target))
            add(*actor);
    // Also reached when targets were named but none of them is found on the stage.
    if (Node* const caster = stage.getActorByGIndex(record_.TriggerID); caster && made_.empty())
        add(*caster);
    const Blow blow = blowOf(record_.SkillName);
    run(sequence(delay(blow.falls), call([this] {
                     if (record_.hurt)
                         record_.hurt();
                 }),
                 delay(blow.ends - blow.falls), call([this] {
                     isOver_ = true;
                     removeAllActor();
                     if (record_.SkillEnd)
                         record_.SkillEnd();
                 })));
}

void SkillActor::add(Node& target)
{
    auto& effect = target.add<Effect>(record_.SkillName);
    effect.setOrder(1);
    effect.play();
    made_.emplace_back(effect);
}

void SkillActor::removeAllActor()
{
    // The list is emptied first, so a second call finds nothing; a reference whose node is already
    // gone is skipped.
    for (const NodeRef<>& node : std::exchange(made_, {}))
        if (node)
            node->remove();
}
