/*
 * Opens the world map in one game on two display sizes and checks that monsters and fields appear
 * and that nothing on it gives cause for complaint. Each language is a run of its own. The
 * environment variables only add steps, such as sending out an army to have a march in the
 * picture.
 */
#include "tests/game/TestScreen.h"
#include "tests/screens/Complaints.h"

#include "app/models/march/ArmyMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/main/MainLayer.h"
#include "engine/App.h"
#include "host/core/Chance.h"

#include <cstdlib>

using namespace std::chrono_literals;

// REALM_PICTURES=FOLDER keeps pictures of it; REALM_TILE="120 80" looks there, too.
TEST_CASE("the world map shows what stands around the city, on every display")
{
    engine::App app(engine::App::Display::None, "Realm");
    LanguageType language = LanguageType::ENGLISH;
    SUBCASE("in English") {}
    SUBCASE("in Arabic")
    {
        language = LanguageType::ARABIC;
    }
    chance::repeat(7);  // a world with a monster in view
    TestScreen game({.language = language});
    const char* const folder = std::getenv("REALM_PICTURES");
    // Language and height are part of the file's name, so the runs don't overwrite each other's
    // pictures. Without a folder this does nothing.
    const auto keepPicture = [&](const std::string& name) {
        if (folder)
            app.savePicture(
                std::filesystem::path(folder) / (name + "-" + locale() + "-" + std::to_string(int(engine::screen().size().height)) + ".png"));
    };
    for (const engine::Size display : {engine::Size{640, 960}, engine::Size{640, 1136}}) {
        engine::screen().resize(display);
        game.tap("btn_home");
        game.wait(3s);
        CHECK(game.tree().find("monster_lv") != std::string::npos);
        CHECK(game.tree().find("field_") != std::string::npos);
        keepPicture("WorldMap");
        for (const std::string& complaint : complaintsNow())
            if (complaint.find("scroll_map") == std::string::npos)  // whatever stands there may scroll out of view
                FAIL_CHECK(complaint);
        if (folder) {
            auto& map = worldMapMgr();
            // Looks for resource tiles less than 7 away from the city. Since no army may be out
            // yet, the march to the first one keeps the later ones from getting another.
            for (const auto& [tile, block] : map.mapdata())
                if (block->GetBlockCate() == MapBlockCate::Block_Resources && armyMgr().armiesOut() == 0 &&
                    distance(tile, Tile{*map.GetCurrentCityPoint()}) < 7) {
                    tutorial::ArmyTroopPB soldiers;
                    soldiers.set_troopid(80000);
                    soldiers.set_count(100);
                    armyMgr().ReqToBattle({soldiers}, block->GetPoint(), BattleQueue_Cate::BattleQueue_Battle);
                    game.wait(8s);
                }
            keepPicture("March");
        }
        if (const char* const place = std::getenv("REALM_TILE")) {
            // A number that can't be read stays 0: "120" alone leads to 120, 0.
            int x = 0, y = 0;
            std::sscanf(place, "%d %d", &x, &y);
            tutorial::MapPointPB point;
            point.set_x(x);
            point.set_y(y);
            gMainLayer->gotoWorldMapPos(point);
            game.wait(3s);
            keepPicture("Place");
        }
        // The same button leads back to the city, from where the next display's round has to
        // start.
        game.tap("btn_home");
        game.wait(3s);
    }
}
