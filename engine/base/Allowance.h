#pragma once

#include "engine/base/Clock.h"

#include <algorithm>

namespace engine {

// A rate limit: lets somebody do so many things at once, and from then on so many a second.
class Allowance {
public:
    Allowance(double atOnce, double perSecond) : atOnce_(atOnce), perSecond_(perSecond), left_(atOnce) {}

    double left(Duration now) const { return std::min(atOnce_, left_ + perSecond_ * std::chrono::duration<double>(now - seen_).count()); }
    bool has(Duration now) const { return left(now) >= 1; }
    bool isWhole(Duration now) const { return left(now) >= atOnce_; }
    bool take(Duration now)
    {
        const bool may = has(now);
        spend(now, may);
        return may;
    }
    // May be more than there is: then it takes so much longer until there is something again.
    void spend(Duration now, double amount)
    {
        left_ = left(now) - amount;
        seen_ = now;
    }

private:
    double atOnce_;
    double perSecond_;
    double left_;
    Duration seen_{};
};

} // namespace engine
