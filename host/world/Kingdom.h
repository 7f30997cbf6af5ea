#pragma once

#include "host/world/World.h"

// How a kingdom's map is filled, and with whom.
namespace kingdom {

Tile firstCity(int kingdom);

// Gives a new city its place, near the one that came before it, with something small to fight and to gather around it.
Tile settle(Request& request, int kingdom);

}
