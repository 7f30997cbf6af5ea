#pragma once

#include "engine/node/Node.h"

namespace engine {

// How fast time passes for a node and everything below it: 2 shows a battle at double speed, 0 holds it still. Actions,
// effects, figures, particles and streaks keep to it. The paces of a node and its parents are multiplied.
void setPace(Node& node, float pace);
float paceOf(const Node& node);

}  // namespace engine
