#pragma once

#include "host/core/Request.h"

#include <chrono>

// How well a city does: its prosperity, and the fire that an enemy leaves behind.
namespace wall {

double prosperity(const Request& request);
// Sets the city on fire: it loses this much prosperity each minute until the fire ends or is put out.
void burn(Request& request, int strength, int lossPerMinute, std::chrono::seconds length);

}
