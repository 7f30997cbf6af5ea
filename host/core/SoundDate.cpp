/*
 * Compares the shown date with a clock that nobody sets, by keeping in `start_` the date at which
 * that clock stood at zero.
 */
#include "host/core/SoundDate.h"

#include "engine/base/Log.h"

HostTime SoundDate::at(HostTime shown, engine::Duration sinceStart, HostTime most)
{
    const auto passed = std::chrono::duration_cast<HostTime>(sinceStart);
    if (!start_)
        start_ = shown - passed;
    const HostTime off = shown - passed - *start_;
    const bool wasOff = std::exchange(isOff_, std::chrono::abs(off) > most);
    if (!isOff_) {
        wasSet_ = wasSet_ || std::chrono::abs(off) > std::chrono::minutes{1};
        // Moving the start along keeps small corrections from adding up to a jump. While the date
        // is off it stays, so the way back is measured from the last good date.
        start_ = shown - passed;
        return shown;
    }
    if (!wasOff)
        engine::logError("the date has jumped by {} hours, so the world goes on without it. If it is right now, start anew.",
                         std::chrono::round<std::chrono::hours>(off).count());
    return *start_ + passed;
}
