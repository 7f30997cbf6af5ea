#pragma once

#include <cstdint>

std::int64_t deviceTime();  // seconds since 1970 by this device's clock
