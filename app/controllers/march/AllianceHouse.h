#pragma once

#include "engine/node/Node.h"

// What the houses of an alliance, the hall of war and the market, show to whoever belongs to none: what they are for, and
// the way into one.
void inviteToAlliance(engine::Node& screen, int building);
