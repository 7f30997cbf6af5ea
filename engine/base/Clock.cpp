#include "engine/base/Clock.h"

#include "engine/base/VirtualDay.h"

namespace engine {

namespace {
using namespace std::chrono;
constexpr system_clock::time_point virtualDay = sys_days{January / 5 / 2026};
constexpr system_clock::duration morning = 9h;
constexpr system_clock::duration nowAtFirst = 1h;
system_clock::duration firstHour = morning;
} // namespace

Duration Clock::now() const
{
    return isVirtual() ? virtualNow_ : duration_cast<Duration>(steady_clock::now().time_since_epoch());
}

system_clock::time_point Clock::wall() const
{
    return isVirtual() ? virtualDay + firstHour - nowAtFirst + duration_cast<system_clock::duration>(virtualNow_) : system_clock::now();
}

VirtualDay::VirtualDay(system_clock::duration hour) { firstHour = hour; }
VirtualDay::~VirtualDay() { firstHour = morning; }

} // namespace engine
