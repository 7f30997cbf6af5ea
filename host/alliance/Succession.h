#pragma once

#include "host/core/Request.h"

namespace alliances {

// The player leaves his alliance, whatever his rank. The next one leads it; whoever was alone in it takes it with him.
void goAway(Request& request);

}
