/*
 * Plays through what protects a city and what befalls its heroes: posts on the wall, the bunker,
 * fire, prison, ransom, execution and revival. Situations that one player can't bring about alone
 * are prepared on the host, where a second lord is written into the database and acts through a
 * request of his own. The test then works the pages as a player would and checks either what they
 * show or what the host has stored. Texts read before an action serve as the measure afterwards,
 * so few totals are fixed here.
 */
#include "app/models/city/BunkerMgr.h"
#include "tests/game/TestScreen.h"
#include "tests/hero/Company.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/views/march/MarchTroopCell.h"
#include "engine/widget/Button.h"
#include "host/city/HostCity.h"
#include "host/city/Prison.h"
#include "host/city/Siege.h"
#include "host/city/Wall.h"
#include "host/core/Orders.h"
#include "host/hero/Heroes.h"
#include "proto/PrisonPB.pb.h"

using namespace std::chrono_literals;

namespace {

constexpr int spearman = 80000;

bool isEnabled(TestScreen& game, std::string_view button)
{
    return dynamic_cast<engine::Button&>(game.find(button)).isEnabled();
}

std::int64_t owned(int object)
{
    // Soldiers and gold are both counted as goods, so this one question serves for either.
    return playerMgr().GetGoodsCount(object);
}

// The first hero of a lord whom nobody has heard of before.
void capture(Request& request, PlayerId lord, const char* name)
{
    // The same request seen as coming from the other lord: what is written through `other` belongs
    // to him, while `request` stays with the captor.
    Request other = request.as(lord);
    other.db().run("INSERT INTO player (id, account, zone, name, cityName) VALUES (?1, ?2, 1, ?2, ?2)", lord, name);
    other.db().run("INSERT INTO building (player, kind, private, lv, tag) VALUES (?, ?, 1, 9, 1001)", lord, Build_Cate::Build_Castle);
    // The hero is given as goods under his own number, and only then does `front()` below have
    // somebody to return. Every lord made here gets the same hero, so two captives differ only by
    // their lord.
    Goods{other}.change(10004, 1);
    REQUIRE(prison::capture(request, lord, heroes::all(other).front().id));
}

}

TEST_CASE("the wall opens with those who would fight now, and keeps whom the player posts there")
{
    TestScreen game;
    game.open("CityWallDefendController");
    CHECK(game.shows("lab_not_set"));
    // Kept as the measure for the full wall. Lowering one row must change it, and choosing the
    // maximum must bring it back.
    const std::string everybody = game.text("lab_troop_count");
    CHECK_FALSE(everybody.starts_with("0 /"));
    game.tap("row_80000/btn_down");
    game.wait(100ms);
    CHECK(game.text("lab_troop_count") != everybody);
    game.tap("btn_arrange");
    game.wait(1s);
    CHECK(gNavigationController->GetLayerLength() == 0);
    const auto onTheWall = [&] {
        // Asks the host what it has stored, not the page what it shows. All posts of spearmen are
        // added up, and the sum is zero when there are none.
        return game.onHost([](Request& request) {
            std::int64_t count = 0;
            for (const auto& post : defence::posts(request))
                count += post.troop == spearman ? post.count : 0;
            return count;
        });
    };
    const auto posted = onTheWall();
    // One tap down leaves one man at home, and everybody else of his kind is posted.
    CHECK(posted == owned(spearman) - 1);

    game.open("CityWallDefendController");
    CHECK_FALSE(game.shows("lab_not_set"));
    game.tap("btn_deploy_max");
    game.wait(100ms);
    CHECK(game.text("lab_troop_count") == everybody);

    // Who was posted whole grows with his kind, and new kinds take the places that are left.
    game.tap("btn_arrange");
    game.wait(1s);
    game.give(spearman, 50);
    constexpr int guards = 80006;
    game.give(guards, 30);
    // All spearmen were posted before the 50 arrived, so the post has to grow by the same 50
    // without the page being opened again.
    CHECK(onTheWall() == owned(spearman));
    game.onHost([](Request& request) {
        const auto posts = defence::posts(request);
        CHECK(std::ranges::count(posts, DefenceLogic::Post{guards, 30}) == 1);
    });

    // So he does while the page is open.
    game.open("CityWallDefendController");
    // The page was filled before these 50 came. Arranging must not write its older number back
    // over the larger one.
    game.give(spearman, 50);
    game.wait(1s);
    game.tap("btn_arrange");
    game.wait(1s);
    CHECK(onTheWall() == owned(spearman));

    // Who is taken off stays off, however much room is left, and whoever joins him.
    game.open("CityWallDefendController");
    game.type("row_80000/edit_soldiers", "0");
    game.tap("btn_arrange");
    game.wait(1s);
    game.give(spearman, 50);
    // Only spearmen are counted here, so the guards who stay on the wall don't disturb the zero.
    CHECK(onTheWall() == 0);
    game.open("CityWallDefendController");
    CHECK(game.text("row_80000/edit_soldiers") == "0");
}

TEST_CASE("whoever scrolls through his soldiers changes nobody's number")
{
    // Stands in for the page behind the rows and counts how often a row reports a choice. It
    // offers ample room, so a lack of room can't be what changes a number.
    struct Board final : MarchBoard {
        std::int64_t roomFor(int) const override { return 10'000; }
        std::vector<int> kinds() const override { return {}; }
        void choose(int, std::int64_t) override { ++changes; }
        void changeLeader(int, int) override {}
        void chooseLeader(int) override {}
        int changes = 0;
    } board;
    // Not mentioned again, but it has to live as long as the row. Being declared earlier, both it
    // and the board are destroyed after it.
    const TestScreen game;
    const auto row = std::make_unique<MarchTroopCell>();
    // The row first holds 8,000 chosen men, then a line with 500 at home and none chosen. If it
    // took its own drop to the new line for the player's doing, it would call `choose`.
    row->setData({.line = {.troop = 80002, .atHome = 8000, .count = 8000}, .board = &board});
    row->setData({.line = {.troop = spearman, .atHome = 500}, .board = &board});  // the list shows others in the same row
    CHECK(board.changes == 0);
}

TEST_CASE("a leader on the wall may be chosen before his men, and stays while news come")
{
    constexpr int lonely = 80001;
    TestScreen game;
    gatherHeroes(game);
    // Brings the archers to exactly one, whatever was there, so that a single tap down empties the
    // row before a leader is chosen.
    game.give(lonely, 1 - double(owned(lonely)));
    game.open("CityWallDefendController");
    game.tap("row_80001/btn_down");
    const std::string before = game.text("row_80001/lab_leader");
    game.tap("row_80001/btn_next");
    game.wait(100ms);
    const std::string leader = game.text("row_80001/lab_leader");
    // If the tap had left the old leader in place, the check after the news would prove nothing.
    REQUIRE(leader != before);
    // A single new spearman is news enough to refresh the page, though the archers' row isn't
    // concerned.
    game.give(spearman, 1);
    game.wait(500ms);
    CHECK(game.text("row_80001/lab_leader") == leader);
}

TEST_CASE("an army hides in two taps, paid in goods or gold, and comes out when it is called")
{
    TestScreen game;
    const auto& barracks = barracksMgr();
    const auto hidden = [&] { return barracks.troopsIn(TroopState::Troop_Protect); };
    game.open("BunkerViewController");
    const std::string room = game.text("loadingbar_bunker");
    game.tap("btn_protect_1");
    game.wait(500ms);
    REQUIRE(isEnabled(game, "window/btn_help"));
    game.tap("window/btn_help");
    game.wait(1s);
    REQUIRE_FALSE(hidden().empty());
    CHECK(game.shows("btn_protect_cancel"));
    // A reference, so the second reading below sees the current state. `left` is a copy and keeps
    // the earlier time, which must be exactly 60 seconds longer.
    const auto& stay = bunkerMgr().getProtectTroopMsg();
    const auto left = stay->timeinfo().remaining();
    game.wait(1min);
    CHECK(stay->timeinfo().remaining() == left - 60);
    game.tap("btn_protect_cancel");
    game.wait(500ms);
    game.tap("window/btn_sure");
    game.wait(1s);
    CHECK(hidden().empty());
    CHECK(game.shows("btn_protect_2"));
    CHECK(game.text("loadingbar_bunker") == room);  // nobody pays for a nearly empty one
}

TEST_CASE("a burning city is put out and mended for gold")
{
    TestScreen game;
    game.onHost([](Request& request) {
        // The change is a difference, so prosperity ends at exactly 50 whatever it was: from 80 it
        // is -30. The city is set on fire afterwards.
        Goods{request}.change(objectCateID::CITY_BOOM, 50 - wall::prosperity(request));
        wall::burn(request);
    });
    game.wait(6s);
    game.tap("recommended_task/img_bk");  // the strip leads there
    game.wait(1s);
    CHECK(game.text("lab_value").starts_with("50 /"));
    CHECK(game.text("lab_penalty") == "-10%");
    // Read just before the fire is put out, so the 50 paid can't be mixed up with other expenses.
    const auto gold = owned(objectCateID::GOLD);
    game.tap("btn_out_fire");
    game.wait(1s);
    CHECK(owned(objectCateID::GOLD) == gold - 50);
    CHECK_FALSE(game.shows("btn_out_fire"));
    game.tap("btn_recovery");
    game.wait(1s);
    // One recovery adds ten, from 50 to 60. The button for everything then does the rest, and the
    // penalty vanishes with it.
    CHECK(game.text("lab_value").starts_with("60 /"));
    game.tap("btn_get_all");
    game.wait(1s);
    CHECK(game.text("lab_penalty").empty());
    CHECK_FALSE(isEnabled(game, "btn_get_all"));
}

TEST_CASE("a captured hero is held for ransom or set free")
{
    TestScreen game;
    // A second lord, with heroes and no game of his own.
    game.onHost([](Request& request) { capture(request, request.player + 1, "Lady Maren"); });
    game.open("PrisonViewController");
    CHECK(game.text("lab_obj_lv").find("Lady Maren") != std::string::npos);
    CHECK_FALSE(isEnabled(game, "btn_kill"));  // the castle is too small
    game.tap("btn_main");
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(1s);
    // A ransom can be demanded once, but the demand doesn't bind the captor: he may still release
    // the hero.
    CHECK_FALSE(isEnabled(game, "btn_main"));
    game.tap("btn_release");
    game.wait(500ms);
    game.tap("window/btn_sure");
    game.wait(5s);  // he rides away
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(game.shows("lab_none"));
}

TEST_CASE("the letter about a ransom leads to where it is paid")
{
    TestScreen game;
    game.give(objectCateID::GOLD, 1e5);
    game.onHost([](Request& request) {
        request.db().run("UPDATE building SET lv = 9 WHERE player = ? AND kind = ?", request.player, Build_Cate::Build_Castle);
        // The roles are reversed here: the other lord is the captor and the player's own hero the
        // captive. That is why he gets a prison and not a castle.
        Request captor = request.as(request.player + 1);
        captor.db().run("INSERT INTO player (id, account, zone, name, cityName) VALUES (?1, ?2, 1, ?2, ?2)", captor.player, "Lady Maren");
        captor.db().run("INSERT INTO building (player, kind, private, lv, tag) VALUES (?, ?, 1, 9, 1001)", captor.player, Build_Cate::Build_Prison);
        REQUIRE(prison::capture(captor, request.player, heroes::all(request).front().id));
        tutorial::BlackailHeroPB wish;
        // The demand names the prisoner by his index in the captor's record, which exists only
        // after the capture above.
        wish.set_index(city::record(captor).prisondata().prisondata(0).index());
        // The demand goes through the same orders as a player's would, and zero means that it was
        // accepted.
        REQUIRE(orders::give(captor, CMD_HERO_MODULE, CTS_BLACKMAIL_HERO, wish) == 0);
    });
    game.wait(1s);
    game.open("MailNewController");
    game.tap("letter_0/btn_letter");
    game.wait(1s);
    game.tap("lab_place");
    game.wait(1s);
    game.tap("btn_lesuo");
    game.wait(500ms);
    game.tap("window/btn_sure");
    game.wait(2s);
    CHECK(heroMgr().GetHeroListByState(HeroState::BeCaptured).empty());
    // The letter read before has moved from place 0 to place 2, as two newer ones now stand above
    // it.
    game.open("MailNewController");
    game.tap("letter_2/btn_letter");  // the same, read before: nobody is held any more
    game.wait(1s);
    CHECK_FALSE(game.shows("lab_place"));
}

TEST_CASE("an execution is seen before anybody tells what it has brought")
{
    TestScreen game;
    game.onHost([](Request& request) {
        request.db().run("UPDATE building SET lv = 16 WHERE player = ? AND kind = ?", request.player, Build_Cate::Build_Castle);
        capture(request, request.player + 1, "Lady Maren");
        // Dates the capture back to time zero, as if he had been held for ages. It comes after the
        // capture because there is no row to change before it.
        request.db().run("UPDATE prisoner SET since = 0");
    });
    game.comeAnew();
    // The number of windows isn't fixed, so they are closed while there are any. The limit keeps a
    // window that won't close from holding the test forever.
    for (int window = 0; window < 9 && game.shows("close_view"); ++window)  // what greets him
        game.back();
    game.open("PrisonViewController");
    game.tap("btn_kill");
    game.wait(500ms);
    game.tap("window/btn_sure");
    game.wait(1s);
    CHECK(game.shows("hero_fate_show"));
    CHECK_FALSE(game.shows("window"));
    game.wait(2s);
    // The hero is looked up by the number under which `capture` gave him to his lord, so the text
    // must name that very hero.
    CHECK(game.tree().find(textOf("hero_aleady_killed", {{"name", DescriptionLT::GetName(10004)}})) != std::string::npos);
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(game.tree().find(textOf("prison_kill_get_buff_title")) != std::string::npos);
}

TEST_CASE("who is called back from the dead is seen in the city")
{
    constexpr int callOfTheAltar = 102015;
    TestScreen game;
    game.give(callOfTheAltar, 9);
    game.onHost([](Request& request) { heroes::bury(request, heroes::all(request).front()); });
    game.wait(1s);
    game.open("CemeteryController");
    game.tap("btn_main");
    game.wait(500ms);
    game.tap("window/btn_use");
    game.wait(1s);
    // The scene has to come first and alone; the message about the hero's fate may not cover it.
    CHECK(game.shows("hero_fate_show"));
    CHECK_FALSE(game.shows("hero_fate"));
    game.wait(4s);
    CHECK_FALSE(game.shows("hero_fate_show"));
    game.tap("window/btn_sure");
    // Looks once a second, not once at the end, so a message that came and went within the twelve
    // seconds would be noticed as well.
    for (int i = 0; i < 12; ++i) {  // and nobody tells of it again
        game.wait(1s);
        CHECK(game.tree().find(textOf("hero_revive_title")) == std::string::npos);
    }
}

TEST_CASE("of two captives who came as the first heroes of their lords, the chosen one goes free")
{
    TestScreen game;
    game.onHost([](Request& request) {
        // The prison's level is set before the captures, as two heroes have to find room in it
        // here.
        request.db().run("UPDATE building SET lv = 5 WHERE player = ? AND kind = ?", request.player, Build_Cate::Build_Prison);
        capture(request, request.player + 1, "Lady Maren");
        capture(request, request.player + 2, "Tolvar");
    });
    game.open("PrisonViewController");
    CHECK(game.text("lab_obj_lv").find("Maren") != std::string::npos);
    game.tap("row_2");
    game.wait(1s);
    CHECK(game.text("lab_obj_lv").find("Tolvar") != std::string::npos);
    game.tap("btn_release");
    game.wait(500ms);
    game.tap("window/btn_sure");
    game.wait(5s);  // he rides away
    game.tap("btn_sure");
    game.wait(1s);
    // The first captive must be the one who remains. Had the choice gone by the hero's number
    // alone, the wrong one could have been freed, and the other lord's name would stand here.
    CHECK(game.text("lab_obj_lv").find("Maren") != std::string::npos);
}
