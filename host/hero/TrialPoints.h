#pragma once

#include "host/core/Request.h"

// Points for the skills of the trials: one player's, for all of his heroes. One comes back every ten minutes, up to a limit.
namespace trialPoints {

std::int64_t owned(const Request& request);
void use(Request& request, std::int64_t count);
void gain(Request& request, std::int64_t count);  // also beyond the limit

}
