/*
 * Plays the city scene through a TestScreen: nodes are tapped by name, events go out through
 * gViewEvent or orders through cityMgr(), and after a wait the nodes, texts and previews are
 * looked at. The waits belong to the steps, since what a tap or an event sets off is looked for
 * only after some time of the game has passed. Apart from the case about the wall's stones, which
 * needs no scene, the cases build a screen of their own, so that none depends on what another did.
 * FirstCity::New stands for those that need free places, monsters or ruins.
 */
#include "app/models/city/CityMonsterMgr.h"
#include "tests/game/TestScreen.h"
#include "tests/main/MainScreen.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/city/PlotLists.h"
#include "app/constant/objectCateID.h"
#include "app/models/city/CityMgr.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/views/city/scene/CityJumps.h"
#include "app/views/city/scene/CityWallLayer.h"
#include "app/views/city/scene/CityWays.h"
#include "app/views/city/scene/MainCityLayer.h"

#include <algorithm>
#include <utility>
#include <vector>

using namespace std::chrono_literals;

namespace {

constexpr int farm = Build_Cate::Build_Farm;

// Looks the city up anew at each call, so it also finds the right layer after comeAnew(). The cast
// is to a reference and throws if the node called "city" is of another type.
MainCityLayer& cityOf(TestScreen& game)
{
    return dynamic_cast<MainCityLayer&>(game.find("city"));
}

// Counts only direct children of the ground. The product of the two conditions is a bool, so each
// visible BuildingsLayer adds 1 and anything else adds 0.
int buildingsShown(MainCityLayer& city)
{
    int count = 0;
    for (const auto& child : city.ground().children())
        count += child->isVisible() && dynamic_cast<BuildingsLayer*>(child.get());
    return count;
}

}

TEST_CASE("monsters hold places of the city until they are beaten, and their defeat is told once")
{
    TestScreen game{{.city = FirstCity::New}};
    // Brings a place into view at zoom 1 before it is tapped or looked at, then waits a moment for
    // the camera.
    const auto turnTo = [&](std::string_view place) {
        cityOf(game).camera().mapScaleTo({}, 1, cityOf(game).ground().get(place).position());
        game.wait(100ms);
    };
    const auto isOffered = [&](int number) { return cityOf(game).ground().get("btn_ground_" + std::to_string(number)).isVisible(); };
    turnTo("panel_31000");
    CHECK(!isOffered(3));

    game.tap("monster_31000");
    game.tap("btn_attack");
    game.tap("battle_prepare_page/btn_march");  // the best are chosen already
    // Stops as soon as the way out is offered, and after 60 rounds of one second at the latest, so
    // that a fight without an end can't hang the test.
    for (int i = 0; i < 60 && !game.shows("btn_out"); ++i)  // the fight is watched
        game.wait(1s);
    // The victory must not be told over the battle itself, only after the player has left it and
    // the city is back.
    CHECK(!game.shows("lab_conquered"));
    game.tap("btn_out");
    game.wait(4s);
    CHECK(isOffered(3));
    CHECK(!cityOf(game).ground().find("monster_31000"));
    CHECK(game.text("lab_conquered").find("beaten") != std::string::npos);
    game.tap("btn_top_close");
    // The monsters' data is fetched once more, because a fresh answer from the host must not tell
    // the same defeat a second time.
    cityMonsterMgr().ReqCityMonsterData();
    game.wait(2s);
    CHECK(!game.shows("lab_conquered"));

    // Who isn't ready yet is told what is missing, and led there.
    turnTo("panel_31002");
    // Only 31000 is beaten so far, so 31002 can't be fought yet, and the button leads to 31001,
    // which comes before it.
    game.tap("monster_31002");
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(game.shows("monster_31001"));
}

TEST_CASE("only the place touched last is built on, and a task's building goes to the best free place")
{
    TestScreen game{{.city = FirstCity::New}};
    std::vector<event_build_preview> previews;  // the list of buildings shows one on its place
    // Declared after the vector and therefore destroyed before it, so the list that the callback
    // fills outlives the listener.
    const Listener listener = gViewEvent.addEventListener<event_build_preview>([&](const event_build_preview& event) { previews.push_back(event); });
    // There is no wait between the two taps, so the second comes while the first is still being
    // answered. Button 26 belongs to place 1009 and button 29 to 1012; a single preview on 1012
    // would fail the check below.
    game.tap("btn_ground_29");
    game.tap("btn_ground_26");
    game.wait(1s);
    // Without this an empty list would pass, as all_of is true for nothing, and back() further
    // down needs an element.
    REQUIRE(!previews.empty());
    CHECK(std::ranges::all_of(previews, [](const auto& preview) { return preview.pos == 1009; }));
    game.back();

    // The first value chooses inside (true) or outside (false). The list of previews isn't
    // cleared, so back() is the newest one.
    gViewEvent.dispatchEvent(event_city_move_to_empty_block{true, Build_Cate::Build_Villa});
    game.wait(1s);
    CHECK(previews.back().pos == 1001);
    CHECK(previews.back().buildID == Build_Cate::Build_Villa);
    game.back();

    // Outside, monsters hold everything: the tip leads to the first of them.
    gViewEvent.dispatchEvent(event_city_move_to_empty_block{false, farm});
    game.wait(1s);
    // Still the villa's place from the step before: no preview may be shown outside while there is
    // no free place.
    CHECK(previews.back().pos == 1001);
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(game.shows("btn_attack"));
}

TEST_CASE("what is built under a preview is seen when the preview goes")
{
    TestScreen game{{.city = FirstCity::New}};
    MainCityLayer& city = cityOf(game);
    constexpr int place = 1012;
    const int before = buildingsShown(city);

    // Two previews on one place: the second has to replace the first, so the count rises by one
    // and not by two.
    gViewEvent.dispatchEvent(event_build_preview{Build_Cate::Build_Villa, place});
    gViewEvent.dispatchEvent(event_build_preview{Build_Cate::Build_Barrack, place});
    CHECK(buildingsShown(city) == before + 1);
    // The real barracks are ordered while their preview still stands there. Once the preview is
    // cancelled the count must stay at before + 1, now because of the building itself, whose
    // countdown shows that it is under construction.
    cityMgr().CreateBuilding(Build_Cate::Build_Barrack, place, ProductionMode::PM_Resources);
    game.wait(1s);
    gViewEvent.dispatchEvent(event_cancel_preview{place});
    game.wait(100ms);
    CHECK(buildingsShown(city) == before + 1);
    CHECK(game.shows("lab_countdown"));
}

TEST_CASE("a building that may be finished for nothing is finished by one tap")
{
    TestScreen game{{.city = FirstCity::New}};
    const CityItem& city = *cityMgr().GetCurrentCityItem();
    cityMgr().CreateBuilding(Build_Cate::Build_Barrack, 1012, ProductionMode::PM_Resources);
    game.wait(2s);
    // Level 0 means that it is still being built. This makes sure that the tap below finishes it,
    // and not the two seconds of waiting.
    REQUIRE(city.onTag(1012)->lv() == 0);
    // doctest runs the whole case once for each SUBCASE, so each way of tapping gets a new screen
    // and a new building, and the check at the end holds for both.
    SUBCASE("on the building")
    {
        game.tap("btn_ground_29");
    }
    SUBCASE("on the tip over its roof")
    {
        game.tap("tip_free");
    }
    game.wait(1s);
    CHECK(city.onTag(1012)->lv() == 1);
}

TEST_CASE("the camera never shows what lies beside the ground, and returns from a close look once")
{
    TestScreen game;
    MainCityLayer& city = cityOf(game);
    ScrollView& view = *city.scroll_ground;
    // The ground's box has to enclose the view's box on all four sides. One unit of play on each
    // side allows for rounding.
    const auto isCovered = [&] {
        const Rect ground = city.ground().worldBox();
        const Rect seen = view.worldBox();
        return ground.x <= seen.x + 1 && ground.y <= seen.y + 1 && ground.right() >= seen.right() - 1 && ground.top() >= seen.top() - 1;
    };
    const float start = view.zoom();
    // doctest scales the epsilon by 1 plus the greater value, so this allows about 0.001 * 1.906,
    // or 0.0019, to either side.
    CHECK(start == doctest::Approx(0.906).epsilon(0.001));

    // Corners are the hardest points to focus on: a view centred there would show half of its
    // width and height beside the ground, so the camera has to stop earlier.
    for (const Vec2 corner : {Vec2{0, 0}, Vec2{1280, 1920}, Vec2{0, 1920}}) {
        city.camera().focusOnPoint(corner);
        game.wait(1s);
        CHECK(view.zoom() == doctest::Approx(CityCamera::scaleMax));
        CHECK(isCovered());
    }
    gViewEvent.dispatchEvent(event_navigation_controller_pop_to_root{});
    game.wait(1s);
    view.setZoom(1);
    // The first event has used up the return from the close look. A second one must leave alone
    // the zoom that was set in the meantime, which is why exactly 1 is expected.
    gViewEvent.dispatchEvent(event_navigation_controller_pop_to_root{});
    game.wait(1s);
    CHECK(view.zoom() == 1);

    // At 0.2 a ground 1280 wide would shrink to 256 and leave gaps, so the zoom has a lower bound,
    // which must hold at once. The upper bound is looked at only after a second.
    view.setZoom(0.2f);
    CHECK(isCovered());
    view.setZoom(1.4f);
    game.wait(1s);
    CHECK(view.zoom() == doctest::Approx(CityCamera::scaleMax));
}

TEST_CASE("whoever makes the window taller or lower looks at the same place, now and after the next start")
{
    TestScreen game;
    // Asks for the city at each call, as the player leaves it for the map and comes back further
    // down.
    const auto seen = [&] { return cityOf(game).scroll_ground->shownPoint(); };
    cityOf(game).camera().mapScaleTo({}, 0.8f, {700, 900});
    game.wait(100ms);
    const Vec2 before = seen();
    // Each height is compared with the point from the very beginning and not with the one before
    // it, so small shifts can't add up unnoticed from one resize to the next.
    for (const float height : {960.f, 1400.f, 1136.f}) {
        engine::screen().resize({640, height});
        game.wait(100ms);
        CHECK((seen() - before).length() < 2);
    }
    // Also while a page lies over the city, or the player is on the map.
    game.open("ShopBagviewController");
    engine::screen().resize({640, 960});
    game.back();
    CHECK((seen() - before).length() < 2);
    game.tap("btn_home");
    game.wait(4s);
    // The window changes while the player is on the map; the city must show the same place when he
    // comes home.
    engine::screen().resize({640, 1300});
    game.tap("btn_home");
    game.wait(4s);
    CHECK((seen() - before).length() < 2);
}

TEST_CASE("the city's camera goes to a building and opens it, and to the city's inside and outside")
{
    TestScreen game;
    MainCityLayer& city = cityOf(game);
    gViewEvent.dispatchEvent(event_city_move_to_rebuildpos{game.barracks});
    game.wait(1s);
    CHECK(game.text("ring/lab_name") == "Barracks");
    CHECK(functionCommon::getCurrentPostition() == city.blocks().find(game.barracks)->place);

    // The camera's place in percent of the way it can scroll, which doesn't depend on the size of
    // the window: an offset of 130 out of 500 is 26. The checks below allow a distance of one
    // percent.
    const auto share = [&] {
        const Vec2 offset = city.scroll_ground->offset(), most = city.scroll_ground->largestOffset();
        return Vec2{100 * offset.x / most.x, 100 * offset.y / most.y};
    };
    city.camera().moveToInside();
    game.wait(1s);
    CHECK((share() - Vec2{26, 50}).length() < 1);
    city.camera().moveToOutside();
    game.wait(1100ms);
    CHECK((share() - Vec2{60, 90}).length() < 1);

    // Asked for twice on purpose: after three seconds in all no finger may be left, neither the
    // first nor the second.
    CityJumps::addFinger(city.ground().get("btn_ground_29"));
    CityJumps::addFinger(city.ground().get("btn_ground_29"));
    game.wait(1s);
    CHECK(game.shows("guide_finger"));
    game.wait(2s);
    CHECK(!game.shows("guide_finger"));
}

TEST_CASE("the wall is raised in all four quarters at once")
{
    TestScreen game;
    game.give(objectCateID::GOLD, 1e6);
    // A copy, so that it can be used to find the wall again after comeAnew(). The pointer to the
    // building is fetched only then.
    const ObjectId id = ownCity().onTag(CityBlocks::cityWallTag)->id();
    // Lowers the wall in the host's database, to leave levels for an upgrade. The client learns of
    // it through comeAnew(), which therefore has to follow.
    game.onHost([&](Request& request) {
        request.db().run("UPDATE building SET lv = lv - 2 WHERE player = ? AND kind = ?", request.player, id.ObjectID);
    });
    game.comeAnew();
    const BuildingItem* const wall = ownCity().GetBuilding(id);
    for (const int resource : {objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::FOOD, objectCateID::SILVER})
        game.give(resource, 1e7);
    cityMgr().UpgradeBuilding(id, ProductionMode::PM_Resources);
    game.wait(1s);
    // Scaffolds are looked for only if the work has really begun; otherwise their absence would
    // say nothing.
    REQUIRE(isRunning(wall->timeInfo()));
    const BuildingsLayer* const layer = cityOf(game).blocks().at(CityBlocks::cityWallTag).layer;
    int quarters = 0;
    const Vec2 castle = cityOf(game).blocks().at(CityBlocks::castleTag).place;
    // Goes through the whole tree below the layer, as scaffolds may hang at any depth. It is a
    // std::function because it calls itself by name.
    const std::function<void(const Node&)> look = [&](const Node& node) {
        for (const auto& child : node.children()) {
            if (const auto* const picture = dynamic_cast<const Image*>(child.get()); picture && picture->frame()->name == "scaffold") {
                const Vec2 place = cityOf(game).ground().convertToNode(picture->convertToWorld({}));
                // One bit for each quarter around the castle: to the right of it adds 1 to the
                // bit's number and above it adds 2. A scaffold on the upper right sets bit 3,
                // which is 8; all four together make 1 + 2 + 4 + 8 = 15.
                quarters |= 1 << ((place.x > castle.x) + 2 * (place.y > castle.y));
            }
            look(*child);
        }
    };
    look(*layer);
    CHECK(quarters == 15);
}

TEST_CASE("the wall is touched where its stones are, also behind the houses")
{
    WallStones stones;
    stones.setSize({1280, 1920});
    // The points are measured from the bottom of the ground, while contains() counts from the top:
    // {640, 440} is asked as {640, 1480}.
    const auto isTouched = [&](Vec2 ground) { return stones.contains({ground.x, 1920 - ground.y}); };
    for (const Vec2 stone : {Vec2{640, 440}, {530, 530}, {360, 750}, {920, 750}, {480, 1085}, {640, 1195}})
        CHECK(isTouched(stone));
    for (const Vec2 other : {Vec2{640, 560}, {440, 760}, {640, 1060}, {250, 1060}, {640, 690}, {510, 890}, {1100, 900}})
        CHECK_FALSE(isTouched(other));
}

TEST_CASE("a city begins in ruins, which are gone when its castle has grown")
{
    TestScreen game({.city = FirstCity::New});
    // Collects the first four letters of the picture on each free plot inside the wall. As it is a
    // set, a single entry proves that all these plots look alike, and one that lags behind would
    // show up as a second entry.
    const auto looks = [&] {
        std::set<std::string> found;
        for (int number = 1; number <= CityBlocks::blockNum; ++number)
            if (const CityBlocks::Block& block = cityOf(game).blocks().at(plotTag(number)); CityBlocks::isInside(block.tag))
                found.insert(block.free->frame()->name.substr(0, 4));
        return found;
    };
    CHECK(looks() == std::set<std::string>{"ruin"});
    setCastleLevel(game, 4);
    game.wait(1s);
    CHECK(looks() == std::set<std::string>{"plot"});
}

TEST_CASE("no quest leads behind the castle's towers while there is room elsewhere")
{
    TestScreen game({.city = FirstCity::New});
    // The second step of the way names the place to build on; at() throws if the way is shorter
    // than that.
    const std::string place = CityWays::to(Build_Cate::Build_Barrack, 0).at(1);
    CHECK(place != "btn_ground_23");
    CHECK(place != "btn_ground_24");
}

TEST_CASE("the castle answers on its roof, too")
{
    TestScreen game;
    game.tap("btn_castle_roof");
    game.wait(1s);
    CHECK(game.text("ring/lab_name") == "Castle");
}

TEST_CASE("a tower answers on its roof, which rises above its place")
{
    TestScreen game;
    const CityBlocks::Block& prison = *cityOf(game).blocks().find(ObjectId{Build_Cate::Build_Prison, 1});
    prison.layer->picture().setScale(3);  // about as tall as it is painted
    const Rect place = prison.button->worldBox();
    // The middle of the button, but 7 units above its upper edge: only the tower's picture reaches
    // there, so the touch is made by hand at this point and not by the button's name.
    const Vec2 roof{place.x + place.width / 2, place.top() + 7};
    input().touchBegan(Touch::mouse, roof);
    input().touchEnded(Touch::mouse, roof);
    game.wait(1s);
    CHECK(game.text("ring/lab_name") == "Prison");
}

TEST_CASE("the wall answers several taps with one opening")
{
    TestScreen game;
    MainCityLayer& city = cityOf(game);
    city.camera().mapScaleTo({}, 1, {640, 694});
    game.wait(100ms);
    // Both taps come without a wait between them; the second must neither close the ring again nor
    // disturb it.
    game.tap("btn_ground_43");
    game.tap("btn_ground_43");
    game.wait(1s);
    CHECK(game.text("ring/lab_name") == "City Wall");
}

TEST_CASE("a tapped house stands above the dark city while its ring is open, and afterwards all is as before")
{
    TestScreen game;
    MainCityLayer& city = cityOf(game);
    // Each node of the ground and each signboard with its order, sorted so that the sequence of
    // the children doesn't matter. A node that was moved to another parent and not brought back
    // would be missing here.
    const auto state = [&] {
        std::vector<std::pair<const Node*, int>> all;
        for (const auto& child : city.ground().children())
            if (child->kind() != "figure")  // people walk
                all.emplace_back(child.get(), child->order());
        for (const auto& sign : city.ground().get("signboards").children())
            all.emplace_back(sign.get(), sign->order());
        std::ranges::sort(all);
        return all;
    };
    const auto isSeen = [&](std::string_view part) { return game.find(part).isShown(); };
    for (const std::string place : {"btn_castle_roof", "btn_ground_32", "btn_ground_43"}) {
        CAPTURE(place);
        const auto before = state();
        game.tap(place);
        game.wait(1s);
        REQUIRE(game.shows("ring/lab_name"));
        // Shows that state() notices the raised house; if it didn't, the last check of the loop
        // would prove nothing.
        CHECK(state() != before);
        CHECK(isSeen("btn_more"));
        game.back();
        game.wait(1s);
        CHECK(state() == before);
    }
}
