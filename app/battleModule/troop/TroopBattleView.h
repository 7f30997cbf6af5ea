#pragma once

#include "app/core/CameraController.h"
#include "engine/Geometry.h"
#include "engine/using.h"

#include <functional>
#include <optional>

// The view of a battle of troops: told how far those who stand reach, it moves and scales the field. It goes along with the
// attackers' front, as a camera over an empty stage does, but never leaves anybody behind: it begins with both sides whole and
// comes nearer as they do, or as few are left.
class TroopBattleView {
public:
    static constexpr float widest = 0.8f;                  // the scale in which it shows most
    static constexpr float headRoom = 150, footRoom = 24;  // what stays free above them and below, on the screen

    struct Reach {
        float left, right, low, high;
    };

    // It moves `world` within `field`. So long is the way from one side's first line to the other's.
    TroopBattleView(Node& field, Node& world, float way);

    void followFront(std::function<float()> advance);  // how far it has come on this way
    void look(float seconds, const Reach& all);        // once a frame
    void lookAnew() { seen_.reset(); }                 // at once, since they have been placed anew
    void drag(Vec2 way);                               // the land stays under the finger
    void shake(float strength);                        // 1: under a heavy blow

    const std::optional<Reach>& seen() const { return seen_; }
    float zoom() const { return zoom_; }
    float mostLength() const;  // that it can show
    Rect land() const;         // as far as it may go
    CameraController& camera() { return controller_; }

private:
    Vec2 wished() const;
    Vec2 onLand(Vec2 eye) const;

    Node& field_;
    Node& world_;
    float perUnit_;  // of the camera's stage

    Stage& sight_;  // has no bodies
    Camera camera_;
    CameraController& controller_;

    std::optional<Reach> seen_;
    Vec2 eye_;  // in its middle
    float zoom_ = 1;
    bool isDragged_ = false;
};
