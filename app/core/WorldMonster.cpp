/*
 * Keeps a monster strolling round a centre, which is its position when first asked for. The loop
 * runs through callbacks: stroll picks a point and rests, then walks there, and the arrival
 * strolls again. Halting breaks the loop, as both the wait and the arrival are dropped;
 * restartAction begins it anew, and goBackCenterAndAttack ends it with an attack at the centre.
 */
#include "app/core/WorldMonster.h"

#include "app/core/Chance.h"
#include "engine/base/Scheduler.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr float strollSpeed = 5;

}

WorldMonster::WorldMonster(std::string_view figure) : Walker(figure, strollSpeed) {}

void WorldMonster::onEnter()
{
    Walker::onEnter();
    if (needMove_ && !centre_)
        rest({}, [this] { stroll(); });  // when it has been put in its place
}

Vec2 WorldMonster::centre()
{
    if (!centre_)
        centre_ = position();
    return *centre_;
}

// What its kind can't do leaves it doing what it did.
void WorldMonster::setStateType(WorldMonsterStateType state)
{
    if (state == state_ && state == WorldMonsterStateType::death)
        return;  // it would stand up to fall again
    state_ = state;
    switch (state) {
    case WorldMonsterStateType::idle: play("idle"); break;
    case WorldMonsterStateType::walk: play("walk_slow"); break;
    case WorldMonsterStateType::attack: play("attack"); break;
    case WorldMonsterStateType::death:
        // The halt has to come first: it plays "stand", which would otherwise replace the fall.
        halt();
        playOnce("death");
        break;
    }
}

void WorldMonster::setNeedMove(bool needMove)
{
    needMove_ = needMove;
    if (!needMove)
        halt();
}

void WorldMonster::setIsRepeatAction(bool isRepeat)
{
    guard_.end();
    if (!isRepeat)
        return;
    // Strolling stays off when the repetition is ended later; setNeedMove has to allow it again.
    setNeedMove(false);
    guard_ = scheduler().every(3s, [this] {
        if (state_ == WorldMonsterStateType::idle)
            setStateType(WorldMonsterStateType::attack);
        else if (state_ == WorldMonsterStateType::attack)
            setStateType(WorldMonsterStateType::idle);
    });
}

Vec2 WorldMonster::drawPoint()
{
    const auto x = float(drawNumber(0, int(range.x)));
    // The points lie on the edge of a diamond, so range.x must be above 0. With a range of 100 by
    // 40, an x of 25 gives a y of 30.
    const float y = range.y * (1 - x / range.x);
    return {drawNumber(0, 1) ? x : -x, drawNumber(0, 1) ? y : -y};
}

void WorldMonster::stroll()
{
    // Not just a step, if that can be helped.
    Vec2 target = centre() + drawPoint();
    // After ten more draws the last point is taken, however near it is.
    for (int draws = 1; draws <= 10 && (target - position()).length() < range.y / 2; ++draws)
        target = centre() + drawPoint();
    rest(Seconds{drawNumber(10, 60) / 10.0}, [this, target] {
        setSpeed(std::min(strollSpeed, (target - position()).length()));  // a second at least
        walk({target}, [this] {
            setStateType(WorldMonsterStateType::idle);
            stroll();
        });
        // This follows walk, which plays "walk", so that "walk_slow" is what remains.
        setStateType(WorldMonsterStateType::walk);
    });
}

void WorldMonster::restartAction()
{
    if (!needMove_)
        return;
    // Drops the old wait or walk, so that two loops never run side by side.
    halt();
    setStateType(WorldMonsterStateType::idle);
    stroll();
}

void WorldMonster::goBackCenterAndAttack(Vec2 enemy)
{
    if (!needMove_)
        return;
    halt();
    // A speed equal to the distance brings it back in about a second at normal pace. At the centre
    // the speed is 0, and it arrives on the next beat.
    setSpeed((centre() - position()).length());
    walk({centre()}, [this, enemy] {
        lookTo(enemy - position());
        setStateType(WorldMonsterStateType::attack);
    });
    setStateType(WorldMonsterStateType::walk);
}
