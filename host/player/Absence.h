#pragma once

#include "host/core/Request.h"

// Absence: players who don't come any more.
namespace absence {

HostTime length(const Request& player);  // since he was here last
// Somebody who has tried the game and let it be keeps no place that others need. If he comes back, he finds a new one.
bool hasGivenUp(const Request& player);

}
