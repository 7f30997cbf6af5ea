#pragma once

#include "app/component/Screens.h"
#include "app/models/login/GameLoginCntr.h"

#include <array>

class LNetCenter;

// The top of everything: is nobody in, is a login under way, or is the game on? It decides what a lost line, a kick-off
// or a refusal means for the player, and tells him.
class GameTop {
public:
    GameTop(Svrconn& svrconn, LNetCenter& net);

    void SetServerPort(const std::string& host, int port, int zoneId);
    void SetUserAccount(const std::string& account = {});
    const std::string& account() const { return account_; }
    void StartGame();
    void ShutDown();
    void backToLogin(const std::string& text);  // when the player has read it
    bool CheckLNState() const { return logincntr_.CheckLNState(); }
    StateMachine::Name getGameTopState() const { return state_.state(); }  // "idle", "gamelogin" or "gaming"

    void ReleaseGlobalData();
    void ReloadLoginScene();
    void LoadEnterForegroundScene();
    void Reconnect();
    bool isGivenUp() const { return isGivenUp_; }
    bool isComingBack() const;  // the player has tapped to be in again, and needn't tap once more
    bool comeBackFromAbsence();  // when the line was given up while nobody looked; he need not be asked

    engine::Signal<std::int64_t> GAMESTART;  // with the player id; dispatching it loads all data anew
    engine::Signal<> REJECTED;               // the login screen stands ready again

private:
    enum Slot { ReconnectTip, ControlTimeout, Timeout, TimeoutMore, Reset };

    void enterGame();
    void onDisconnected();
    void onKickedOff();
    void showKickedTip();
    void showOnce(Slot slot, const std::string& text, bool closesItself = false);
    void closeTip(Slot slot);

    GameLoginCntr logincntr_;
    StateMachine state_;
    std::string server_;
    int port_ = 0;
    int svrzoneid_ = 0;
    std::string account_;
    std::int64_t playerid_ = 0;
    int kickedCode_ = 0;
    bool isGivenUp_ = false;  // the line, in the middle of the game
    std::optional<engine::Duration> comingBack_;  // since when
    bool hasEntered_ = false;  // with this login: much of its screen is loaded already
    bool isAnotherHost_ = false;  // with another key than the one that the player knows

    std::array<std::shared_ptr<Screens::ShownTip>, 5> tips_;
    engine::Listener laterTip_;
    std::vector<engine::Listener> listeners_;
};
