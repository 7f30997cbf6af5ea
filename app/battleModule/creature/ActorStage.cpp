/*
 * Keeps a list of weak references to the actors on a stage and finds them by their number. Dead
 * references may stay in it until the next actor is added, so every search has to cope with them.
 */
#include "app/battleModule/creature/ActorStage.h"

#include "app/battleModule/creature/CreatureFactory.h"

#include <algorithm>

namespace {

int indexOf(const Node* actor)
{
    // 0 means no number: the actor is gone or is no Creature. The searches therefore never match
    // 0.
    const auto* const creature = dynamic_cast<const Creature*>(actor);
    return creature ? creature->get_g_index() : 0;
}

}

Node& ActorStage::addCreature(NodePtr<> creature, int order)
{
    Node& added = ground().addChild(std::move(creature), order);
    addActor(added);
    return added;
}

void ActorStage::removeCreature(Node& creature)
{
    // Comes first because the number is still read from the creature here.
    removeActor(creature);
    creature.remove();
}

void ActorStage::addActor(Node& actor)
{
    std::erase_if(actor_map_, [](const NodeRef<>& gone) { return !gone; });
    actor_map_.emplace_back(actor);
}

void ActorStage::removeActor(const Node& actor)
{
    const int index = indexOf(&actor);
    const auto found = std::ranges::find_if(actor_map_, [index](const NodeRef<>& other) { return index != 0 && indexOf(other.get()) == index; });
    if (found != actor_map_.end())
        actor_map_.erase(found);
}

Node* ActorStage::getActorByGIndex(int g_index) const
{
    for (const NodeRef<>& actor : actor_map_)
        if (g_index != 0 && indexOf(actor.get()) == g_index)
            return actor.get();
    return nullptr;
}

std::vector<Node*> ActorStage::actors() const
{
    std::vector<Node*> standing;
    for (const NodeRef<>& actor : actor_map_)
        if (actor)
            standing.push_back(actor.get());
    return standing;
}
