/*
 * Checks the change between city and world map, mainly what happens while it is still under way.
 * Map takes the place of the true world map and only remembers the tile it was sent to. A test
 * taps btn_home or sends a jump, may disturb the change with a second wish, a screen or a battle,
 * and then asks shownMap where the player has arrived.
 */
#include "tests/main/MainScreen.h"

#include "app/component/events/CityEvents.h"
#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/controllers/base/MakerOf.h"
#include "app/models/city/CityMgr.h"
#include "app/views/main/MainBottomLayer.h"

using namespace std::chrono_literals;

namespace {

// The world map as far as the main screen knows it.
struct Map final : WorldMapView {
    explicit Map(const WorldMapWish& wish) : at(wish.tile) { setName("map"); }
    void jumpToTilePos(const tutorial::MapPointPB& tile) override { at = tile; }
    void jumpToHome() override { at.reset(); }
    void gotoArmyPos(std::int64_t) override {}

    // Empty after a jump home, so a test may read it only after a jump to a tile.
    std::optional<tutorial::MapPointPB> at;
};
const MakerOf<WorldMapWish, WorldMapView> maps{[](const WorldMapWish& wish) { return std::make_unique<Map>(wish); }};

tutorial::MapPointPB tile(int x, int y)
{
    tutorial::MapPointPB point;
    point.set_kingdom(1);
    point.set_x(x);
    point.set_y(y);
    return point;
}

// Null while the main screen has no map, which is how the tests tell city from map.
Map* shownMap()
{
    return dynamic_cast<Map*>(gMainLayer->mapLayer);
}

} // namespace

TEST_CASE("the player goes to the map and back, once for each tap")
{
    TestScreen game;
    game.tap("btn_home");
    // A second press during the change. If it counted, the player would be on the way back and no
    // map would stand after the wait.
    gMainLayer->layerBottom->btnHomeCallback();
    CHECK_FALSE(gMainLayer->layerBottom->loadResourceFinish);
    game.wait(2s);
    REQUIRE(shownMap());
    CHECK(game.text("lab_home") == "City");
    CHECK_FALSE(game.shows("btn_avatar"));

    game.tap("btn_home");
    game.wait(2s);
    CHECK_FALSE(shownMap());
    CHECK(game.shows("btn_avatar"));
    CHECK(game.text("lab_home") == "World");
}

TEST_CASE("the back key works again after a battle that has cut off the way to the map")
{
    TestScreen game;
    game.tap("btn_home");
    enterMainScene(game);
    game.open("ChatController");
    game.back();
    CHECK(gNavigationController->GetLayerLength() == 0);
}

TEST_CASE("jumps find their point from anywhere, also during a change")
{
    TestScreen game;
    gViewEvent.dispatchEvent(event_tiaozhuang_world_change{tile(10, 20)});
    game.wait(2s);
    REQUIRE(shownMap());
    CHECK(shownMap()->at->x() == 10);
    // The map stands already, so it jumps at once and no wait is needed.
    gViewEvent.dispatchEvent(event_tiaozhuang_world_change{tile(30, 40)});
    CHECK(shownMap()->at->x() == 30);

    game.tap("btn_home");
    gViewEvent.dispatchEvent(event_tiaozhuang_world_change{tile(50, 60)});
    game.wait(4s);
    REQUIRE(shownMap());
    CHECK(shownMap()->at->x() == 50);
}

TEST_CASE("no screen opens during a change, and the back key leads home")
{
    TestScreen game;
    game.tap("btn_home");
    gMainLayer->initNavigationController("MailNewController");
    game.wait(2s);
    REQUIRE(shownMap());
    CHECK(gNavigationController->GetLayerLength() == 0);
    game.back();
    game.wait(2s);
    CHECK_FALSE(shownMap());
}

TEST_CASE("a young castle keeps its gate shut")
{
    TestScreen game;
    setCastleLevel(game, 4);
    // Makes sure that the low level has arrived, so that the shut gate is due to it.
    REQUIRE(cityMgr().GetBuildCastleLv() == 4);
    game.tap("btn_home");
    game.wait(2s);
    CHECK_FALSE(shownMap());
    CHECK(game.tree().find(textOf("tip_enter_world_map")) != std::string::npos);
}
