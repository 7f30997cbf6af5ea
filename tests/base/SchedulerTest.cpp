/*
 * Drives a scheduler on a virtual clock, which moves when advance is called and then runs the
 * timers that fall due. Handles are kept in locals because a timer ends with its handle.
 */
#include "engine/base/Scheduler.h"

using namespace engine;
using namespace std::chrono_literals;

TEST_CASE("timers run in the order of their times and end with their handles")
{
    Scheduler scheduler{Clock::Kind::Virtual};
    std::string order;
    Listener everySecond = scheduler.every(1s, [&] { order += "tick "; });
    const Listener once = scheduler.after(2500ms, [&] {
        order += "once ";
        everySecond.end();
    });

    scheduler.advance(2s);
    CHECK(order == "tick tick ");
    // In these 10 seconds one timer runs, the one at 2.5; it ends everySecond before the tick at
    // 3.
    scheduler.advance(10s);
    CHECK(order == "tick tick once ");
}

TEST_CASE("a timer that starts itself again without delay doesn't stop time")
{
    Scheduler scheduler{Clock::Kind::Virtual};
    int runs = 0;
    Listener again;
    std::function<void()> restart = [&] {
        ++runs;
        again = scheduler.after(0s, restart);
    };
    restart();
    scheduler.advance(1s);
    // Getting here at all shows that advance returned.
    CHECK(runs > 1);
}

TEST_CASE("an error ends one call and nothing else")
{
    Scheduler scheduler{Clock::Kind::Virtual};
    std::string reported;
    setErrorHandler([&](const std::string& what) { reported = what; });
    int runs = 0;
    const Listener bad = scheduler.every(1s, [&] {
        ++runs;
        throw std::runtime_error("no such building");
    });
    scheduler.advance(3s);
    // The handler refers to reported, so it is taken away before that local goes.
    setErrorHandler(nullptr);
    CHECK(runs == 3);
    CHECK(reported == "no such building");
}
