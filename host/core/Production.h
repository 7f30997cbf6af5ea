#pragma once

#include "host/core/Request.h"

#include <span>

// The city's resources, which grow by themselves. An amount is worked out when somebody asks for it.
namespace production {

std::span<const int> resources();  // silver, food, wood, stone, ore
bool isResource(int object);

double amount(const Request& request, int resource);
void add(const Request& request, int resource, double count);

// Counts up to now with the old speed and goes on with the new one. The host calls it after every turn that changed
// something of a player, so no feature has to remember.
void refresh(const Request& request);

}
