/*
 * Taps one spot again and again, at two speeds, and checks that each tap counted exactly once. The
 * table holds the cases: how to get there, which control to hit, how often, and how to measure
 * what was done. Each case gets a new game at each speed, so nothing done in one run is left for
 * the next.
 */
#include "tests/screens/WayHome.h"
#include "tests/world/Friends.h"

#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "app/models/alliance/AllianceResearchMgr.h"

#include <array>

using namespace std::chrono_literals;

namespace {

// What goes on at the same place while somebody hammers on it.
struct Work {
    std::string_view name;
    void (*open)(TestScreen& game);
    std::string_view control;  // the uppermost of this name
    int times;
    // Must rise by one with each tap. What goes down is therefore given as a negative: five
    // requests for help count from -5 up to 0.
    int (*done)(TestScreen& game);
};

int tasksClaimed(TestScreen& game)
{
    return game.onHost([](Request& request) {
        return request.db()
            .value<int>("SELECT count(*) FROM task WHERE player = ? AND state = ?", request.player, EmpireTaskStates::ClaimQuest)
            .value();
    });
}

const std::array works{
    Work{"Help", [](TestScreen& game) { game.open("AllianceHelpController"); }, "btn_help", 5,
         [](TestScreen&) { return -int(allianceExtMgr().AllianceHelpList().size()); }},
    Work{"gifts of ore",
         [](TestScreen& game) {
             // Plenty of ore, so that twenty gifts do not run out of it.
             game.give(objectCateID::ORE, 1e6);
             game.open("AllianceTechController");
             game.tap("tech_49201");
             game.wait(1s);
         },
         "btn_goods", 20, [](TestScreen&) { return -allianceResearchMgr().getAllianceTechListdata()->alliancetecplayer().curdonatablenum(); }},
    Work{"Collect",
         [](TestScreen& game) {
             game.onHost([](Request& request) {
                 constexpr int castle = 60008;  // stays to be done, or its successor slides in on top
                 request.db().run("UPDATE task SET state = ? WHERE player = ? AND state = ? AND task <> ?", EmpireTaskStates::FinishQuest,
                                  request.player, EmpireTaskStates::PendingQuest, castle);
             });
             // The tasks were changed in the database, and the client has to load them again.
             game.comeAnew();
             game.open("MainTaskController");
         },
         "btn_go", 6, tasksClaimed},
    Work{"+",
         [](TestScreen& game) {
             functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Barrack);
             game.wait(1s);
             game.tap("troop_80000/img_bk");
             game.wait(500ms);
             // Starts from 1, so ten taps should lead to 11.
             game.type("soldier_detail/edit_count", "1");
         },
         "btn_up", 10, [](TestScreen& game) { return std::stoi(game.text("soldier_detail/edit_count")); }},
};

}

TEST_CASE("who hammers gets as much done as who waits")
{
    for (const Work& work : works)
        for (const engine::Duration apart : {150ms, 300ms}) {
            // The duration counts nanoseconds; 150000000 is printed as 150.
            INFO(work.name, " every ", apart.count() / 1000000, " ms");
            TestScreen game;
            joinFriends(game);
            work.open(game);
            // Controls that say "Go there" can bear the same name but lead elsewhere, so they are
            // passed over.
            const Node* const control =
                findControl(engine::screen().root(), [&](const Node& node) { return node.name() == work.control && node.shownText() != "Go there"; });
            REQUIRE(control);
            // The place is worked out once. Later taps hit whatever has moved there, and the
            // control itself is not touched again, since it may be gone.
            const Vec2 middle = control->worldBox().middle();
            const int before = work.done(game);
            for (int i = 0; i < work.times; ++i) {
                game.tapAt({middle.x, engine::screen().size().height - middle.y});
                game.wait(apart);
            }
            // Fewer would mean lost taps, more would mean that one counted twice.
            CHECK(work.done(game) - before == work.times);
        }
}
