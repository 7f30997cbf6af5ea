/*
 * Tests the login below the views: GameTop and sdkmodule are called directly, the host runs in the
 * same process, and SeenScreens notes the tips and scenes that the game asks for. SeenScreens is
 * declared before TestGame throughout, so it is there when the game starts and outlives it. What a
 * call sets going shows only after game.advance(). Cases that call sdkmodule::listen() or change
 * the platform undo it before they end.
 */
#include "app/component/global.h"
#include "app/constant/ErrDefine.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/platform/sdkmodule.h"
#include "app/models/player/RoleMemory.h"
#include "host/login/Accounts.h"
#include "host/login/Zones.h"
#include "launcher/Launcher.h"
#include "tests/game/TestGame.h"
#include "tests/login/SeenScreens.h"
#include "proto/LoginPB.pb.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

// Server and account have to be set before StartGame(). The function only begins the login, so
// callers advance the game before they ask isGaming().
void startLogin(const std::string& account = "anna")
{
    GameTop& gametop = gModuleMgr.getObject<GameTop>();
    gametop.SetServerPort("host", 1, 1);
    gametop.SetUserAccount(account);
    gametop.StartGame();
}

bool isGaming()
{
    return gModuleMgr.getObject<GameTop>().getGameTopState() == "gaming";
}

} // namespace

TEST_CASE("a refused login is told, and the login stands ready again")
{
    SeenScreens screens;
    TestGame game{TestGame::Start::AtLogin};
    bool isReady = false;
    const auto listener = gModuleMgr.getObject<GameTop>().REJECTED.connect([&] { isReady = true; });

    // Closed after TestGame has come up but before the login, so it is the login itself that is
    // refused.
    zones::setStatus(game.host().db(), 1, svStatus::maintain);
    startLogin();
    game.advance(5s);
    CHECK(screens.isShown("tip_server_repair"));
    CHECK(isReady);
    CHECK_FALSE(screens.isLoading);

    zones::setStatus(game.host().db(), 1, svStatus::normal);
    // The same GameTop is used without any repair in between, which shows that the refusal left
    // nothing behind that blocks a new attempt.
    startLogin();
    game.advance(5s);
    CHECK(isGaming());
}

TEST_CASE("a host that never answers a login doesn't hold the player for good")
{
    SeenScreens screens;
    TestGame game{TestGame::Start::AtLogin};
    game.host().limits().messagesAtOnce = 0;  // so it never hears what is said to it
    game.host().limits().messagesPerSecond = 0;
    startLogin();
    // Must be longer than the client's patience with a silent host, since the tip appears only
    // when that has run out.
    game.advance(1min);
    CHECK(screens.isShown("tip_error_login_server_fail"));
    CHECK_FALSE(screens.isLoading);
    screens.pressButtons();
    // Guards back() in the next line, which is undefined on an empty vector.
    REQUIRE(!screens.scenes.empty());
    CHECK(screens.scenes.back() == "LoginScene");
}

TEST_CASE("nobody gets in with somebody else's account, but may begin anew")
{
    SeenScreens screens;
    TestGame game;
    game.host().takesNewKeys = false;
    sdkmodule::listen();
    gModuleMgr.getObject<GameTop>().ShutDown();
    game.advance(1s);
    // The account already belongs to the key that TestGame logged in with. As the host takes no
    // new keys for it now, this key makes the client a stranger to it.
    useAccountKey(AccountKey::make());
    startLogin();
    game.advance(5s);
    CHECK_FALSE(isGaming());
    CHECK(screens.isShown("tip_login_proof"));
    const std::string before = global.openid;
    // The tip's button gives the player a new account. The host still has takesNewKeys off, so the
    // login below shows that a fresh account gets its key nevertheless.
    screens.pressButtons();
    game.advance(2s);
    CHECK(global.openid != before);
    startLogin(global.openid);
    game.advance(5s);
    CHECK(isGaming());
    sdkmodule::forget();
}

TEST_CASE("of several roles the player picks one, and it is picked again by itself")
{
    SeenScreens screens;
    TestGame game;
    const auto first = playerMgr().GetPlayerid();
    // The second role is added on the host's side, and the client hears of it only with the next
    // login.
    game.onHost([](Request& request) { accounts::addRole(request, "anna", 1); });
    gModuleMgr.getObject<GameTop>().ShutDown();
    game.advance(1s);

    int asked = 0;
    screens.chooseRoleOf = [&](const NCLogin::LoginPB& reply, const auto& chosen) {
        ++asked;
        rememberRole(reply, 2);
        gModuleMgr.getObject<PlayerRecord>().markRoleIsSelected();
        // The list counts from 0, so this picks the second role, whose id differs from first.
        chosen(reply.rsprolelist(1));
    };
    // The first round asks and remembers the answer; the second must come to the same role without
    // asking, so asked stays at 1.
    for (int login = 0; login < 2; ++login) {
        game.login();
        CHECK(playerMgr().GetPlayerid() != first);
        gModuleMgr.getObject<PlayerRecord>().markServerIsSelected();
        gModuleMgr.getObject<GameTop>().ShutDown();
        game.advance(1s);
    }
    CHECK(asked == 1);
}

TEST_CASE("a log-out leads back to the login, also while the line is down")
{
    for (const bool isLineDown : {false, true}) {
        CAPTURE(isLineDown);
        SeenScreens screens;
        TestGame game;
        sdkmodule::listen();
        global.gameStatus = gameStatusEnum::Home;
        if (isLineDown) {
            game.cutLine();
            // Gives the client time to notice the loss, so that the log-out really happens without
            // a line.
            game.advance(3s);
        }
        sdkmodule::sdkLogoutCallBack();
        game.advance(2s);
        REQUIRE(!screens.scenes.empty());
        CHECK(screens.scenes.back() == "LoginScene");
        CHECK(global.openid.empty());
        CHECK_FALSE(isGaming());
        // Belongs to the end of each pass, since the next one calls listen() again.
        sdkmodule::forget();
    }
}

TEST_CASE("a phone takes two accounts, and those two always")
{
    // The platform is set before the game is built, and the old value is kept for the end of the
    // case, as other cases share it.
    const std::string desktop = std::exchange(Launcher::platform, "ios");
    SeenScreens screens;
    TestGame game{TestGame::Start::AtLogin};
    sdkmodule::listen();
    // Account and expected openid: a and b take the two places, so c is turned away and b remains,
    // while a is still welcome afterwards.
    const std::pair<std::string, std::string> logins[]{{"a", "a"}, {"b", "b"}, {"c", "b"}, {"a", "a"}};
    for (const auto& [account, accepted] : logins) {
        sdkmodule::sdkLoginCallBack(account);
        game.advance(2s);
        CHECK(functionCommon::getOpenid() == accepted);
    }
    sdkmodule::forget();
    Launcher::platform = desktop;
}
