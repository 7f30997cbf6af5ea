#pragma once

#include <cstdint>

// The player's own alliance, for all who need no more of it.
namespace ownAlliance {

std::int64_t id();  // 0 for none

}
