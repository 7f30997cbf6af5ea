/*
 * Checks the menu that opens round a building, from the rule that picks its entries up to real
 * taps on every button, and the search for a free building place. The rule is tested on bare
 * states without a city. The other cases change the city on the host and then let the player come
 * anew, so that the screen is built from the changed data. The last case opens building after
 * building at several screen heights and zooms, and taps each button it finds.
 */
#include "app/config/city/BuildLT.h"
#include "app/config/city/PlotLists.h"
#include "app/constant/BuildCate.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/CityPlaces.h"
#include "app/views/city/scene/MainCityLayer.h"
#include "app/views/city/scene/RingEntries.h"
#include "host/city/Construction.h"
#include "host/city/HostCity.h"
#include "tests/game/TestScreen.h"

#include <numeric>
#include <set>
#include <string>
#include <vector>

using namespace Build_Cate;
using namespace std::chrono_literals;

namespace {

// The number of the action picks the name, so the list has to keep the order of the enum, and a
// new action needs a name at its place.
std::string actionsOf(const RingState& state)
{
    static constexpr std::string_view names[] = {"details", "upgrade", "speed", "job", "screen", "defence", "prosperity", "rebuild"};
    std::string actions;
    for (const RingEntry& entry : ringEntries(state))
        actions += (actions.empty() ? "" : " ") + std::string(names[int(entry.action)]);
    return actions;
}

}

TEST_CASE("the ring offers what the building can do now")
{
    struct Case {
        RingState state;
        const char* actions;
    };
    // Fields left out keep their defaults. Work on the building turns "upgrade" into "speed". A
    // running job changes nothing while there are levels to gain, but at the top level "job" moves
    // to the front.
    const Case cases[] = {
        {{.kind = Build_Farm}, "details upgrade"},
        {{.kind = Build_Farm, .isMaxLevel = true}, "details"},
        {{.kind = Build_Farm, .stands = false, .isWorkedOn = true}, "details speed"},  // so that it can be called off
        {{.kind = Build_Barrack, .isJobRunning = true}, "details upgrade screen"},
        {{.kind = Build_Barrack, .isMaxLevel = true, .isJobRunning = true}, "job details screen"},
        {{.kind = Build_Fairy_Barrack, .isMaxLevel = true, .isJobRunning = true}, "job details screen"},
        {{.kind = Build_Wall, .isWorkedOn = true}, "details speed defence screen prosperity"},
        {{.kind = Build_Castle, .canRebuild = true}, "details upgrade screen rebuild"},
    };
    for (const Case& each : cases) {
        CAPTURE(each.state.kind);
        CHECK(actionsOf(each.state) == each.actions);
    }
}

TEST_CASE("a villa finds a place as long as there is one inside the walls")
{
    TestScreen game{{.city = FirstCity::New}};
    // Puts barracks on the given plots, leaving out those that lie outside the walls, are fixed or
    // are taken already. Monsters are marked as passed first, so that none of them blocks a place.
    const auto fill = [&game](const std::vector<int>& numbers) {
        game.onHost([&](Request& request) {
            for (const auto& [monster, row] : BuildLT::GetCityMonsterData())
                city::markPassed(request, monster);
            // HostCity is made afresh for each number, after the barracks of the round before have
            // been placed.
            for (const int number : numbers)
                if (const int tag = plotTag(number); CityPlaces::isInside(tag) && !CityPlaces::isFixed(tag) && !HostCity{request}.onTag(tag))
                    city::place(request, Build_Barrack, 1, tag);
        });
        game.comeAnew();
    };
    // Fills the villa's own list, so that the place found next must come from elsewhere inside the
    // walls.
    fill(plotList(Build_Villa));
    const int place = CityPlaces::free(Build_Villa);
    CHECK(place != 0);
    CHECK(CityPlaces::isInside(place));
    // Plot numbers start at 1, so this covers 1 to blockNum. With all of them filled, 0 stands for
    // "no place".
    std::vector<int> all(CityBlocks::blockNum);
    std::iota(all.begin(), all.end(), 1);
    fill(all);
    CHECK(CityPlaces::free(Build_Villa) == 0);
}

TEST_CASE("a finger reaches each button round each building, also at the edges of the land")
{
    for (const LanguageType language : {LanguageType::ENGLISH, LanguageType::ARABIC}) {
        TestScreen game{{.language = language}};
        game.onHost([](Request& request) {  // a house on every place, and no monsters
            for (const auto& [monster, row] : BuildLT::GetCityMonsterData())
                city::markPassed(request, monster);
            for (int number = 1; number <= CityBlocks::blockNum; ++number)
                if (const int tag = plotTag(number); !HostCity{request}.onTag(tag) && tag != CityPlaces::prayTag)
                    city::place(request, tag < 2000 ? Build_Villa : Build_Farm, 5, tag);
        });
        game.comeAnew();
        auto& city = dynamic_cast<MainCityLayer&>(game.find("city"));
        std::set<int> places;
        for (const float height : {960.0f, 1136.0f, 1400.0f}) {
            engine::screen().resize({engine::Screen::designSize.width, height});
            game.wait(100ms);
            // Takes both ends of the zoom. The lower one is asked for after each resize, because
            // the camera may give another value for another height.
            for (const float zoom : {CityCamera::scaleMax, city.camera().scaleMin()})
                for (const BuildingItem* const building : cityMgr().GetCurrentCityItem()->all()) {
                    CAPTURE(height);
                    CAPTURE(zoom);
                    CAPTURE(building->tag());
                    // Zooms, opens the building and gives the ring 600 ms to unfold; the result
                    // tells whether there is a ring at all. It is called again below, since every
                    // tap on a button closes the ring.
                    const auto open = [&] {
                        city.scroll_ground->setZoom(zoom);
                        city.openNormalBuilding(building->tag());
                        game.wait(600ms);
                        return game.shows("ring/dayuan");
                    };
                    if (!open()) {  // a locked building says why, others open their page at once
                        // Pages and windows can lie on each other, so it goes back until the bare
                        // city is left for the next building.
                        while (gNavigationController->GetLayerLength() > 0 || game.shows("panel_window"))
                            game.back();
                        continue;
                    }
                    places.insert(building->tag());
                    // The names are copied before the first tap, because the ring and its slots
                    // are gone after it. Each button is then looked up again by name in the newly
                    // opened ring.
                    std::vector<std::string> names;
                    for (const auto& slot : game.find("ring/dayuan").children())
                        names.push_back("ring/" + slot->children().front()->name());
                    for (const std::string& name : names) {
                        CAPTURE(name);
                        if (!game.shows("ring/dayuan"))
                            open();
                        const Rect button = game.find(name).worldBox();
                        const Rect land = city.worldBox();
                        // The whole button must lie on the land and stay 150 below its upper edge.
                        // A tap alone wouldn't show a button that is partly cut off.
                        CHECK((button.x >= land.x && button.right() <= land.right() && button.y >= land.y && button.top() <= land.top() - 150));
                        game.tap(name);
                        game.wait(500ms);
                        CHECK(!game.shows("ring/dayuan"));
                        // The tapped button may have opened a page, which would cover the ring for
                        // the next name.
                        functionCommon::popToMain();
                        game.wait(500ms);
                    }
                }
        }
        // A set, as each building is opened up to six times, at three heights and two zooms, and
        // should count once.
        CHECK(places.size() == CityBlocks::blockNum - 2);  // the goblin's shop and the place for prayers open at once
    }
}
