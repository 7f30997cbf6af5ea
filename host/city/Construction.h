#pragma once

#include "host/city/HostCity.h"

namespace city {

// A newcomer's city with all that stands in it, as `Host::firstCity` wishes.
void found(Request& request);

// A building of this level stands at once: for gifts, tests and the first city.
std::int64_t place(const Request& request, int kind, int lv, int tag);

}
