#pragma once

#include "engine/node/Action.h"

#include <optional>

namespace engine {

// One direction of something that scrolls: a place between 0 and a limit, which a finger drags, which runs on by its momentum
// and which springs back from beyond its ends. Doubles, since a map is 135,000 units wide and must not jitter.
class ScrollAxis {
public:
    double offset() const { return offset_; }
    double limit() const { return limit_; }
    double goal() const { return glide_ ? glide_->to : offset_; }  // of a glide, else where it is
    void setLimit(double limit);
    void setBounces(bool bounces) { bounces_ = bounces; }
    void setBrakes(bool brakes) { brakes_ = brakes; }  // beyond an end; without them something else follows there
    void setTopSpeed(double speed) { topSpeed_ = speed; }
    void jumpTo(double offset);
    void shift(double way);  // the content grew before this place: nothing seems to move
    void glideTo(double offset, Seconds time, Easing easing = ease::out);

    void hold();  // a finger lies on it
    void drag(double way, Seconds time);
    void release();
    void stop()
    {
        speed_ = 0;
        glide_.reset();
    }

    bool step(Seconds time);  // false: it has come to rest
    bool isMoving() const;
    double speed() const { return speed_; }
    // -1 and 1 after somebody pulled beyond the beginning or the end, or ran into it, and it has come to rest there.
    int takeReachedEnd();

private:
    struct Glide {
        double from;
        double to;
        Seconds time;
        Easing easing;
        Seconds passed{};
    };
    double edge() const { return offset_ < 0 ? 0 : limit_; }
    bool isBeyond() const { return offset_ < 0 || offset_ > limit_; }

    double offset_ = 0;
    double limit_ = 0;
    double speed_ = 0;  // units a second
    double way_ = 0;    // dragged since the speed was last taken
    Seconds time_{};
    double topSpeed_ = 6000;
    std::optional<Glide> glide_;
    int reached_ = 0;
    bool bounces_ = true;
    bool brakes_ = true;
    bool held_ = false;
};

}  // namespace engine
