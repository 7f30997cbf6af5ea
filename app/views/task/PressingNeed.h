#pragma once

#include "engine/base/Clock.h"
#include "engine/base/Registry.h"

#include <string>

// Beside a feature: what does harm while it waits. The strip names it before any task; whoever has been there is left alone
// with it for a while.
//
//     const PressingNeed hunger{1, objectCateID::FOOD, [] { return isHungry() ? textOf("need_food") : std::string{}; }, [] { ... }};
struct PressingNeed : engine::Registry<PressingNeed> {
    PressingNeed(int order, int object, std::string (*text)(), void (*go)(), engine::Duration rest = std::chrono::minutes{30})
        : Registry(this, order), order(order), object(object), text(text), go(go), rest(rest)
    {}

    const int order;  // the lowest is named first
    const int object;  // whose picture it has
    std::string (*const text)();  // nothing while all is well
    void (*const go)();
    const engine::Duration rest;  // after he has been there

    static const PressingNeed* first();
    void answer() const;  // goes there

private:
    mutable engine::Duration quietUntil_{};
};
