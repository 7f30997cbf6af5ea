#pragma once

#include "tests/game/TestGame.h"

#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/util/Scenes.h"
#include "app/util/Taps.h"
#include "app/views/main/MainLayer.h"
#include "app/views/overlay/GameScreens.h"
#include "engine/layout/Layout.h"
#include "engine/node/Play.h"

// A player on the main screen, with the real host behind it and without graphics.
class MainGame {
public:
    explicit MainGame(std::string_view language = "en_us", Size size = Screen::designSize) : screen_(size)
    {
        setLocale(language);
        setRightToLeft(language == "arab");
        forgetLayouts();
        useTexts([](std::string_view key) { return textOf(key); });
        functionCommon::guardTaps();
        gModuleMgr.RequestMainSceneData();
        enter();
    }
    ~MainGame()
    {
        screen().enterScene(std::make_unique<Node>());
        UINavigationController::end();
        useScreen(std::make_unique<Screen>());
        setLocale("en_us");
        setRightToLeft(false);
        forgetLayouts();
    }

    void enter()
    {
        app::enterScene("MainScene");
        wait(std::chrono::seconds{1});
    }
    void wait(Duration span)
    {
        game.advance(span);
        screen().endFrame();
    }
    MainLayer& main() { return *gMainLayer; }

private:
    struct FreshScreen {
        explicit FreshScreen(Size size) { useScreen(std::make_unique<Screen>(size)); }
    } screen_;

public:
    TestGame game;
    GameScreens screens;
    Play play{screen()};
};
