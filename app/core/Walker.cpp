/*
 * Moves a figure along a route, one step a beat. walk replaces the route and its callback, step
 * uses the route up from the back, and rest runs a separate timer; halt drops all three.
 */
#include "app/core/Walker.h"

#include "engine/base/Scheduler.h"
#include "engine/node/Pace.h"

#include <algorithm>
#include <utility>

Walker::Walker(std::string_view figure, float speed) : Figure(figure), speed_(speed)
{
    keep(onBeat([this](Seconds time) { step(time); }));
}

void Walker::walk(std::vector<Vec2> way, std::function<void()> arrived)
{
    if (way.empty())
        way.push_back(position());  // he is there already, and says so on the next beat
    // Reversed so that a reached point comes off the back without moving the others.
    std::reverse(way.begin(), way.end());
    way_ = std::move(way);
    arrived_ = std::move(arrived);
    play("walk");
}

void Walker::halt()
{
    way_.clear();
    arrived_ = {};
    rest_.end();
    play("stand");
}

void Walker::rest(Seconds time, std::function<void()> goOn)
{
    rest_ = scheduler().after(std::chrono::duration_cast<Duration>(time), std::move(goOn));
}

void Walker::step(Seconds time)
{
    if (way_.empty() || !isRunning())
        return;
    const Vec2 ahead = way_.back() - position();
    const float stride = speed_ * float(time.count()) * paceOf(*this);
    lookTo(ahead);
    // Ten units ahead with a stride of 2 moves by a fifth of the way. The last stride is cut short
    // at the point.
    if (ahead.length() > stride) {
        setPosition(position() + ahead * (stride / ahead.length()));
    } else {
        setPosition(way_.back());
        way_.pop_back();
    }
    moved();
    if (way_.empty()) {
        play("stand");
        // Emptied before the call, because the callback may start a new walk and set arrived_
        // again.
        if (arrived_)
            std::exchange(arrived_, {})();
    }
}
