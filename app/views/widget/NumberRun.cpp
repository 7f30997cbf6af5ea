#include "app/views/widget/NumberRun.h"

#include <cmath>

namespace {

constexpr int steps = 10;

struct Point {
    double time;    // part of the time
    double change;  // part of the way
};

// On the curve through (0, 0), (0.25, 0.1), (0.25, 1) and (1, 1).
Point pointOf(int index)
{
    const double t = double(index) / (steps - 1);
    const double rest = 1 - t;
    const double first = 3 * rest * rest * t;
    const double second = 3 * rest * t * t;
    const double end = t * t * t;
    return {0.25 * first + 0.25 * second + end, 0.1 * first + second + end};
}

} // namespace

void NumberRun::start(std::int64_t from, std::int64_t to, Seconds time, std::function<void(std::int64_t)> show)
{
    from_ = from;
    to_ = to;
    time_ = time;
    show_ = std::move(show);
    step(1);
}

void NumberRun::step(int index)
{
    // The target itself comes with the last but one wait: nobody looks at a number that hardly moves.
    if (index == steps - 1) {
        next_.end();
        show_(to_);
        return;
    }
    const Seconds wait{(pointOf(index).time - pointOf(index - 1).time) * time_};
    next_ = scheduler().after(std::chrono::duration_cast<Duration>(wait), [this, index] { step(index + 1); });
    show_(from_ + std::llround(pointOf(index).change * double(to_ - from_)));
}
