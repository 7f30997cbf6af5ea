#pragma once

#include "host/core/Request.h"

#include <ctime>

// Lords sleep and have their evenings by the clock on the host's wall, as those who play on it do.
namespace wallClock {

inline HostTime read(HostTime time)
{
    const std::time_t seconds = std::chrono::floor<std::chrono::seconds>(time).count();
    std::tm date{};
    ::localtime_r(&seconds, &date);
    return time + std::chrono::seconds{date.tm_gmtoff};
}

inline std::int64_t day(HostTime time)
{
    return dayOf(read(time));
}

inline HostTime hour(HostTime time)  // since midnight
{
    return read(time) - std::chrono::days{day(time)};
}

inline bool isNight(HostTime time)
{
    return hour(time) < std::chrono::hours{7};
}

}
