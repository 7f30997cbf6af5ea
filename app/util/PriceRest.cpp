/*
 * Starts a one-second pause when the same subject turns from free to priced, and ends it when the
 * subject changes or the price goes.
 */
#include "app/util/PriceRest.h"

#include "engine/base/Scheduler.h"

#include <utility>

bool PriceRest::mayPay(int what, bool hasPrice, std::function<void()> wake)
{
    const bool isSame = std::exchange(what_, what) == what;
    const bool hadPrice = std::exchange(hadPrice_, hasPrice);
    if (!isSame || !hasPrice)
        pause_.end();
    else if (!hadPrice)
        pause_ = engine::scheduler().after(std::chrono::seconds{1}, [this, wake = std::move(wake)] {
            pause_.end();
            wake();
        });
    // Another call with the same subject and price leaves a running pause alone.
    return !pause_;
}
