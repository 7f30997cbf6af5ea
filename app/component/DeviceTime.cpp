/*
 * Reads both clocks through the engine's scheduler, so both follow whatever clock it holds, and
 * returns whole seconds.
 */
#include "app/component/DeviceTime.h"

#include "engine/base/Scheduler.h"

std::int64_t deviceTime()
{
    return std::chrono::system_clock::to_time_t(engine::scheduler().clock().wall());
}

std::int64_t waitingTime()
{
    return std::chrono::floor<std::chrono::seconds>(engine::scheduler().clock().now()).count();
}
