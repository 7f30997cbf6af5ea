#pragma once

#include "engine/base/Scheduler.h"
#include "engine/using.h"

#include <chrono>
#include <cstdint>
#include <functional>

// Takes a shown number to a new value in ten quick steps, the last ones slower. A new run takes the place of the old one.
class NumberRun {
public:
    using Seconds = std::chrono::duration<double>;
    static constexpr Seconds usualTime{0.9};

    void start(std::int64_t from, std::int64_t to, Seconds time, std::function<void(std::int64_t)> show);
    void stop() { next_.end(); }

private:
    void step(int index);

    std::int64_t from_ = 0;
    std::int64_t to_ = 0;
    Seconds time_{};
    std::function<void(std::int64_t)> show_;
    Listener next_;
};
