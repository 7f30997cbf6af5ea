// The world map as a player sees it, with 60 marches in view, scrolled without a pause at 640 x 1136 under the bars of the
// main screen.
//
//     bench-map [PICTURE.png]

#include "app/constant/globalcmd.h"
#include "bench/ScrolledGame.h"

#include "app/views/main/MainLayer.h"
#include "host/world/World.h"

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

}  // namespace

int main(int count, char** arguments)
{
    ScrolledGame bench;
    bench.enter();
    Tile home;
    bench.onHost([&](Request& request) { home = world::cityOf(request); });
    gMainLayer->gotoWorldMapPos(home.point());
    bench.advance(std::chrono::seconds{6});
    fillRoads(bench);
    if (count > 1)
        bench.savePicture(arguments[1]);
    auto& view = engine::screen().root().get<engine::ScrollView>("scroll_map");
    std::printf("scrolling map with %d marches: ", marches);
    bench.measure(view, view.shownPoint(), {200, 200});
}
