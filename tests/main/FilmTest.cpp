/*
 * Runs the opening film to its end, skips it, leaves the program during it or cuts the line, and
 * checks that the player is back in his own game afterwards. While the film runs, the city manager
 * holds another city, so its id tells whose city is loaded. The waits are chosen against the
 * film's length: 25s is still within it, 100s is past its end.
 */
#include "tests/main/MainScreen.h"

#include "app/constant/objectCateID.h"
#include "app/constant/WholeDefineGuide.h"
#include "app/models/guide/GuideMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Scenes.h"
#include "app/views/city/scene/MainCityLayer.h"

using namespace std::chrono_literals;

TEST_CASE("the opening film ends by itself or when it is skipped, and the player comes to his own city")
{
    TestScreen game;
    const auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    const ObjectId own = cityMgr.id();
    // Both ways run in the same game, so the second round also shows that the film can begin again
    // after it has ended.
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

TEST_CASE("who ends the program during the film finds his city as he left it")
{
    TestScreen game;
    // Looks up the city at each call, since the scene and its nodes are built anew between the two
    // uses.
    const auto seen = [&] { return dynamic_cast<MainCityLayer&>(game.find("city")).scroll_ground->shownPoint(); };
    const Vec2 before = seen();
    app::enterScene("MovieScene");
    game.wait(22s);  // it has come to the burning city
    game.comeAnew();
    CHECK(seen() == before);
}

TEST_CASE("a line that is lost during the film is asked about before the film goes on, and the way leads back into the game")
{
    TestScreen game;
    app::enterScene("MovieScene");
    game.wait(10s);
    game.cutLine();
    // Together with the 10s before it this makes 110s, while a film with its line intact is over
    // by 100s.
    game.wait(100s);  // longer than the rest of the film
    CHECK(app::currentScene() == "MovieScene");
    game.mendLine();
    game.tap("btn_sure");
    game.wait(10s);
    CHECK(app::currentScene() == "MainScene");
    const auto& player = playerMgr();
    const std::int64_t gold = player.GetGoodsCount(objectCateID::GOLD);
    // A gift that arrives shows that the line carries news again, which the scene's name alone
    // wouldn't.
    game.give(objectCateID::GOLD, 5);
    game.wait(1s);
    CHECK(player.GetGoodsCount(objectCateID::GOLD) == gold + 5);
}

TEST_CASE("who skips the film by two taps has skipped no lesson behind it")
{
    // True as long as the lesson isn't finished.
    const auto isTaught = [] { return !guideMgr().GuideIsFinish(guideID::op_UnlockBeiFeng); };
    for (const bool isByKey : {false, true}) {
        CAPTURE(isByKey);
        TestScreen game({.city = FirstCity::New});
        app::enterScene("MovieScene");
        // Removes what the host knows of finished lessons, then has the guide read it again, so
        // that the lesson is open when the film ends.
        game.host().perform(playerMgr().GetPlayerid(), [](Request& request) { request.db().run("DELETE FROM guide"); });
        guideMgr().Refresh();
        guideMgr().InitGuide();
        game.wait(5s);
        const Vec2 skip = game.find("btn_skip").worldBox().middle();
        // The box is measured from the lower edge and tapAt() from the upper one, so the height is
        // turned round. The place is fixed beforehand because the button is gone after the first
        // tap.
        const auto tap = [&] { isByKey ? game.Play::back() : game.tapAt({skip.x, engine::screen().size().height - skip.y}); };
        tap();
        while (app::currentScene() != "MainScene")
            game.wait(100ms);
        // These taps come about 0.5s and 1s after the main scene appears and must do nothing.
        // After 5s more the same tap counts and finishes the lesson.
        for (int i = 0; i < 2; ++i) {
            game.wait(500ms);
            tap();
            CHECK(isTaught());
        }
        game.wait(5s);
        tap();
        CHECK_FALSE(isTaught());
    }
}
