#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "engine/base/Clock.h"
#include "engine/base/Signal.h"

namespace engine {

// Everything that happens later. Timers run in the order of their times, each ends with its handle.
// The client has one scheduler (see below); a host takes its own, so that it can live on a thread of its own.
class Scheduler {
public:
    explicit Scheduler(Clock::Kind kind = Clock::Kind::Real) : clock_(kind) {}

    Listener every(Duration interval, std::function<void()> call);
    Listener after(Duration delay, std::function<void()> call);
    Listener eachFrame(std::function<void(Duration sinceLast)> call) { return frames_.connect(std::move(call)); }

    // From any thread: runs `call` on the scheduler's thread at its next update.
    void post(std::function<void()> call);
    void whenPosted(std::function<void()> wake);  // called on the posting thread: wakes a loop that sleeps

    // One frame in real time: what was posted, what is due, then the per-frame updates.
    void update();

    // Virtual time only: moves on by `span`, frame by frame where somebody needs frames, else from timer to timer.
    void advance(Duration span);

    const Clock& clock() const { return clock_; }
    Duration now() const { return clock_.now(); }
    bool needsFrames() const { return frames_.hasListeners(); }
    std::optional<Duration> nextTimer() const;

private:
    struct Timer {
        Duration interval{};  // zero: runs once
        std::function<void()> call;
    };
    using Queue = std::multimap<Duration, std::weak_ptr<Timer>>;

    Listener add(Duration delay, Duration interval, std::function<void()> call);
    void runPosted();
    void runDue(Duration until);
    bool hasWork();

    Clock clock_;
    Queue timers_;
    Signal<Duration> frames_;
    std::optional<Duration> lastFrame_;
    std::mutex postedMutex_;
    std::vector<std::function<void()>> posted_;
    std::function<void()> wake_;
};

// The client's scheduler. A test replaces it by one in virtual time before anything uses it.
Scheduler& scheduler();
void useScheduler(std::unique_ptr<Scheduler> replacement);

} // namespace engine
