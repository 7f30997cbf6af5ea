#pragma once

#include "app/constant/WholeDefineNotice.h"
#include "engine/effect/Figure.h"
#include "engine/using.h"

// The bird over the city: it beats its wings towards some point, glides for a while, and turns home when it has left the
// parent's area. Its shadow runs along below it.
class Eagle final : public Figure {
public:
    Eagle();

    void setStateType(Actor2dStateType state);
    Actor2dStateType getStateType() const { return state_; }
    float speed() const { return speed_; }

protected:
    void onEnter() override;

private:
    void beginFly();
    void beginDetect();
    void switchAfter(int seconds, Actor2dStateType state);
    void step(Seconds time);
    void steer(float time);

    Listener next_;
    Actor2dStateType state_ = Actor2dStateType::default_;
    float heading_ = 0;  // degrees, anticlockwise from the right
    float targetHeading_ = 0;
    float turnSpeed_ = 10;
    float speed_ = 0;
    bool isWavering_ = false;  // changes its mind a little every second
    float sinceChange_ = 0;
};
