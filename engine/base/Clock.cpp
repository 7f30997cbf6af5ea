/*
 * Tells the time from the machine or, for a virtual clock, from the value last set. There now()
 * and wall() move together, as both rest on virtualNow_. The hour of the day comes from firstHour,
 * which virtual clocks share and a VirtualDay changes while it lives.
 */
#include "engine/base/Clock.h"

#include "engine/base/VirtualDay.h"

#include <ctime>

namespace engine {

namespace {
using namespace std::chrono;
constexpr system_clock::time_point virtualDay = sys_days{January / 5 / 2026};
constexpr system_clock::duration morning = 9h;
constexpr system_clock::duration nowAtFirst = 1h;
system_clock::duration firstHour = morning;

// Goes on while the machine sleeps, as the world does.
Duration sinceStart()
{
#ifdef CLOCK_BOOTTIME
    timespec time{};
    if (clock_gettime(CLOCK_BOOTTIME, &time) == 0)
        return seconds{time.tv_sec} + nanoseconds{time.tv_nsec};
#endif
    return duration_cast<Duration>(steady_clock::now().time_since_epoch());
}
} // namespace

Duration Clock::now() const
{
    return isVirtual() ? virtualNow_ : sinceStart();
}

system_clock::time_point Clock::wall() const
{
    // With the first value, 1h, this is midnight + 9h - 1h + 1h: 09:00 UTC on 5 January 2026.
    return isVirtual() ? virtualDay + firstHour - nowAtFirst + duration_cast<system_clock::duration>(virtualNow_) : system_clock::now();
}

VirtualDay::VirtualDay(system_clock::duration hour)
{
    firstHour = hour;
}
VirtualDay::~VirtualDay()
{
    firstHour = morning;
}

} // namespace engine
