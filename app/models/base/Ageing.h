#pragma once

#include "engine/base/Scheduler.h"

#include <chrono>
#include <optional>

// Others rise, change their names and move, and nobody tells everybody. So what is known of them grows old: whoever shows it
// asks anew then, and shows what he knows until the answer comes.
//
//     if (known.age.isOld())
//         ask(player);  // begins with known.age.renew()
class Ageing {
public:
    bool isOld() const { return !since_ || engine::scheduler().clock().now() >= *since_ + lifetime; }
    void renew() { since_ = engine::scheduler().clock().now(); }  // asked for just now, or told

private:
    static constexpr std::chrono::minutes lifetime{1};

    std::optional<engine::Duration> since_;
};
