#pragma once

#include "engine/node/Action.h"
#include "engine/node/Node.h"

namespace engine {

// How fast time passes for a node and everything below it: 2 shows a battle at double speed, 0 holds it still. Actions,
// effects, figures, particles and streaks keep to it. The paces of a node and its parents are multiplied.
void setPace(Node& node, float pace);
float paceOf(const Node& node);

// A scene that nobody touches saves the device's strength: after five seconds it is drawn fifteen times a second at the
// most, after thirty it stands still, and so does whatever lies over it and would move for ever. Any touch ends both.
// `mayRest` says whether it may at the moment.
void letRest(Node& scene, std::function<bool()> mayRest);

// Something new is to be seen, such as a window that opens by itself: the scene wakes up for a few seconds.
void wakeUp();

enum class Rest : std::uint8_t { None, Calm, Still };
Rest rest();
void updateRest(Seconds untouched);  // by the program's loop, once a frame

}  // namespace engine
