/*
 * Counts the seconds of silence while the line is up, and either repeats the question or ends the
 * wait.
 */
#include "app/models/base/Patience.h"

#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/base/Svrconn.h"

#include <chrono>

using namespace std::chrono_literals;

namespace {

constexpr int longestSilence = 8;  // seconds
constexpr int timesToAsk = 3;

} // namespace

void Patience::begin()
{
    silence_ = asked_ = 0;
    timer_ = engine::scheduler().every(1s, [this] { look(); });
}

void Patience::look()
{
    // With no answer at all it asks after 8, 16 and 24 seconds and gives up after 32.
    if (!gModuleMgr.getObject<Svrconn>().CheckLNState() || ++silence_ < longestSilence)
        return;
    silence_ = 0;
    if (++asked_ <= timesToAsk) {
        askAgain_();
        return;
    }
    // The timer ends first, so that giveUp_ may begin a new wait.
    end();
    giveUp_();
}

void offerToReconnect()
{
    gViewEvent.dispatchEvent(event_first_data_fail{});
}
