#pragma once

#include "engine/stage/Stage.h"
#include "engine/using.h"

// The camera of a battle's stage. It remembers what it looks at, so that it can be carried along without turning its view.
class Camera {
public:
    enum class CameraType { free = 1, first, third };

    struct CameraInfo {
        Vec3 pos;
        Vec3 target;
        Vec3 up{0, 1, 0};
        float fov = 60;
        float nearZ = 10;
        float farZ = 4000;
        CameraType type = CameraType::free;
        Vec3 offsetPosTarget{};  // from the first place to the first target
    };

    Camera(Stage& stage, const CameraInfo& info);

    void lookAtEx(Vec3 position, Vec3 target, Vec3 up = {0, 1, 0});
    void move(Vec3 position);    // without turning its view
    void walk(Vec3 position);    // goes on looking at its target
    void moveTo(Vec3 position);  // sideways it looks ahead as before; higher or lower it tilts
    void push(Vec3 way);         // aside for a moment: it remembers neither place nor target of that

    Vec3 position() const { return stage_.camera().position; }
    const CameraInfo& getCameraInfo() const { return info_; }
    void setCameraType(CameraType type) { info_.type = type; }

    // A shake begins only when no other one is under way.
    bool isNowCameraShake() const { return isShaking_; }
    void setNowCameraShake(bool isShaking) { isShaking_ = isShaking; }

private:
    Stage& stage_;
    CameraInfo info_;
    bool isShaking_ = false;
};
