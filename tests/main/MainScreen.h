/*
 * Helpers for tests of the main screen: one enters its scene anew, the other raises or lowers the
 * castle by a message from the host, the way a real change would reach the game.
 */
#pragma once

#include "tests/game/TestScreen.h"

#include "app/constant/globalcmd.h"
#include "app/models/city/CityMgr.h"
#include "app/views/main/MainLayer.h"

// Comes back to the main screen, as from a battle.
inline void enterMainScene(TestScreen& game)
{
    app::enterScene("MainScene");
    game.wait(std::chrono::seconds{1});
}

// Only tells the game of the level and writes nothing into the host's database. It doesn't wait
// either, so a test that needs the new level on the screen lets time pass first.
inline void setCastleLevel(TestScreen& game, int level)
{
    game.onHost([level](Request& request) {
        const ObjectId city = cityMgr().id();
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
