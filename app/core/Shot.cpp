/*
 * Sends a figure along a curve by time, calls hit at the end and then removes it, so the returned
 * reference is good only until then.
 */
#include "app/core/Shot.h"

#include "app/core/FunctionLib.h"
#include "engine/node/Action.h"

Figure& shoot(Node& field, const Shot& shot, std::function<void()> hit)
{
    Figure& flying = field.add<Figure>(shot.model);
    const Vec2 way = shot.to - shot.from;
    // The added height is 0 at both ends and exactly height at part 0.5, as 4 * 0.5 * 0.5 is 1.
    const auto at = [from = shot.from, way, height = shot.height](float part) { return from + way * part + Vec2{0, 4 * height * part * (1 - part)}; };
    const auto fly = [&flying, at](float part) {
        flying.setPosition(at(part));
        constexpr float step = 0.01f;
        // The pictures point upwards.
        flying.setRotation(90 - functionCommon::GET_DEGRESS(at(part - step), at(part + step)));
    };
    fly(0);
    flying.run(sequence(eachPart(shot.time, fly), call(hit ? std::move(hit) : [] {}), removeSelf()));
    return flying;
}
