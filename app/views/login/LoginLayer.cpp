/*
 * Takes the player from the login screen into the game. Two things must be there first, in
 * whichever order they come: the textures, reported by event_resload_finish, and the game data,
 * reported by GAMEDATAREADY and then held up until CheckVersion() lets it pass. Each sets its flag
 * and calls leaveWhenReady(), which goes on when both are set. The progress shown along the way is
 * a separate count and decides nothing.
 */
#include "app/views/login/LoginLayer.h"

#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/DrawingOrder.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/login/CheckVersion.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/platform/platform.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/recharge/RechargeMgr.h"
#include "app/models/vip/OwnVip.h"
#include "app/views/login/ExitQuestion.h"
#include "engine/Preferences.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Pace.h"
#include "engine/node/Screen.h"
#include "engine/widget/EditBox.h"
#include "launcher/Launcher.h"

#include <algorithm>

using namespace std::chrono_literals;

LoginLayer::LoginLayer()
{
    setName("login");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    showPictures();
    showHelpDesk();
    // Whoever tests here has a name of his own.
    if (preferences().text("username").empty())
        preferences().set("username", std::to_string(std::chrono::system_clock::to_time_t(scheduler().clock().wall())));

    auto& servers = serverMgr();
    servers.getDefaultServerList();
    dataAnalysisMgr().RequestServerList(4);
    servers.ReqServerList(functionCommon::getOpenid());
    servers.ReqOpenIdServerList();
    // The exchange empties the launcher's value, so the next login screen won't apply the same one
    // again.
    if (!Launcher::lastOpenid.empty())
        global.openid = std::exchange(Launcher::lastOpenid, {});

    listen();
    enter_game_view = &add<EnterGameView>();
}

void LoginLayer::showPictures()
{
    Node& picture = addChild(loadLayout("login_picture"));
    // On a taller screen the picture grows in both directions and loses its sides.
    const auto cover = [&picture] { picture.setScale(std::max(1.0f, screen().size().height / Screen::designSize.height)); };
    // Called once for the present size, then by the signal for later ones. A screen 1.25 times as
    // high as the design scales the picture by 1.25; a lower one leaves it at 1.
    cover();
    keep(screen().resized().connect(cover));
    letRest(picture, [] { return true; });

    Node& layout = addChild(loadLayout("login_layer"));
    layout.get<Label>("lab_version").setText(textOf("login_version", {{"version", Launcher::gameVersion}}));
    layout.get("img_tip_bg").setVisible(locale() == "zh_cn");
    layout.get<Label>("lab_tip").setText(textOf("login_health_advice"));
}

// A desktop's help desk is a page on the web, which not everybody has.
void LoginLayer::showHelpDesk()
{
    get("btn_link").setVisible(!Launcher::isDesktop() || !Launcher::setting("tickets").empty());
    get("btn_link").onTap([this] { linkUsCallback(); });
}

void LoginLayer::linkUsCallback()
{
    const auto& player = playerMgr();
    platform::openHelpShift(
        player.GetPlayerid(), player.GetName(), 1, ownVip::IsVipActive(), player.GetKingdom(), rechargeMgr().offer().has_value(), "r0");
}

void LoginLayer::addOpenidLab()
{
    auto& field = get<EditBox>("edit_openid");
    field.setVisible(true);
    // What is typed goes straight into global.openid, with no button to confirm it.
    keep(field.changed().connect([&field] { global.openid = field.text(); }));
}

void LoginLayer::testButtonCallBack()
{
    get<Label>("lab_username").setText(preferences().text("username"));
    for (const char* const panel : {"img_username_bk", "img_password_bk"})
        get(panel).setVisible(true);
}

void LoginLayer::listen()
{
    keep(dataLoadMgr().GAMEDATAREADY.connect([this] { loginCallBack(); }));
    keep(gViewEvent.addEventListener<event_resload_finish>([this](const auto& event) { onResload(event.value, event.isTextureRes); }));
    keep(gViewEvent.addEventListener<event_login_account_success>([this] {
        enter_game_view->refreshView();
        enter_game_view->loginAccountCallback();
    }));
    keep(answerBackKey());
}

void LoginLayer::onCleanup()
{
    // The loading display belongs to screens() and not to this layer, so it has to be ended when
    // the layer goes.
    screens().stopLoading();
}

void LoginLayer::onResload(int value, bool isTextureRes)
{
    // The events bring steps, not totals: 30 and then 40 show 70, and the sum stops at 100.
    loadingPercent_ = std::min(loadingPercent_ + value, 100);
    showProgress();
    // A later event for other resources must not clear the flag, hence |= and not a plain
    // assignment.
    textureResReady_ |= isTextureRes;
    leaveWhenReady();
}

void LoginLayer::showProgress()
{
    // The steps are still added up meanwhile, so the next display after the check shows the full
    // count.
    if (isTurnedAway_)
        return;
    screens().startLoading(textOf("tip_loading", {{"percent", loadingPercent_}}), loadingPercent_);
}

void LoginLayer::loginCallBack()
{
    dataAnalysisMgr().loginResourceData("checkversion");
    // Set before the check starts, so that a progress event in between can't cover its notice.
    // Only enter lowers it again; under maintenance it stays set.
    isTurnedAway_ = true;
    const auto enter = [this] {
        isTurnedAway_ = false;
        checkversionCallback();
    };
    CheckVersion(enter, true, [this] { serverMaintainCallback(); });
}

void LoginLayer::checkversionCallback()
{
    dataAnalysisMgr().loginResourceData("checkversionCallback");
    dataReady_ = true;
    // This may start the way out, but the scene changes only 100ms later, so the request and the
    // day's check below still run first.
    leaveWhenReady();
    gModuleMgr.RequestMainSceneData();
    checkNextDay();
}

void LoginLayer::leaveWhenReady()
{
    if (!textureResReady_ || !dataReady_)
        return;
    // Cleared together, so that one more resource event during the short wait doesn't start the
    // way out a second time.
    textureResReady_ = dataReady_ = false;
    enterMainScene();
}

void LoginLayer::enterMainScene()
{
    dataAnalysisMgr().loginResourceData("enterMainScene");
    gModuleMgr.getObject<PlayerRecord>().markEndEnterGame();
    loadingPercent_ = 100;
    showProgress();
    // For 100ms the full bar stays in view before the scene changes.
    leaving_ = scheduler().after(100ms, [] {
        // Read before it is set: the first time gives "no" and leads to the film, later times lead
        // to the city.
        const bool hasSeenFilm = preferences().text("hasPlayMovie", "no") != "no";
        preferences().set("hasPlayMovie", "true");
        screens().enterScene(hasSeenFilm ? "MainScene" : "MovieScene");
    });
}

void LoginLayer::checkNextDay()
{
    constexpr std::int64_t day = 86400;
    const std::int64_t now = std::chrono::system_clock::to_time_t(scheduler().clock().wall());
    const std::int64_t before = preferences().integer("login_Time");
    preferences().set("login_Time", now);
    // Both times are rounded up to whole days since 1970, in UTC, so this asks for neighbouring
    // calendar days and not for 24 hours. A login at 100000 falls on day 2 and one at 180000 on
    // day 3, which counts; the same day gives 0 and a day left out gives 2. Without an earlier
    // login the stored time is 0 and nothing is sent.
    if (before > 0 && (now + day - 1) / day - (before + day - 1) / day == 1 && preferences().text("SendNextDayLoginFlag", "no") == "no")
        dataAnalysisMgr().NextDayLogin();
}

void LoginLayer::serverMaintainCallback()
{
    gModuleMgr.getObject<GameTop>().backToLogin(textOf("tip_server_repair"));
}
