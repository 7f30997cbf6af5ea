/*
 * Watches for an answer that fails to come: a timer counts the seconds of silence, asks again a
 * few times and then gives up. The tip for reconnecting leads back to the login.
 */
#include "app/models/general/Patience.h"

#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/models/general/ErrHandle.h"
#include "app/models/general/GameTop.h"
#include "app/models/general/ModuleMgr.h"
#include "app/models/general/Svrconn.h"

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
    // Seconds count only while CheckLNState() holds. With 8 and 3 it asks again after 8, 16 and 24
    // of them and gives up after 32.
    if (!gModuleMgr.getObject<Svrconn>().CheckLNState() || ++silence_ < longestSilence)
        return;
    silence_ = 0;
    if (++asked_ <= timesToAsk) {
        askAgain_();
        return;
    }
    // Ended first, so that giveUp_ may begin anew without losing its timer.
    end();
    giveUp_();
}

void offerToReconnect()
{
    screens().stopLoading();
    ErrHandle::PopupTip({.content = textOf("tip_first_data_fail"),
                         .callback =
                             [] {
                                 global.gameStatus = gameStatusEnum::EnterLogin;
                                 gModuleMgr.getObject<GameTop>().ShutDown();
                             },
                         .needCloseCallback = true,
                         .hideCloseBtn = true});
}
