#pragma once

#include "host/core/Request.h"

// Notes that lords whom nobody plays leave on the boards of their alliances.
namespace notes {

void pinWeekly(const Request& request, std::int64_t alliance);  // if the last note is a week old

}
