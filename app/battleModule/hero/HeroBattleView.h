#pragma once

#include "app/core/CameraController.h"
#include "engine/Geometry.h"
#include "engine/using.h"

#include <optional>
#include <span>

// The view of a hero battle: told where everybody stands, it moves and scales the field so that nobody is left out of sight.
//
// The field itself is flat. A camera looks at an empty stage, and the field follows what it sees there: so the view comes down
// to the heroes, goes on with them from wave to wave and lunges when one of them has his moment.
class HeroBattleView {
public:
    struct Box {
        Vec2 low, high;
    };
    struct Fighter {
        Vec2 place;
        Vec2 goal;    // where he will stand
        Box painted;  // from his foot
        bool isOwn = false;
        bool stands = true;  // or he still lies where he fell
    };

    // It moves `world` within `field`, and stays within the land.
    HeroBattleView(Node& field, Node& world, Rect land);

    void begin();  // in the middle, if the field is laid out before anybody has been looked at
    void look(Seconds passed, std::span<const Fighter> fighters);  // once a frame

    void comeDown();                                 // when the first fighter comes
    void goAlong(int rows);                          // with whoever leads his side, but only a little, or others would be left behind
    void lungeAt(Vec2 place);                        // of whoever has his moment
    void keepFree(float height) { band_ = height; }  // at the top, meanwhile
    void rest() { controller_.setStopMoving(); }     // when a wave is over
    void goOn(Seconds time);                         // to the next one, which the victors reach in this time
    void showVictors() { isOver_ = true; }           // after the last one; between two waves it stays where they have won

    Vec2 origin() const { return origin_; }  // of this wave's places
    CameraController& camera() { return controller_; }

private:
    struct Seen {
        Vec2 middle;  // as far as the camera has come
        Vec2 aside;   // from there, by its drift
        float nearness = 1;
    };
    Seen seen() const;
    std::optional<Box> everybody(std::span<const Fighter> fighters) const;
    void glideTo(const Box& all, const Seen& seen, float seconds);
    void attend(float nearness, float seconds, Vec2& shown);
    void keepInView(const Box& all, Vec2 camera, float seconds, float& scale, Vec2& shown);
    void keepVictors(std::span<const Fighter> fighters, float scale, Vec2& shown) const;

    Node& field_;
    Node& world_;
    Rect land_;

    Stage& sight_;  // has no bodies
    Camera camera_;
    CameraController& controller_;
    std::optional<Vec3> home_;  // what the camera looked at when the first fighter came

    Vec2 origin_;
    Seconds wayToWave_{};  // still to go
    int rowsAlong_ = 0;    // that it has gone with them
    bool isOver_ = false;

    Vec2 eye_;  // from where the camera is
    float zoom_ = 1;
    std::optional<Box> kept_;  // in view
    Vec2 drift_;               // of the camera from this wave's places

    Vec2 moment_;          // where the last one who had one stands
    Vec2 attended_;        // as far as the view has turned to him
    float attention_ = 0;  // of the view for that, from 0 to 1
    float band_ = 0;       // that names him, from the top
};
