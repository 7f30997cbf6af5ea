/*
 * Enters and leaves a scene many times over and compares what the heap holds before and after. The
 * battle is drawn for real into a buffer, with window, atlas and text set up by hand, so that
 * textures and renderer count as well. The city goes through the app's own way of changing scenes
 * in a TestScreen.
 */
#include "tests/game/TestScreen.h"

#include "app/constant/WholeDefineNotice.h"
#include "app/core/Eagle.h"
#include "app/core/Shaders.h"
#include "app/core/Shot.h"
#include "app/core/WorldMonster.h"
#include "app/resmgr/ResLoadMgr.h"
#include "engine/base/Files.h"
#include "engine/effect/Particles.h"
#include "engine/effect/Streak.h"
#include "engine/effect/Effect.h"
#include "engine/graphics/PictureBuffer.h"
#include "engine/graphics/Window.h"
#include "engine/text/ShapedText.h"

#include <malloc.h>

using namespace std::chrono_literals;

namespace {

// What the program holds, of all it ever asked for.
std::size_t held()
{
    // Bytes handed out and not yet freed. Memory that the allocator merely keeps for later isn't
    // in it.
    return mallinfo2().uordblks;
}

// How much more is held after fifty rounds than after the first few, which fill what is kept on purpose.
template <class Round>
long growth(Round round)
{
    for (int i = 0; i < 5; ++i)
        round();
    const std::size_t before = held();
    for (int i = 0; i < 50; ++i)
        round();
    // Turned into signed numbers first, as less may be held than before and an unsigned difference
    // would wrap round.
    return long(held()) - long(before);
}

// In bytes for all fifty rounds, so about 1000 a round.
constexpr long nothingMuch = 50'000;

NodePtr<> battle()
{
    auto scene = std::make_unique<Node>();
    scene->setSize(Screen::designSize);
    scene->add<Eagle>();
    for (const char* const name : {"human_cavalry", "orc_infantry_red", "30507", "10000", "80003"}) {
        auto& monster = scene->add<WorldMonster>(name);
        monster.setPosition({320, 500});
        monster.setStateType(WorldMonsterStateType::attack);
    }
    // It lands after 200 of the 400 milliseconds that a round lasts, so the end of a flight is
    // measured too, with the streak that follows it.
    Figure& arrow = shoot(*scene, {.model = "Ranged_Arrow", .from = {}, .to = {400, 300}, .time = 200ms});
    scene->add<Streak>(300ms, 20.f, "fx_trail").follow(arrow);
    scene->add<Particles>("fire");
    for (const char* const spell : {"Slash", "Storm", "Shield"})
        playEffect(*scene, spell);
    return scene;
}

}

TEST_CASE("a drawn battle that was entered and left fifty times leaves nothing behind")
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    Atlas atlas{projectFile("build/art")};
    Typesetter typesetter;
    usePictures(&atlas);
    useTextShaper(&typesetter);
    useScreen(std::make_unique<Screen>());
    {
        // These live in a block of their own, so that they end before the screen, the pictures and
        // the text shaper are taken away.
        Window window{Window::Kind::PicturesOnly, atlas, "test"};
        const PictureBuffer target{320, 568};
        const View view{.size = Screen::designSize, .width = 320, .height = 568, .framebuffer = target.framebuffer()};
        ResLoadMgr resources;
        CHECK(growth([&] {
                  resources.setTexture({TextureGroup::battleModuleRes});
                  screen().enterScene(battle());
                  for (int frame = 0; frame < 4; ++frame) {
                      scheduler().advance(100ms);
                      screen().endFrame();
                      // Without this wait a round could draw before its pictures are there, and
                      // the rounds would differ in what they do.
                      window.renderer().pages().waitUntilLoaded();
                      window.renderer().begin(view);
                      screen().draw(window.renderer());
                      window.renderer().end();
                      target.pixels();
                  }
                  // An empty scene takes the battle's place before the textures are unloaded, so
                  // nobody on the screen needs them any more.
                  screen().enterScene(std::make_unique<Node>());
                  screen().endFrame();
                  resources.unloadTexture({TextureGroup::battleModuleRes});
              }) < nothingMuch);
    }
    // The atlas and the typesetter are locals, so nothing may point to them when the test ends.
    useScreen(nullptr);
    usePictures(nullptr);
    useTextShaper(nullptr);
}

TEST_CASE("the city entered and left fifty times leaves nothing behind")
{
    TestScreen game;
    // Entering the city again is also what leaves the one before, so one city is held at both
    // measurements and cancels out.
    CHECK(growth([&] {
              app::enterScene("MainScene");
              game.wait(500ms);
          }) < nothingMuch);
}
