#include "tests/main/MainScreen.h"

#include "app/util/Scenes.h"

using namespace std::chrono_literals;

TEST_CASE("the opening film ends by itself or when it is skipped, and the player comes to his own city")
{
    TestScreen game;
    const auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    const ObjectId own = cityMgr.id();
    for (const bool isSkipped : {false, true}) {
        CAPTURE(isSkipped);
        app::enterScene("MovieScene");
        game.wait(25s);
        CHECK(app::currentScene() == "MovieScene");
        CHECK(cityMgr.id() != own);
        if (isSkipped)
            game.tap("btn_skip");
        game.wait(isSkipped ? 3s : 75s);
        CHECK(app::currentScene() == "MainScene");
        CHECK(cityMgr.id() == own);
    }
}
