/*
 * Plays the whole program against a real host in the same process and judges it by the texts and
 * places on the screen. Each case builds a TestScreen, which stands in the city once its
 * constructor ends, then changes something and looks again. Time is virtual: a change shows only
 * after wait(), which advances the scheduler and then ends the frame.
 */
#include "tests/game/TestScreen.h"

#include "app/constant/objectCateID.h"

using namespace std::chrono_literals;

TEST_CASE("gold that comes in is seen at once, in the city and above a screen")
{
    TestScreen game;
    const std::string before = game.text("lab_gold");
    game.give(objectCateID::GOLD, 1000);
    game.wait(3s);
    CHECK(game.text("lab_gold") != before);
    const std::string after = game.text("lab_gold");
    gNavigationController->pushNew<UIViewController>();
    game.wait(1s);
    CHECK(game.text("navigation/lab_gold") == after);
}

TEST_CASE("the language changes while the game runs")
{
    TestScreen game;
    const std::string english = game.text("btn_items/Image_35");
    gNavigationController->pushNew<UIViewController>();
    game.wait(1s);
    functionCommon::popToMain();
    gModuleMgr.reloadLanguageVersion(LanguageType::ARABIC);
    app::enterScene("MainScene");
    game.wait(5s);
    CHECK(game.text("btn_items/Image_35") != english);
    CHECK(game.find("btn_items").worldBox().middle().x > 320);  // mirrored
    gNavigationController->pushNew<UIViewController>();  // the title bar is older than the change
    game.wait(1s);
    CHECK(game.find("btn_return").worldBox().middle().x > 320);
    gModuleMgr.reloadLanguageVersion(LanguageType::ENGLISH);
}

TEST_CASE("after a host's restart one tap leads back into the game, and what one was writing lies there")
{
    TestScreen game;
    global.mayLoginByItself = false;  // it was the player who asked
    game.open("MailSendController");
    game.type("edit_content", "Dear friend,");
    game.open("ChatController");
    game.tap("edit");
    engine::screen().input().typed("Who comes alo");
    game.restartHost();
    game.wait(10s);
    // With the line cut the tap can't lead to a login. The button must stay away for the whole
    // minute all the same, since one tap has to be enough.
    game.cutLine();  // and it isn't there yet
    game.tap("btn_sure");
    game.wait(1min);
    CHECK_FALSE(game.shows("btn_sure"));
    game.mendLine();
    for (int i = 0; i < 30 && app::currentScene() != "MainScene"; ++i)
        game.wait(1s);
    game.wait(5s);
    // Set back before the REQUIRE, which leaves the case when it fails and would hand the changed
    // flag to later cases.
    global.mayLoginByItself = true;
    REQUIRE(app::currentScene() == "MainScene");
    game.open("MailSendController");
    CHECK(game.text("edit_content") == "Dear friend,");
    game.open("ChatController");
    CHECK(game.text("edit") == "Who comes alo");

    // Destroys the program and starts another, so the draft can't come from a controller that is
    // still alive.
    game.comeAnew();
    game.open("MailSendController");
    CHECK(game.text("edit_content") == "Dear friend,");
}
