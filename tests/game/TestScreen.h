#pragma once

#include "tests/game/TestGame.h"

#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/scenes/ZeqApp.h"
#include "app/util/Scenes.h"
#include "engine/base/Errors.h"
#include "engine/node/Inspect.h"
#include "engine/node/Play.h"

#include <doctest/doctest.h>

// The whole program on its real host, without graphics, played by the names of its layouts. It begins in the city:
//
//     TestScreen game;
//     game.tap("btn_items");
//     game.tap("row_41004/btn_buy");
//     CHECK(game.text("lab_gold") == "2,430");
//
// Everything of TestGame works here too: give(), server.on(), cutLine(). A test fails when the game reports an error.
struct ScreenOfTest {
    explicit ScreenOfTest(engine::Size size) { engine::useScreen(std::make_unique<engine::Screen>(size)); }
};

class TestScreen : public TestGame, private ScreenOfTest, public engine::Play {
public:
    struct Options {
        FirstCity city = FirstCity::Grown;
        engine::Size size = engine::Screen::designSize;
        LanguageType language = LanguageType::ENGLISH;
    };

    TestScreen() : TestScreen(Options{}) {}
    explicit TestScreen(const Options& options) : TestGame(Start::Program, options.city), ScreenOfTest(options.size), Play(engine::screen())
    {
        engine::preferences().set("SystemLanguage", int{options.language});
        engine::preferences().set("hasPlayMovie", "true");
        start();
        const auto fetched = dataLoadMgr().GAMEDATAREADY.connect([this] { fetchDailyGift(); });
        enter();
    }
    ~TestScreen() { program_.reset(); }

    // The player ends the program, begins it again and logs in.
    void comeAnew()
    {
        program_.reset();
        start();
        enter();
    }

    // Time goes on; what is shown follows.
    void wait(engine::Duration span)
    {
        advance(span);
        engine::screen().endFrame();
    }
    void open(std::string_view name)
    {
        functionCommon::openListed(name);
        wait(std::chrono::seconds{1});
    }
    void back()
    {
        Play::back();
        wait(std::chrono::milliseconds{500});
    }

private:
    void start()
    {
        program_.emplace(net());
        engine::setErrorHandler([](const std::string& error) { FAIL_CHECK(error); });
        program_->run();
        wait(std::chrono::seconds{2});
    }
    void enter()
    {
        if (shows("btn_enter_game"))  // who has played before is let in by himself
            tap("btn_enter_game");
        for (int i = 0; i < 30 && (app::currentScene() != "MainScene" || !gNavigationController); ++i)
            wait(std::chrono::seconds{1});
        REQUIRE(gNavigationController);
        wait(std::chrono::seconds{3});
    }

    std::optional<ZeqApp> program_;
};
