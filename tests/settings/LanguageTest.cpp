#include "tests/game/TestScreen.h"

#include "app/config/Table.h"
#include "app/util/Windows.h"
#include "app/views/main/MainLayer.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <set>

using namespace std::chrono_literals;

namespace {

// Numbers and times go on; words stay.
std::string wordsOf(std::string text)
{
    std::erase_if(text, [](unsigned char letter) { return std::isdigit(letter) || std::ispunct(letter) || std::isspace(letter); });
    return text;
}

// Their names are the same in every language, and which one is recommended is drawn by lot.
bool isOfAlliance(const std::string& text)
{
    struct Row {
        int Index;
        std::string Name;
        static Row read(const TableRow& row) { return {row.integer("Index"), row.text("Name")}; }
    };
    static const Table<Row> alliances{"L_PeopleAlliance", &Row::Index};
    return std::ranges::any_of(alliances.rows(), [&](const Row& alliance) { return text.find(alliance.Name) != std::string::npos; });
}

void gather(const engine::Node& node, std::set<std::string>& texts)
{
    if (!node.isVisible() || node.name() == "lab_player_name")  // also a team's that was drawn by lot: alike in every language
        return;
    if (std::string words = wordsOf(node.shownText()); !words.empty())
        texts.insert(std::move(words));
    for (const auto& child : node.children())
        gather(*child, texts);
}

// Some screens leave a window behind, which has to say something first.
void closeAll(TestScreen& game)
{
    functionCommon::popToMain();
    game.wait(100ms);
    for (int i = 0; i < 5 && (game.shows("close_view") || game.shows("panel_window")); ++i)
        game.back();
}

// What every listed screen and window says.
using Texts = std::map<std::string, std::set<std::string>>;
Texts allTexts(TestScreen& game)
{
    Texts all;
    gather(engine::screen().root(), all["the main screen"]);
    for (const std::string& name : screenList().names()) {
        engine::NodeRef<> window;
        if (screenList().isScreen(name))
            functionCommon::openListed(name);
        else
            window = engine::NodeRef<>(functionCommon::addWidgetToCurWindow(screenList().make(name)));
        game.wait(1s);
        gather(engine::screen().root(), all[name]);
        if (window)
            window->remove();
        closeAll(game);
    }
    return all;
}

void change(TestScreen& game, LanguageType language)
{
    game.open("SettingLanguageController");
    game.tap("language_" + std::to_string(language));
    game.wait(500ms);
    game.tap("btn_sure");
    game.wait(8s);
}

// What is drawn by lot differs from game to game, but nothing may speak the language from before.
void compare(LanguageType language)
{
    Texts before, changed, fresh;
    {
        TestScreen game;
        before = allTexts(game);  // and whatever remembers a text has it now
        change(game, language);
        changed = allTexts(game);
    }
    {
        TestScreen game({.language = language});
        fresh = allTexts(game);
    }
    const auto together = [](const Texts& all) {
        std::set<std::string> texts;
        for (const auto& [screen, each] : all)
            texts.insert(each.begin(), each.end());
        return texts;
    };
    const std::set<std::string> old = together(before), right = together(fresh);  // names are the same in both
    for (const auto& [screen, texts] : changed)
        for (const std::string& text : texts)
            if (!right.contains(text) && old.contains(text) && !isOfAlliance(text))
                FAIL_CHECK(screen, " still says ", text);
}

}

TEST_CASE("a change of language on the map leads home, and the map opens in the new one")
{
    TestScreen game;
    game.tap("btn_home");
    game.wait(4s);
    REQUIRE(gMainLayer->isWorldMap());
    change(game, LanguageType::CHINESE);
    CHECK_FALSE(gMainLayer->isWorldMap());
    CHECK(locale() == "zh_cn");
    game.tap("btn_home");
    game.wait(4s);
    CHECK(gMainLayer->isWorldMap());
}

TEST_CASE("after a change to Chinese every screen says what it says after a fresh start in it")
{
    compare(LanguageType::CHINESE);
}

// In a process of its own, see CMakeLists.txt.
TEST_CASE("after a change to Arabic every screen says what it says after a fresh start in it" * doctest::skip())
{
    compare(LanguageType::ARABIC);
}
