#pragma once

#include "engine/base/Clock.h"
#include "host/core/Request.h"

#include <optional>
#include <utility>

// The date of the machine, unless somebody sets it to another day while the program runs. A wrong day would put off for as
// long whatever repeats, and can't be taken back; so time then goes on as it would have, until the date is right again.
// `most` is what counts as setting it right.
class SoundDate {
public:
    HostTime at(HostTime shown, engine::Duration sinceStart, HostTime most = std::chrono::days{1});  // by a clock that nobody sets

    // Since this was last asked, has the date been set by more than a minute, and followed? Countdowns elsewhere don't follow.
    bool wasSet() { return std::exchange(wasSet_, false); }

private:
    std::optional<HostTime> start_;
    bool isOff_ = false;
    bool wasSet_ = false;
};
