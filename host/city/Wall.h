#pragma once

#include "host/core/Request.h"

// How well a city does: its prosperity, and the fire that an enemy leaves behind.
namespace wall {

double prosperity(const Request& request);
// An enemy has set the city on fire: for half an hour it loses prosperity each minute, or until the fire is put out. Whoever
// falls again meanwhile loses more.
void burn(Request& request);

}
