#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <vector>

// A stage knows its actors by the numbers that the factory gave them.
class ActorStage {
public:
    virtual ~ActorStage() = default;
    virtual Node& ground() = 0;  // on which they stand

    Node& addCreature(NodePtr<> creature, int order = 0);
    void removeCreature(Node& creature);
    // Only the list: whoever stands elsewhere.
    void addActor(Node& actor);
    void removeActor(const Node& actor);
    Node* getActorByGIndex(int g_index) const;
    std::vector<Node*> actors() const;  // in the order in which they came

private:
    std::vector<NodeRef<>> actor_map_;
};
