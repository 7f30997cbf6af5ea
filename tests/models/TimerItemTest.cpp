/*
 * Checks TimerItem on a virtual clock, and the sums by which PushSchedule finds the seconds to a
 * reminder or a slot. The timer writes into the shared record it was started with, so the tests
 * read the record itself after moving the clock.
 */
#include "app/models/push/PushSchedule.h"
#include "app/models/time/TimerItem.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

// Puts a virtual scheduler in place for one test and gives it up at the end. It is declared before
// the timers, so that they are destroyed while the scheduler still stands.
struct VirtualTime {
    VirtualTime() { engine::useScheduler(std::make_unique<engine::Scheduler>(engine::Clock::Kind::Virtual)); }
    ~VirtualTime() { engine::useScheduler(nullptr); }
    void advance(engine::Duration span) { engine::scheduler().advance(span); }
};

TimeInfoPtr countdown(std::int64_t seconds)
{
    auto timeInfo = std::make_shared<TimeInfo>();
    timeInfo->set_remaining(seconds);
    return timeInfo;
}

} // namespace

TEST_CASE("a countdown runs in the record itself and ends once")
{
    VirtualTime time;
    const TimeInfoPtr record = countdown(10);
    int ends = 0;
    TimerItem timer;
    timer.addStopEventListener([&] { ++ends; });
    timer.start(record);

    CHECK(record->remaining() == 10);
    time.advance(1s);
    CHECK(record->remaining() == 9);
    time.advance(8s);
    CHECK(record->remaining() == 1);
    CHECK(ends == 0);
    // One second is left and five pass: the countdown stops at 0 instead of going to -4, and the
    // end is told once.
    time.advance(5s);
    CHECK(record->remaining() == 0);
    CHECK(ends == 1);
}

TEST_CASE("a gathering rises with its countdown up to the whole")
{
    VirtualTime time;
    const TimeInfoPtr record = countdown(10);
    TimerItem timer;
    timer.start(record, 2);
    time.advance(3s);
    // Two a second for three seconds make 6. Later it stops at 10 * 2 = 20, although 23 seconds
    // have passed.
    CHECK(record->resource() == 6);
    time.advance(20s);
    CHECK(record->resource() == 20);
}

TEST_CASE("a timer may be destroyed by whoever hears of its end")
{
    VirtualTime time;
    auto timer = std::make_unique<TimerItem>();
    // The listener destroys the timer from within the timer's own call, so TimerItem may not touch
    // its members after telling of the end.
    timer->addStopEventListener([&] { timer.reset(); });
    timer->start(countdown(1));
    time.advance(2s);
    CHECK(!timer);
}

TEST_CASE("a cancelled countdown tells nobody, and a new start leaves the old record alone")
{
    VirtualTime time;
    const TimeInfoPtr first = countdown(10);
    const TimeInfoPtr second = countdown(20);
    int ends = 0;
    TimerItem timer;
    timer.addStopEventListener([&] { ++ends; });
    timer.start(first);
    time.advance(2s);
    // The first record keeps its 10 - 2 = 8 from here on, and changing over doesn't count as an
    // end.
    timer.start(second);
    time.advance(3s);
    CHECK(first->remaining() == 8);
    CHECK(second->remaining() == 17);
    timer.removeTime();
    time.advance(60s);
    CHECK(second->remaining() == 17);
    CHECK(ends == 0);
}

TEST_CASE("reminders fall on ten in the morning, slots on their own hour")
{
    const auto at = [](int hour, int minute, int second) {
        std::tm time{};
        time.tm_hour = hour;
        time.tm_min = minute;
        time.tm_sec = second;
        return time;
    };
    // The reminder is for ten o'clock on the next calendar day: 1:29:45 to midnight and ten hours
    // more are 41385 seconds. At nine in the morning it is therefore 25 hours away, not one.
    CHECK(PushSchedule::secondsToReminder(1, at(22, 30, 15)) == 41385);
    CHECK(PushSchedule::secondsToReminder(1, at(10, 0, 0)) == 86400);
    CHECK(PushSchedule::secondsToReminder(1, at(9, 0, 0)) == 90000);
    constexpr int hour = 3600;
    // At 9:30 the slot of eight has passed, so it is 22.5 hours to the next. At 8:30 its hour is
    // still running, which gives no positive wait.
    CHECK(PushSchedule::secondsToSlot(8 * hour, 9 * hour + 1800) == 81000);
    CHECK(PushSchedule::secondsToSlot(8 * hour, 8 * hour + 1800) <= 0);
    CHECK(PushSchedule::secondsToSlot(8 * hour, 7 * hour) == 3600);
}
