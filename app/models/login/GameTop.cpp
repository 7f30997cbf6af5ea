/*
 * Turns the signals of GameLoginCntr into scenes, windows and retries. StartGame takes the server
 * and account that were set before it and goes to gamelogin, and GAME_ENTERED leads on to gaming;
 * a refusal, a lost line or a kick-off leads back to idle. What follows a lost line depends on
 * global.gameStatus, so backToLogin sets that before it closes the line. The members comingBack_,
 * hasEntered_ and isAnotherHost_ carry what is known of the attempt into that decision.
 */
#include "app/models/login/GameTop.h"

#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/DrawingOrder.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/main/MainNews.h"
#include "engine/base/Files.h"
#include "engine/base/Scheduler.h"
#include "net/LNetCenter.h"

#include <fmt/format.h>

using namespace std::chrono_literals;

// From gaming, entergame leads to gaming again: a line that came back logs in anew and ends in
// GAME_ENTERED a second time.
GameTop::GameTop(Svrconn& svrconn, LNetCenter& net)
    : logincntr_(svrconn),
      state_("GameTop", "idle",
             {
                 {"idready", {"idle"}, "gamelogin"},
                 {"entergame", {"gamelogin", "gaming"}, "gaming"},
                 {"rejected", {"gamelogin", "gaming"}, "idle"},
                 {"disconnected", {"gamelogin", "gaming"}, "idle"},
                 {"kickedoff", {"gaming"}, "idle"},
             })
{
    state_.onEnter("gamelogin", [this] {
        dataAnalysisMgr().LoginGatewayCheckBefore();
        global.gameStatus = gameStatusEnum::Connecting;
        // Cleared before the connection starts, because HostIsAnother may come while it is being
        // made.
        isAnotherHost_ = false;
        hasEntered_ = false;
        mainNews().battleReturn.reset();  // whoever was thrown out of a battle begins anew
        logincntr_.GameServerPort(server_, port_, svrzoneid_);
        logincntr_.UserAccount(account_);
    });
    state_.onEnter("gaming", [this] { enterGame(); });
    state_.after("rejected", [this] {
        // After a refusal no attempt is repeated silently: isComingBack is false until the next
        // Reconnect.
        comingBack_.reset();
        screens().stopLoading();
        REJECTED.dispatch();
    });
    state_.after("disconnected", [this] { onDisconnected(); });
    state_.after("kickedoff", [this] { onKickedOff(); });

    listeners_.push_back(logincntr_.GAME_REJECTED.connect([this] { state_.fire("rejected"); }));
    listeners_.push_back(logincntr_.GAME_ENTERED.connect([this](std::int64_t playerid) {
        playerid_ = playerid;
        state_.fire("entergame");
    }));
    listeners_.push_back(logincntr_.SERVER_DISCONNECTED.connect([this] {
        global.needReEnterGame = false;
        // A line can also close when nobody is in, as after a refusal, and idle has no transition
        // for that.
        if (!state_.is("idle"))
            state_.fire("disconnected");
    }));
    listeners_.push_back(logincntr_.PLAYER_KICKEDOFF.connect([this](int stateCode) {
        kickedCode_ = stateCode;
        state_.fire("kickedoff");
    }));
    listeners_.push_back(logincntr_.SERVER_RECONNECT_WINDOW.connect([this] {
        // One window for the lost line replaces the three about timeouts; while it is shown, the
        // timeout events below add none.
        for (const Slot slot : {ControlTimeout, Timeout, TimeoutMore})
            closeTip(slot);
        showOnce(ReconnectTip, textOf("lab_server_tip_5"));
    }));
    listeners_.push_back(logincntr_.SERVER_RESTORE_RECONNECT_WINDOW.connect([this] { closeTip(ReconnectTip); }));
    listeners_.push_back(gViewEvent.addEventListener<event_first_data_fail>([this] { backToLogin(textOf("tip_first_data_fail")); }));
    listeners_.push_back(net.events.connect([this](LNetCenterEvent event) {
        const bool isLost = tips_[ReconnectTip] && tips_[ReconnectTip]->isShown();
        switch (event) {
        case LNetCenterEvent::LNETCENTER_FC_ACT_CTRL_TIMEOUT_EVENT: return isLost ? void() : showOnce(ControlTimeout, textOf("lab_server_tip_1"));
        case LNetCenterEvent::LNETCENTER_FC_ACT_TIMEOUT_EVENT: return isLost ? void() : showOnce(Timeout, textOf("lab_server_tip_2"), true);
        case LNetCenterEvent::LNETCENTER_FC_ACT_TIMEOUT_EVENT_MORE: return isLost ? void() : showOnce(TimeoutMore, textOf("lab_server_tip_3"), true);
        case LNetCenterEvent::LNETCENTER_FC_ACT_RESET_EVENT: return showOnce(Reset, textOf("lab_server_tip_4"));
        case LNetCenterEvent::HostIsAnother: isAnotherHost_ = true; return;
        }
    }));
}

void GameTop::SetServerPort(const std::string& host, int port, int zoneId)
{
    server_ = host;
    port_ = port;
    svrzoneid_ = zoneId;
}

void GameTop::SetUserAccount(const std::string& account)
{
    account_ = account;
}

void GameTop::StartGame()
{
    state_.fire("idready");
}

void GameTop::ShutDown()
{
    logincntr_.ShutDown();
}

void GameTop::backToLogin(const std::string& text)
{
    screens().stopLoading();
    ErrHandle::PopupTip(
        {.content = text,
         .callback =
             [this] {
                 // Set before the line closes: onDisconnected reads it and goes to the login
                 // scene, without a window that offers to reconnect.
                 global.gameStatus = gameStatusEnum::EnterLogin;
                 ShutDown();
             },
         .needCloseCallback = true,
         .hideCloseBtn = true});
}

void GameTop::enterGame()
{
    hasEntered_ = true;
    dataAnalysisMgr().GatewayCheckFinish();
    // Set before GAMESTART, since that dispatch begins to load the player's data.
    CmdPB::setTargetID(playerid_);
    GAMESTART.dispatch(playerid_);
    serverMgr().WriteDefaultServer();
}

void GameTop::onDisconnected()
{
    // What they say of the line is over; one window tells how it goes on.
    for (const Slot slot : {ReconnectTip, ControlTimeout, Timeout, TimeoutMore, Reset})
        closeTip(slot);
    // The tips are closed even so, but no window or scene follows.
    if (global.needUpdate)
        return;
    switch (global.gameStatus) {
    case gameStatusEnum::Home:
        // Remembered so that comeBackFromAbsence can return without the tap; Reconnect clears it.
        isGivenUp_ = true;
        global.gameStatus = gameStatusEnum::Disconnect;
        ErrHandle::PopupTip(
            {.content = textOf("tip_disconnect"), .callback = [this] { Reconnect(); }, .needCloseCallback = true, .hideCloseBtn = true});
        break;
    case gameStatusEnum::Connecting:
        // A host that starts anew takes a while; whoever wants to come back isn't asked again meanwhile.
        if (isComingBack() && !isAnotherHost_) {
            // Before the entry a plain new attempt will do; after it GAMESTART has already gone
            // out, so the way leads through the login scene. Tapped at 100 s and lost at 130 s, it
            // tries again at 132 s.
            laterTip_ = engine::scheduler().after(2s, [this] { hasEntered_ ? ReloadLoginScene() : StartGame(); });
            break;
        }
        screens().stopLoading();
        // In this window's callback only the presence of comingBack_ counts, not its age: once the
        // five minutes are over the player is asked, and his tap calls Reconnect, which starts the
        // time anew. Without it the tap leads to the login scene.
        laterTip_ = engine::scheduler().after(1s, [this] {
            const std::string place = fmt::format("{}:{}", server_, port_);
            const std::string file = (engine::writableFolder() / "known_hosts").string();
            ErrHandle::PopupTip({.content = isAnotherHost_ ? textOf("tip_host_changed", {{"host", place}, {"file", file}})
                                                           : textOf("tip_error_login_server_fail") + '\n' + place,
                                 .callback = [this] { comingBack_ ? Reconnect() : ReloadLoginScene(); },
                                 .needCloseCallback = true,
                                 .order = SceneOrder::Order_Waiting});
        });
        break;
    case gameStatusEnum::EnterLogin:
        // From here the player logs in by himself, so no silent retry may follow.
        comingBack_.reset();
        gModuleMgr.getObject<PlayerRecord>().clearPlayerTrace();
        ReloadLoginScene();
        break;
    case gameStatusEnum::EnterForeground: LoadEnterForegroundScene(); break;
    default: break;
    }
}

void GameTop::onKickedOff()
{
    // No retry of its own after a kick-off: isComingBack is false from here.
    comingBack_.reset();
    global.gameStatus = gameStatusEnum::Disconnect;
    gModuleMgr.getObject<PlayerRecord>().clearPlayerTrace();
    ReloadLoginScene();
    // The login scene takes away whatever was shown before it stands.
    laterTip_ = engine::scheduler().after(1s, [this] { showKickedTip(); });
}

void GameTop::showKickedTip()
{
    const std::string text = textOf(kickedCode_ == KickState::Kick_OtherLogin ? "tip_kickedoff" : "tip_network_abnormal");
    // The code has at least two hex digits: 10 gives "(0x0a)", 300 gives "(0x12c)".
    ErrHandle::PopupTip({.content = fmt::format("{} (0x{:02x})", text, kickedCode_), .order = SceneOrder::Order_Waiting});
}

void GameTop::showOnce(Slot slot, const std::string& text, bool closesItself)
{
    if (tips_[slot] && tips_[slot]->isShown())
        return;
    tips_[slot] =
        screens().showTip({.title = textOf("tip_default_title"), .content = text, .order = SceneOrder::Order_Waiting, .closesItself = closesItself});
}

void GameTop::closeTip(Slot slot)
{
    // The slot is emptied before close runs, so whatever close calls finds it free; an empty slot
    // is left alone.
    if (const auto tip = std::exchange(tips_[slot], nullptr); tip && tip->isShown())
        tip->close();
}

void GameTop::ReleaseGlobalData()
{
    screens().stopLoading();
    screens().stopToasts();
    screens().stopLoadingTextures();
}

void GameTop::ReloadLoginScene()
{
    ReleaseGlobalData();
    screens().enterScene("LoginScene");
}

void GameTop::LoadEnterForegroundScene()
{
    ReleaseGlobalData();
    screens().enterScene("EnterForegroundScene");
}

bool GameTop::comeBackFromAbsence()
{
    // Reads and clears in one step: of two calls after one lost line only the first goes to the
    // scene.
    if (!std::exchange(isGivenUp_, false))
        return false;
    global.gameStatus = gameStatusEnum::EnterForeground;
    LoadEnterForegroundScene();
    return true;
}

void GameTop::Reconnect()
{
    isGivenUp_ = false;
    comingBack_ = engine::scheduler().now();
    global.gameStatus = gameStatusEnum::Reconnect;
    ReloadLoginScene();
}

bool GameTop::isComingBack() const
{
    constexpr auto longestTrying = 5min;
    // Begun at 100 s, it holds at 399 s and ends at 400 s, as 300 < 300 is false.
    return comingBack_ && engine::scheduler().now() - *comingBack_ < longestTrying;
}
