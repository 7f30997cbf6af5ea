#pragma once

#include "engine/effect/Figure.h"
#include "engine/using.h"

#include <functional>
#include <vector>

// Somebody on foot or on horseback. All steps fall on the beat of the figures, so that the screen is drawn once for all.
class Walker : public Figure {
public:
    explicit Walker(std::string_view figure, float speed = 20);  // units a second

    // From where he stands, through all points.
    void walk(std::vector<Vec2> way, std::function<void()> arrived = {});
    void halt();  // where he is; nobody hears of an arrival
    // Waits without asking for frames, as actions would: most people stand most of the time.
    void rest(Seconds time, std::function<void()> goOn);
    void setSpeed(float speed) { speed_ = speed; }
    float speed() const { return speed_; }

protected:
    virtual void moved() {}  // after each step

private:
    void step(Seconds time);

    std::vector<Vec2> way_;  // what lies ahead, the next point last
    std::function<void()> arrived_;
    Listener rest_;
    float speed_;
};
