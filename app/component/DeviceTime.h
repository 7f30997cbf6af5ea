#pragma once

#include <cstdint>

std::int64_t deviceTime();  // seconds since 1970 by this device's clock
std::int64_t waitingTime();  // seconds by a clock that nobody sets: for whoever has to wait a while
