/*
 * Keeps a remembered view in info_ beside the one on the stage. lookAtEx() sets both, push()
 * shifts the stage's alone, so the two differ by what was pushed.
 */
#include "app/core/Camera.h"

Camera::Camera(Stage& stage, const CameraInfo& info) : stage_(stage), info_(info)
{
    info_.offsetPosTarget = info_.target - info_.pos;
    lookAtEx(info_.pos, info_.target, info_.up);
}

void Camera::lookAtEx(Vec3 position, Vec3 target, Vec3 up)
{
    info_.pos = position;
    info_.target = target;
    info_.up = up;
    stage_.setCamera({.position = position, .target = target, .up = up, .fieldOfView = info_.fov, .nearest = info_.nearZ, .farthest = info_.farZ});
}

void Camera::move(Vec3 position)
{
    info_.pos = position;
    // Measured from the stage's view, so an earlier push() is made up for and the camera ends
    // exactly at position.
    push(position - stage_.camera().position);
}

void Camera::walk(Vec3 position)
{
    lookAtEx(position, info_.target, info_.up);
}

void Camera::moveTo(Vec3 position)
{
    const Vec3 ahead = position + info_.offsetPosTarget;
    lookAtEx(position, {ahead.x, info_.target.y, ahead.z}, info_.up);
}

void Camera::push(Vec3 way)
{
    Camera3 view = stage_.camera();
    view.position = view.position + way;
    view.target = view.target + way;
    stage_.setCamera(view);
}
