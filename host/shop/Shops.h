#pragma once

#include "host/core/Request.h"

namespace shops {

// The rewards of all castle levels up to this one count as fetched.
void markCastleRewards(Request& request, int lv);

}
