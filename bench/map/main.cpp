// The world map as a player sees it, with 60 marches in view, scrolled without a pause at 640 x 1136 under the bars of the
// main screen.
//
//     bench-map [PICTURE.png]

#include "tests/game/TestGame.h"

#include "app/config/Text.h"
#include "app/models/bag/ItemCenter.h"
#include "app/scenes/GameScreens.h"
#include "app/util/Scenes.h"
#include "app/views/main/MainLayer.h"
#include "engine/base/Files.h"
#include "engine/graphics/PictureBuffer.h"
#include "engine/graphics/Window.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/text/ShapedText.h"
#include "engine/widget/ScrollView.h"
#include "host/world/World.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>

using namespace engine;
using Clocks = std::chrono::steady_clock;

namespace {

constexpr int marches = 60;

// As many companies as the view holds, each on a way of its own around the city.
void fillRoads(TestGame& game)
{
    tutorial::MapDataPB news;
    game.onHost([&](Request& request) {
        const Tile home = world::cityOf(request);
        for (int i = 0; i < marches; ++i) {
            const Tile from{home.kingdom, home.x - 3 + i % 7, home.y - 4 + i / 7};
            auto& block = *news.add_blockdata() = world::blocks(request, {from, from}).front();
            auto& march = *block.add_battlelist();
            march.set_queueid(1000 + i);
            march.set_cate(1);
            march.mutable_armyinfo()->set_armyid(1000 + i);
            march.mutable_armyinfo()->set_playerid(i % 3 == 0 ? request.player : 1'910'001 + i % 20);
            *march.mutable_out() = from.point();
            *march.mutable_target() = Tile{home.kingdom, from.x + 3 - i % 6, from.y + 2 - i % 5 + (i % 6 == 3 ? 3 : 0)}.point();
            march.mutable_timeinfo()->set_remaining(900);
            march.mutable_timeinfo()->set_interval(1800);
        }
    });
    game.server.push(CMD_WORLD_MAP_MODULE, STC_UPDATE_MAPDATA, news);
    game.advance(std::chrono::seconds{3});
}

double since(Clocks::time_point start)
{
    return std::chrono::duration<double, std::milli>(Clocks::now() - start).count();
}

}  // namespace

int main(int count, char** arguments)
{
    Atlas atlas(projectFile("build/art"));
    Typesetter typesetter;
    usePictures(&atlas);
    useTextShaper(&typesetter);
    Window window(Window::Kind::PicturesOnly, atlas, "bench");
    Renderer& renderer = window.renderer();

    useTexts([](std::string_view key) { return textOf(key); });
    TestGame game;
    const GameScreens screens;
    gModuleMgr.sharedMgr<ItemCenter>().ReqInitEnterGameSceneData();
    game.advance(std::chrono::seconds{1});
    gModuleMgr.RequestMainSceneData();
    app::enterScene("MainScene");
    game.advance(std::chrono::seconds{3});
    Tile home;
    game.onHost([&](Request& request) { home = world::cityOf(request); });
    gMainLayer->gotoWorldMapPos(home.point());
    game.advance(std::chrono::seconds{6});
    fillRoads(game);
    auto& view = screen().root().get<ScrollView>("scroll_map");
    if (count > 1)
        window.savePicture(screen(), arguments[1], 640);

    const PictureBuffer target(640, 1136);
    const View whole{.framebuffer = target.framebuffer()};
    double bestFrame = 1e9;
    double bestOwn = 1e9;
    int calls = 0;
    int quads = 0;
    const Vec2 middle = view.shownPoint();
    for (int round = 0; round < 5; ++round) {
        constexpr int frames = 60;
        double own = 0;
        const auto start = Clocks::now();
        for (int i = 0; i < frames; ++i) {
            const auto begun = Clocks::now();
            scheduler().advance(std::chrono::milliseconds{16});
            const float turn = float(i) / frames * 6.283f;
            view.showPoint(middle + Vec2{200 * std::cos(turn), 200 * std::sin(turn)});
            screen().endFrame();
            renderer.begin(whole);
            screen().draw(renderer);
            own += since(begun);
            renderer.end();
            target.pixels();  // waits until all is drawn
            calls = std::max(calls, renderer.counts().drawCalls);
            quads = std::max(quads, renderer.counts().quads);
        }
        bestFrame = std::min(bestFrame, since(start) / frames);
        bestOwn = std::min(bestOwn, own / frames);
    }
    std::printf("scrolling map with %d marches: %.1f ms a frame (%.0f a second)\n", marches, bestFrame, 1000 / bestFrame);
    std::printf("  at most %d draw calls for %d quads; tree and draw list %.2f ms\n", calls, quads, bestOwn);
    screen().enterScene(std::make_unique<Node>());
}
