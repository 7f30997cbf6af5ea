/*
 * Checks the map of a trials chapter, from the ground and paths it is drawn on to what stands
 * there after battles. The first two cases ask plain functions and tables and need no game. The
 * others run a TestScreen, open the page and act on it by taps, drags, events or whole battles,
 * waiting after each step until the page has caught up.
 */
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineGuide.h"
#include "app/controllers/trials/MapCopiesLayer.h"
#include "app/logic/world/CopyMap.h"
#include "app/logic/world/Terrain.h"
#include "app/models/guide/GuideMgr.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/views/main/MainLayer.h"
#include "tests/game/TestScreen.h"

using namespace std::chrono_literals;

namespace {

// Searches the top page only, so any page above the map must be closed first. A node that is
// missing and one that is hidden both count as not standing.
bool stands(std::string_view name)
{
    const Node* const found = gNavigationController->topViewController()->find(name);
    return found && found->isVisible();
}

// Sends the army straight through the manager instead of the page's buttons. It then looks for the
// result every 2 s, at most 60 times, and leaves it so that the map is on top again for stands().
void fight(TestScreen& game, int zone, int soldiers, TrialKind kind = TrialKind::Fight)
{
    tutorial::ArmyTroopPB army;
    army.set_troopid(80000);
    army.set_count(soldiers);
    troopTrialsMgr().reqPveBattle(zone, {army}, kind);
    game.wait(6s);
    for (int i = 0; i < 60 && !game.shows("trial_end/btn_out"); ++i)
        game.wait(2s);
    game.tap("trial_end/btn_out");
    game.wait(6s);
}

}

TEST_CASE("in every small land the city and all zones of a chapter stand on firm ground")
{
    for (const auto& corner : CopyMap::corners) {
        // Names the land in a failure message, as the same checks run for each corner.
        CAPTURE(corner.x);
        CHECK(Terrain::isOpen(Terrain::firstMap, corner.x + CopyMap::home.x, corner.y + CopyMap::home.y));
        // Rows of the chapter count from the corner of a land, so one table has to fit every land.
        for (const ZoneChapterRow* const row : *WorldMapLT::GetChapterInfoByID(310000))
            CHECK(Terrain::isOpen(Terrain::firstMap, corner.x + row->column, corner.y + row->row));
    }
}

TEST_CASE("a path bends to the right, and upwards where it runs across")
{
    // The third point of a path is its middle. From {0, 0} to {0, 600} a straight line would pass
    // {0, 300}; the bend moves that to {50, 300}, and the way back gives the same point.
    const auto middle = [](Vec2 from, Vec2 to) { return MapCopiesLayer::pathBetween(from, to)[2]; };
    CHECK(middle({0, 0}, {0, 600}) == Vec2{50, 300});
    CHECK(middle({0, 600}, {0, 0}) == Vec2{50, 300});
    CHECK(middle({0, 0}, {600, 0}) == Vec2{300, 50});
    CHECK(middle({600, 0}, {0, 0}) == Vec2{300, 50});
}

TEST_CASE("on a chapter's map the army stands where it has won last, and a sweep brings it home")
{
    TestScreen game;
    // The four battles send 1 + 1000 + 1 + 1000 = 2002 men, so 3000 last even if none came back.
    game.give(80000, 3000);
    game.open("TrialsChapterController");
    game.wait(2s);
    CHECK_FALSE(stands("army"));

    // One soldier loses and a thousand win, which is how the cases below choose the outcome.
    fight(game, 300000, 1);
    CHECK_FALSE(stands("army"));
    CHECK(stands("zone_300000"));

    fight(game, 300000, 1000);
    CHECK(stands("army"));
    CHECK_FALSE(stands("zone_300000"));

    // A defeat at the next zone mustn't move the army from the zone it won before.
    fight(game, 300001, 1);
    CHECK(stands("army"));
    CHECK(stands("zone_300001"));

    fight(game, 300000, 1000, TrialKind::Sweep);
    CHECK_FALSE(stands("army"));
    CHECK(stands("zone_300000"));
}

TEST_CASE("a tap on a zone opens it, a finger that drags the map doesn't")
{
    TestScreen game;
    game.open("TrialsChapterController");
    game.wait(2s);
    // The finger goes down on the zone itself, so only its movement tells this from a tap.
    game.drag("zone_300000", {60, 0});
    game.wait(2s);
    CHECK_FALSE(game.shows("troop_zone_info"));
    game.tap("zone_300000");
    game.wait(1s);
    CHECK(game.shows("troop_zone_info/btn_attack"));
    CHECK_FALSE(game.shows("troop_zone_info/btn_sweep"));  // nobody has won there yet
}

TEST_CASE("whoever drags the map away from what a hand points at may look around there")
{
    TestScreen game;
    // The step is deleted on the host alone, so the client has to fetch its guide again before the
    // hand can appear.
    game.onHost([](Request& request) { request.db().run("DELETE FROM guide WHERE guide = ?", int{guideID::op_PVPZone1}); });
    guideMgr().Refresh();
    guideMgr().InitGuide();
    game.wait(1s);
    game.open("TrialsChapterController");
    game.wait(3s);
    // Without a hand here the last check would pass for no reason.
    REQUIRE(game.shows("guide/hand"));
    game.drag("zone_300000", {300, -300});
    game.wait(3s);
    CHECK_FALSE(game.shows("guide/hand"));
}

TEST_CASE("whoever leaves a chapter's map while his army fights is asked first")
{
    TestScreen game;
    game.open("TrialsChapterController");
    // The event alone makes the page believe that an army is fighting; no battle is started.
    troopTrialsMgr().dispatchModuleEvent({TroopTrialsEvent::Marched});
    game.back();
    REQUIRE(game.shows("btn_sure"));
    // Once the army is refused, the question closes by itself and the next step back leaves
    // without asking.
    troopTrialsMgr().dispatchModuleEvent({TroopTrialsEvent::Refused});
    game.wait(1s);
    CHECK_FALSE(game.shows("btn_sure"));
    game.back();
    CHECK_FALSE(game.shows("copymap"));
}

TEST_CASE("whoever enters a small land sees his city there")
{
    TestScreen game;
    gMainLayer->enterCopyMap();
    game.wait(2s);
    CHECK(game.shows("copymap/home"));
    gMainLayer->enterMainCity();
    game.wait(1s);
    CHECK_FALSE(game.shows("copymap"));
}
