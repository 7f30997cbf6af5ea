#pragma once

#include "engine/effect/Figure.h"
#include "engine/stage/Stage.h"
#include "engine/using.h"

#include <functional>

// Somebody or something on a battle's stage: a figure with its shadow that plays its actions, walks and flies. The rest is
// the engine's own:
//
// - what goes along with it (a bar, a rider, smoke) is a child, or a Body that follows it: Body::follow
// - what comes later is an action: actor.run(sequence(delay(1s), call(...)))
// - holding it, or a whole battle, or showing it faster: setPace
// - its colour is its tint, a tap on it is onTap
class Actor3d : public Body {
public:
    enum class Flight { parabolic = 1, line };

    explicit Actor3d(std::string_view model, bool hasShadow = true);

    Figure& getSprite3d() { return *sprite3d_; }
    // Nothing happens when that is what it did last, even if it's over: the dead don't fall again.
    bool playAnimation3D(std::string_view name, bool repeat = false, std::function<void()> end = {});

    // To another place in that time, looking ahead unless it keeps its facing. A throw rises and falls back to its own
    // height. A new way replaces the last one, which then never arrives.
    void setGesture(Vec3 target, Seconds time, std::function<void()> arrived = {}, Flight kind = Flight::line, bool keepFacing = false);
    void set_a(float gravity) { gravity_ = gravity; }  // of throws, in units a second squared
    void sp_stop() { flight_.pause(); }
    void sp_resume() { flight_.pause(false); }
    void setFacing(Vec3 direction);  // as the camera sees it: to the left or to the right

private:
    Figure* sprite3d_;
    ActionHandle flight_;
    float gravity_ = 40;
};
