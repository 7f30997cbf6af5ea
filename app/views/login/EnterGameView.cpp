/*
 * Leads from the login screen into the game once an account, a list of servers and a chosen server
 * are there. A start is tried by a tap, by the arrival of new data or by the opening of the
 * screen, and By says whether the player asked for it. The tries meet in startGameEnsure, which
 * asks mayStart before startGame hands server and account to GameTop. wasTooQuick_ remembers a tap
 * that came too early, and isStartGame_ keeps a second start from following the first.
 */
#include "app/views/login/EnterGameView.h"

#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Keys.h"
#include "app/util/Windows.h"
#include "app/views/login/SelectServerWindow.h"
#include "engine/layout/Layout.h"
#include "native/NativeLogin.h"

namespace {

// For taps only. Where the screen asks by itself, it calls Login directly and StartLoginSDK isn't
// reported.
void askForAccount()
{
    dataAnalysisMgr().StartLoginSDK();
    nativeLogin().Login(false);
}

} // namespace

EnterGameView::EnterGameView()
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& layout = addChild(loadLayout("shu_ru_you_xi_zhanghao"));
    bindNodes(layout, {{"lab_server_name", lab_server_name},
                       {"lab_server_recommend", lab_server_recommend},
                       {"img_server_state", img_server_state},
                       {"btn_server_recommend", btn_server_recommend},
                       {"btn_enter_game", btn_enter_game}});
    lab_server_name->setText(textOf("waitting_for_server_list"));
    img_server_state->setVisible(false);
    btn_server_recommend->onTap([this] { selectRecommendCallback(); });
    btn_enter_game->onTap([this] { btnEnterGameCallback(); });
    functionCommon::tapOnReturn(*this, [this] { return btn_enter_game; });

    // The event carries a server that can't be changed, while select_server is a pointer to a
    // changeable one, hence the cast.
    keep(gViewEvent.addEventListener<event_select_server>([this](const auto& event) { showServer(std::const_pointer_cast<Server>(event.server)); }));
    keep(gViewEvent.addEventListener<event_request_serverlist_success>([this] { refreshView(); }));
    keep(gModuleMgr.getObject<GameTop>().REJECTED.connect([this] { standReady(); }));

    dataAnalysisMgr().LoginPage();
    // This ends in goOn and so may already start the game. In that case isStartGame_ stops the
    // second try below.
    refreshView();
    if (global.openid.empty())
        nativeLogin().Login(false);
    else
        startGameEnsure(By::Itself);  // the first one only armed it if the line was lost before
}

void EnterGameView::refreshView()
{
    if (retryWindow_ && retryWindow_->isShown() && serverMgr().hasGetServerList())
        retryWindow_->close();
    lab_server_recommend->setText(textOf("enter_server_select"));
    // Each new list puts the default server in place of the one shown before.
    showServer(serverMgr().GetDefaultServer());
    goOn();
}

void EnterGameView::loginAccountCallback()
{
    goOn();
}

// Who was quicker than his account or the list of servers needn't tap again.
void EnterGameView::goOn()
{
    const bool isKnown = !global.openid.empty() && serverMgr().hasGetServerList();
    // The flag is cleared only when account and list are both there. After an early tap the first
    // of them to arrive leaves it standing, and the second one enters as if tapped just then.
    if (isKnown && std::exchange(wasTooQuick_, false))
        enterStep(By::Tap);
    else
        startGameEnsure(By::Itself);
}

// Without a server the selection is emptied, but name and mark stay as they were. A server whose
// status has no picture hides the mark.
void EnterGameView::showServer(ServerPtr server)
{
    select_server = std::move(server);
    if (!select_server)
        return;
    lab_server_name->setText(ServerMgr::nameOf(*select_server));
    const std::string mark = ServerMgr::GetServerStatusImage(select_server->Status);
    img_server_state->setVisible(!mark.empty());
    img_server_state->setPicture(mark);
}

void EnterGameView::selectRecommendCallback()
{
    // Who goes to choose a server takes back his early tap, or the game could start while he is
    // choosing.
    wasTooQuick_ = false;
    if (global.openid.empty())
        return askForAccount();
    auto& servers = serverMgr();
    if (!servers.hasGetServerList()) {
        dataAnalysisMgr().RequestServerList(5);
        servers.ReqServerList(functionCommon::getOpenid());
        return;
    }
    functionCommon::addWidgetToCurWindow(std::make_unique<SelectServerWindow>(), SceneOrder::Order_Loading);
}

void EnterGameView::btnEnterGameCallback()
{
    // Whatever held a login back before, the player wants it now.
    gModuleMgr.getObject<PlayerRecord>().clearEnterGameMark();
    global.needReEnterGame = true;
    isStartGame_ = false;
    // Noted before enterStep asks for what is missing, so that goOn can finish this tap when the
    // answer comes.
    wasTooQuick_ = global.openid.empty() || !serverMgr().hasGetServerList();
    const bool wasClosed = !wasTooQuick_ && select_server && select_server->Status == svStatus::maintain;
    if (!wasClosed)
        return enterStep(By::Tap);
    // It may be open again: the new list answers him, or nobody does.
    wasTooQuick_ = true;
    serverMgr().ReqServerList(functionCommon::getOpenid());
    // The list or these three seconds, whichever comes first, uses up the remembered tap. If no
    // list came, the old status still stands and enterStep shows the tip about the repair.
    patience_ = scheduler().after(std::chrono::seconds{3}, [this] { goOn(); });
}

// Looks for what is missing in a fixed order: account, list, chosen server, open server. The first
// gap is asked for or told to the player and ends the step.
void EnterGameView::enterStep(By who)
{
    if (global.openid.empty())
        return who == By::Tap ? askForAccount() : nativeLogin().Login(false);
    auto& servers = serverMgr();
    if (!servers.hasGetServerList()) {
        dataAnalysisMgr().RequestServerList(6);
        servers.ReqServerList(functionCommon::getOpenid());
        // The window appears along with the request and doesn't wait for a failure; refreshView
        // closes it when the list is there.
        return showRetryWindow();
    }
    if (!select_server)
        return ErrHandle::PopupTip({.content = textOf("tip_not_select_server")});
    if (select_server->Status == svStatus::maintain)
        return ErrHandle::PopupTip({.content = textOf("tip_server_repair")});
    startGameEnsure(who);
}

// A tap needs just a server, an account and no start under way. Without a tap the server must also
// be open, and then either the game is coming back or the settings and the player's record must
// allow it.
bool EnterGameView::mayStart(By who) const
{
    if (!select_server || global.openid.empty() || isStartGame_)
        return false;
    if (who == By::Tap)
        return true;
    if (select_server->Status == svStatus::maintain)
        return false;
    const auto& trace = gModuleMgr.getObject<PlayerRecord>();
    return gModuleMgr.getObject<GameTop>().isComingBack() ||
           (global.mayLoginByItself && (trace.getIsGuest() || trace.getServerIsSelected()) && !trace.getLastTimeNotEnterGame());
}

void EnterGameView::startGameEnsure(By who)
{
    // After a lost line the first start without a tap is held back, so that two devices don't throw each other out.
    const bool isArmed = std::exchange(global.needReEnterGame, true);
    // A tap on the button passes at once, since btnEnterGameCallback set the flag beforehand.
    // Otherwise the flag is set even if nothing starts, so one call is held back and the next may
    // go through. GameTop must be idle, or a login already running would be started again.
    if (isArmed && mayStart(who) && gModuleMgr.getObject<GameTop>().getGameTopState() == "idle")
        startGame(who);
}

void EnterGameView::startGame(By who)
{
    auto& servers = serverMgr();
    GameTop& gametop = gModuleMgr.getObject<GameTop>();
    // Held by its own pointer, so this start keeps one server even if select_server changes
    // meanwhile.
    const ServerPtr server = select_server;
    isStartGame_ = true;
    setVisible(false);
    auto& trace = gModuleMgr.getObject<PlayerRecord>();
    trace.markServerIsSelected();
    trace.markStartEnterGame();
    // Must be compared before SetCurrentServerID, after which the two ids would be the same and
    // resetKindom would be skipped.
    if (servers.GetCurrentServerID() != server->ID)
        playerMgr().resetKindom();
    servers.SetCurrentServerID(server->ID);
    servers.SetLastLoginServer(server->ID);
    // GameTop has to know address and account before StartGame is called.
    gametop.SetServerPort(server->DN, server->Port, server->ID);
    gametop.SetUserAccount(global.openid);
    if (who == By::Tap)
        return gametop.StartGame();
    // What is told of it would go with the scene before, while this one is still being built.
    starting_ = scheduler().after(std::chrono::milliseconds{100}, [&gametop] { gametop.StartGame(); });
}

// Takes back what startGame did to this view after a rejected login: it is visible again, and a
// new start is allowed.
void EnterGameView::standReady()
{
    isStartGame_ = false;
    setVisible(true);
}

void EnterGameView::showRetryWindow()
{
    // An older window is closed first, so that repeated tries don't pile them up.
    if (retryWindow_ && retryWindow_->isShown())
        retryWindow_->close();
    const auto askAgain = [] { serverMgr().ReqServerList(functionCommon::getOpenid()); };
    retryWindow_ = screens().showTip(
        {.content = textOf("err_request_server_list"), .callback = askAgain, .needCloseCallback = true, .order = SceneOrder::Order_Waiting});
}
