#include "tests/game/TestScreen.h"

#include "app/util/Windows.h"
#include "native/NativeLogin.h"

#include <malloc.h>

using namespace std::chrono_literals;

namespace {

// Looks at every screen, stays for a while, and logs out.
void playAndLeave(TestScreen& game)
{
    for (const std::string& name : screenList().names()) {
        NodeRef<> window;
        if (screenList().isScreen(name))
            functionCommon::openListed(name);
        else
            window = NodeRef<>(functionCommon::addWidgetToCurWindow(screenList().make(name)));
        game.wait(1s);
        if (window)
            window->remove();
        functionCommon::popToMain();
    }
    game.wait(1min);
    nativeLogin().Logout();
    game.wait(5s);
    REQUIRE(app::currentScene() == "LoginScene");
}

} // namespace

// A record, timer or listener that stays behind is memory that stays behind.
TEST_CASE("nothing is left of a player who has logged out")
{
    TestScreen game;
    std::vector<std::size_t> inUse;
    for (int visit = 0; visit < 4; ++visit) {
        playAndLeave(game);
        inUse.push_back(mallinfo2().uordblks);
        game.tap("btn_enter_game");
        game.wait(5s);
        REQUIRE(app::currentScene() == "MainScene");
    }
    for (const std::size_t bytes : inUse)
        MESSAGE((bytes / 1024) << " kB in use");
    // The first visits fill caches.
    CHECK(inUse[3] < inUse[2] + 50'000);
}
