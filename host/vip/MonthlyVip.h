#pragma once

#include "host/core/Request.h"

#include <cstdint>

// A VIP of its own for four weeks at a time. Gold that was bought meanwhile raises its level; each level has a gift to buy.
namespace monthlyVip {

void add(Request& request, std::int64_t gold);  // was bought

}
