#include "engine/base/Clock.h"

namespace engine {

namespace {
using namespace std::chrono;
constexpr system_clock::time_point virtualBegin = sys_days{January / 5 / 2026} + 8h;
} // namespace

Duration Clock::now() const
{
    return isVirtual() ? virtualNow_ : duration_cast<Duration>(steady_clock::now().time_since_epoch());
}

system_clock::time_point Clock::wall() const
{
    return isVirtual() ? virtualBegin + duration_cast<system_clock::duration>(virtualNow_) : system_clock::now();
}

} // namespace engine
