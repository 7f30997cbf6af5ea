/*
 * Drives the pages of the game's events as a player would: a case starts a game, opens a page,
 * taps nodes by name, waits, and then compares texts, visible nodes or the balance of gold. Where
 * an event needs its season, calendar::openNow comes before the game is built. Some cases also
 * reach behind the screen, to count deeds on the host, to replace one of its answers or to ask a
 * manager directly.
 */
#include "tests/game/TestScreen.h"

#include "app/config/Text.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/event/TurnTableMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Scenes.h"
#include "app/util/Windows.h"
#include "app/views/widget/PrizeDisc.h"
#include "engine/base/Log.h"
#include "host/core/Goods.h"
#include "host/event/Calendar.h"
#include "host/player/People.h"
#include "host/task/Deeds.h"
#include "launcher/Launcher.h"
#include "native/NativeServices.h"

#include <spdlog/sinks/ostream_sink.h>
#include <spdlog/spdlog.h>

#include <sstream>

using namespace std::chrono_literals;

namespace {

std::int64_t gold()
{
    // Read anew on each call, so a case keeps the value from before an action and compares it with
    // a later call.
    return playerMgr().GetGoodsCount(objectCateID::GOLD);
}

}

TEST_CASE("the board in the city leads to the events, and deeds win the contest's prizes")
{
    TestScreen game;
    game.open("ActivityViewController");
    game.tap("row_101/panel");
    game.wait(1s);
    CHECK(game.text("lab_own") == "0");
    CHECK(game.text("bar").starts_with("0 / "));
    // The page stays open while the host counts, so the checks below also show that it is brought
    // up to date without being opened again.
    game.onHost([](Request& request) {
        for (const int resource : {341, 357, 358, 359, 360})
            deeds::count(request, TaskClass::PICK_RES, 50'000'000, resource);
        deeds::count(request, TaskClass::PRODUCE_ARMY, 500'000, 0, 80000);
        deeds::count(request, CountedDeed::heroRecruited, 1000);
        deeds::count(request, TaskClass::COLLECT_GOOD, 50'000, objectCateID::GOLD);
    });
    game.wait(1s);
    CHECK(game.text("lab_own") != "0");
    CHECK(game.text("lab_next") == textOf("activity_all_prizes"));
    game.tap("btn_ranking");
    game.wait(1s);
    CHECK(game.text("place_1/lab_name") == playerMgr().GetName());
}

TEST_CASE("the gift of the first day waits beside the city")
{
    TestScreen game;
    // Taken before the first tap, so the check on exactly 500 more doesn't depend on what a new
    // player owns.
    const std::int64_t before = gold();
    game.tap("btn_first_days");
    game.wait(1s);
    game.tap("row_6000/btn_get");
    game.wait(1s);
    CHECK(gold() == before + 500);
}

TEST_CASE("the great wheel turns, stops and pays")
{
    calendar::openNow(Season::LuckyDraw);
    TestScreen game;
    game.give(objectCateID::GOLD, 1000);
    game.open("ActivityLuckyTurnTable");
    // Taken after the gift of 1000, which would otherwise hide what the spin costs.
    const std::int64_t before = gold();
    game.tap("btn_spin_1");
    game.wait(8s);
    // What is won is left open: if he had 1000 before, 920 and anything above passes, except 1000
    // itself, which the next check rules out.
    CHECK(gold() >= before - 80);
    CHECK(gold() != before);
    game.back();  // what was won
    game.tap("btn_spin_3");
    game.wait(8s);
    game.back();
    // Built from the same text key as the page's own words, so the check doesn't depend on the
    // language.
    CHECK(game.text("lab_double") == textOf("turntable_double_time", {{"times", 5}}));
}

TEST_CASE("ten spins of the great wheel show ten prizes, and the doubled one is marked")
{
    calendar::openNow(Season::LuckyDraw);
    TestScreen game;
    game.give(objectCateID::GOLD, 1000);
    game.open("ActivityLuckyTurnTable");
    game.tap("btn_spin_10");
    game.wait(10s);
    // One copy of the tree serves all the checks, so the count and the place of the badge belong
    // to the same moment.
    const std::string tree = game.tree();
    int prizes = 0;
    // Searching on from at + 1 finds each column once; npos ends the loop, also when there is none
    // at all.
    for (std::size_t at = tree.find("column gain_"); at != std::string::npos; at = tree.find("column gain_", at + 1))
        ++prizes;
    CHECK(prizes == 10);
    // rfind gives the start of the last column, so the badge has to be printed behind it. A
    // missing badge gives npos, the largest value, and would pass here; the next check excludes
    // that.
    CHECK(tree.find("badge_double") > tree.rfind("column gain_"));  // the tenth
    CHECK(tree.find("badge_double") != std::string::npos);
}

TEST_CASE("what an answer of the great wheel leaves out stays as it was")
{
    calendar::openNow(Season::LuckyDraw);
    TestScreen game;
    auto& wheel = turnTableMgr();
    // A full list has to be there first, or nothing could be kept when the short answer comes.
    wheel.ReqTurntableList();
    game.wait(1s);
    const int prizes = wheel.getTurnTableData().drawlist_size();
    const std::int64_t left = wheel.getTableRemainTime();
    // Only totleprize is set in this answer; the list of prizes and the time are left out.
    game.host().answerInstead(CTS_REFRESH_LUCKY_DRAW, [](Request& request, CommandMessage&) {
        tutorial::LuckyDrawPB pot;
        pot.set_totleprize(77);
        request.push(CMD_BLESSING_GIFTS_MODULE, answerOf(CTS_REFRESH_LUCKY_DRAW), pot);
    });
    wheel.ReqRefreshTurnTable();
    game.wait(1s);
    // The new total proves that the short answer arrived. Without that, the unchanged list below
    // would say nothing.
    CHECK(wheel.getTurnTableData().totleprize() == 77);
    CHECK(prizes == 10);
    CHECK(wheel.getTurnTableData().drawlist_size() == prizes);
    // The time runs on during the wait, so up to 2 less is accepted.
    CHECK(wheel.getTableRemainTime() >= left - 2);
}

TEST_CASE("a wheel that gets no answer comes to rest, and can be turned again")
{
    TestScreen game;
    auto& disc = openWindow<PrizeDisc>();
    int unanswered = 0;
    for (int spins = 1; spins <= 2; ++spins) {
        // The callback runs when no answer has come, and it has to call rest() itself. After 3
        // seconds the disc must still turn, after 7 it must lie still. The second round shows that
        // rest() leaves it ready for another spin, and the count that the callback runs once for
        // each.
        disc.spin([&] {
            ++unanswered;
            disc.rest();
        });
        game.wait(3s);
        CHECK(disc.isTurning());
        game.wait(4s);
        CHECK_FALSE(disc.isTurning());
        CHECK(unanswered == spins);
    }
}

TEST_CASE("a lantern on the map marks a treasure, which can be dug up")
{
    calendar::openNow(Season::LanternDays);
    TestScreen game;
    game.open("RamadanActivityController");
    const std::string left = game.text("lab_num");
    game.tap("btn_go");
    game.wait(5s);
    game.tap("lantern");
    game.wait(1s);
    game.tap("btn_act");
    game.wait(2s);
    game.open("RamadanActivityController");
    CHECK(game.text("lab_num") != left);
}

TEST_CASE("the leader of the patrol says what could be done, and takes the player there")
{
    TestScreen game;
    const engine::Node& words = engine::screen().root().get("city_talk/panel_chat");
    // Looks once a second for at most 300 seconds and stops as soon as the words appear.
    for (int i = 0; i < 300 && !words.isVisible(); ++i)
        game.wait(1s);
    REQUIRE(words.isVisible());
    game.wait(1s);
    game.tap("panel_chat");
    CHECK_FALSE(words.isVisible());
}

TEST_CASE("the leader of the patrol speaks less and less often, whatever battles come between")
{
    TestScreen game;
    const auto silence = [&] {
        int seconds = 0;
        // The node is looked up on each pass, because entering the scene again may replace it. A
        // result of 300 means that nothing was said.
        while (seconds < 300 && !engine::screen().root().get("city_talk/panel_chat").isVisible()) {
            game.wait(1s);
            ++seconds;
        }
        return seconds;
    };
    REQUIRE(silence() < 300);
    app::enterScene("MainScene");
    game.wait(1s);
    // If the pauses began afresh with the scene, the second silence could be as short as the
    // first.
    CHECK(silence() > 30);
}

TEST_CASE("whoever tells others of the game is thanked, once")
{
    // Keeps the address instead of opening it. Declared before the game, it is also destroyed
    // after it.
    struct Browser : NativeServices {
        std::string opened;
        void openURL(const std::string& address) override { opened = address; }
    } browser;
    useNativeServices(&browser);
    Launcher::setSetting("storePage", "https://store.test/realm");
    TestScreen game;
    game.open("ActivityViewController");
    game.wait(1s);
    const std::int64_t before = gold();
    game.tap("row_3/panel");
    game.wait(1s);
    game.tap("btn_act");
    game.wait(1s);
    CHECK(browser.opened == "https://store.test/realm");
    CHECK(game.tree().find(textOf("activity_comment_star_click_btn_desc")) != std::string::npos);
    CHECK(gold() == before + 100);
    // Asks past the page, straight through the manager: a second request must not pay another 100.
    activityMgr().RequestCommentStarReward();
    game.wait(1s);
    CHECK(gold() == before + 100);
    CHECK_FALSE(activityMgr().GetCommentStarStatus());
    // The setting and the services are global and would otherwise reach into later cases, the
    // latter as a pointer to a dead object.
    Launcher::setSetting("storePage", "");
    useNativeServices(nullptr);
}

TEST_CASE("the war for the throne stands among the events of an alliance, and leads to the throne")
{
    calendar::openNow(Season::Throne);
    TestScreen game;
    allianceBaseMgr().ApplyAlliance(people::playersOfServer + people::firstAlliance + 1);  // they take everybody
    game.wait(1s);
    game.open("ActivityViewController");
    game.wait(1s);
    game.tap("row_202/panel");
    game.wait(1s);
    CHECK(game.tree().find("panel_scene") != std::string::npos);
}

TEST_CASE("whoever owns diamonds gives those, and pays for none")
{
    constexpr int tenDiamonds = 210201;
    calendar::openNow(Season::Diamonds);
    TestScreen game;
    game.open("DiamondGift");
    game.wait(1s);
    CHECK(game.shows("row_210201/btn_buy"));
    game.give(tenDiamonds, 5);
    // One more than the 5 he owns: the button to buy must stay hidden even then.
    game.type("edit_count", "6");
    game.wait(1s);
    CHECK_FALSE(game.shows("row_210201/btn_buy"));
    CHECK(game.text("row_210201/lab_about") == textOf("items_lab_own", {{"num", "5"}}));
}

TEST_CASE("a page that others cover comes back when it is asked for")
{
    TestScreen game;
    game.open("FirstPayLayer");
    game.tap("monthly_vip/panel");
    game.wait(1s);
    CHECK(gNavigationController->GetLayerLength() == 2);
    game.tap("btn_right");
    game.wait(1s);
    CHECK(gNavigationController->GetLayerLength() == 1);
}

TEST_CASE("a test number that comes back other than it was saved is worth a warning")
{
    TestGame game;
    // spdlog::get returns null for a name that isn't registered, so one line is written first to
    // have the log set up.
    engine::logDebug("the log begins");
    std::ostringstream log;
    auto& sinks = spdlog::get("realm")->sinks();
    sinks.push_back(std::make_shared<spdlog::sinks::ostream_sink_st>(log));
    const auto isWarned = [&](int saved, int sent) {
        // Emptied each time, so a warning from an earlier call isn't found again.
        log.str({});
        activityMgr().SaveNum(saved);
        activityMgr().TestOne(sent);
        game.advance(1s);
        return log.str().find("test number") != std::string::npos;
    };
    CHECK(!isWarned(1, 1));
    CHECK(isWarned(2, 1));
    // The sink refers to the local stream and must be gone before that is destroyed. pop_back
    // takes the right one only while no other sink was added behind it.
    sinks.pop_back();
}
