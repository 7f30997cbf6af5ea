/*
 * Gives tests a whole game on the main screen: a host, the overlay screens and a Play that taps
 * and reads. The constructor sets the language, loads the main scene's data and enters, and the
 * destructor puts back the screen, language and direction, which are global and would reach the
 * next test. Time moves only through wait, which advances the game and then ends the frame.
 */
#pragma once

#include "tests/game/TestGame.h"

#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/city/CityMgr.h"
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
        // Comes after the language is set, so that no layout read under the former one is used.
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

    // Only pushes a message to the client, as if the castle had changed; nothing is stored on the
    // host.
    void setCastleLevel(int level)
    {
        game.onHost([level](Request& request) {
            const ObjectId city = gModuleMgr.sharedMgr<CityMgr>().id();
            tutorial::CityDataPB push;
            push.mutable_cityid()->set_objectid(city.ObjectID);
            push.mutable_cityid()->set_privateid(city.PrivateID);
            tutorial::BuildingDataPB& castle = *push.add_buildinglist();
            castle.mutable_buildingid()->set_objectid(Build_Cate::Build_Castle);
            castle.mutable_buildingid()->set_privateid(1);
            castle.set_operation("CHANGE");
            castle.mutable_mapblock()->set_lv(level);
            castle.mutable_mapblock()->mutable_posinfo()->set_x(1014);
            request.push(CMD_CITY_MODULE, STC_UPDATE_BUILDING_DATA, push);
        });
    }

private:
    // Members are built in the order they are declared. This one comes first, so that game,
    // screens and play already find the new screen.
    struct FreshScreen {
        explicit FreshScreen(Size size) { useScreen(std::make_unique<Screen>(size)); }
    } screen_;

public:
    TestGame game;
    GameScreens screens;
    Play play{screen()};
};
