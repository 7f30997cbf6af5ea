/*
 * Fills one game per language with things to show, then goes through the listed screens and
 * windows at three display heights. Complaints about each are gathered and compared with those of
 * the main screen, so that a fault there is told once and not under every name. Failures do not
 * stop the walk, and one run reports them all. Environment variables choose the names to open and
 * a folder for pictures.
 */
#include "tests/screens/Complaints.h"
#include "tests/screens/FullLife.h"

#include "app/config/GuideSteps.h"
#include "app/util/Windows.h"
#include "app/views/guide/GuideOverlay.h"
#include "engine/App.h"
#include "engine/widget/Label.h"

#include <cstdlib>
#include <set>
#include <sstream>

using namespace std::chrono_literals;

namespace {

// The width is the same for all, which is why messages and picture names give only the height.
constexpr engine::Size displays[]{{640, 960}, {640, 1136}, {640, 1400}};

// Unset and empty come to the same.
std::string setting(const char* name)
{
    const char* const value = std::getenv(name);
    return value ? value : "";
}

// REALM_SCREEN=BagController,MailNewController looks at these alone.
std::vector<std::string> namesToOpen()
{
    std::vector<std::string> names;
    std::istringstream only(setting("REALM_SCREEN"));
    for (std::string name; std::getline(only, name, ',');)
        names.push_back(name);
    return names.empty() ? screenList().names() : names;
}

// REALM_PICTURES=FOLDER keeps a picture of everything that was looked at.
void takePicture(engine::App& app, const std::string& name)
{
    const std::string folder = setting("REALM_PICTURES");
    if (folder.empty())
        return;
    std::filesystem::create_directories(folder);
    const int height = int(engine::screen().size().height);
    app.savePicture(std::filesystem::path(folder) / (name + "-" + locale() + "-" + std::to_string(height) + ".png"));
}

// Opens it, looks, and closes it again.
std::set<std::string> look(TestScreen& game, engine::App& app, const std::string& name)
{
    std::set<std::string> complaints;
    try {
        // Stays empty for a screen, which popToMain takes away below. A window is removed by hand.
        engine::NodeRef<> window;
        if (screenList().isScreen(name))
            functionCommon::openListed(name);
        else
            window = engine::NodeRef<>(functionCommon::addWidgetToCurWindow(screenList().make(name)));
        game.wait(3s);
        complaints = complaintsNow();
        takePicture(app, name);
        if (window)
            window->remove();
    } catch (const std::exception& error) {
        // An exception becomes a complaint like others. The way back to the main screen lies after
        // the catch, so the next name starts from there in either case.
        complaints.insert(error.what());
    }
    functionCommon::popToMain();
    game.wait(500ms);
    return complaints;
}

// Whoever speaks has three lines for it, in one size.
void hearAll()
{
    auto& overlay = engine::screen().root().add<GuideOverlay>();
    const auto hear = [&overlay](const std::string& text) {
        overlay.say(10004, true, text, {});
        overlay.settle();
        if (overlay.get<engine::Label>("lab_dialogue").isCut())
            FAIL_CHECK(locale(), ": this is more than three lines: ", textOf(text));
    };
    // Only steps of dialogue have their text shown in this overlay; the others are passed over.
    for (const int guide : allGuides())
        for (const GuideStep* const step : guideSteps(guide))
            if (step->type == GuideStepType::type_dialogue)
                hear(step->text);
    // These are keys, movie_guide_dialog_01 to movie_guide_dialog_09. The complaint prints the
    // text behind them.
    for (int line = 1; line <= 9; ++line)
        hear("movie_guide_dialog_0" + std::to_string(line));
    overlay.remove();
}

void lookAtAll(LanguageType language)
{
    engine::App app(engine::App::Display::None, "Realm");  // its letters and pictures have their real sizes
    TestScreen game({.language = language});
    liveFully(game);
    hearAll();
    for (const engine::Size display : displays) {
        engine::screen().resize(display);
        game.wait(1s);
        // Taken anew for each display, since what fits at one height may not fit at another.
        const std::set<std::string> atHome = complaintsNow();
        takePicture(app, "MainScreen");
        for (const std::string& complaint : atHome)
            FAIL_CHECK("main screen, ", locale(), ", ", display.height, ": ", complaint);
        for (const std::string& name : namesToOpen())
            for (const std::string& complaint : look(game, app, name))
                if (!atHome.contains(complaint))
                    FAIL_CHECK(name, ", ", locale(), ", ", display.height, ": ", complaint);
    }
}

}

TEST_CASE("every screen and window shows all its texts and pictures on every display")
{
    lookAtAll(LanguageType::ENGLISH);
}

// Like the two below, it runs only when doctest is told not to skip.
TEST_CASE("every screen does so in Arabic" * doctest::skip())
{
    lookAtAll(LanguageType::ARABIC);
}

TEST_CASE("every screen does so in Chinese" * doctest::skip())
{
    lookAtAll(LanguageType::CHINESE);
}

TEST_CASE("every screen does so in traditional Chinese" * doctest::skip())
{
    lookAtAll(LanguageType::TraditionalChinese);
}
