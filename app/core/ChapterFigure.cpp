/*
 * Gives a map figure its waits, walks and falls, with Walker doing the timing: rest delays, walk
 * moves, and each carries on in a callback. A route loses its first point with each pass of
 * runToNext, and the figure idles when none is left.
 */
#include "app/core/ChapterFigure.h"

#include "app/core/Chance.h"
#include "engine/node/Action.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr float FALL_DISTANCE = 400;
constexpr Seconds FALL_TIME = 500ms;
constexpr float ROTATION_SPEED = 50;  // degrees a second

}

void ChapterFigure::initAnimationWithDelay()
{
    rest(Seconds{drawNumber(0, 10) / 10.0}, [this] { initAnimation(); });
}

void ChapterFigure::runToNextPosWithLine(Seconds time, std::vector<Vec2> points)
{
    rest(time, [this, time, points = std::move(points)] { runToNext(time, points); });
}

void ChapterFigure::runToNext(Seconds time, std::vector<Vec2> points)
{
    if (points.empty())
        return initAnimation();
    const Vec2 next = points.front();
    points.erase(points.begin());
    // The speed is set so that each leg takes the given time: 90 units in 3 s make 30 a second.
    // Times under 0.1 s count as 0.1, so zero never divides.
    setSpeed((next - position()).length() / std::max(0.1f, float(time.count())));
    walk({next}, [this, time, points = std::move(points)] { runToNext(time, points); });
}

void ChapterFigure::playFall(Vec2 point)
{
    setPosition(point + Vec2{0, FALL_DISTANCE});
    run(moveTo(FALL_TIME, point));
}

void ChapterFigure::playDie()
{
    if (canDo("death"))
        playOnce("death", [this] { setVisible(false); });
}

void beginRotation(Node& node)
{
    // At 50 degrees a second a full turn takes 7.2 s.
    node.run(forever(rotateBy(Seconds{360 / ROTATION_SPEED}, 360)));
}

void beginFade(Node& node)
{
    node.run(forever(sequence(tintTo(1s, {50, 50, 50}), tintTo(1s, {}))));
}

void beginMoveUp(Node& node)
{
    constexpr float height = 30;
    // Up and down cancel out, so the node doesn't creep away.
    node.run(forever(sequence(moveBy(600ms, {0, height}), moveBy(300ms, {0, -height}))));
}
