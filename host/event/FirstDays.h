#pragma once

#include "host/core/Request.h"

namespace first_days {

// Newcomers are compared by the points of their achievements, so the sum is kept.
void addPoints(const Request& request, int points);

}
