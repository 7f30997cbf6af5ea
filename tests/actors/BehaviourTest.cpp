/*
 * Puts a figure, a battle or a camera into a small world of its own and checks where it is after a
 * told span of time. Many waits end just before or just after an expected change, so they pin down
 * how long a movement takes as well as where it leads. Others run for minutes to show that a bound
 * holds or that nothing moves any more. What answers at once, such as angles and a plain camera
 * move, is checked without a clock.
 */
#include "tests/actors/Scene.h"

#include "app/core/Actor3d.h"
#include "app/core/CameraController.h"
#include "app/core/ChapterFigure.h"
#include "app/core/Eagle.h"
#include "app/core/FunctionLib.h"
#include "app/core/Shot.h"
#include "app/core/WorldMonster.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/node/Pace.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <optional>

using namespace std::chrono_literals;

TEST_CASE("a monster strolls round its place, comes home to fight, and stays down when it's dead")
{
    const Scene scene;
    auto& monster = scene.root().add<WorldMonster>("30507");
    const Vec2 home{300, 400};
    monster.setPosition(home);
    float farthest = 0;
    for (int second = 0; second < 300; ++second) {
        scene.wait(1s);
        const Vec2 way = monster.position() - home;
        // The ground allowed is a diamond, not a box: whoever has used half of range.x has only
        // half of range.y left. The check leaves a thousandth for rounding.
        const float share = std::abs(way.x) / WorldMonster::range.x + std::abs(way.y) / WorldMonster::range.y;
        CHECK(share < 1.001f);
        farthest = std::max(farthest, share);
    }
    // A monster that never left its place would pass the loop above.
    CHECK(farthest > 0.5f);

    // The point is 100 to the left of home, and the monster must look that way once it is back.
    monster.goBackCenterAndAttack(home - Vec2{100, 0});
    scene.wait(1200ms);
    CHECK(monster.position() == home);
    CHECK(monster.getStateType() == WorldMonsterStateType::attack);
    CHECK(monster.looksLeft());
    scene.wait(60s);
    CHECK(monster.position() == home);

    // It strolls again for a while, so that death may catch it away from home. It has to stay
    // where it fell and not return.
    monster.restartAction();
    scene.wait(8s);
    monster.setStateType(WorldMonsterStateType::death);
    const Vec2 grave = monster.position();
    scene.wait(60s);
    CHECK(monster.position() == grave);
    CHECK(monster.getStateType() == WorldMonsterStateType::death);
}

TEST_CASE("a guard stands and strikes in turn")
{
    const Scene scene;
    auto& guard = scene.root().add<WorldMonster>("31000");
    guard.setIsRepeatAction(true);
    // The checks fall at 2.9, 3.1 and 6.1 seconds, so each turn takes about three.
    scene.wait(2900ms);
    CHECK(guard.getStateType() == WorldMonsterStateType::idle);
    scene.wait(200ms);
    CHECK(guard.getStateType() == WorldMonsterStateType::attack);
    scene.wait(3s);
    CHECK(guard.getStateType() == WorldMonsterStateType::idle);
    CHECK(guard.position() == Vec2{});
}

TEST_CASE("the eagle comes home whenever it has left the city")
{
    const Scene scene;
    scene.root().setSize({1280, 1920});
    auto& eagle = scene.root().add<Eagle>();
    // It starts 720 to the right of a city 1280 wide.
    eagle.setPosition({2000, 300});
    bool wasInside = false;
    for (int second = 0; second < 600; ++second) {
        scene.wait(1s);
        CHECK(eagle.speed() <= 150);
        const Vec2 place = eagle.position();
        wasInside = wasInside || (place.x > 0 && place.x < 1280 && place.y > 0 && place.y < 1920);
        CHECK((place - Vec2{640, 960}).length() < 4000);
    }
    // An eagle circling outside would keep to the speed and the distance checked above.
    CHECK(wasInside);
}

TEST_CASE("on a chapter's map somebody waits before he walks")
{
    const Scene scene;
    auto& hero = scene.root().add<ChapterFigure>("10000");
    hero.runToNextPosWithLine(1s, {{100, 0}, {100, 50}});
    // He stands for the first second. At 2.1 seconds only x is checked, as he may already be on
    // the second stretch, and at 3.3 he has reached its end.
    scene.wait(950ms);
    CHECK(hero.position() == Vec2{});
    scene.wait(1150ms);
    CHECK(hero.position().x == doctest::Approx(100));
    scene.wait(1200ms);
    CHECK(hero.position() == Vec2{100, 50});

    bool hasArrived = false;
    hero.walk({}, [&] { hasArrived = true; });
    scene.wait(100ms);
    CHECK(hasArrived);
}

TEST_CASE("a battle runs faster or stands still as a whole")
{
    const Scene scene;
    Node& battle = scene.root().add<Node>();
    // Two levels below the battle, so the pace has to reach more than its direct children.
    Node& troop = battle.add<Node>().add<Node>();
    troop.run(moveTo(10s, {100, 0}));
    bool hasHit = false;
    shoot(battle, {.model = "Ranged_Arrow", .from = {}, .to = {50, 0}, .time = 4s}, [&] { hasHit = true; });
    setPace(battle, 2);
    // One second at pace 2 is worth two: the troop has done 20 of its 100 points, and the arrow
    // has 2 of its 4 seconds left.
    scene.wait(1s);
    CHECK(troop.position().x == doctest::Approx(20).epsilon(0.05));
    setPace(battle, 0);
    scene.wait(1min);
    CHECK(troop.position().x == doctest::Approx(20).epsilon(0.05));
    CHECK_FALSE(hasHit);
    setPace(battle, 1);
    // The minute at pace 0 used up nothing, so the arrow's remaining 2 seconds fit into these 2.5.
    scene.wait(2500ms);
    CHECK(hasHit);
    // The arrow has gone, and only the node that holds the troop is left.
    CHECK(battle.children().size() == 1);
}

TEST_CASE("a scene that comes after a long film moves before it rests")
{
    const Scene scene;
    Node& city = scene.root().add<Node>();
    // As though nobody had touched anything during a film of a minute. The first check then comes
    // with 61 seconds untouched and still wants no rest, so the time since the last touch can't
    // decide alone.
    Seconds untouched = 1min;
    letRest(city, [] { return true; });
    const auto pass = [&](Seconds time) {
        scene.wait(std::chrono::duration_cast<Duration>(time));
        untouched += time;
        updateRest(untouched);
        return rest();
    };
    CHECK(pass(1s) == Rest::None);
    CHECK(pass(6s) == Rest::Calm);
    CHECK(pass(30s) == Rest::Still);
    updateRest({});  // somebody touches it
    CHECK(rest() == Rest::None);
}

TEST_CASE("a throw rises, and comes down where it was aimed")
{
    const Scene scene;
    auto& stone = scene.root().add<Stage>().add<Actor3d>("BaseAnimal_Siege_Ball");
    stone.setPlace({0, 50, 0});
    stone.set_a(1000);
    int arrivals = 0;
    // Replaced by the next gesture before it gets anywhere. Its 100 would show in the count if its
    // end were told after all.
    stone.setGesture({-300, 0, 0}, 1s, [&] { arrivals += 100; });
    stone.setGesture({400, 60, 0}, 1s, [&] { ++arrivals; }, Actor3d::Flight::parabolic);
    scene.wait(500ms);
    CHECK(stone.place().x == doctest::Approx(200).epsilon(0.05));
    // 125 above the height of 50 it started from, which is a·t²/8 with a = 1000 and a flight of 1
    // second.
    CHECK(stone.place().y == doctest::Approx(175).epsilon(0.02));
    stone.sp_stop();
    // Held in mid-air it neither lands nor loses time: after sp_resume() the missing half second
    // is enough.
    scene.wait(5s);
    CHECK(arrivals == 0);
    stone.sp_resume();
    scene.wait(600ms);
    CHECK(stone.place() == Vec3{400, 60, 0});
    CHECK(arrivals == 1);
    // It is already there, so the arrival is told within the call and no time has to pass.
    stone.setGesture({400, 60, 0}, 1s, [&] { ++arrivals; });
    CHECK(arrivals == 2);
}

TEST_CASE("directions are told as angles")
{
    // Straight along -y gives -90, while the slanting {1, -1} gives 315 and not -45. Whoever
    // compares angles has to reckon with both forms.
    CHECK(functionCommon::GET_DEGRESS({}, {0, -1}) == -90);
    CHECK(functionCommon::GET_DEGRESS({}, {0, 1}) == 90);
    CHECK(functionCommon::GET_DEGRESS({}, {1, -1}) == doctest::Approx(315));
    CHECK(functionCommon::GET_DEGRESS({}, {-1, 0}) == 180);
    CHECK(functionCommon::GET_DEGRESS({}, {}) == 0);
}

TEST_CASE("the camera goes along without turning, and tilts when it's lifted")
{
    Stage stage;
    Camera camera{stage, {.pos = {0, 500, 500}, .target = {}}};
    camera.moveTo({100, 500, 500});
    // The step of 100 along x is passed on to the target. The 300 by which the camera sinks in the
    // next move aren't, and that tilts it.
    CHECK(stage.camera().target == Vec3{100, 0, 0});
    camera.moveTo({0, 200, 500});
    CHECK(stage.camera().target == Vec3{});
}

TEST_CASE("the camera follows the front exactly, and goes back at its highest speed")
{
    const Scene scene;
    auto& stage = scene.root().add<Stage>();
    Camera camera{stage, {.pos = {-1500, 1200, 600}, .target = {-900, 0, 0}}};
    std::optional<float> front = CameraController::noFront;
    auto& controller = scene.root().add<CameraController>(camera);
    controller.followFront([&] { return front; });
    const auto frame = [&](std::optional<float> now) {
        // The controller asks for the front by itself while time passes, so the new value must be
        // in place before the wait.
        front = now;
        scene.wait(10ms);
        return camera.position().x;
    };
    CHECK(frame(-1100) == -1500);
    // Forward the camera makes the front's 8 points in the same frame, and without a front it
    // stays where it is.
    CHECK(frame(-1092) == -1492);
    CHECK(frame({}) == -1492);
    // The front falls back by 20, but the camera goes only 8 a frame: -1500, -1508, -1516. The
    // third step passes -1512, where 20 would have ended.
    CHECK(frame(-1112) == -1500);
    CHECK(frame(-1112) == -1508);
    CHECK(frame(-1112) == -1516);  // a little too far
    CHECK(frame(-1112) == -1516);
    // The front comes forward by 5 and so does the camera. The 4 points too far aren't made up
    // for.
    CHECK(frame(-1107) == -1511);
}

TEST_CASE("among heroes the camera comes down, drifts and goes to the next wave")
{
    const Scene scene;
    auto& stage = scene.root().add<Stage>();
    Camera camera{stage, {.pos = {-1680, 570, 500}, .target = {-1080, 0, 0}}};
    auto& controller = scene.root().add<CameraController>(camera);
    controller.showCameraEffect3(2s);
    scene.wait(1s);
    // Half of the way down from 570 to 270.
    CHECK(camera.position().y == doctest::Approx(420).epsilon(0.02));
    scene.wait(1100ms);
    CHECK(camera.position().y == 270);

    controller.setStartMoving();
    // The drift doesn't set in at once: after 1.9 seconds the camera hasn't moved.
    scene.wait(1900ms);
    CHECK(camera.position() == Vec3{-1680, 270, 500});
    for (int second = 0; second < 120; ++second) {
        scene.wait(1s);
        CHECK(std::abs(camera.position().x + 1680) <= 50.1f);
        CHECK(std::abs(camera.position().z - 500) <= 50.1f);
    }
    controller.setStopMoving();
    // Time for the drift to end, so that calm is a fixed place to measure from.
    scene.wait(2s);
    const Vec3 calm = camera.position();
    controller.showCameraEffect2(-100);
    controller.showCameraEffect2(-100);  // one at a time
    scene.wait(500ms);
    // A value of -100 takes the camera 100 towards +x, and the second call adds nothing. At 1.2
    // seconds it is back.
    CHECK(camera.position().x - calm.x == doctest::Approx(100).epsilon(0.08));
    scene.wait(700ms);
    CHECK((camera.position() - calm).length() < 0.1f);

    controller.PVEMoveForwardNew({-1200, 0, 0}, 1500ms);
    scene.wait(1600ms);
    // Only x is taken from the place given, height and depth stay. The target keeps its lead of
    // 600.
    CHECK(camera.position() == Vec3{-1200, 270, 500});
    CHECK(camera.getCameraInfo().target.x == -600);
}

TEST_CASE("one finger drags the camera, and in the first person whoever is bound to it goes along")
{
    const Scene scene;
    auto& stage = scene.root().add<Stage>();
    Camera camera{stage, {.pos = {0, 500, 500}, .target = {}}};
    auto& controller = scene.root().add<CameraController>(camera);
    Body& target = stage.add<Body>();
    controller.bindTarget(target);
    const TouchHandlers touches = controller.touches();
    const Touch one{.id = 1, .previous = {100, 100}, .point = {50, 100}}, other{.id = 2};
    touches.began(one);
    // The same touch serves each time: 50 points to the left move the camera by 5.
    const auto drag = [&] {
        const float before = camera.position().x;
        touches.moved(one);
        return camera.position().x - before;
    };
    CHECK(drag() == doctest::Approx(5));
    CHECK(target.place() == Vec3{});
    camera.setCameraType(Camera::CameraType::first);
    CHECK(drag() == doctest::Approx(5));
    // The first drag left the target at 0. Now it stands at 10, where two drags have brought the
    // camera.
    CHECK(target.place().x == doctest::Approx(10));
    camera.setCameraType(Camera::CameraType::third);
    CHECK(drag() == 0);
    camera.setCameraType(Camera::CameraType::free);
    // A second finger on the glass stops the dragging until it is lifted.
    touches.began(other);
    CHECK(drag() == 0);
    touches.ended(other);
    CHECK(drag() == doctest::Approx(5));
}
