#include "tests/game/TestScreen.h"

#include "app/views/main/MainLayer.h"
#include "engine/App.h"

#include <cstdlib>

using namespace std::chrono_literals;

// REALM_PICTURES=FOLDER keeps pictures of it; REALM_TILE="120 80" looks there, too.
TEST_CASE("the world map shows what stands around the city, on every display")
{
    engine::App app(engine::App::Display::None, "Realm");
    TestScreen game;
    const char* const folder = std::getenv("REALM_PICTURES");
    const auto keepPicture = [&](const std::string& name) {
        if (folder)
            app.savePicture(std::filesystem::path(folder) / (name + "-" + std::to_string(int(engine::screen().size().height)) + ".png"));
    };
    for (const engine::Size display : {engine::Size{640, 960}, engine::Size{640, 1136}}) {
        engine::screen().resize(display);
        gMainLayer->enterWorldMap();
        game.wait(3s);
        CHECK(game.tree().find("monster_lv") != std::string::npos);
        CHECK(game.tree().find("field_357") != std::string::npos);
        keepPicture("WorldMap");
        for (const std::string& complaint : engine::inspect(engine::screen()))
            CHECK_MESSAGE(complaint.empty(), complaint);
        if (const char* const place = std::getenv("REALM_TILE")) {
            int x = 0, y = 0;
            std::sscanf(place, "%d %d", &x, &y);
            tutorial::MapPointPB point;
            point.set_x(x);
            point.set_y(y);
            gMainLayer->gotoWorldMapPos(point);
            game.wait(3s);
            keepPicture("Place");
        }
        gMainLayer->enterMainCity();
        game.wait(1s);
    }
}
