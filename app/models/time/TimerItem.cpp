#include "app/models/time/TimerItem.h"

#include <algorithm>
#include <chrono>

using namespace std::chrono_literals;

namespace {

// It goes on while the device sleeps, as the host's does, and nobody sets it.
engine::Duration deviceNow()
{
    return engine::scheduler().clock().now();
}

} // namespace

void TimerItem::start(TimeInfoPtr timeInfo, double resourcePerSecond)
{
    const std::int64_t seconds = timeInfo->remaining();
    const double atTheEnd = timeInfo->resource() + static_cast<double>(seconds) * resourcePerSecond;
    startCounting(seconds, [=](std::int64_t left) {
        timeInfo->set_remaining(left);
        timeInfo->set_resource(atTheEnd - static_cast<double>(left) * resourcePerSecond);
    });
}

void TimerItem::startCounting(std::int64_t seconds, Write write)
{
    write_ = std::move(write);
    // Whatever a host says, nanoseconds have no room for more than some lives.
    constexpr std::int64_t longest = std::chrono::seconds{std::chrono::years{100}}.count();
    stoptime_ = deviceNow() + std::chrono::seconds{std::clamp<std::int64_t>(seconds, 0, longest)};
    tick_ = engine::scheduler().every(1s, [this] { onTick(); });
}

void TimerItem::onTick()
{
    // From the time of the end, so that a late tick is made up by the next.
    const auto left = std::chrono::ceil<std::chrono::seconds>(stoptime_ - deviceNow()).count();
    write_(std::max<std::int64_t>(left, 0));
    if (left <= 0)
        stop();
}

void TimerItem::stop()
{
    removeTime();
    // The listener may destroy this timer.
    if (const auto callback = callback_)
        callback();
}

void TimerItem::removeTime()
{
    tick_.end();
}

void TimerItem::stopTimers(const std::vector<TimerItem*>& timers)
{
    for (TimerItem* timer : timers)
        timer->stop();
}
