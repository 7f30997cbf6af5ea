#include "engine/base/Scheduler.h"

#include <bit>
#include <stdexcept>

namespace engine {

namespace {

constexpr Duration virtualFrame = std::chrono::milliseconds{33};
// Time moves on even when every call starts the next one without delay.
constexpr Duration shortestStep = std::chrono::milliseconds{1};

std::unique_ptr<Scheduler>& current()
{
    static std::unique_ptr<Scheduler> instance;
    return instance;
}

} // namespace

Listener Scheduler::every(Duration interval, std::function<void()> call)
{
    if (interval <= Duration::zero())
        throw std::invalid_argument("a repeating timer needs an interval");
    return add(interval, interval, std::move(call));
}

Listener Scheduler::after(Duration delay, std::function<void()> call)
{
    return add(delay, Duration::zero(), std::move(call));
}

Listener Scheduler::add(Duration delay, Duration interval, std::function<void()> call)
{
    // Who ended leaves an entry until its time comes, which may be in days. Now and then all of these go.
    if (timers_.size() >= 64 && std::has_single_bit(timers_.size()))
        std::erase_if(timers_, [](const auto& entry) { return entry.second.expired(); });
    auto timer = std::make_shared<Timer>(Timer{interval, std::move(call)});
    timers_.emplace(now() + std::max(delay, Duration::zero()), timer);
    return Listener{std::move(timer)};
}

void Scheduler::post(std::function<void()> call)
{
    const std::lock_guard lock{postedMutex_};
    posted_.push_back(std::move(call));
    if (wake_)
        wake_();
}

void Scheduler::whenPosted(std::function<void()> wake)
{
    const std::lock_guard lock{postedMutex_};
    wake_ = std::move(wake);
}

void Scheduler::runPosted()
{
    std::vector<std::function<void()>> calls;
    {
        const std::lock_guard lock{postedMutex_};
        calls.swap(posted_);
    }
    for (const auto& call : calls)
        guarded(call);
}

void Scheduler::runDue(Duration until)
{
    // What is added meanwhile for the same moment waits for the next update, or a timer of zero delay would spin.
    std::vector<Queue::node_type> due;
    while (!timers_.empty() && timers_.begin()->first <= until)
        due.push_back(timers_.extract(timers_.begin()));
    for (auto& entry : due) {
        const std::shared_ptr<Timer> timer = entry.mapped().lock();
        if (!timer)
            continue;
        if (timer->interval > Duration::zero()) {
            // After a long sleep a repeating timer goes on from now instead of catching up call by call.
            const Duration next = entry.key() + timer->interval;
            entry.key() = next > until ? next : until + timer->interval;
            timers_.insert(std::move(entry));
        }
        guarded(timer->call);
    }
}

void Scheduler::update()
{
    runPosted();
    const Duration time = now();
    runDue(time);
    const Duration sinceLast = time - lastFrame_.value_or(time);
    lastFrame_ = time;
    frames_.dispatch(sinceLast);
}

void Scheduler::advance(Duration span)
{
    if (!clock_.isVirtual())
        throw std::logic_error("only virtual time can be moved");
    const Duration end = now() + span;
    update();
    while (now() < end) {
        Duration next = end;
        if (const auto timer = nextTimer())
            next = std::min(next, std::max(*timer, now() + shortestStep));
        if (needsFrames())
            next = std::min(next, now() + virtualFrame);
        clock_.set(next);
        update();
    }
    // What the last moment set off at once still belongs to it, within reason.
    for (int round = 0; round < 10 && hasWork(); ++round)
        update();
}

bool Scheduler::hasWork()
{
    const std::lock_guard lock{postedMutex_};
    return !posted_.empty() || nextTimer().value_or(Duration::max()) <= now();
}

std::optional<Duration> Scheduler::nextTimer() const
{
    if (timers_.empty())
        return std::nullopt;
    return timers_.begin()->first;
}

Scheduler& scheduler()
{
    if (!current())
        current() = std::make_unique<Scheduler>();
    return *current();
}

void useScheduler(std::unique_ptr<Scheduler> replacement)
{
    current() = std::move(replacement);
}

} // namespace engine
