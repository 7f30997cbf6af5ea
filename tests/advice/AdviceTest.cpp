/*
 * Lets a simulated player follow the game's advice and checks that he arrives where it leads. The
 * first case walks through a table of situations: a row changes the host's state, has the client
 * look for advice, and names either a goal or, with a null function, that no hand may show. The
 * other cases begin with a new city and go through the first lessons or along the strip of
 * recommended tasks. Changes written straight into the host's database have to be followed by a
 * reload or a message before the client can act on them.
 */
#include "app/component/Guide.h"
#include "app/config/DescriptionLT.h"
#include "app/config/GuideSteps.h"
#include "app/constant/BuildCate.h"
#include "app/constant/LoginBonus.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/StateDefine.h"
#include "app/constant/objectCateID.h"
#include "app/models/city/CityMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/guide/GuideMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/task/TaskMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/views/task/TaskPanel.h"
#include "engine/node/Play.h"
#include "host/buff/Buffs.h"
#include "host/city/HostCity.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "host/shop/Shops.h"
#include "host/troop/Troops.h"
#include "tests/game/TestScreen.h"

using namespace std::chrono_literals;

namespace {

constexpr int buildFarm = 60314;  // a task

// A player who does what he is told: he hears everybody out, and taps wherever the hand points.
void obey(TestScreen& game, const std::function<bool()>& isThere)
{
    // The goal is looked for before each round, so nothing is tapped once it is reached. After 15
    // rounds, 30 seconds of waiting, obey returns without a word, and callers have to check the
    // goal themselves.
    constexpr int mostTaps = 15;
    for (int i = 0; i < mostTaps && !isThere(); ++i) {
        game.wait(2s);
        // A speaker goes before the hand: while one is shown, the hand isn't followed.
        if (game.shows("guide_speaker")) {
            game.tap("guide_speaker");
        } else if (game.shows("guide/hand/ring")) {
            const Vec2 finger = game.find("guide/hand/ring").worldBox().middle();
            // The box counts its height from the bottom and tapAt from the top: on a screen 1000
            // high, a ring at 200 is tapped at 800.
            game.tapAt({finger.x, screen().size().height - finger.y});
        }
    }
}

// The first fight, and its reward.
void freeLand(TestScreen& game)
{
    armyMgr().ReqBattleCityMonster({}, 31000);
    // A fight has no fixed length, so the way out is looked for once a second, for a minute at
    // most.
    for (int i = 0; i < 60 && !game.shows("btn_out"); ++i)
        game.wait(1s);
    game.tap("btn_out");
    game.wait(4s);
    game.back();  // what he has freed
    game.tap("recommended_task/img_box");
    game.wait(3s);
}

void give(Request& request, std::initializer_list<std::pair<int, int>> things)
{
    for (const auto& [object, count] : things)
        Goods{request}.change(object, count);
}

void imprison(Request& request)
{
    for (Hero hero : heroes::all(request)) {
        hero.base().set_state(HeroState::BeCaptured);
        // The state was set on the loop's own copy of the hero; without the update the host would
        // still have him free.
        heroes::update(request, hero);
    }
}

void teach(Request& request)
{
    Hero hero = heroes::all(request).front();  // a commander: points of whoever has no post can wait
    hero.data.mutable_skilllist()->set_skillpoint(3);
    heroes::update(request, hero);
}

void starve(Request& request)
{
    give(request, {{80000, 100000}});
    // Takes away exactly what he owns at this moment, so nothing is left, however much the city
    // began with.
    Goods{request}.change(objectCateID::FOOD, -Goods{request}.ownedCount(objectCateID::FOOD));
}

void wound(Request& request)
{
    // Replaces a row that is already there instead of failing on it, so 500 is the number
    // afterwards and not an addition.
    request.db().run("INSERT OR REPLACE INTO troop_place (player, army, state, troop, count) VALUES (?, 0, 2, 80000, 500)", request.player);
}

void keepPeace(Request& request, HostTime length)
{
    // A peace that is already running is taken away first, so that the given length alone decides
    // whether it ends within a day.
    buffs::remove(request, PropertyAdditionID::WarFreeBuff);
    buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, length);
}

// What the game advises, in the state in which it comes, and where it promises to lead.
struct Advice {
    std::string_view what;
    int hint;                                // of the first week, or 0
    // Called without a check, so a row with nothing to prepare needs an empty function; begin and
    // isThere may be null.
    void (*prepare)(Request&);
    void (*begin)(TestScreen&);              // what he taps, beside what the hand points at
    bool (*isThere)(const TestScreen& game);  // nothing: he isn't bothered with it
    FirstCity city = FirstCity::Grown;
};

constexpr int moreVillas = 61167;
constexpr int learnScouting = 60547;
constexpr int scouting = 50000;
// The functions in the table are plain pointers and can't capture anything, so the count taken by
// begin reaches isThere through this variable.
std::int64_t villas = 0;  // before
std::int64_t countVillas()
{
    return cityMgr().GetCurrentCityItem()->GetBuildingNum(Build_Cate::Build_Villa);
}

// For a row with a hint the function is never called, since GuideIsFinish is asked instead; it
// only has to differ from null, which would mean that no hand may show.
constexpr auto isHeard = [](const TestScreen&) { return false; };  // the hint itself knows its end

// Many situations stand beside their opposite, just across the border: 20 cards bring the advice
// and 19 don't, peace for 20 hours is worth a warning and peace for 30 isn't. A row that needs a
// city without certain buildings asks for a new one.
const Advice all[]{
    {"leaders have points to spend", guideID::op_AddSkill, teach, nullptr, isHeard},
    {"they have, but sit in prison", guideID::op_AddSkill, [](Request& request) { teach(request), imprison(request); }, nullptr, nullptr},
    {"orcs offer their cards", guideID::op_RebuildCastle, [](Request& request) { give(request, {{102030, 20}}); }, nullptr, isHeard},
    {"one card is missing", guideID::op_RebuildCastle, [](Request& request) { give(request, {{102030, 19}}); }, nullptr, nullptr},
    {"the smith has an hour", guideID::op_MergeEquip, [](Request& request) { give(request, {{341, 50000}, {70500, 2}, {70505, 2}}); }, nullptr,
     isHeard},
    {"he has no iron", guideID::op_MergeEquip, [](Request&) {}, nullptr, nullptr},
    {"the gift of the fourth day", newGuideID::op_FourthGift, [](Request&) {}, nullptr, isHeard},
    {"the gift of the fifth day", newGuideID::op_FifthGift, [](Request&) {}, nullptr, isHeard},
    {"a second foreman", guideID::op_SecondForeman, [](Request& request) { give(request, {{42013, 1}}); }, nullptr, isHeard},
    {"nobody has sent him", guideID::op_SecondForeman, [](Request&) {}, nullptr, nullptr},
    {"the arena opens", newGuideID::op_Arena, [](Request&) {}, nullptr, isHeard},
    {"the tavern opens", newGuideID::op_Tavern, [](Request&) {}, nullptr, isHeard},
    {"contests", guideID::op_Contests, [](Request&) {}, nullptr, isHeard},
    {"new troops", guideID::op_NewTroops, [](Request& request) { troops::setLevel(request, LoginBonus::troop, 1); }, nullptr, isHeard},
    {"they haven't come", guideID::op_NewTroops, [](Request&) {}, nullptr, nullptr},
    {"peace ends within a day", newGuideID::op_EndOfPeace, [](Request& request) { keepPeace(request, 20h); }, nullptr, isHeard},
    {"it goes on", newGuideID::op_EndOfPeace, [](Request& request) { keepPeace(request, 30h); }, nullptr, nullptr},
    {"the goblin has bargains after a defeat", 0, [](Request& request) { shops::openRevenge(request, objectCateID::PVPLOST_SHOP_ITEM); },
     [](TestScreen& game) { game.tap("todo_dialogue/btn_goto"); },
     [](const TestScreen& game) { return game.shows("offers/list") || game.shows("list/row_*"); }},
    {"his shop isn't built", 0, [](Request& request) { shops::openRevenge(request, objectCateID::PVPLOST_SHOP_ITEM); }, nullptr,
     [](const TestScreen& game) { return !game.shows("todo_dialogue"); }, FirstCity::New},
    {"after a lost battle: teach those who lead soldiers", 0, [](Request&) {},
     [](TestScreen& game) { game.open("LoseRewardLayer"), game.tap("way_1"); }, [](const TestScreen& game) { return game.shows("leaders"); }},
    {"after a lost battle, without barracks", 0, [](Request&) {}, [](TestScreen& game) { game.open("LoseRewardLayer"), game.tap("way_2"); },
     [](const TestScreen& game) { return game.shows("lose_reward"); }, FirstCity::New},
    {"the strip: one more villa, for whoever isn't led any more", 0, [](Request&) {},
     [](TestScreen&) { villas = countVillas(), goToTask(moreVillas); }, [](const TestScreen&) { return countVillas() > villas; }},
    {"research among dozens, for whoever isn't led any more", 0, [](Request&) {}, [](TestScreen&) { goToTask(learnScouting); },
     [](const TestScreen&) { return researchInstituteMgr().GetTechnologyLevel(scouting) > 0; }},
    {"the strip: soldiers starve", 0, starve, [](TestScreen& game) { game.tap("recommended_task/img_bk"); },
     [](const TestScreen& game) { return game.tree().find("Pouch of Food") != std::string::npos; }},
    {"the strip: the wounded wait", 0, wound, [](TestScreen& game) { game.comeAnew(), game.wait(6s), game.tap("recommended_task/img_bk"); },
     [](const TestScreen& game) { return game.shows("btn_queue_all"); }},
};

}

TEST_CASE("whatever the game advises ends where it promises, and nobody is sent for what can't be done")
{
    for (const Advice& advice : all) {
        CAPTURE(advice.what);
        // Each row gets a game of its own, so nothing prepared for one situation reaches the next.
        TestScreen game{{.city = advice.city}};
        auto& guides = guideMgr();
        game.onHost([&](Request& request) {
            advice.prepare(request);
            // Only the mark of the hint in question goes, so that this one can come again while
            // the others stay as they are.
            request.db().run("DELETE FROM guide WHERE guide = ?", advice.hint);
            request.db().run("UPDATE first_days SET visits = 9 WHERE player = ?", request.player);
        });
        game.wait(1s);
        while (game.shows("close_view"))  // what he has been given is news
            game.back();
        if (advice.hint) {
            // The marks were changed in the database behind the client's back, so it has to fetch
            // the first days and set up its guides again before the hint can be due.
            activityMgr().getNewPlayerData();
            guides.Refresh();
            guides.InitGuide();
        }
        game.wait(6s);
        if (advice.begin)
            advice.begin(game);
        // Where no advice is expected, the missing hand is the whole result, and the row ends
        // without obeying anything.
        if (!advice.isThere) {
            CHECK_FALSE(game.shows("guide/hand"));
            continue;
        }
        // The same question ends the obeying and is checked after it, because obey also returns
        // when its taps are used up.
        const auto isThere = [&] { return advice.hint ? guides.GuideIsFinish(advice.hint) : advice.isThere(game); };
        obey(game, isThere);
        CHECK(isThere());
    }
    // A hint that belongs to a day fails here until the table has a row for it; those of day 0 are
    // free to have none. The doubled brackets are needed because CHECK can't take an "or" apart.
    for (const int hint : allHints())  // each day's news has its place above
        CHECK((guideSteps(hint).front()->day == 0 || std::ranges::count(all, hint, &Advice::hint) > 0));
}

TEST_CASE("a newcomer learns his first lessons with the return key alone")
{
    TestScreen game{{.city = FirstCity::New}};
    game.onHost([](Request& request) { request.db().run("DELETE FROM guide"); });
    auto& guides = guideMgr();
    guides.Refresh();
    guides.InitGuide();
    game.wait(1s);
    constexpr int mostKeys = 150;
    // Leaves 150 rounds of two seconds, five minutes in all, to get through the lessons. The key
    // is pressed in each round, whatever is on the display.
    for (int i = 0; i < mostKeys && !guides.GuideIsFinish(guideID::op_Taskbar); ++i) {
        game.wait(2s);
        if (guide().isTeaching() && game.shows("recommended_task/lab_get"))
            CHECK_FALSE(guides.GuideIsFinish(guideID::op_UnlockBeiFeng));  // later lessons don't lead to what shines there
        engine::input().keyPressed(engine::Key::Return);
    }
    CHECK(guides.GuideIsFinish(guideID::op_Taskbar));
    // The lessons aren't just clicked away: what they ask for has been built, and the castle has
    // risen a level.
    CHECK(cityMgr().GetBuildCastleLv() == 2);
}

TEST_CASE("however quick a newcomer is, he is led to what comes next, not to a second farm")
{
    // After the order: while it is built, as it ends, and when he has just been paid.
    for (const Duration early : {Duration{500ms}, Duration{1200ms}, Duration{1900ms}, Duration{2100ms}, Duration{}}) {
        CAPTURE(early.count());
        TestScreen game{{.city = FirstCity::New}};
        freeLand(game);
        REQUIRE(game.text("recommended_task/lab_desc") == DescriptionLT::GetDes(buildFarm));
        cityMgr().CreateBuilding(Build_Cate::Build_Farm, 2003, ProductionMode::PM_Resources);
        // Zero stands for the last of the moments: 12 seconds let the farm be finished, and its
        // reward is taken before he looks for the next task. In the others he asks while the order
        // is 0.5 to 2.1 seconds old.
        game.wait(early == Duration{} ? 12s : early);
        if (early == Duration{}) {
            game.tap("recommended_task/img_box");
            game.wait(500ms);
        }
        // The first moment goes by way of the task itself, the others by a tap on the strip, so
        // both ways are tried.
        if (early == Duration{500ms})
            goToTask(buildFarm);  // as the page of his quests does
        else
            game.tap("recommended_task/img_bk");
        const auto stands = [](int kind, int number) { return cityMgr().GetCurrentCityItem()->GetBuilding({kind, number}) != nullptr; };
        // A second farm ends the search too, though it is the wrong end: it saves further taps,
        // and the check at the bottom accepts the logging field alone.
        const auto isOver = [&] { return stands(Build_Cate::Build_Loggingfield, 1) || stands(Build_Cate::Build_Farm, 2); };
        obey(game, isOver);
        // The hand may leave him between two tasks, so he gets three more starts: he takes the
        // reward if one is ready, and otherwise taps the strip.
        for (int i = 0; i < 3 && !isOver(); ++i) {  // he goes on by himself
            game.tap(game.shows("recommended_task/lab_get") ? "recommended_task/img_box" : "recommended_task/img_bk");
            obey(game, isOver);
        }
        CHECK(stands(Build_Cate::Build_Loggingfield, 1));
    }
}

TEST_CASE("the hand leaves what the strip no longer names")
{
    TestScreen game{{.city = FirstCity::New}};
    game.onHost([](Request& request) {
        // Writes the level and tells nobody; the client sees it only because it comes anew
        // afterwards.
        const auto raise = [&](int kind, int level) {
            request.db().run("UPDATE building SET lv = ? WHERE player = ? AND kind = ?", level, request.player, kind);
        };
        raise(Build_Cate::Build_Castle, 6);
        raise(Build_Cate::Build_Wall, 5);  // the next level takes its time
    });
    game.comeAnew();
    game.back();  // what a castle of that level brings
    freeLand(game);
    const std::string named = game.text("recommended_task/lab_desc");
    game.tap("recommended_task/img_bk");
    game.wait(2s);
    // The hand must have been there, or its absence at the end would prove nothing.
    REQUIRE(game.shows("guide/hand"));
    cityMgr().UpgradeBuilding({Build_Cate::Build_Wall, 1}, ProductionMode::PM_Resources);
    game.wait(3s);
    // The wall was ordered past the hand, by a direct call. Only when the strip names something
    // else does the last check say anything about a hand left behind.
    REQUIRE(game.text("recommended_task/lab_desc") != named);
    CHECK_FALSE(game.shows("guide/hand"));
}

TEST_CASE("whoever follows the strip alone is led out on the map when the gate opens")
{
    constexpr int gathering = 61089;
    TestScreen game{{.city = FirstCity::New}};
    const auto raiseCastle = [&](int level) {
        game.onHost([=](Request& request) {
            request.db().run("UPDATE building SET lv = ? WHERE player = ? AND kind = ?", level, request.player, int{Build_Cate::Build_Castle});
            // Tells the running client of the new level, so the gate can open while he plays. The
            // city is read after the update, so that the message carries the new row.
            city::tellBuilding(request, HostCity{request}.find({Build_Cate::Build_Castle, 1})->row);
        });
    };
    // Takes rewards as long as the strip offers one, 20 at most, with time after each for the next
    // task to appear.
    const auto collect = [&](std::string_view way) {
        for (int i = 0; i < 20 && game.shows("recommended_task/lab_get"); ++i) {
            game.tap(way);
            game.wait(2500ms);
        }
    };
    // What tasks up to level 4 have earned is collected first, so that the reward offered after
    // level 5 belongs to the new level.
    raiseCastle(4);
    game.comeAnew();
    game.back();
    freeLand(game);
    collect("recommended_task/img_box");
    raiseCastle(5);
    game.wait(3s);
    game.back();  // the celebration
    game.wait(2s);
    REQUIRE(cityMgr().GetBuildCastleLv() == 5);
    REQUIRE(game.shows("recommended_task/lab_get"));
    // From here on he taps the strip itself and not its box, and still has to arrive at the task
    // on the map.
    collect("recommended_task/img_bk");
    CHECK(taskMgr().mainTask(gathering));
}
