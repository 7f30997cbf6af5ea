#pragma once

#include "host/world/World.h"

// How a kingdom's map is filled, and with whom.
namespace kingdom {

Tile firstCity(const Request& request, int kingdom);
bool isOpenLand(const Request& request, const Tile& tile);  // something may stand there

// A kingdom is made for its first city. It stands when its throne does.
bool stands(const Request& request, int kingdom);
void found(const Request& request, int kingdom);  // unless it stands

// Gives a city its place, near the one that came before it.
Tile settle(Request& request, int kingdom);
// The same for a new lord, with something small to fight and to gather around him.
Tile settleNewcomer(Request& request, int kingdom);

}
