#pragma once

#include "app/core/Camera.h"

#include <functional>
#include <optional>
#include <set>

// Moves the camera of a battle. In a battle of troops it follows the front; among heroes it drifts a little while they
// fight, goes along from wave to wave and makes short moves of its own. It is a child of the battle's layer, keeps to its
// pace and ends with it.
class CameraController final : public Node {
public:
    explicit CameraController(Camera& camera) : camera_(camera) {}

    // --- troops: where the foremost legion stands, if that is known
    static constexpr float noFront = -1100;  // half of the field: no legion counts
    void followFront(std::function<std::optional<float>()> getFrontLegionPosX) { getFrontLegionPosX_ = std::move(getFrontLegionPosX); }
    void stopFollowing() { getFrontLegionPosX_ = nullptr; }
    void drag(Vec2 way);  // of the finger
    // For a node on which one finger drags the camera, or what it is given; two of them do something else.
    TouchHandlers touches(std::function<void(Vec2 way)> dragged = {});
    // Goes along when the camera is dragged in the first person.
    void bindTarget(Body& target) { target_ = NodeRef<Body>{target}; }

    // --- heroes
    void setStartMoving() { startMoving_ = true; }  // it may drift
    void setStopMoving() { startMoving_ = false; }
    void PVEMoveForwardNew(Vec3 position, Seconds runTime);  // to the next wave
    void PVEMoveForward(float battleCenterPos);              // jumps there, if that is ahead
    void shake(float strength);                              // under a heavy blow; one at a time
    void showCameraEffect();                                 // shakes
    void showCameraEffect2(float offset);                    // lunges there and back
    bool isLunging() const { return isMoving_; }
    void showCameraEffect3(Seconds runTime);                 // comes down to the field
    void showCameraEffect4(Vec3 difference);                 // goes a fifth of a hero's step
    void moveCameraOffset(Vec3 offset, Seconds time);
    void resetCameraView();                                  // back to where it began to drift
    void setCameraPos(Vec3 position) { camera_.moveTo(position); }

protected:
    void onEnter() override;
    void onExit() override { frames_.end(); }

private:
    void update(float time);
    void updateIntervalTime(float time);
    void updateCameraPosForBattleModule();
    void push(Vec3 way, Seconds time, int tag, std::function<void()> done);

    Camera& camera_;
    std::function<std::optional<float>()> getFrontLegionPosX_;
    Listener frames_;

    float frontPosX_ = noFront;
    float cameraMove_ = 0;     // the largest step forward so far: as fast it also comes back
    float cameraBackDis_ = 0;  // still to go back
    bool cameraBack_ = false;

    float centerPosX_ = 0;    // of the last battle that it jumped to
    float intervalTime_ = 0;  // since the last move
    Vec3 totalOffset_{};      // drifted so far
    bool startMoving_ = false;
    bool isMoving_ = false;
    bool isComingDown_ = false;

    std::set<int> fingers_;
    NodeRef<Body> target_;
};

// Seven buttons that try a camera out: out, in, a little to both sides, and its three types.
void initUI(Node& row, Camera& camera);
