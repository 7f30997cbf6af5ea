/*
 * Moves and animates a battle figure: its way is one action that sets the place at each part of
 * the time, held in flight_ so that it can be stopped or paused.
 */
#include "app/core/Actor3d.h"

#include "engine/node/Action.h"
#include "engine/widget/Image.h"

Actor3d::Actor3d(std::string_view model, bool hasShadow)
{
    if (hasShadow)
        add<Image>("Model_Shadow");
    sprite3d_ = &add<Figure>(model);
}

bool Actor3d::playAnimation3D(std::string_view name, bool repeat, std::function<void()> end)
{
    // Refused this way, the end callback isn't called either.
    if (name == sprite3d_->action())
        return false;
    return repeat ? sprite3d_->play(name) : sprite3d_->playOnce(name, std::move(end));
}

void Actor3d::setGesture(Vec3 target, Seconds time, std::function<void()> arrived, Flight kind, bool keepFacing)
{
    flight_.stop();
    const Vec3 from = place();
    if (from == target) {
        if (arrived)
            arrived();
        return;
    }
    if (!keepFacing)
        setFacing(target - from);
    const auto seconds = float(time.count());
    // With gravity 40 and 2 seconds this is 80, and halfway the throw stands 80 * 0.5 * 0.5 = 20
    // above its start.
    const float height = kind == Flight::parabolic ? gravity_ * seconds * seconds / 2 : 0;
    auto way = eachPart(time, [this, from, target, height, kind](float part) {
        Vec3 now = from + (target - from) * part;
        if (kind == Flight::parabolic && part < 1)
            now.y = from.y + height * part * (1 - part);
        setPlace(now);
    });
    flight_ = run(sequence(std::move(way), call(arrived ? std::move(arrived) : [] {})));
}

void Actor3d::setFacing(Vec3 direction)
{
    const auto* const on = dynamic_cast<const Stage*>(parent());
    const Camera3 camera = on ? on->camera() : Camera3{};
    // Just the share along the camera's right counts; off a stage a default camera serves.
    sprite3d_->lookTo({dot(direction, unit(cross(camera.target - camera.position, camera.up))), 0});
}
