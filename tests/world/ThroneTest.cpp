/*
 * Plays the throne pages as a player would: widgets are tapped by name, with a wait after most
 * steps for the client to catch up. For a war, the host's blocks are copied into a map message,
 * altered and pushed to the client. Handlers set on the test server catch the orders that the
 * client sends, so the tests can tell an order that went out from one held back by a question. The
 * king's case changes the host itself instead.
 */
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/throne/ThroneMgr.h"
#include "app/views/main/MainLayer.h"
#include "engine/App.h"
#include "engine/widget/Button.h"
#include "host/alliance/Alliances.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/rank/Rankings.h"
#include "host/throne/Throne.h"
#include "tests/game/TestScreen.h"
#include "tests/screens/Complaints.h"
#include "tests/world/Friends.h"

#include <doctest/doctest.h>

#include <cstdlib>

using namespace std::chrono_literals;

namespace {

// Tells the client of a war: who holds which site (alliances 1 to 3), and the own armies there, beside friends or alone.
void tellOfWar(TestScreen& game, bool isAlone = false)
{
    tutorial::MapDataPB news;
    std::vector<PlayerId> lords;
    // The blocks are copies, so the war exists only in the message. It is filled here and pushed
    // after the host is done.
    game.onHost([&](Request& request) {
        // Integer division rounds down to the first id of the player's server: with 1000 players
        // to a server, player 3007 would give 3000.
        const std::int64_t first = request.player / people::playersOfServer * people::playersOfServer;
        // The counter picks the holder: site 1 goes to alliance 1, where the player has his army,
        // and sites 0 and 4 to nobody. The tests rely on this when they tap L_Throne()[1].
        for (int i = 0; const ThroneSite& site : L_Throne()) {
            const Tile tile{1, site.x, site.y};
            auto& block = *news.add_blockdata() = world::blocks(request, {tile, tile}).front();
            auto& state = *block.mutable_thronedata();
            state.set_status(ThroneState::ThroneState_ActivityStart);
            state.mutable_wartimeinfo()->set_remaining(2171);
            const std::int64_t alliance = i++ % 4;
            // A site that nobody holds still has its war status and remaining time, which are set
            // above.
            if (alliance == 0)
                continue;
            const PlayerId lord = alliances::leaderOf(request.db(), first + people::firstAlliance + alliance);
            lords.push_back(lord);
            state.set_occupant(first + people::firstAlliance + alliance);
            state.set_occupantkingid(lord);
            state.set_occupanthonor(42 * alliance);
            state.mutable_addhonortimeinfo()->set_remaining(17);
            state.mutable_addhonortimeinfo()->set_interval(30);
            // Alliance 1 gets one army of its leader and one of the player, the others two of
            // their leader. With isAlone the leaders' armies drop out, which leaves the player's
            // as the only one at any site.
            for (const PlayerId player : {lord, alliance == 1 ? request.player : lord}) {
                if (isAlone && player == lord)
                    continue;
                auto* const army = state.add_thronearmydata();
                // The new army is already counted in the size, so ids start at 101 on each site.
                army->set_armyid(100 + state.thronearmydata_size());
                army->set_playerid(player);
            }
        }
        players::introduce(request, lords);
    });
    game.server.push(CMD_WORLD_MAP_MODULE, STC_UPDATE_MAPDATA, news);
    game.wait(2s);
}

// REALM_PICTURES=FOLDER keeps a picture of each step.
void picture(engine::App& app, const char* name)
{
    if (const char* const folder = std::getenv("REALM_PICTURES"))
        app.savePicture(std::filesystem::path(folder) / (std::string{name} + ".png"));
}

// Reports complaints that mention "navigation/" and passes over the rest. FAIL_CHECK lets the test
// go on, so one call can report several.
void checkLooks()
{
    for (const std::string& complaint : complaintsNow())
        if (complaint.find("navigation/") != complaint.npos)
            FAIL_CHECK(complaint);
}

}

TEST_CASE("a player sees who holds the throne, and gives his armies there their orders")
{
    // Made before the game and therefore destroyed after it.
    engine::App app(engine::App::Display::None, "Realm");
    TestScreen game;
    game.wait(3s);
    joinFriends(game);
    game.open("ThroneAttackController");
    game.wait(1s);
    picture(app, "throne-peace");
    checkLooks();
    // The page is already open, so it has to take in the war while it is showing.
    tellOfWar(game);
    picture(app, "throne-war");
    checkLooks();

    // Takes the request and sends nothing back; the test pushes an answer of its own further down.
    game.server.on<tutorial::ThroneDataPB>(CTS_GET_THRONE_ARMY_INFO, [](const tutorial::ThroneDataPB&) {});
    // Their own site: armies to move and to call home.
    std::int64_t moved = 0;
    // Zero until an order arrives, so a move that was never sent fails the check below.
    game.server.on<tutorial::ThroneDataPB>(CTS_MOVE_TO_OTHER_THRONE, [&](const tutorial::ThroneDataPB& wish) { moved = wish.otherthroneid(); });
    game.tap("site_" + std::to_string(L_Throne()[1].BlockID));
    game.wait(1s);
    picture(app, "throne-own");
    checkLooks();
    game.tap("btn_act_1");
    game.wait(1s);
    // After the move button, a tap on a site names the goal. A friend's army stays behind, so the
    // order goes out without a question.
    game.tap("site_" + std::to_string(Thorne::Throne));
    game.wait(1s);
    CHECK(moved == Thorne::Throne);

    game.tap("btn_investigate");
    game.wait(1s);
    game.tap("btn_cancel");
    // Guards who have been counted stay, so nobody pays for them twice.
    tutorial::ThroneDataPB guards;
    // One entry of 1200 guards, which the battle page must later show as "1,200".
    guards.set_throneid(Thorne::Throne);
    guards.add_npctrooplsit()->set_count(1200);
    game.server.push(CMD_WORLD_MAP_MODULE, answerOf(CTS_GET_THRONE_ARMY_INFO), guards);
    game.wait(1s);
    // The cast is to a reference, so it throws if the widget isn't a button, and the test fails.
    CHECK_FALSE(dynamic_cast<engine::Button&>(game.find("btn_investigate")).isEnabled());
    game.tap("btn_attack");
    game.wait(1s);
    CHECK(game.shows("battle_prepare_page"));
    CHECK(game.text("lab_foe_count") == "1,200");

    // The land's own map knows when the gates open.
    functionCommon::popToMain();
    game.tap("btn_home");
    game.wait(3s);
    gMainLayer->gotoWorldMapPos(Tile{1, L_Throne()[0].x, L_Throne()[0].y}.point());
    game.wait(4s);
    picture(app, "throne-map");
    CHECK(game.shows("place_" + std::to_string(L_Guardian()[0].x) + "_" + std::to_string(L_Guardian()[0].y)));
}

// Both ways of leaving, home or to another site, are first refused and must send nothing. Only
// then is the army called home in earnest.
TEST_CASE("the last army of an alliance leaves its place at the throne only after a question")
{
    TestScreen game;
    game.wait(3s);
    joinFriends(game);
    game.open("ThroneAttackController");
    tellOfWar(game, true);
    game.server.on<tutorial::ThroneDataPB>(CTS_GET_THRONE_ARMY_INFO, [](const tutorial::ThroneDataPB&) {});
    int calledHome = 0, moved = 0;
    game.server.on<tutorial::BackCityArmyPB>(CTS_BACK_BATTLEQUEUE, [&](const tutorial::BackCityArmyPB&) { ++calledHome; });
    game.server.on<tutorial::ThroneDataPB>(CTS_MOVE_TO_OTHER_THRONE, [&](const tutorial::ThroneDataPB&) { ++moved; });
    const std::string held = "site_" + std::to_string(L_Throne()[1].BlockID);
    // The first name is spelled out as std::string because the loop can deduce a list only from
    // elements of one type.
    for (const std::string& aim : {std::string{"site_home"}, "site_" + std::to_string(Thorne::Throne)}) {
        game.tap(held);
        game.wait(1s);
        game.tap("btn_act_1");
        game.tap(aim);
        game.wait(1s);
        // The question is open now, and neither order may have gone out before it is answered.
        CHECK(calledHome + moved == 0);
        game.tap("btn_cancel");
        game.wait(1s);
    }
    game.tap(held);
    game.wait(1s);
    game.tap("btn_act_2");
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(calledHome == 1);
}

TEST_CASE("the king grants a title to a lord whom he has seen fighting")
{
    engine::App app(engine::App::Display::None, "Realm");
    TestScreen game;
    game.wait(3s);
    const PlayerId lord = 1'910'001;
    // The score is set for both: request.about(lord) writes the lord's 4200, the plain request the
    // player's 9100.
    game.onHost([&](Request& request) {
        people::meet(request, lord);
        throne::crown(request, 1, request.player);
        rankings::set(request.about(lord), RankingListType::RL_THRONE_WAR_KILLS_PID, 4200);
        rankings::set(request, RankingListType::RL_THRONE_WAR_KILLS_PID, 9100);
    });
    game.wait(1s);
    // The client must have heard of the crown before the page is opened.
    CHECK(throneMgr().checkThroneKingdom());
    game.open("ThroneAttackController");
    game.wait(1s);
    picture(app, "throne-king");
    checkLooks();
    game.tap("btn_kingthrone");
    game.wait(1s);
    picture(app, "throne-titles");
    checkLooks();
    // The path picks the button inside one row. The same row must show the lord's name at the end.
    game.tap("row_902/btn_grant");
    game.wait(1s);
    picture(app, "throne-lords");
    checkLooks();
    game.tap("row_" + std::to_string(lord) + "/btn_act_1");
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(game.text("row_902/lab_playerName") == "Hedda Brook");

    // A tax can be thought over.
    functionCommon::popToMain();
    game.open("OtherCityInfoLayer");
    game.tap("btn_tax");
    game.wait(1s);
    game.tap("btn_cancel");
    game.wait(1s);
    // Refusing must leave the button in place, and agreeing must take it away. Checking both shows
    // that the answer decides, not the tap.
    CHECK(game.shows("btn_tax"));
    game.tap("btn_tax");
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(1s);
    CHECK_FALSE(game.shows("btn_tax"));
}
