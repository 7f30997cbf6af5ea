#pragma once

#include "app/models/time/TimeInfo.h"
#include "engine/base/Scheduler.h"

#include <functional>
#include <memory>
#include <vector>

// Counts the seconds of a record down in place, once a second, and calls one listener at the end.
class TimerItem {
public:
    TimerItem() = default;
    TimerItem(const TimerItem&) = delete;
    TimerItem& operator=(const TimerItem&) = delete;

    // Any record with `remaining`: a time info, a shop, an offer.
    template <class Record>
    void start(std::shared_ptr<Record> record)
    {
        const std::int64_t seconds = record->remaining();
        startCounting(seconds, [record = std::move(record)](std::int64_t left) { record->set_remaining(left); });
    }

    // A gathering: what has been gathered rises with every second, up to the end.
    void start(TimeInfoPtr timeInfo, double resourcePerSecond);

    void stop();        // calls the listener, also when nothing was running
    void removeTime();  // tells nobody
    bool isRunning() const { return static_cast<bool>(tick_); }

    void addStopEventListener(std::function<void()> listener) { callback_ = std::move(listener); }
    void removeStopEventListener() { callback_ = nullptr; }

    static void stopTimers(const std::vector<TimerItem*>& timers);

private:
    using Write = std::function<void(std::int64_t left)>;

    void startCounting(std::int64_t seconds, Write write);
    void onTick();

    engine::Duration stoptime_{};
    Write write_;
    engine::Listener tick_;
    std::function<void()> callback_;
};
