/*
 * Gives a test a scheduler on a virtual clock and a screen of the design size; waiting runs the
 * timers first and then ends the frame, so that the frame shows what they changed.
 */
#pragma once

#include "engine/base/Scheduler.h"
#include "engine/node/Screen.h"
#include "engine/using.h"

// A scene in virtual time, without pictures.
struct Scene {
    Scene()
    {
        useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
        useScreen(std::make_unique<Screen>(Screen::designSize));
    }
    ~Scene() { useScreen(nullptr); }

    Node& root() const { return screen().root(); }
    void wait(Duration time) const
    {
        scheduler().advance(time);
        screen().endFrame();
    }
};
