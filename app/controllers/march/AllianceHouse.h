#pragma once

#include "engine/base/Signal.h"
#include "engine/node/Node.h"

// An alliance's houses, the hall of war and the market, show this to whoever belongs to none: what they are for, and
// the way into one.
void inviteToAlliance(engine::Node& screen, int building);

// A member who is sent away while he stands in such a house reads so, and then finds that instead of what was his friends'.
engine::Listener invitesWhoIsSentAway(int building);
