/*
 * Plays through the hints and lessons that point a player to things, on real screens and with a
 * host behind them. Most cases delete a guide's row on the host and then call Refresh() and
 * InitGuide(), so that the client takes that guide for unfinished. Others give the guide a path
 * with lead() or name a task with advised(). After that they open screens or tap, wait, and look
 * for the dialogue, the hand or the finished guide.
 */
#include "app/component/Guide.h"
#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/GuideSteps.h"
#include "app/constant/LoginBonus.h"
#include "app/constant/WholeDefineGuide.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/constant/BuildCate.h"
#include "app/models/city/CityMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/guide/GuideMgr.h"
#include "app/views/city/scene/CityWays.h"
#include "engine/node/Pace.h"
#include "engine/node/Play.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "host/shop/Shops.h"
#include "host/troop/Troops.h"
#include "tests/game/TestScreen.h"

using namespace std::chrono_literals;

TEST_CASE("what a player comes across for the first time is pointed out, until he has tapped it")
{
    TestScreen game;
    // The row must be gone before Refresh(), which gets the state of the guides from the host.
    game.onHost([](Request& request) { request.db().run("DELETE FROM guide WHERE guide = ?", int{guideID::op_GetGift}); });
    auto& guides = guideMgr();
    guides.Refresh();
    guides.InitGuide();
    game.wait(1s);

    constexpr std::string_view line = "guide/lab_dialogue";
    CHECK_FALSE(game.shows(line));
    game.open("MainBuildViewController");
    game.wait(1s);
    CHECK(game.text(line) == textOf("guide_dialogue_step_132_1"));
    game.tap("castle_tabs/btn_2");  // it is in nobody's way
    game.wait(1s);
    CHECK(game.shows(line));
    // Unlike btn_2, this is the button that the hint is about: the tap hides the line and finishes
    // the guide.
    game.tap("castle_tabs/btn_3");
    game.wait(1s);
    CHECK_FALSE(game.shows(line));
    CHECK(guides.GuideIsFinish(guideID::op_GetGift));
}

TEST_CASE("what troop trials are good for is said after the first one, not before it")
{
    TestScreen game;
    constexpr int firstZone = 300000;
    constexpr std::string_view line = "guide/lab_dialogue";
    game.onHost([](Request& request) { request.db().run("DELETE FROM guide WHERE guide = ?", int{guideID::op_PVPZone1}); });
    auto& guides = guideMgr();
    guides.Refresh();
    guides.InitGuide();
    game.open("TrialsController");
    game.wait(2s);
    game.tap("zone_" + std::to_string(firstZone));
    game.wait(2s);
    CHECK_FALSE(game.shows(line));
    game.tap("troop_lineup/btn_attack");
    // The fight takes as long as it needs, at most 60 times 2 s. The loop ends as soon as the way
    // out is shown.
    for (int i = 0; i < 60 && !game.shows("trial_end/btn_out"); ++i)
        game.wait(2s);
    game.wait(3s);
    CHECK(game.text(line) == textOf("guide_dialogue_step_143_2"));
    game.tap("trial_end/btn_out");
    game.wait(6s);
    CHECK(guides.GuideIsFinish(guideID::op_PVPZone1));
}

TEST_CASE("a page that opens by itself isn't pointed at for what lies below it, also while nobody touches anything")
{
    TestScreen game;
    game.onHost([](Request& request) { request.db().run("DELETE FROM guide WHERE guide = ?", int{guideID::op_JoinAlliance}); });
    auto& guides = guideMgr();
    guides.Refresh();
    guides.InitGuide();
    game.wait(6s);
    // The hand has to be there first, or its absence on the page would prove nothing.
    REQUIRE(game.shows("guide/hand"));
    // Ten seconds without a touch make the engine calm, and the hand must vanish in that state
    // too.
    engine::updateRest(10s);
    REQUIRE(engine::rest() == engine::Rest::Calm);
    game.open("BonusController");
    game.wait(2s);
    CHECK_FALSE(game.shows("guide/hand"));
    // The rest belongs to the engine and not to the TestScreen, so it is ended here for the tests
    // that follow.
    engine::updateRest({});
}

TEST_CASE("a lesson begins by itself when its task has been named for a while, whatever is pointed out meanwhile")
{
    TestScreen game;
    constexpr int scouting = 60547;
    constexpr std::string_view line = "guide/lab_dialogue";
    game.onHost([](Request& request) {
        request.db().run("DELETE FROM guide WHERE guide IN (?, ?)", int{guideID::op_ResearchTechnology}, int{guideID::op_JoinAlliance});
    });
    auto& guides = guideMgr();
    guides.Refresh();
    guides.InitGuide();
    game.wait(6s);
    REQUIRE(game.text(line) == textOf("guide_dialogue_step_139_1"));
    guide().advised(scouting);
    game.wait(2s);
    // After 2 s the task hasn't been named long enough, and after 4 s the barracks' ring is open.
    // The lesson begins within a second of the ring's closing, although another hint was on the
    // screen at first.
    CHECK_FALSE(guide().isTeaching());
    gViewEvent.dispatchEvent(event_city_move_to_rebuildpos{game.barracks});
    game.wait(2s);
    REQUIRE(game.shows("ring/lab_name"));
    CHECK_FALSE(guide().isTeaching());
    gViewEvent.dispatchSecondLastEvent();
    game.wait(1s);
    CHECK(guide().isTeaching());
    CHECK(game.text(line) == textOf("guide_dialogue_step_106_2"));
}

TEST_CASE("whoever skips a lesson isn't taught what would have followed from it, but other things")
{
    TestScreen game;
    constexpr int winThirdTrial = 61190;
    // These two guides follow from op_LegionCopy, while op_Gather doesn't.
    constexpr int second = 122, third = 123;
    game.onHost([=](Request& request) {
        request.db().run("DELETE FROM guide WHERE guide IN (?, ?, ?, ?)", int{guideID::op_LegionCopy}, second, third, int{guideID::op_Gather});
    });
    auto& guides = guideMgr();
    guides.Refresh();
    guides.InitGuide();
    guide().advised(winThirdTrial);
    game.wait(5s);
    REQUIRE(game.text("guide/lab_dialogue") == textOf("guide_dialogue_step_121_1"));
    game.tap("guide/btn_skip");
    game.wait(1s);
    CHECK_FALSE(guide().isTeaching());
    CHECK(guides.GuideIsFinish(second));
    CHECK(guides.GuideIsFinish(third));
    // Its row was deleted along with the others, so it can only be unfinished here if the skip has
    // left it alone.
    CHECK_FALSE(guides.GuideIsFinish(guideID::op_Gather));
}

TEST_CASE("whoever sets out for something in the city stays there while the strip names the land outside")
{
    TestScreen game;
    constexpr int gatherFood = 61089;
    guide().advised(gatherFood);
    // The advised task lies outside the city, but the path starts at a button inside it, and the
    // path has to win.
    guide().lead({"side_buttons/btn_to_do"});
    game.wait(3s);
    CHECK(game.shows("side_buttons/btn_to_do"));
    CHECK_FALSE(game.shows("to_city/btn_home"));
}

TEST_CASE("while a building's ring is open no hand points at the buttons beside it")
{
    TestScreen game;
    guide().lead({"side_buttons/btn_to_do"});
    game.wait(1s);
    REQUIRE(game.shows("guide/hand"));
    gViewEvent.dispatchEvent(event_city_move_to_rebuildpos{game.barracks});
    game.wait(1s);
    REQUIRE(game.shows("ring/lab_name"));
    CHECK_FALSE(game.shows("guide/hand"));
    // Closes the ring. The path given to lead() has outlasted it, so the hand returns without a
    // second call.
    gViewEvent.dispatchSecondLastEvent();
    game.wait(1s);
    CHECK(game.shows("guide/hand"));
}

TEST_CASE("whoever is led to one building and opens another isn't led on there")
{
    TestScreen game;
    // into() puts the way to the castle before the button in its ring, so the path is bound to
    // that building.
    guide().lead(CityWays::into(Build_Cate::Build_Castle, {"ring/btn_upgrade"}));
    gViewEvent.dispatchEvent(event_city_move_to_rebuildpos{game.barracks});
    game.wait(1s);
    // The barracks' ring has a button of the same name. If the hand went by the name alone, it
    // would point at the wrong building's upgrade.
    REQUIRE(game.shows("ring/btn_upgrade"));
    CHECK_FALSE(game.shows("guide/hand"));
    gViewEvent.dispatchSecondLastEvent();
    game.wait(1s);
    CHECK(game.shows("guide/hand"));
    gViewEvent.dispatchEvent(event_city_move_to_rebuildpos{{Build_Cate::Build_Castle, 1}});
    game.wait(1s);
    CHECK(game.shows("guide/hand"));
}

TEST_CASE("that there is room inside the walls is said where somebody can build there, and not over the buildings")
{
    TestScreen game;
    game.onHost([](Request& request) { request.db().run("DELETE FROM guide WHERE guide = ?", int{guideID::op_BuildThirdIn}); });
    auto& guides = guideMgr();
    guides.Refresh();
    guides.InitGuide();

    constexpr std::string_view line = "guide/lab_dialogue";
    // The same window for a block outside the walls must not bring up the hint.
    functionCommon::openFor(NewBuildingWish{.isInner = false, .block = 2001});
    game.wait(2s);
    CHECK_FALSE(game.shows(line));
    functionCommon::popToMain();
    functionCommon::openFor(NewBuildingWish{.isInner = true, .block = 1001});
    game.wait(2s);
    REQUIRE(game.shows(line));
    const Node& screen = engine::screen().root();
    REQUIRE(screen.find("inner_kinds/scrollView"));
    // y grows upwards, so the lower edge of the dialogue's frame must be at or above the upper
    // edge of the list of buildings.
    CHECK(screen.find(line)->parent()->worldBox().y >= screen.find("inner_kinds/scrollView")->worldBox().top());
    for (const ObjectId building : {game.barracks, ObjectId{Build_Cate::Build_Castle, 1}})
        cityMgr().UpgradeBuilding(building, ProductionMode::PM_Resources);  // all builders are at work
    // The window is still open, but with no builder free the hint no longer applies and has to go.
    game.wait(2s);
    CHECK_FALSE(game.shows(line));
}

TEST_CASE("whoever is led to a building and turns to another isn't asked to build that")
{
    TestScreen game;
    constexpr std::string_view hand = "guide/hand/ring";
    guide().lead({"cell_21001", "new_21001/btn_build"});
    // With 21001 wanted, that building is already chosen when the window opens. The path's first
    // step is thus done, and the hand goes straight to the build button.
    functionCommon::openFor(NewBuildingWish{.isInner = false, .block = 2001, .wanted = 21001});
    game.wait(2s);
    REQUIRE(game.find("btn_build").worldBox().contains(game.find(hand).worldBox().middle()));
    game.tap("cell_21000");
    game.wait(3s);
    // The path's second step lies in new_21001, so with 21000 chosen the hand must not stay on a
    // build button.
    CHECK_FALSE(game.shows(hand));
}

TEST_CASE("whoever is alone is invited to look for an alliance, and led there by the hand or at once")
{
    TestScreen game;
    game.onHost([](Request& request) { request.db().run("DELETE FROM guide WHERE guide = ?", int{guideID::op_JoinAlliance}); });
    auto& guides = guideMgr();
    guides.Refresh();
    guides.InitGuide();
    game.wait(2s);
    REQUIRE(game.shows("guide/btn_go"));
    game.tap("btn_more");
    game.wait(2s);
    CHECK_FALSE(game.shows("guide/btn_go"));  // the hand alone goes on
    game.back();
    // The invitation's button is gone once the hand has led on, so the player has to come anew to
    // try the other way.
    game.comeAnew();
    game.wait(2s);
    game.tap("guide/btn_go");
    game.wait(2s);
    CHECK(functionCommon::getLayerIsOpend("AllianceCreateController"));
    CHECK_FALSE(game.shows("guide/btn_go"));
}

TEST_CASE("what a day of the first week brings is pointed out from then on, and not for ever")
{
    TestScreen game;
    constexpr int contests = 148, newTroops = 149, day = 3, dayOfTroops = 7;
    constexpr std::string_view line = "guide/lab_dialogue";
    // Turns the player into one who has come on this many days and hasn't seen the hint. Both are
    // written on the host first; then the client fetches the first week's data and the guides, so
    // that InitGuide() starts from the new state.
    const auto comesBack = [&](int days, int hint = contests) {
        game.onHost([&](Request& request) {
            request.db().run("DELETE FROM guide WHERE guide = ?", hint);
            request.db().run("UPDATE first_days SET visits = ? WHERE player = ?", days, request.player);
        });
        activityMgr().getNewPlayerData();
        auto& guides = guideMgr();
        guides.Refresh();
        guides.InitGuide();
        game.wait(2s);
    };
    // One day too early, the hint must not come, though its guide is already unfinished.
    comesBack(day - 1);
    CHECK_FALSE(game.shows(line));
    comesBack(day);
    CHECK(game.text(line) == textOf("guide_dialogue_step_148_1"));
    // The line goes away by itself within 20 s, but that doesn't finish the guide. Only the visit
    // to the activity's row below does.
    game.wait(20s);
    CHECK_FALSE(game.shows(line));
    CHECK_FALSE(guideMgr().GuideIsFinish(contests));
    game.tap("btn_activity");
    game.wait(2s);
    game.tap("row_101/panel");
    game.wait(1s);
    CHECK(guideMgr().GuideIsFinish(contests));

    functionCommon::popToMain();
    game.wait(1s);
    // Moves the ground by 900 and 1200 in all, so that life_20002 is out of reach and the later
    // hint has to bring it back into view.
    for (int i = 0; i < 3; ++i)
        game.drag("scroll_ground", {-300, -400});
    REQUIRE_FALSE(engine::Play{screen()}.reachable("life_20002"));
    game.onHost([](Request& request) { troops::setLevel(request, LoginBonus::troop, 1); });
    game.wait(1s);
    while (game.shows("close_view"))  // that they have come is news
        game.back();
    comesBack(dayOfTroops, newTroops);  // the barracks come into view
    CHECK(game.text(line) == textOf("guide_dialogue_step_149_1"));
}

TEST_CASE("whoever has missed some days is told today's news first")
{
    TestScreen game;
    // Both guides are unfinished on day 5, and the one for the contests has been due since day 3.
    // The text of step 152 shows that the older one has to wait.
    constexpr int contests = 148, gift = newGuideID::op_FifthGift, day = 5;
    game.onHost([&](Request& request) {
        request.db().run("DELETE FROM guide WHERE guide IN (?, ?)", contests, gift);
        request.db().run("UPDATE first_days SET visits = ? WHERE player = ?", day, request.player);
    });
    activityMgr().getNewPlayerData();
    auto& guides = guideMgr();
    guides.Refresh();
    guides.InitGuide();
    game.wait(2s);
    CHECK(game.text("guide/lab_dialogue") == textOf("guide_dialogue_step_152_1"));
}

TEST_CASE("whoever has lost is told of the goblin's shop, until he wants to hear no more of it")
{
    TestScreen game;
    // No fight is needed: opening the shop on the host is enough for the hint.
    const auto lose = [&] {
        game.onHost([](Request& request) { shops::openRevenge(request, objectCateID::PVPLOST_SHOP_ITEM); });
        game.wait(3s);
    };
    lose();
    CHECK(game.text("todo_dialogue/lab_dialogue") == textOf("todo_pvplost_title"));
    // This button ends the hint for good, so the second lose() opens the shop without a word.
    game.tap("todo_dialogue/btn_tip_over");
    game.wait(1s);
    lose();
    CHECK_FALSE(game.shows("todo_dialogue"));
}
