#pragma once

#include "host/core/Request.h"

#include <vector>

// Goods that members have asked their alliance for.
namespace goodsRequests {

std::vector<int> of(const Request& request);  // the kinds that this player still waits for

}
