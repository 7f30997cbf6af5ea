/*
 * Flies a bird in two alternating phases. A timer in next_ ends each phase and starts the other,
 * while every beat calls step, which changes the speed, and then steer, which turns the heading
 * and moves the bird. The flying phase draws a new point to head for; gliding keeps the last one
 * and only slows down.
 */
#include "app/core/Eagle.h"

#include "app/core/Chance.h"
#include "app/core/FunctionLib.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Pace.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float highestSpeed = 150;
constexpr float acceleration = 30;
constexpr float deceleration = 5;
constexpr int homeSize = 100;      // half a side, round the middle
constexpr int outside = 100;       // it may go so far beyond the edge

}

Eagle::Eagle() : Figure("eagle")
{
    Image& shadow = addChild(std::make_unique<Image>("shadow"), -1);
    shadow.setOpacity(0.6f);
    shadow.setPosition({-20, -70});
    keep(onBeat([this](Seconds time) { step(time); }));
}

void Eagle::onEnter()
{
    Figure::onEnter();
    // The first flight starts here and not in the constructor, because beginFly reads the parent's
    // size. A bird that enters again keeps its state.
    if (state_ == Actor2dStateType::default_)
        setStateType(Actor2dStateType::fly);
}

void Eagle::setStateType(Actor2dStateType state)
{
    state_ = state;
    if (state == Actor2dStateType::fly)
        beginFly();
    else if (state == Actor2dStateType::detect)
        beginDetect();
}

void Eagle::switchAfter(int seconds, Actor2dStateType state)
{
    next_ = scheduler().after(std::chrono::seconds{seconds}, [this, state] { setStateType(state); });
}

void Eagle::beginDetect()
{
    play("glide");
    setSpeed(0.4f);
    switchAfter(drawNumber(4, 8), Actor2dStateType::fly);
}

void Eagle::beginFly()
{
    play("fly");
    setSpeed(1);
    const Size land = parent()->size();
    const Vec2 here = position();
    const bool isLost = here.x < 0 || here.y < 0 || here.x > land.width || here.y > land.height;
    // On a side of 1000, a lost bird draws from 400 to 600, and any other from -100 to 1100.
    const auto coordinate = [&](float length) {
        return float(isLost ? drawNumber(int(length / 2) - homeSize, int(length / 2) + homeSize) : drawNumber(-outside, int(length) + outside));
    };
    isWavering_ = !isLost && drawNumber(1, 2) == 2;
    // Degrees a second. A draw of 0 keeps the bird on its old heading for the whole phase.
    turnSpeed_ = isLost ? 60 : float(drawNumber(0, 50));
    const float x = coordinate(land.width);
    const float y = coordinate(land.height);
    targetHeading_ = functionCommon::GET_DEGRESS(here, {x, y});
    switchAfter(isLost ? drawNumber(5, 10) : drawNumber(3, 5), Actor2dStateType::detect);
}

void Eagle::step(Seconds time)
{
    const auto passed = float(time.count()) * paceOf(*this);
    if (!isRunning() || passed == 0)
        return;
    if (state_ == Actor2dStateType::fly) {
        // From rest it takes 5 s to reach 150. A glide of 8 s costs at most 40 of that, so the
        // bird doesn't stop between phases at full speed.
        speed_ = std::min(speed_ + acceleration * passed, highestSpeed);
        sinceChange_ += passed;
        if (isWavering_ && sinceChange_ >= 1) {
            sinceChange_ = 0;
            targetHeading_ += float(drawNumber(-1, 1)) * 10;
        }
    } else {
        speed_ = std::max(speed_ - deceleration * passed, 0.0f);
    }
    steer(passed);
}

void Eagle::steer(float time)
{
    const float ahead = targetHeading_ - heading_;
    const float turn = turnSpeed_ * time;
    // The clamp stops the turn at the target: at 60 degrees a second, a beat of 0.1 s turns by 6
    // degrees at most.
    heading_ += std::clamp(ahead, -turn, turn);
    const float angle = heading_ * std::numbers::pi_v<float> / 180;
    const Vec2 way{std::cos(angle), std::sin(angle)};
    lookTo(way);
    setPosition(position() + way * (speed_ * time));
}
