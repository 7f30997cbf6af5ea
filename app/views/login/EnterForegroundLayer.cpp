/*
 * Logs in again behind clouds and leads on to the main scene. Once the game data is ready the
 * version is checked; then either the textures load and the main scene opens, or the login screen
 * returns with a notice of repair. A rejected login also leads back to the login screen.
 */
#include "app/views/login/EnterForegroundLayer.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/login/CheckVersion.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/login/PlayerRecord.h"
#include "app/views/login/ExitQuestion.h"
#include "app/views/overlay/CloudLayer.h"
#include "engine/base/Scheduler.h"

using namespace std::chrono_literals;

EnterForegroundLayer::EnterForegroundLayer()
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    add<NewCloudLayer>().setOrder(10);
    GameTop& gametop = gModuleMgr.getObject<GameTop>();
    keep(dataLoadMgr().GAMEDATAREADY.connect([this] { loginCallBack(); }));
    keep(answerBackKey());
    keep(gametop.REJECTED.connect([this] { backToLogin(); }));
    // The listeners above are in place before the login starts, so no answer to it can be missed.
    starting_ = scheduler().after(100ms, [&gametop] { gametop.StartGame(); });
}

void EnterForegroundLayer::loginCallBack()
{
    CheckVersion([this] { checkversionCallback(); }, true, [this] { serverMaintainCallback(); });
}

void EnterForegroundLayer::checkversionCallback()
{
    screens().startLoading(textOf("loading_texture"));
    const auto enter = [] {
        screens().enterScene("MainScene");
        gModuleMgr.RequestMainSceneData();
    };
    // With 1 of 3 loaded the text says 34 and the bar gets 33. Neither callback captures this
    // layer, so they don't depend on its life.
    screens().loadStartTextures(enter, [](int loaded, int total) {
        // The text is rounded up, the bar down.
        const int percent = (loaded * 100 + total - 1) / total;
        screens().startLoading(textOf("tip_loading", {{"percent", percent}}), loaded * 100 / total);
    });
}

// Nothing would ever open these clouds again. The tip that says why is shown on the login screen, which waits for a tap.
void EnterForegroundLayer::backToLogin()
{
    gModuleMgr.getObject<PlayerRecord>().clearPlayerTrace();
    // Put off to the scheduler, so that the scene isn't replaced while REJECTED is still calling
    // its listeners.
    starting_ = scheduler().after(0s, [] { gModuleMgr.getObject<GameTop>().ReloadLoginScene(); });
}

void EnterForegroundLayer::serverMaintainCallback()
{
    gModuleMgr.getObject<GameTop>().backToLogin(textOf("tip_server_repair"));
}
