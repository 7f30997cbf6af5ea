/*
 * Changes a player's name through the screens: once by typing into the renaming window, once by
 * choosing a language while he has only a number.
 */
#include "tests/game/TestScreen.h"

#include "engine/widget/Button.h"

using namespace std::chrono_literals;

TEST_CASE("a word that isn't allowed is nobody's name")
{
    TestScreen game;
    game.give(102007, 1);  // what it takes to change both names
    game.give(102025, 1);
    const std::string before = playerMgr().GetName();
    game.open("ForciblyChangeNameWindow");
    game.type("name_city/field_name", "Home");
    game.type("name_player/field_name", "idiot");
    CHECK_FALSE(game.reachable("btn_confirm"));
    // Taps the button itself although it can't be reached, and the name must hold even then.
    game.find("btn_confirm").tap();
    game.wait(1s);
    CHECK(playerMgr().GetName() == before);
    // The city's name stays in its field, so only the player's is typed anew.
    game.type("name_player/field_name", "Wilma");
    game.tap("btn_confirm");
    game.wait(1s);
    CHECK(playerMgr().GetName() == "Wilma");
}

TEST_CASE("whoever has only a number is called by it in the language that he chooses")
{
    TestScreen game;
    game.open("SettingLanguageController");
    game.tap("language_1");
    game.wait(500ms);
    game.tap("btn_sure");
    game.wait(6s);
    CHECK(game.text("lab_name") == textOf("first_name_player", {{"number", std::to_string(playerMgr().GetPlayerid())}}));
    // The language outlives the TestScreen, so English is put back for the tests that follow.
    gModuleMgr.reloadLanguageVersion(LanguageType::ENGLISH);
}
