#pragma once

#include "host/city/HostCity.h"

namespace city {

// A building of this level stands at once: for gifts, tests and the first city.
std::int64_t place(const Request& request, int kind, int lv, int tag);

}
