#pragma once

#include "engine/base/Scheduler.h"

#include <functional>

// Waits for answers: asks again when none came for a while, three times, then gives up. Time without a line doesn't count.
class Patience {
public:
    Patience(std::function<void()> askAgain, std::function<void()> giveUp) : askAgain_(std::move(askAgain)), giveUp_(std::move(giveUp)) {}

    void begin();
    void answered() { silence_ = 0; }
    void end() { timer_.end(); }

private:
    void look();

    std::function<void()> askAgain_;
    std::function<void()> giveUp_;
    int silence_ = 0;  // seconds
    int asked_ = 0;
    engine::Listener timer_;
};

// The way back to the servers, offered when the host fails to answer the login's questions.
void offerToReconnect();
