#pragma once

#include "app/models/login/Login.h"
#include "app/models/login/LoginResultPorcess.h"

#include <memory>

// Carries one login from a server and an account to a running game: connect, log in, find the role, pass the gateway.
class GameLoginCntr {
public:
    explicit GameLoginCntr(Svrconn& svrconn);

    // In either order; the second of them connects.
    void GameServerPort(const std::string& host, int port, int zoneId);
    void UserAccount(const std::string& account);
    void ShutDown();
    bool CheckLNState() const { return svrconn_.CheckLNState(); }

    engine::Signal<std::int64_t> GAME_ENTERED;  // with the player id
    engine::Signal<> GAME_REJECTED;
    engine::Signal<> SERVER_DISCONNECTED;
    engine::Signal<int> PLAYER_KICKEDOFF;  // with the state code
    engine::Signal<> SERVER_RECONNECT_WINDOW;
    engine::Signal<> SERVER_RESTORE_RECONNECT_WINDOW;

private:
    void buildStates();
    void fallBack();
    void startLogin();
    void awaitAnswer();
    void onRoleChosen(const RoleChoice& choice);

    Svrconn& svrconn_;
    StateMachine state_;
    Login login_;
    LoginResultPorcess lrp_;

    std::string server_;
    int port_ = 0;
    int svrzoneid_ = 0;
    std::string account_;
    std::int64_t pid_ = 0;
    int key_ = 0;
    int kickedCode_ = 0;
    std::shared_ptr<const NCLogin::LoginPB> reply_;

    engine::Listener silence_;  // of the host, in the middle of a login
    std::vector<engine::Listener> listeners_;
};
