#pragma once

#include "app/component/StateMachine.h"
#include "app/models/base/Svrconn.h"

#include <cstdint>
#include <string>

namespace NCLogin {
class LoginPB;
}

// The two requests that lead into the game, and the notice that throws the player out of it.
class Login {
public:
    explicit Login(Svrconn& svrconn);

    void Begin(const std::string& account, int zoneId);
    void LoginSuccess(std::int64_t roleId, int validateKey);  // a role is chosen
    void Shutdown();

    engine::Signal<const NCLogin::LoginPB&> LOGIN_RESPONSE;
    engine::Signal<bool> GATEWAY_RESPONSE;  // false when the answer held nothing
    engine::Signal<int> KICKED_OFF;         // with the state code

private:
    void askToLogin();
    void askToEnter();
    void onKickedOff(CommandMessage& notice);

    Svrconn& svrconn_;
    StateMachine state_;
    std::string account_;
    int svrzoneid_ = 0;
    std::int64_t pid_ = 0;
    int key_ = 0;
    CommandCallbacks callbacks_;
};
