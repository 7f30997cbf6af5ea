/*
 * Moves a battle's camera: after the front, in a slow idle drift, under a finger, on to the next
 * wave, and in shakes, lunges and descents. update() runs each frame and either follows the front
 * or counts the calm until the next drift; the effects run as tagged actions beside it. Several of
 * them add small pushes instead of setting a place, and so can overlap. intervalTime_ is set back
 * by movements to hold off the drift, totalOffset_ sums up the drift, and isMoving_ bars it during
 * a lunge or a reset.
 */
#include "app/core/CameraController.h"

#include "app/constant/BattleViewDefine.h"
#include "app/core/Chance.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/node/Pace.h"
#include "engine/widget/Button.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace std::chrono_literals;

namespace {

constexpr int forwardTag = 1;  // a shake or the way to the next wave, whichever came last
constexpr int driftTag = 2;
constexpr int lungeTag = 3;
constexpr int descentTag = 4;
constexpr int shakeTag = 5;

constexpr float calmBeforeDrift = 2;  // seconds
constexpr int widestDrift = 50;
constexpr float longestDriftStep = 20;
constexpr float descent = 300;

}

void CameraController::onEnter()
{
    // Real time is scaled by the battle's pace, so a battle that is held yields 0 and update()
    // leaves everything as it is.
    frames_ = scheduler().eachFrame([this](Duration time) { update(std::chrono::duration<float>(time).count() * paceOf(*this)); });
}

void CameraController::update(float time)
{
    if (time == 0)
        return;
    // A front to follow goes before the drift. With neither of them the calm is counted from the
    // start again.
    if (getFrontLegionPosX_)
        updateCameraPosForBattleModule();
    else if (startMoving_)
        updateIntervalTime(time);
    else
        intervalTime_ = 0;
}

void CameraController::updateIntervalTime(float time)
{
    intervalTime_ += time;
    if (intervalTime_ <= calmBeforeDrift)
        return;
    intervalTime_ = 0;
    // Each step heads for a random point within the widest drift, but by 20 at most. Having
    // drifted 45 with -30 drawn, the difference of -75 is cut to -20 and leaves 25; with 50 drawn
    // it goes 5 further. So the sum stays between -50 and 50.
    const auto step = [](float drifted) {
        return std::clamp(float(drawNumber(-widestDrift, widestDrift)) - drifted, -longestDriftStep, longestDriftStep);
    };
    const float x = step(totalOffset_.x);
    const float z = step(totalOffset_.z);
    totalOffset_ = totalOffset_ + Vec3{x, 0, z};
    moveCameraOffset({x, 0, z}, 1500ms);
}

// Forward exactly with the front, back at the highest speed seen.
void CameraController::updateCameraPosForBattleModule()
{
    const std::optional<float> front = getFrontLegionPosX_();
    // Without a front the camera waits where it is.
    if (!front || *front == noFront)
        return;
    const float advance = *front - frontPosX_;
    if (advance >= 0 && !cameraBack_) {
        cameraMove_ = std::max(cameraMove_, advance);
        camera_.push({advance, 0, 0});
        frontPosX_ = *front;
        return;
    }
    // The first frame of a retreat notes how far to go back, and each frame takes cameraMove_ off
    // it. For 10 at a speed of 4 that leaves 6, 2 and -2, so the third frame ends the retreat and
    // following starts anew from where the front is then.
    if (!std::exchange(cameraBack_, true))
        cameraBackDis_ = -advance;
    cameraBackDis_ -= cameraMove_;
    camera_.push({-cameraMove_, 0, 0});
    if (cameraBackDis_ < 0) {
        cameraBack_ = false;
        frontPosX_ = *front;
    }
}

TouchHandlers CameraController::touches(std::function<void(Vec2 way)> dragged)
{
    if (!dragged)
        dragged = [this](Vec2 way) { drag(way); };
    // A cancelled touch must be forgotten like an ended one, or it would go on counting as a
    // finger and block further drags.
    const auto leave = [this](const Touch& touch) { fingers_.erase(touch.id); };
    return {.began = [this](const Touch& touch) { return fingers_.insert(touch.id).second; },
            .moved =
                [this, dragged = std::move(dragged)](const Touch& touch) {
                    // With a second finger down nothing is dragged.
                    if (fingers_.size() == 1)
                        dragged(touch.moved());
                },
            .ended = leave,
            .cancelled = leave};
}

void CameraController::drag(Vec2 way)
{
    const Camera::CameraType type = camera_.getCameraInfo().type;
    if (type == Camera::CameraType::third)
        return;
    constexpr float share = 0.1f;
    // Directions are flattened to the ground, so that dragging never changes the camera's height.
    const auto level = [](Vec3 direction) { return Vec3{direction.x, 0, direction.z}; };
    const Camera::CameraInfo& info = camera_.getCameraInfo();
    const Vec3 ahead = unit(info.target - info.pos);
    const Vec3 right = unit(cross(ahead, info.up));
    // The camera goes against the finger at a tenth of its way: 100 to the right moves it 10 to
    // the left, and the ground seems to follow the hand.
    camera_.push(level(ahead) * (-way.y * share) + level(right) * (-way.x * share));
    // In first person the target goes along, on the ground below the camera.
    if (target_ && type == Camera::CameraType::first)
        target_->setPlace({camera_.position().x, 0, camera_.position().z});
}

void CameraController::push(Vec3 way, Seconds time, int tag, std::function<void()> done)
{
    auto step = eachPart(time, [this, way, last = 0.0f](float part) mutable {
        // Adds what is new since the last call: parts of 0.25, 0.6 and 1 push by 0.25, 0.35 and
        // 0.4 of the way, which makes the whole. Other movements in the meantime are kept.
        camera_.push(way * (part - std::exchange(last, part)));
        intervalTime_ = 0;
    });
    run(sequence(std::move(step), call(std::move(done))), tag);
}

void CameraController::moveCameraOffset(Vec3 offset, Seconds time)
{
    if (isMoving_)
        return;
    const Vec3 half = offset * 0.5f;
    // Starts quickly and ends slowly: of 1500 ms the first half of the way takes 450 and the
    // second 1050.
    push(half, time * 0.3, driftTag, [this, half, time] { push(half, time * 0.7, driftTag, [] {}); });
}

void CameraController::PVEMoveForwardNew(Vec3 position, Seconds runTime)
{
    // Ends an earlier way or a shake under the same tag, which would set the camera's place
    // against this one.
    stopActions(forwardTag);
    totalOffset_ = {};
    const Vec3 from = camera_.getCameraInfo().pos;
    const Vec3 final{position.x, BattleConfigPVP::BATTLE_OFFSET_Y, BattleConfigPVP::BATTLE_OFFSET_Z};
    run(eachPart(runTime,
                 [this, from, final, last = 0.0f](float part) mutable {
                     intervalTime_ = 0;
        // What it has drifted aside is taken back on the way, so that nothing jumps.
                     const Vec3 aside = camera_.position() - camera_.getCameraInfo().pos;
        // Its height is the descent's business until the last moment.
                     const Vec3 now = from + (final - from) * part;
                     camera_.moveTo(part < 1 ? Vec3{now.x, camera_.getCameraInfo().pos.y, now.z} : final);
                     // moveTo() has just dropped the deviation, so a shrinking rest of it is put
                     // back. From 10 aside, part 0.25 leaves 7.5, and part 0.5 leaves 7.5 * 0.5 /
                     // 0.75 = 5, an even decline to nothing.
                     if (part < 1)
                         camera_.push(aside * ((1 - part) / (1 - last)));
                     last = part;
                 }),
        forwardTag);
}

void CameraController::PVEMoveForward(float battleCenterPos)
{
    // Acts once for each new centre, and just forward: a camera that is already there or beyond
    // stays. The centre is remembered in either case.
    if (std::exchange(centerPosX_, battleCenterPos) == battleCenterPos || camera_.position().x >= battleCenterPos)
        return;
    intervalTime_ = 0;
    totalOffset_ = {};
    camera_.moveTo({battleCenterPos, camera_.position().y, camera_.position().z});
}

void CameraController::shake(float strength)
{
    if (camera_.isNowCameraShake())
        return;
    camera_.setNowCameraShake(true);
    constexpr float width = 12, swings = 3;
    auto swing = eachPart(200ms, [this, strength, last = Vec3{}](float part) mutable {
        // A sine that fades out: at strength 1 it reaches 12 * 11/12 = 11 after a twelfth of the
        // time, with half of that in height. At the end it is 0, so the shake leaves nothing
        // behind.
        const float way = strength * width * (1 - part) * std::sin(part * swings * 2 * std::numbers::pi_v<float>);
        camera_.push(Vec3{way, way / 2, 0} - last);  // it may be on its way elsewhere
        last = {way, way / 2, 0};
    });
    run(sequence(std::move(swing), call([this] { camera_.setNowCameraShake(false); })), shakeTag);
}

void CameraController::showCameraEffect()
{
    constexpr Seconds length = 500ms;
    stopActions(forwardTag);
    const Vec3 home = camera_.position();
    run(eachPart(length,
                 [this, home](float part) {
                     intervalTime_ = 0;
                     if (part >= 1)
                         return camera_.moveTo(home);
                     // The jumps shrink with time: halfway the base is 12, and each axis is thrown
                     // 12 to 17 to a random side of home.
                     const int base = int(25 * (1 - part));
                     const auto aside = [base] {
                         const float way = float(drawNumber(base, base + 5));
                         return drawNumber(0, 1) ? way : -way;
                     };
                     const float x = aside();
                     const float y = aside();
                     camera_.moveTo(home + Vec3{x, y, 0});
                 }),
        forwardTag);
}

void CameraController::showCameraEffect2(float offset)
{
    intervalTime_ = 0;
    // During a lunge another call does no more than hold off the drift. The way out and the way
    // back cancel each other, and isMoving_ is released after the second.
    if (std::exchange(isMoving_, true))
        return;
    const Vec3 way{-offset, offset / 2, offset};
    push(way, 500ms, lungeTag, [this, way] { push(way * -1, 500ms, lungeTag, [this] { isMoving_ = false; }); });
}

void CameraController::showCameraEffect3(Seconds runTime)
{
    if (std::exchange(isComingDown_, true))
        return;
    const float top = camera_.getCameraInfo().pos.y;
    run(eachPart(runTime,
                 [this, top](float part) {
                     intervalTime_ = 0;
                     const Vec3 now = camera_.getCameraInfo().pos;
                     // x and z are read anew each time, because a way forward may be under way as
                     // well; that one in turn leaves the height to this descent. walk() keeps the
                     // target, so the view tilts as the camera sinks.
                     camera_.walk({now.x, top - descent * part, now.z});
                     isComingDown_ = part < 1;
                 }),
        descentTag);
}

void CameraController::showCameraEffect4(Vec3 difference)
{
    // A fifth of the difference, so 50 becomes 10; during a lunge or reset it is dropped.
    moveCameraOffset(difference * 0.2f, 1500ms);
}

void CameraController::resetCameraView()
{
    const Vec3 home = camera_.position() - totalOffset_;
    // A drift or lunge cut short would otherwise push on during the return. Its end never comes,
    // so isMoving_ is set here and released when this way is done.
    for (const int tag : {driftTag, lungeTag})
        stopActions(tag);
    isMoving_ = true;
    push(totalOffset_ * -1, 500ms, lungeTag, [this, home] {
        isMoving_ = false;
        totalOffset_ = {};
        // Sets the exact place once more and makes it the remembered one.
        camera_.moveTo(home);
    });
}

// Fills a row with buttons that steer the camera by hand. They hold the camera by reference, so it
// must outlive the row.
void initUI(Node& row, Camera& camera)
{
    const auto add = [&row](const char* title, std::function<void()> tapped) {
        auto& button = row.add<Button>();
        applyStyle(button, "button.slate.small");
        button.setTitle(title);
        button.setSize({84, 40});
        button.onTap(std::move(tapped));
    };
    const auto go = [&camera](float way) {
        const Vec3 ahead = unit(camera.getCameraInfo().target - camera.getCameraInfo().pos);
        camera.move(camera.position() + ahead * way);
    };
    const auto turn = [&camera](float degrees) {
        const Vec3 place = camera.position();
        // Turns the remembered target around the camera's own place, which stays put.
        camera.lookAtEx(place, place + turned(camera.getCameraInfo().target - place, {0, degrees, 0}), camera.getCameraInfo().up);
    };
    constexpr float step = 50, angle = 10;
    add("Out", [go] { go(-step); });
    add("In", [go] { go(step); });
    add("+10", [turn] { turn(angle); });
    add("-10", [turn] { turn(-angle); });
    add("Free", [&camera] { camera.setCameraType(Camera::CameraType::free); });
    add("Third", [&camera] { camera.setCameraType(Camera::CameraType::third); });
    add("First", [&camera] { camera.setCameraType(Camera::CameraType::first); });
}
