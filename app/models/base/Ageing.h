#pragma once

#include "engine/base/Scheduler.h"

#include <chrono>
#include <optional>

// The age of a cache of what others are like: they rise, change their names and move, and nobody tells everybody. Whoever shows
// it asks anew once it is old, and shows what he knows until the answer comes.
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
