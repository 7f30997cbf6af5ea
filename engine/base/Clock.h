#pragma once

#include <chrono>

namespace engine {

using Duration = std::chrono::nanoseconds;

// A steady time for everything that lasts, and the calendar's time beside it. A virtual clock stands still until it is
// moved; it begins at an hour, so that nothing can take "0" for "long ago" and be right by chance.
class Clock {
public:
    enum class Kind { Real, Virtual };
    explicit Clock(Kind kind = Kind::Real) : kind_(kind) {}

    bool isVirtual() const { return kind_ == Kind::Virtual; }
    Duration now() const;
    std::chrono::system_clock::time_point wall() const;

    void set(Duration now) { virtualNow_ = now; }

private:
    Kind kind_;
    Duration virtualNow_ = std::chrono::hours{1};
};

} // namespace engine
