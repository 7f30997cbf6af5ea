/*
 * Plays the login as a player meets it: each case builds a Program, which runs ZeqApp against an
 * in-process host on virtual time, taps nodes by name and checks the scene and the texts. HTTP
 * requests and new game lines both ask the Program's isOnline flag, so one switch takes the host
 * away and brings it back. Nothing moves until wait() advances the scheduler. Preferences and
 * account key are made anew for each Program, but launcher settings and native services belong to
 * the whole process, so the cases that change them put them back.
 */
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Svrconn.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/platform/sdkmodule.h"
#include "app/scenes/ZeqApp.h"
#include "app/util/Scenes.h"
#include "app/views/login/LoginAnimation.h"
#include "app/views/login/LoginLayer.h"
#include "app/views/login/TotalController.h"
#include "app/views/overlay/CloudLayer.h"
#include "engine/node/Play.h"
#include "host/LocalHost.h"
#include "host/web/WebPage.h"
#include "host/login/Zones.h"
#include "launcher/Launcher.h"
#include "native/NativeServices.h"
#include "tests/game/TestGame.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

// Where the login leads to; what is there is no matter of the login.
const app::SceneLayer mainLayer{"MainScene", [] { return std::make_unique<engine::Node>(); }};

// The program as a player sees it, on the real host, without a window.
struct Program {
    Program()
    {
        // Kept in memory, so a case never sees what an earlier one stored. A second start() on the
        // same Program does see it, which is how the cases play a later visit.
        engine::usePreferences(std::make_unique<engine::Preferences>(":memory:"));
        engine::preferences().set("SystemLanguage", 0);
        engine::preferences().set("hasPlayMovie", "true");
        HttpCmd::useService([this](const std::string& address) {
            // An empty Reply stands for a host that gives no answer.
            if (!isOnline)
                return HttpCmd::Reply{};
            const WebReply reply = answerWeb(local.host(), address.substr(address.find('/', address.find("//") + 2)));
            return HttpCmd::Reply{reply.status, reply.body};
        });
        // Has to be in place before start() runs the game, so that no case logs in with a key left
        // over from another.
        useAccountKey(AccountKey::make());
        start();
    }
    ~Program()
    {
        // The game goes first, while the line, the host and the service that it uses still stand.
        // The service goes next, because its lambda holds this Program.
        game.reset();
        HttpCmd::useService({});
    }

    // Called again, it is a restart by the same player: the game is new, while host, line and
    // preferences stay. A short untilReady leaves the login unfinished on purpose.
    void start(engine::Duration untilReady = 2s)
    {
        game.reset();
        game.emplace(net);
        game->run();
        wait(untilReady);
    }
    void wait(engine::Duration span)
    {
        engine::scheduler().advance(span);
        engine::screen().endFrame();
    }
    // Needs the login screen to be showing. The ten seconds cover both the login and the change of
    // scene, so callers can check the scene at once.
    void enter()
    {
        play.tap("btn_enter_game");
        wait(10s);
    }
    void sleep()  // so long that the device closes the line
    {
        // The game hears of the background first, so the loss of the line falls into the absence.
        // Coming back is left to the caller, who can first change what the player will find.
        sdkmodule::enterBackgroundCallBack();
        wait(5min);
        net.close();
    }

    // Must stay the first member: local and net ask for engine::scheduler() in their own
    // initialisers and would otherwise get the scheduler of the case before.
    struct FreshEngine {
        FreshEngine()
        {
            engine::useScheduler(std::make_unique<engine::Scheduler>(engine::Clock::Kind::Virtual));
            engine::useScreen(std::make_unique<engine::Screen>());
        }
    } fresh;
    // Asked when a line is opened and at each HTTP request. Clearing it doesn't cut a line that is
    // already open; for that the cases close net as well.
    bool isOnline = true;
    LocalHost local{":memory:", engine::scheduler()};
    // Offline, the game still gets a pipe, but its other end is dropped at once, so the attempt
    // fails as a closed line and not as a null pointer.
    LNetCenter net{[this](const std::string& address, int port) -> std::unique_ptr<Pipe> {
                       return isOnline ? local.opener()(address, port) : std::move(memoryPipe().first);
                   },
                   engine::scheduler()};
    std::optional<ZeqApp> game;
    engine::Play play{engine::screen()};
};

} // namespace

TEST_CASE("a newcomer sees the server, enters, and comes in without a tap the next time")
{
    Program program;
    CHECK(program.play.text("lab_server_name") != "");
    program.enter();
    CHECK(app::currentScene() == "MainScene");

    // Nobody calls enter() after this restart, so only the game itself can bring the player to the
    // main scene.
    program.start();
    program.wait(10s);
    CHECK(app::currentScene() == "MainScene");
}

TEST_CASE("whoever enters before his account is there needn't tap again")
{
    Program program;
    global.openid.clear();
    // The 100 ms are too short for the account to arrive, which the REQUIRE makes sure of. The
    // single tap in enter() then has to be remembered until it does.
    program.start(100ms);
    REQUIRE(global.openid.empty());
    program.enter();
    CHECK(app::currentScene() == "MainScene");
}

// Leaves the player in the game on the server of row 2, which is also the one with the ID 2.
static void enterSecondServer(Program& program)
{
    program.play.tap("btn_server_recommend");
    program.wait(1s);
    program.play.tap("listview/row_2/btn_server");
    program.wait(1s);
    program.enter();
}

TEST_CASE("a chosen server is the one that is entered")
{
    Program program;
    enterSecondServer(program);
    // The first check looks at the choice in the list, the second at the player's own data after
    // the login.
    CHECK(serverMgr().GetCurrentServerID() == 2);
    CHECK(playerMgr().GetKingdom() == 2);
}

TEST_CASE("without a list of servers the player can ask for it again")
{
    Program program;
    program.isOnline = false;
    // The constructor has already started the game online, so a list may be kept under this key.
    // The offline start could fall back on it if it stayed.
    engine::preferences().remove("SERVER_STRING" + global.openid);
    program.start();
    CHECK(program.play.shows("btn_sure"));
    program.isOnline = true;
    program.play.tap("btn_sure");
    program.wait(1s);
    program.enter();
    CHECK(app::currentScene() == "MainScene");
}

TEST_CASE("whoever has named his host comes back to his server there, also without a list")
{
    Program program;
    enterSecondServer(program);
    const ServerPtr server = serverMgr().GetServerInfoByID(2);
    // Copied into a string of its own, since the restart loads the servers again.
    const std::string name = ServerMgr::nameOf(*server);
    Launcher::setSetting("gameServer", server->DN + ":" + std::to_string(server->Port));
    program.isOnline = false;
    program.start();
    CHECK(program.play.text("lab_server_name") == name);

    engine::preferences().remove("SERVER_STRING" + global.openid);  // his first time there
    program.start();
    program.wait(3s);
    // With no kept list there is nothing to look server 2 up in, so the label names kingdom 1,
    // although the setting still holds the address of server 2.
    CHECK(program.play.text("lab_server_name") == textOf("map_kingdom", {{"K", 1}}));
    Launcher::setSetting("gameServer", "");
}

TEST_CASE("whoever is thrown out reads why, and gets in again by a tap")
{
    Program program;
    program.enter();
    tutorial::SingleDataPB nothing;
    CommandMessage notice{CMD_MANAGER_NOTIFY_CLIENT_KICKEDOFF, STC_CLIENT_KICKEDOFF};
    notice.WriteUShort(0);
    // Given straight to the client's dispatcher as if it had come over the line. The host itself
    // has thrown nobody out, so the later login is an ordinary one.
    gModuleMgr.getObject<Svrconn>().dispatchcmd(notice);
    program.wait(2s);
    CHECK(app::currentScene() == "LoginScene");
    CHECK(program.play.text("lab_tip").starts_with(textOf("tip_kickedoff")));
    program.play.tap("btn_sure");
    program.wait(1s);
    program.enter();
    CHECK(app::currentScene() == "MainScene");
}

TEST_CASE("after a long absence the clouds open on the game again")
{
    Program program;
    program.enter();
    program.sleep();
    sdkmodule::enterForegroundCallBack();
    // Short enough to catch the scene in between, before the connection stands again.
    program.wait(50ms);
    CHECK(app::currentScene() == "EnterForegroundScene");
    program.wait(10s);
    CHECK(app::currentScene() == "MainScene");
    CHECK(global.btnStatus);
    CHECK_FALSE(CloudLayer::getCloudLayer());
}

TEST_CASE("a host that can't be reached after an absence is told under the clouds, and tried again")
{
    Program program;
    program.enter();
    program.sleep();
    // The host vanishes only after the sleep, so it is the attempt to come back that fails. Twenty
    // seconds leave time for the tip whose button is tapped below.
    program.isOnline = false;
    sdkmodule::enterForegroundCallBack();
    program.wait(20s);
    CHECK(app::currentScene() == "EnterForegroundScene");
    program.isOnline = true;
    program.play.tap("btn_sure");
    program.wait(15s);
    CHECK(app::currentScene() == "MainScene");
}

TEST_CASE("whoever leaves the login screen alone for a while finds it as it was")
{
    Program program;
    program.enter();
    global.gameStatus = gameStatusEnum::EnterLogin;  // he has logged out
    gModuleMgr.getObject<GameTop>().ShutDown();
    program.wait(2s);
    CHECK(app::currentScene() == "LoginScene");
    // Unlike sleep(), this leaves the line alone and lasts only a minute. That enter() still finds
    // its button afterwards is part of what is tested.
    sdkmodule::enterBackgroundCallBack();
    program.wait(1min);
    sdkmodule::enterForegroundCallBack();
    program.wait(1s);
    program.enter();
    CHECK(app::currentScene() == "MainScene");
}

TEST_CASE("a server that closed meanwhile says so, and lets the player in once it is open again")
{
    Program program;
    program.enter();
    program.sleep();
    // Written into the host's database while the player is away, so the client learns of it only
    // when it tries to get in again.
    zones::setStatus(program.local.host().db(), 1, svStatus::maintain);
    sdkmodule::enterForegroundCallBack();
    program.wait(5s);
    CHECK(app::currentScene() == "LoginScene");
    CHECK(program.play.text("lab_tip") == textOf("tip_server_repair"));
    program.play.tap("btn_sure");

    zones::setStatus(program.local.host().db(), 1, svStatus::normal);
    program.enter();  // knows only the list of before
    CHECK(app::currentScene() == "MainScene");
}

TEST_CASE("whoever taps to come back reads that the game connects until his host is there again")
{
    Program program;
    program.enter();
    global.gameStatus = gameStatusEnum::Home;
    program.isOnline = false;
    program.net.close();
    // Long enough for the game to give up its own attempts and offer the button.
    program.wait(50s);
    program.play.tap("btn_sure");
    // The waits add up, so the title is read 1, 31 and 91 seconds after the tap and must not have
    // changed in between.
    for (const auto later : {1s, 30s, 60s}) {
        program.wait(later);
        CHECK(program.play.text("lab_title") == textOf("connecting"));
    }
    program.isOnline = true;
    program.wait(15s);
    CHECK(app::currentScene() == "MainScene");
}

TEST_CASE("whoever can't get in asks the help desk, if there is one, and developers name their account")
{
    // Takes down the address instead of opening a browser.
    struct Browser : NativeServices {
        std::string opened;
        void openURL(const std::string& address) override { opened = address; }
    } browser;
    Program program;
    CHECK_FALSE(program.play.shows("btn_link"));
    useNativeServices(&browser);
    Launcher::setSetting("tickets", "help.test");
    // The login screen is built anew so that it takes the setting into account; the first one,
    // built without it, has no such button.
    program.start();
    program.play.tap("btn_link");
    CHECK(browser.opened.starts_with("https://help.test/"));
    Launcher::setSetting("tickets", "");
    // The browser lives on this case's stack, so it must be let go before the case ends.
    useNativeServices(nullptr);

    auto& login = engine::screen().root().get<LoginLayer>("login");
    login.testButtonCallBack();
    login.addOpenidLab();
    program.wait(100ms);
    CHECK(program.play.text("lab_username") != "");
    program.play.type("edit_openid", "boris");
    // Checked without a wait: the typed name has to reach global.openid at once.
    CHECK(global.openid == "boris");
}

TEST_CASE("the storm and the developers' login stand on their layouts")
{
    Program program;
    engine::screen().root().add<LoginAnimation>();
    engine::screen().root().add<TotalController>();
    // No check looks at the animation itself; the case only shows that it can be built and can run
    // this long beside the login form.
    program.wait(11s);
    program.play.type("edit_username", "boris");
    program.play.tap("StartLogin");
    program.wait(5s);
    CHECK(program.play.text("lab_state").starts_with("Game Ready!"));
}
