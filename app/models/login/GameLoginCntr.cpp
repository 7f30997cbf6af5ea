/*
 * Drives one login through a table of states. With server and account both known it connects; then
 * Login asks the host, lrp_ finds the role from the reply, and Login asks the gateway with that
 * role's id and key. Each answer comes back as a signal, and what it brings is stored in members
 * before the next event is fired, because the enter actions read it from there. A connection that
 * comes back once the role is chosen takes the same way through the re-login states.
 */
#include "app/models/login/GameLoginCntr.h"

#include "app/config/Text.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/login/GameTop.h"
#include "engine/Preferences.h"
#include "engine/base/Errors.h"
#include "engine/base/Scheduler.h"
#include "proto/LoginPB.pb.h"

namespace {

// Longer than a lost line may take to come back.
constexpr std::chrono::seconds longestSilence{45};

} // namespace

// Server first goes idle, serverready, connecting; account first goes idle, accountready,
// connecting. A "connected" during gamerunning leads to gamerelogining, so login and gateway check
// are repeated without a new choice of server.
GameLoginCntr::GameLoginCntr(Svrconn& svrconn)
    : svrconn_(svrconn),
      state_("GameLoginCntr", "idle",
             {
                 {"gameserverchosen", {"idle", "serverready"}, "serverready"},
                 {"gameserverchosen", {"accountready"}, "connecting"},
                 {"useraccountgot", {"idle", "accountready"}, "accountready"},
                 {"useraccountgot", {"serverready"}, "connecting"},
                 {"connected", {"connecting"}, "gamelogining"},
                 {"connected", {"gatewaychecking", "gamerunning", "gamerelogining"}, "gamerelogining"},
                 {"disconnected", {StateMachine::any}, "serverready"},
                 {"loginreturn", {"gamelogining"}, "pidselecting"},
                 {"loginreturn", {"gamerelogining"}, "pidreselecting"},
                 {"pidselected", {"pidselecting", "pidreselecting"}, "gatewaychecking"},
                 {"loginfailed", {"pidselecting", "pidreselecting"}, "serverready"},
                 {"gatewaysuccess", {"gatewaychecking"}, "gamerunning"},
                 {"gatewayfailed", {"gatewaychecking"}, "serverready"},
                 {"kickedoff", {"gamerunning"}, "serverready"},
             }),
      login_(svrconn)
{
    buildStates();

    listeners_.push_back(svrconn.SERVER_CONNECTED.connect([this] { state_.fire("connected"); }));
    listeners_.push_back(svrconn.SERVER_BLOCKED.connect([this] {
        state_.fire("disconnected");
        SERVER_DISCONNECTED.dispatch();
    }));
    listeners_.push_back(svrconn.SERVER_RECONNECT_TIP.connect([this] { SERVER_RECONNECT_WINDOW.dispatch(); }));
    listeners_.push_back(svrconn.SERVER_RESTORE_RECONNECT_TIP.connect([this] { SERVER_RESTORE_RECONNECT_WINDOW.dispatch(); }));
    listeners_.push_back(login_.LOGIN_RESPONSE.connect([this](const NCLogin::LoginPB& reply) {
        // Kept as a copy, since the enter actions of the pid states take no argument and read it
        // from reply_.
        reply_ = std::make_shared<NCLogin::LoginPB>(reply);
        state_.fire("loginreturn");
    }));
    listeners_.push_back(login_.GATEWAY_RESPONSE.connect([this](bool passed) {
        dataAnalysisMgr().LoginGatewayCheckFinish();
        lrp_.GWProcess(passed);
        state_.fire(passed ? "gatewaysuccess" : "gatewayfailed");
    }));
    listeners_.push_back(login_.KICKED_OFF.connect([this](int stateCode) {
        kickedCode_ = stateCode;
        state_.fire("kickedoff");
    }));
    listeners_.push_back(lrp_.SELECT_RESULT.connect([this](const RoleChoice& choice) { onRoleChosen(choice); }));
}

// Enter actions belong to a state, after actions to an event. The events disconnected,
// loginfailed, gatewayfailed and kickedoff all lead to serverready, but only loginfailed and
// gatewayfailed dispatch GAME_REJECTED; a lost line is told as SERVER_DISCONNECTED instead.
void GameLoginCntr::buildStates()
{
    state_.onEnter("serverready", [this] { fallBack(); });
    state_.onEnter("accountready", [this] { fallBack(); });
    state_.onEnter("connecting", [this] { svrconn_.connect(server_, port_); });
    state_.onEnter("gamelogining", [this] { startLogin(); });
    state_.onEnter("gamerelogining", [this] { startLogin(); });
    state_.onEnter("pidselecting", [this] {
        // The host has answered; no watch runs while the role is being found.
        silence_.end();
        lrp_.Process(*reply_, false);
    });
    state_.onEnter("pidreselecting", [this] {
        silence_.end();
        lrp_.Process(*reply_, true);
    });
    state_.onEnter("gatewaychecking", [this] {
        awaitAnswer();
        login_.LoginSuccess(pid_, key_);
    });
    state_.onEnter("gamerunning", [this] {
        silence_.end();
        dataAnalysisMgr().GatewayCheck();
        GAME_ENTERED.dispatch(pid_);
    });
    state_.after("loginfailed", [this] { GAME_REJECTED.dispatch(); });
    state_.after("gatewayfailed", [this] { GAME_REJECTED.dispatch(); });
    state_.after("kickedoff", [this] {
        svrconn_.close();
        PLAYER_KICKEDOFF.dispatch(kickedCode_);
    });
}

void GameLoginCntr::GameServerPort(const std::string& host, int port, int zoneId)
{
    server_ = host;
    port_ = port;
    svrzoneid_ = zoneId;
    state_.fire("gameserverchosen");
}

void GameLoginCntr::UserAccount(const std::string& account)
{
    account_ = account;
    state_.fire("useraccountgot");
}

// Fires no event itself: the state changes when svrconn_ reports the line as blocked.
void GameLoginCntr::ShutDown()
{
    svrconn_.close();
}

void GameLoginCntr::fallBack()
{
    // An old watch left running could close the next connection.
    silence_.end();
    login_.Shutdown();
    svrconn_.close();
}

void GameLoginCntr::startLogin()
{
    awaitAnswer();
    // Login begins only from idle, and on a re-login it may still stand at "done" or in the middle
    // of an earlier attempt.
    login_.Shutdown();
    try {
        login_.Begin(account_, svrzoneid_);
    } catch (...) {
        // Nobody would answer what was never asked: the lost line is told, and the login stands ready again.
        engine::reportError(std::current_exception());
        svrconn_.close();
    }
}

void GameLoginCntr::awaitAnswer()
{
    // Replaces the running watch, so the login and the gateway check get 45 seconds each.
    silence_ = engine::scheduler().after(longestSilence, [this] { svrconn_.close(); });
}

void GameLoginCntr::onRoleChosen(const RoleChoice& choice)
{
    // No event is fired here: the state stays until the player closes the window, whose callback
    // closes the line. It is tested before result, so that a moved role is told with its own text
    // and not as a plain rejection.
    if (choice.errkey == 1)  // the role was moved to another server
        return gModuleMgr.getObject<GameTop>().backToLogin(textOf("move_sever_err"));
    if (!choice.result) {
        state_.fire("loginfailed");
        return;
    }
    pid_ = choice.pid;
    key_ = choice.key;
    state_.fire("pidselected");
}
