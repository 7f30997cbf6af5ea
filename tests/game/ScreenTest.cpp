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
