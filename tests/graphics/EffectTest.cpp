/*
 * Checks figures, effects, particles and the 3D stage by their boxes, callbacks and child lists,
 * without reading a pixel. Fixture installs a virtual clock, a screen and a small set of pictures
 * as the engine's globals, and withdraws the last two at the end. A test adds nodes to the root,
 * lets time pass with advance() and then looks at what the nodes report. The last case needs no
 * fixture, as it only computes with a camera.
 */
#include "engine/base/Scheduler.h"
#include "engine/effect/Figure.h"
#include "engine/effect/Particles.h"
#include "engine/effect/Effect.h"
#include "engine/node/Screen.h"
#include "engine/stage/Stage.h"

#include <doctest/doctest.h>

using namespace engine;
using namespace std::chrono_literals;

namespace {

// One figure, a knight of 40 x 60 whose foot stands 10 above the lower edge.
class KnightOnly final : public Pictures {
public:
    KnightOnly()
    {
        for (Frame& each : frames_)
            each = {.name = "knight", .size = {40, 60}, .painted = {0, 0, 40, 60}, .foot = {10, 10}};
        // The time counts for one frame: "stand" has a single frame and so never changes its look,
        // while "attack" takes 2 x 200 = 400 ms.
        stand_ = {{&frames_[0]}, 500ms};
        attack_ = {{&frames_[1], &frames_[2]}, 200ms};
    }
    const Frame& frame(std::string_view) override { return frames_[0]; }
    bool has(std::string_view name) const override { return name == "knight"; }
    const Motion* motion(std::string_view figure, std::string_view action) const override
    {
        if (figure != "knight")
            return nullptr;
        // An unknown action gives null, which is how the test with "skillR" gets a figure that
        // lacks the action.
        return action == "stand" ? &stand_ : action == "attack" ? &attack_ : nullptr;
    }

private:
    Frame frames_[3];
    Motion stand_;
    Motion attack_;
};

struct Fixture {
    Fixture()
    {
        useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
        useScreen(std::make_unique<Screen>());
        usePictures(&pictures);
    }
    ~Fixture()
    {
        // The screen goes first, with its nodes, while the pictures still exist. The pointer to
        // the member `pictures` must be withdrawn before that member dies.
        useScreen(nullptr);
        usePictures(nullptr);
    }
    // Ends the frame after the time has passed, so a test sees nodes in their new state. With 0ms
    // it brings only the frame up to date.
    void advance(Duration time)
    {
        scheduler().advance(time);
        screen().endFrame();
    }
    KnightOnly pictures;
    Node& root() { return screen().root(); }
};

}  // namespace

TEST_CASE_FIXTURE(Fixture, "an action plays once and says so, also one that the figure doesn't have")
{
    Figure& knight = root().add<Figure>("knight");
    int ended = 0;
    CHECK(knight.playOnce("attack", [&] { ++ended; }));
    advance(300ms);
    CHECK(ended == 0);
    advance(300ms);
    CHECK(ended == 1);
    // False says that nothing is played, yet the callback still comes with the next advance. A
    // caller that waits for the end therefore doesn't hang.
    CHECK_FALSE(knight.playOnce("skillR", [&] { ++ended; }));
    CHECK(ended == 1);  // never within the call itself
    advance(10ms);
    CHECK(ended == 2);

    // The figure is removed from within its own callback, so it must not touch itself after that
    // call.
    knight.playOnce("attack", [&] { knight.remove(); });
    advance(2s);
    CHECK(root().children().empty());
}

TEST_CASE_FIXTURE(Fixture, "a figure stands with its foot on its place, whichever way it looks")
{
    Figure& knight = root().add<Figure>("knight");
    knight.setPosition({100, 100});
    CHECK(knight.worldBox() == Rect{90, 90, 40, 60});
    knight.lookTo({-1, 0.2f});
    // Mirrored about the foot: 10 of the 40 lay to the left of it, now 30 do, so the box begins at
    // 100 - 30 = 70.
    CHECK(knight.worldBox() == Rect{70, 90, 40, 60});
    // Straight up is neither left nor right, so the figure keeps the side it had.
    knight.lookTo({0, 1});
    CHECK(knight.looksLeft());
}

TEST_CASE_FIXTURE(Fixture, "figures that stand still leave the screen alone")
{
    root().add<Figure>("knight");
    advance(100ms);
    // Taking the change also clears it; this drops the one that came from adding the figure.
    takeVisibleChange();
    advance(3s);
    CHECK_FALSE(takeVisibleChange());
}

TEST_CASE_FIXTURE(Fixture, "an effect ends after its time, whether anybody has drawn it or not")
{
    for (const char* name : {"click_wave", "nobody has drawn this"}) {
        CAPTURE(name);
        bool ended = false;
        playEffect(root(), name, "Animation1", [&] { ended = true; });
        advance(100ms);
        CHECK_FALSE(ended);
        advance(3s);
        CHECK(ended);
        CHECK(root().children().empty());
    }
}

TEST_CASE_FIXTURE(Fixture, "a movement of an effect stays at its end, or begins again")
{
    Effect& glory = root().add<Effect>("glory");
    const Node& glow = glory.get("glow");
    int ended = 0;
    glory.play("appear", [&] { ++ended; });
    advance(3s);
    CHECK(ended == 1);
    CHECK(glow.opacity() == 1);

    glory.loop("appear");
    for (int round = 0; round < 3; ++round) {
        advance(250ms);
        // Each round lasts 500 ms, so this looks at the same point of the movement every time. Had
        // it stopped at its end, the opacity would be 1.
        CHECK(glow.opacity() == doctest::Approx(0.625).epsilon(0.01));
        advance(250ms);
    }
    CHECK(ended == 1);
}

TEST_CASE_FIXTURE(Fixture, "particles end by themselves")
{
    Particles& sparks = root().add<Particles>("sparks");
    advance(200ms);
    CHECK_FALSE(sparks.isOver());
    advance(3s);
    CHECK(sparks.isOver());
    sparks.restart();
    CHECK_FALSE(sparks.isOver());
}

TEST_CASE_FIXTURE(Fixture, "what stands nearer on the stage is larger, drawn later and picked first")
{
    Stage& stage = root().add<Stage>();
    stage.setSize({640, 640});
    stage.setCamera({.position = {0, 0, 500}, .target = {0, 0, 0}});
    const auto put = [&](float z) -> Body& {
        Body& body = stage.add<Body>();
        body.add<Figure>("knight");
        body.setPlace({0, 0, z});
        return body;
    };
    Body& near = put(200);
    Body& far = put(-200);
    advance(0ms);
    // The camera is 300 away from the near body and 700 from the far one, so their scales differ
    // by 7 / 3, about 2.3.
    CHECK(near.scale().x > 2 * far.scale().x);
    CHECK(near.order() > far.order());
    CHECK(stage.pick({325, 325}) == &near);

    near.setPlace({0, 0, 600});  // behind the viewer
    advance(0ms);
    CHECK(stage.pick({325, 325}) == &far);

    // A tap finds what it sees.
    bool tapped = false;
    far.children().front()->onTap([&] { tapped = true; });
    input().touchBegan(0, {325, 325});
    input().touchEnded(0, {325, 325});
    CHECK(tapped);
}

TEST_CASE("what the camera sees at a point is what a ray through this point meets")
{
    const Camera3 camera{.position = {120, 400, 700}, .target = {40, 0, -30}};
    const Size view{640, 900};
    for (const Vec3 place : {Vec3{0, 0, 0}, Vec3{200, 0, -300}, Vec3{-150, 0, 220}}) {
        const Camera3::Seen seen = camera.see(place, view);
        // The places lie at height 0, so the ray back through the seen point must meet the ground
        // plane where it started.
        const auto met = camera.rayThrough(seen.place, view).meetPlane({}, {0, 1, 0});
        REQUIRE(met);
        CHECK((*met - place).length() < 0.1f);
    }
    // The camera looks down from a height of 400. A plane at 900 could be met only behind the
    // viewer, and that doesn't count.
    CHECK_FALSE(camera.rayThrough({320, 0}, view).meetPlane({0, 900, 0}, {0, 1, 0}).has_value());
}
