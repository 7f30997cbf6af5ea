#pragma once

#include "engine/base/Scheduler.h"
#include "engine/node/Screen.h"

#include <memory>

// A screen of its own, and a time that only the test moves.
struct FreshEngine {
    FreshEngine()
    {
        engine::useScheduler(std::make_unique<engine::Scheduler>(engine::Clock::Kind::Virtual));
        engine::useScreen(std::make_unique<engine::Screen>());
    }
    ~FreshEngine() { engine::useScreen(nullptr); }
};
