#pragma once

#include "app/logic/world/Tile.h"
#include "host/core/Request.h"

#include <cstdint>

namespace scouts {

std::int64_t priceOf(const Request& request, const Tile& target);  // in silver, for a ride from the own city

}
