/*
 * Turns places in space into places in a view and back. `see` and `rayThrough` share the same axes
 * and the same focus, so the ray through the seen place of a point well ahead of the camera runs
 * back through that point; change one and the other must follow.
 */
#include "engine/stage/Space.h"

#include <algorithm>
#include <numbers>

namespace engine {

static constexpr float radians = std::numbers::pi_v<float> / 180;

Vec3 turned(Vec3 point, Vec3 degrees)
{
    const auto turn = [](float& a, float& b, float angle) {
        if (angle == 0)
            return;
        const float cosine = std::cos(angle * radians);
        const float sine = std::sin(angle * radians);
        const float before = a;
        a = cosine * before - sine * b;
        b = sine * before + cosine * b;
    };
    // Each turn works on the result of the one before: {0, 0, 1} by {90, 90, 0} becomes {0, -1,
    // 0}; about y first it would be {1, 0, 0}.
    turn(point.y, point.z, degrees.x);
    turn(point.z, point.x, degrees.y);
    turn(point.x, point.y, degrees.z);
    return point;
}

std::optional<Vec3> Ray::meetPlane(Vec3 point, Vec3 normal) const
{
    const float towards = dot(direction, normal);
    if (std::abs(towards) < 1e-6f)
        return std::nullopt;
    const float distance = dot(point - from, normal) / towards;
    if (distance < 0)
        return std::nullopt;
    return from + direction * distance;
}

namespace {

struct Axes {
    Vec3 right, up, forward;
};

Axes axesOf(const Camera3& camera)
{
    const Vec3 forward = unit(camera.target - camera.position);
    Vec3 right = cross(forward, camera.up);
    if (right.length() < 1e-5f)
        right = {1, 0, 0};  // looking straight along `up`
    right = unit(right);
    return {right, cross(right, forward), forward};
}

float focus(const Camera3& camera, Size view)
{
    // A view 600 high with 60 degrees gives about 520, the depth at which one unit fills one unit
    // of the view.
    return view.height / 2 / std::tan(camera.fieldOfView * radians / 2);
}

}  // namespace

Camera3::Seen Camera3::see(Vec3 point, Size view) const
{
    const Axes axes = axesOf(*this);
    const Vec3 way = point - position;
    const float depth = dot(way, axes.forward);
    // The floor keeps the scale finite beside and behind the camera; `depth` is returned as it is,
    // so callers can tell such points.
    const float scale = focus(*this, view) / std::max(depth, nearest / 10);
    return {{view.width / 2 + dot(way, axes.right) * scale, view.height / 2 + dot(way, axes.up) * scale}, scale, depth};
}

Ray Camera3::rayThrough(Vec2 place, Size view) const
{
    const Axes axes = axesOf(*this);
    const Vec3 direction = axes.forward * focus(*this, view) + axes.right * (place.x - view.width / 2) + axes.up * (place.y - view.height / 2);
    return {position, unit(direction)};
}

}  // namespace engine
