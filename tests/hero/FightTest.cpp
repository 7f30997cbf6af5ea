/*
 * Plays hero trials and troop trials from the player's side and checks what the managers, the
 * scene and the labels say afterwards. Hero trials mostly begin with enterFight, troop trials
 * mostly with reqPveBattle, and both end in a window called trial_end, in the battle or at home.
 * Time passes through game.wait, so each request or tap is followed by a wait before its effect is
 * read. Where a test needs a past that would take long to play, it writes it on the host with
 * onHost. Loops that wait for something have a limit, and the check behind them tells whether it
 * came.
 */
#include "tests/game/TestScreen.h"

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/battleModule/hero/HeroField.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/battle/HeroBattleResult.h"
#include "app/controllers/trials/TrialsZoneInfoWindow.h"
#include "app/logic/trials/FightArmy.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/platform/sdkmodule.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/push/PushSchedule.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/util/Windows.h"
#include "app/views/widget/ObjectTip.h"
#include "engine/base/VirtualDay.h"
#include "host/trials/HeroZones.h"

#include <malloc.h>

using namespace std::chrono_literals;
using namespace HBattleWholeDefine;

namespace {

constexpr int firstZone = 340000;

// As a player does it, from the list of trials into the first fight.
void enterFight(TestScreen& game, const std::function<void()>& meanwhile = [] {})
{
    game.open("TrialsPVEController");
    game.wait(3s);
    game.tap("zone_" + std::to_string(firstZone));
    game.wait(1s);
    game.tap("trials_zone_info/btn_attack");
    game.wait(1s);
    game.tap("trials_select_hero/btn_attack");
    // Runs after the attack is ordered and before the battle scene is there, which is the time in
    // which other answers could get in between.
    meanwhile();
    game.wait(6s);
    // A test that never got into the fight stops here instead of tapping on a scene that isn't
    // there.
    REQUIRE(app::currentScene() == "BattleScene");
}

}

TEST_CASE("a fight is won with taps on the heroes that are ready")
{
    TestScreen game;
    enterFight(game);
    // At most 400 rounds of half a second, so 200 seconds for all waves together.
    for (int i = 0; i < 400 && !game.shows("trial_end/btn_out"); ++i) {
        for (int place = 1; place <= 5; ++place)
            if (const std::string card = "card_ready_" + std::to_string(place); game.shows(card) && !game.shows("waiting"))
                game.tap(card);
        if (game.shows("btn_next"))
            game.tap("btn_next");
        game.wait(500ms);
    }
    CHECK(trialsMgr().CheckZoneIsCross(firstZone));
    // The tip lies above the result. Back must take away the tip and leave the result, whose own
    // button then leads home.
    showObjectTip(objectCateID::GOLD, {320, 500});
    game.back();  // closes the tip alone
    CHECK(app::currentScene() != "MainScene");
    game.tap("trial_end/btn_out");
    game.wait(5s);
    CHECK(app::currentScene() == "MainScene");
}

TEST_CASE("the next wave waits further on, and the view goes there with the heroes")
{
    TestScreen game;
    enterFight(game);
    for (int i = 0; i < 200 && !game.shows("btn_next"); ++i)
        game.wait(500ms);
    // Both are measured anew at each call, since the view moves between the checks.
    const auto land = [&] { return game.find("hero_battle/land").worldBox(); };
    const auto heroes = [&] { return game.find("fighter_1").worldBox().x; };
    const engine::Rect before = land();
    engine::input().keyPressed(engine::Key::Return);
    game.wait(3s);
    constexpr float half = 320;
    // The land slides to the left by more than 160, while the first hero ends up between 0 and
    // 416. So the view follows him, and he neither stays behind nor runs out of it.
    CHECK(land().x < before.x - half / 2);
    CHECK(heroes() > 0);
    CHECK(heroes() < 1.3f * half);

    // A number above the heroes themselves doesn't count: it has to stand further right than the
    // first hero by more than his width.
    const auto isFoeHurt = [&] {
        return game.shows("life_change") && game.find("life_change").worldBox().x > heroes() + game.find("fighter_1").worldBox().width;
    };
    // Looks ten times a second for up to six seconds, and the check behind it asks again without
    // any time in between, so a number that was found can't be gone by then.
    for (int i = 0; i < 60 && !isFoeHurt(); ++i)
        game.wait(100ms);
    CHECK(isFoeHurt());  // what he loses stands above him
}

TEST_CASE("a fight has its own heroes, also when somebody else's are asked for at that moment")
{
    TestScreen game;
    constexpr std::int64_t lord = 1'910'001;
    // There is no check here but the one in enterFight: the battle scene must come up although the
    // heroes of another lord were asked for just after the attack was ordered.
    enterFight(game, [] { heroMgr().otherHeroes(lord); });
}

TEST_CASE("whoever has just joined takes a place of the team that is free")
{
    TestScreen game;
    constexpr int first = 10000, joined = 10003;
    const auto& heroes = heroMgr();
    // The saved team has one hero and free places. The new one is known only through the
    // preference, and 10004 at the end shows that the free places aren't simply filled with
    // whoever is there.
    trialsMgr().ReqSaveHeroFormations({heroes.ofKind(first)->id()}, 0);
    engine::preferences().set("TRIALS_PVE_NEW_HERO", joined);
    game.wait(1s);
    // Opens the window anew for each question and closes it again, so every answer comes from a
    // team that was put together afresh.
    const auto isInTeam = [&](int hero) {
        game.open("TrialsSelectHeroController");
        game.wait(1s);
        const bool isThere = game.shows("row_" + std::to_string(hero) + "/img_chosen");
        game.back();
        game.wait(1s);
        return isThere;
    };
    CHECK(isInTeam(first));
    CHECK(isInTeam(joined));
    CHECK_FALSE(isInTeam(10004));
}

TEST_CASE("heroes fight by themselves only when their lord has shown that he can lead them, and a tap tells him so")
{
    TestScreen game;
    enterFight(game);
    game.tap("btn_auto");
    game.wait(1s);
    CHECK(game.text("lab_window_title") == "They Can Manage Without You");
    const std::string life = game.text("lab_foe_life");
    game.wait(10s);
    CHECK(game.text("lab_foe_life") == life);  // nobody fights while he reads
    game.tap("btn_sure");
    // Nothing is tapped from here on, so the next wave can only come up if the fight went on when
    // the window was closed.
    for (int i = 0; i < 120 && !game.shows("btn_next"); ++i)
        game.wait(1s);
    CHECK(game.shows("btn_next"));
}

TEST_CASE("the back key pauses a fight and goes on with it")
{
    TestScreen game;
    enterFight(game);
    // Twice, because going on must leave the fight in a state that can be paused again.
    for (int times = 0; times < 2; ++times) {
        game.back();
        CHECK(game.shows("btn_continue"));
        const std::string wave = game.text("lab_foe_life");
        game.wait(5s);
        CHECK(game.text("lab_foe_life") == wave);
        game.back();
        CHECK_FALSE(game.shows("btn_continue"));
    }
    const std::string life = game.text("lab_foe_life");
    game.wait(20s);
    // The foes may have fallen within the 20 seconds, and then the label needn't have changed in a
    // telling way. The inner brackets are needed because doctest can't take apart an expression
    // with || in it.
    CHECK((game.text("lab_foe_life") != life || game.shows("btn_next")));
}

TEST_CASE("a report that the host couldn't take is sent again")
{
    TestScreen game;
    const auto stamina = [] { return playerMgr().GetGoodsCount(objectCateID::PVE_HERO_VITALITY); };
    const auto before = stamina();
    enterFight(game);
    // Takes the place of the host's own handler: the report is answered with an error and never
    // gets to the host, which therefore knows nothing of the fight's end.
    game.server.on<tutorial::PVEBattlePB>(CTS_REQUEST_PVEZONE_BATTLE_END, [&](tutorial::PVEBattlePB& report) {
        report.set_err(ErrDefine::Err_Fault);
        game.server.push(CMD_GAME_ZONEBATTLE, answerOf(CTS_REQUEST_PVEZONE_BATTLE_END), report);
    });
    trialsMgr().giveUp();
    game.wait(2s);
    CHECK(trialsMgr().waitsForEnd());
    // From here on the report must be taken by the host that has come back. The client may ask for
    // a confirmation or for a new login on the way, so both buttons are tapped whenever they show.
    game.restartHost();
    for (int i = 0; i < 60 && trialsMgr().waitsForEnd(); ++i) {
        for (const char* const wayOn : {"btn_sure", "btn_enter_game"})
            if (game.shows(wayOn))
                game.tap(wayOn);
        game.wait(5s);
    }
    CHECK_FALSE(trialsMgr().waitsForEnd());
    // The report went out more than once, but the fight may cost one point of stamina at most.
    CHECK(stamina() >= before - 1);
}

TEST_CASE("a victory counts when the scene ends right after the last blow")
{
    TestScreen game;
    enterFight(game);
    bool isLastWave = false;
    for (int i = 0; i < 3000 && !(isLastWave && game.text("lab_foe_life") == "0"); ++i) {
        if (game.shows("btn_next"))
            game.tap("btn_next");
        game.wait(100ms);
        // The label can still show the 0 of the wave before when the third one begins. So the last
        // wave counts only once its foes have been seen alive, and the loop ends at the next 0.
        isLastWave = isLastWave || (game.text("lab_wave") == "Wave 3 of 3" && game.text("lab_foe_life") != "0");
    }
    constexpr int untilTheyCheer = 27;  // the report goes out a second later
    // 27 steps of 100 ms are 2.7 seconds after the last blow. The scene is then left directly,
    // without the result's button, while the report is still to come.
    for (int i = 0; i < untilTheyCheer; ++i)
        game.wait(100ms);
    app::enterScene("MainScene");
    game.wait(5s);
    CHECK(trialsMgr().CheckZoneIsCross(firstZone));
}

TEST_CASE("a line that is cut in the middle of a fight doesn't cost the victory")
{
    TestScreen game;
    enterFight(game);
    game.cutLine();
    // Nobody taps during these 100 seconds; the fight has to get on without the line and without
    // the player.
    game.wait(100s);
    game.mendLine();
    for (int i = 0; i < 60 && !trialsMgr().CheckZoneIsCross(firstZone); ++i) {
        for (const char* const wayOn : {"btn_sure", "btn_enter_game"})
            if (game.shows(wayOn))
                game.tap(wayOn);
        game.wait(5s);
    }
    CHECK(trialsMgr().CheckZoneIsCross(firstZone));
    // The zone being won isn't enough: no report may be left over that would go out once more.
    CHECK_FALSE(trialsMgr().waitsForEnd());
}

TEST_CASE("a trial that was won behind another program, without a line, shows its result at home")
{
    TestScreen game;
    enterFight(game);
    // The order matters: the program is already in the background when the line breaks, and the
    // line is whole again before the player returns.
    sdkmodule::enterBackgroundCallBack();
    game.cutLine();
    game.wait(100s);
    game.mendLine();
    sdkmodule::enterForegroundCallBack();
    game.wait(10s);
    CHECK(app::currentScene() == "MainScene");
    // No page may lie above the main scene, so the result read below stands at home by itself.
    CHECK(gNavigationController->GetLayerLength() == 0);
    CHECK(game.text("trial_end/lab_title") == textOf("battle_victory"));
}

TEST_CASE("a chapter's map shows the next fight, and once all are won it is found where it was left")
{
    TestScreen game;
    int zone = 300000;
    // Looks up the zone at each call, so setting zone further down turns open and lookAround to
    // another chapter. The height is rounded so that two visits can be compared with ==.
    const auto place = [&] { return std::round(game.find("zone_" + std::to_string(zone)).worldBox().middle().y); };
    const auto open = [&] {
        game.open("TrialsController");
        game.wait(2s);
        return place();
    };
    // Drags the map, notes where it came to rest and leaves the page. open leaves the page open,
    // so the two are called in turns.
    const auto lookAround = [&](float by) {
        game.drag("panel_center", {0, by});
        game.wait(2s);
        const float left = place();
        game.back();
        return left;
    };
    const float next = open();
    CHECK(lookAround(150) != next);
    // While a fight is still to be won, the page forgets the drag and shows that fight at the same
    // place as before.
    CHECK(open() == next);
    game.back();

    const auto& chapters = troopTrialsMgr().getChapterListdata().chapterlist();
    game.onHost([&](Request& request) {
        // Marks each zone of every chapter as won. REPLACE is there for zones that already have a
        // row. The client learns of it only through the getChapterList below.
        for (const auto& chapter : chapters)
            for (const auto& each : chapter.zonelist())
                request.db().run("INSERT OR REPLACE INTO troop_zone (player, zone, claimed) VALUES (?, ?, 1)", request.player, each.zoneid());
    });
    troopTrialsMgr().getChapterList();
    game.wait(1s);
    zone = chapters.rbegin()->zonelist(0).zoneid();
    const float last = open();
    const float left = lookAround(-150);
    CHECK(left != last);
    // With nothing left to win, the map opens where the drag left it. The check before makes sure
    // that the drag moved it at all, or this one would prove nothing.
    CHECK(open() == left);
}

TEST_CASE("whoever is torn out of a troop trial by a long absence reads at home how it ended")
{
    TestScreen game;
    tutorial::ArmyTroopPB many;
    many.set_troopid(80000);
    many.set_count(600);
    game.open("TrialsController");
    game.wait(2s);
    troopTrialsMgr().reqPveBattle(300000, {many}, TrialKind::Fight);
    game.wait(6s);
    REQUIRE(app::currentScene() == "BattleModuleScene");
    sdkmodule::enterBackgroundCallBack();
    game.cutLine();
    game.wait(35s);
    game.mendLine();
    sdkmodule::enterForegroundCallBack();
    game.wait(10s);
    CHECK(app::currentScene() == "MainScene");
    // The window must stand at home and close with its own button.
    game.tap("trial_end/btn_out");
    game.wait(1s);
    CHECK_FALSE(game.shows("trial_end"));
}

TEST_CASE("a troop trial is watched to its end, and whoever loses is comforted at home")
{
    TestScreen game;
    auto& trials = troopTrialsMgr();
    game.open("TrialsController");
    game.wait(2s);
    // Waits up to two minutes for the result without touching the fight, then goes home through
    // it. It requires both scenes, so a failure shows at the step where it happened.
    const auto watch = [&] {
        game.wait(6s);
        REQUIRE(app::currentScene() == "BattleModuleScene");
        for (int i = 0; i < 60 && !game.shows("trial_end/btn_out"); ++i)
            game.wait(2s);
        game.tap("trial_end/btn_out");
        game.wait(6s);
        REQUIRE(app::currentScene() == "MainScene");
    };
    tutorial::ArmyTroopPB one;
    one.set_troopid(80000);
    // One soldier is sure to lose here, as the check on the zone below confirms; that is how the
    // comfort at home is reached.
    one.set_count(1);
    trials.reqPveBattle(300000, {one}, TrialKind::Fight);
    watch();
    CHECK_FALSE(trials.CheckZoneIsCrossPVP(300000));
    functionCommon::popToMain();
    game.wait(3s);
    game.tap("lose_reward/btn_getreward");
    game.wait(2s);

    game.open("TrialsController");
    game.tap("btn_next_zone");
    game.wait(1s);
    // The second attempt goes through the line-up and takes the soldiers it proposes. It has to
    // win, and after a victory no comfort may be offered.
    game.tap("troop_lineup/btn_attack");
    watch();
    CHECK(trials.CheckZoneIsCrossPVP(300000));
    CHECK_FALSE(game.shows("lose_reward"));
}

TEST_CASE("who is away hears when his heroes are rested and when the next meal is served")
{
    TestScreen game;
    // Gives the seconds until the first reminder of a kind, or 0 when the kind is missing or has
    // no entries. So 0 means that nothing is planned.
    const auto secondsTo = [](std::string_view name) {
        const auto kinds = PushSchedule::getPushListAndName();
        const auto kind = std::ranges::find(kinds, name, &PushSchedule::Kind::name);
        return kind == kinds.end() || kind->entries.empty() ? 0 : kind->entries.front().remaining;
    };
    CHECK(secondsTo("vitalityMax") == 0);
    game.give(objectCateID::PVE_HERO_VITALITY, -10);
    // Ten points are missing and each takes 300 seconds to come back, so the reminder is due in
    // 3000 seconds; before, with nothing missing, there was none.
    CHECK(secondsTo("vitalityMax") == 10 * 300);
    constexpr int longestWait = 10 * 3600;  // from the morning's to the evening's
    CHECK(secondsTo("freeVitality") > 0);
    CHECK(secondsTo("freeVitality") <= longestWait);
}

TEST_CASE("a meal is served at its hour, taken once, and what it gives rises from its button")
{
    // Set up before the screen, so that the game starts at 17:59 already, and taken down after it.
    // The wait of one minute below then brings it to 18:00.
    const engine::VirtualDay evening{18h - 1min};
    TestScreen game;
    // Gives the key of the first meal that can be taken, or 0 for none. The same key names the
    // button of that meal.
    const auto served = [] {
        const auto& meals = trialsMgr().getPVEVitalityList().state();
        const auto found = std::ranges::find(meals, RewardState::RewardState_Uncliamed, &tutorial::KeyValuePB::value);
        return found == meals.end() ? 0 : int(found->key());
    };
    game.open("TrialsGetVitalityWin");
    REQUIRE_FALSE(served());
    game.wait(1min);
    REQUIRE(served());
    const std::string button = "meal_" + std::to_string(served()) + "/btn_get";
    const auto before = playerMgr().GetGoodsCount(objectCateID::PVE_HERO_VITALITY);
    game.tap(button);
    // Half a second is enough for the answer, and short enough to find the rising label still
    // there; two seconds later it must be gone.
    game.wait(500ms);
    const auto gained = playerMgr().GetGoodsCount(objectCateID::PVE_HERO_VITALITY) - before;
    CHECK(gained > 0);
    CHECK(game.text("lab_gain") == "+" + std::to_string(gained));
    // The button can't be reached any more, which is what keeps a meal from being taken twice.
    CHECK(game.reachable(button) == nullptr);
    game.wait(2s);
    CHECK_FALSE(game.shows("lab_gain"));
}

TEST_CASE("a hard zone that is looked at over midnight has its tries back, and soldiers their stamina")
{
    // One minute before midnight. The wait of 70 seconds further down passes it by ten seconds.
    const engine::VirtualDay evening{-1min};
    TestScreen game;
    constexpr int hardZone = 345000;
    game.give(objectCateID::Vitality, -99);
    game.onHost([](Request& request) {
        // All three tries of the zone are used. tell passes the changed zones on to the client,
        // whose window is opened only after that.
        heroZones::keep(request, hardZone, {.wins = 1, .stars = 2, .used = 3});
        heroZones::tell(request);
    });
    game.wait(1s);
    functionCommon::addWidgetToCurWindowEx(std::make_unique<TrialsZoneInfoWindow>(hardZone));
    // Builds the expected text from the same entry as the window, so the check depends on the
    // numbers and not on the wording.
    const auto tries = [](int left) { return textOf("zone_info_attack_limit", {{"curNum", left}, {"maxNum", 3}}); };
    REQUIRE(game.text("trials_zone_info/lab_limit") == tries(0));
    game.wait(1min + 10s);
    // The window has stayed open all the time, so it must have noticed the new day by itself.
    CHECK(game.text("trials_zone_info/lab_limit") == tries(3));
    CHECK_FALSE(game.shows("trials_zone_info/btn_plus"));
    CHECK(playerMgr().GetGoodsCount(objectCateID::Vitality) == WholeDefine::MAX_Vitality);
}

TEST_CASE("tasks about zones lead to them, and leaving a sweep's result doesn't sweep again")
{
    TestScreen game;
    game.give(80000, 1000);
    auto& trials = troopTrialsMgr();
    constexpr int winTroopZone = 61190, winHeroZone = 61195;
    // Each task has to open the page on which its zone can be seen; the two belong to different
    // kinds of trials and so to different pages.
    for (const auto& [task, place] : {std::pair{winTroopZone, "zone_300000"}, {winHeroZone, "zone_340000"}}) {
        functionCommon::doBuildTask(task);
        game.wait(2s);
        CHECK(game.shows(place));
        game.back();
    }
    CHECK(TaskLogic::canBegin(TaskLT::GetTaskByTaskID(winTroopZone)->Target.front()));

    game.open("TrialsController");
    const auto stamina = [] { return playerMgr().GetGoodsCount(objectCateID::Vitality); };
    tutorial::ArmyTroopPB army;
    army.set_troopid(80000);
    army.set_count(100);
    // The zone is entered as won before it is swept, since a sweep repeats a fight that was won
    // already.
    game.onHost([](Request& request) { request.db().run("INSERT INTO troop_zone (player, zone, claimed) VALUES (?, 300000, 0)", request.player); });
    trials.reqPveBattle(300000, {army}, TrialKind::Sweep);
    game.wait(2s);
    REQUIRE(game.shows("trial_end/btn_again"));
    // Taken after the sweep has been paid for. Going to the report, back to the result and out of
    // it must not cost any more.
    const auto left = stamina();
    game.tap("trial_end/btn_get");  // its report, and back to the result
    game.wait(2s);
    CHECK(game.shows("panel_sides"));
    CHECK_FALSE(game.shows("btn_delect"));
    game.back();
    game.wait(1s);
    REQUIRE(game.shows("trial_end/btn_again"));
    game.back();
    game.wait(2s);
    CHECK_FALSE(game.shows("trial_end"));
    CHECK(stamina() == left);
}

TEST_CASE("whoever would be left at home wins no battle, and the strip doesn't count on him")
{
    TestScreen game;
    const ResultList guards{{80000, 1, 600}};
    game.give(80000, 1000);
    CHECK(BattleLogic::Wins(guards));
    // One soldier each of six better kinds takes up all six places, so the thousand that won the
    // battle a moment ago stay at home.
    for (const int better : {80003, 80004, 80005, 80006, 80007, 81000})  // an army has room for six kinds
        game.give(better, 1);
    CHECK_FALSE(BattleLogic::Wins(guards));
}

TEST_CASE("whoever has lost a hero trial is led to his heroes while they can grow")
{
    TestScreen game;
    const auto advice = [&] { return game.text("recommended_task/lab_desc"); };
    constexpr int helmet = 1510000;
    game.give(helmet, 1);
    game.wait(15s);
    // The helmet is there already, yet the advice must not speak of growth before a trial has been
    // lost.
    REQUIRE(advice() != textOf("need_growth"));
    // Begins the trial by request alone, without its scene. Giving it up right after is what
    // counts as the defeat.
    trialsMgr().ReqPVERandcode(340000, {heroMgr().GetSelfHeroItemListByType(HeroLine::Trials).front()->id()}, 0);
    game.wait(1s);
    trialsMgr().giveUp();
    game.wait(15s);
    CHECK(advice() != textOf("need_growth"));  // builders first
    // As long as a builder is free, the advice is about building. Raising a farm keeps him busy,
    // and the next advice can be about the heroes.
    cityMgr().UpgradeBuilding(cityMgr().GetCurrentCityItem()->GetBuildingLessThanLv(Build_Cate::Build_Farm, 30)->id(), ProductionMode::PM_Resources);
    game.wait(15s);
    CHECK(advice() == textOf("need_growth"));
    game.tap("recommended_task/img_bk");
    game.wait(2s);
    CHECK(game.shows("hero_10000"));
}

TEST_CASE("whoever loses a sweep can sweep again with the same soldiers or choose others")
{
    TestScreen game;
    auto& trials = troopTrialsMgr();
    game.open("TrialsController");
    game.onHost([](Request& request) { request.db().run("INSERT INTO troop_zone (player, zone, claimed) VALUES (?, 300000, 0)", request.player); });
    trials.getChapterList();
    game.wait(2s);
    const auto stamina = [] { return playerMgr().GetGoodsCount(objectCateID::Vitality); };
    tutorial::ArmyTroopPB one;
    one.set_troopid(80000);
    one.set_count(1);
    trials.reqPveBattle(300000, {one}, TrialKind::Sweep);
    game.wait(2s);
    // Taken after the first sweep. Sweeping again must ask before it costs anything, so the
    // stamina is the same until the confirmation is tapped and lower after it.
    const auto left = stamina();
    game.tap("trial_end/btn_again");
    game.wait(1s);
    CHECK(stamina() == left);
    game.tap("btn_sure");
    game.wait(2s);
    CHECK(stamina() < left);
    game.tap("trial_end/btn_out");
    game.wait(1s);

    functionCommon::popToMain();
    game.wait(3s);
    game.tap("lose_reward/btn_saodan");
    game.wait(2s);
    // Declining to sweep with the same soldiers leads to the line-up, where others can be chosen.
    game.tap("btn_cancel");
    game.wait(2s);
    game.tap("troop_lineup/btn_attack");
    game.wait(2s);
    CHECK(game.shows("trial_end/btn_again"));
}

TEST_CASE("whoever goes on fighting after a defeat is comforted for it all the same")
{
    TestScreen game;
    auto& trials = troopTrialsMgr();
    constexpr int lost = 300000, won = 300001;
    game.give(80000, 3000);
    game.onHost([](Request& request) {
        for (const int zone : {lost, won})
            request.db().run("INSERT INTO troop_zone (player, zone, claimed) VALUES (?, ?, 0)", request.player, zone);
    });
    game.open("TrialsController");
    game.wait(2s);
    tutorial::ArmyTroopPB army;
    army.set_troopid(80000);
    // One soldier loses the first zone, then 3000 win the second. The army keeps the count of 3000
    // after the loop and is used once more for the sweep.
    for (const auto& [zone, count] : {std::pair{lost, 1}, {won, 3000}}) {
        army.set_count(count);
        trials.reqPveBattle(zone, {army}, TrialKind::Fight);
        game.wait(6s);
        for (int i = 0; i < 60 && !game.shows("trial_end/btn_out"); ++i)
            game.wait(2s);
        game.tap("trial_end/btn_out");
        game.wait(6s);
    }
    trials.reqPveBattle(won, {army}, TrialKind::Sweep);
    game.wait(2s);
    game.tap("trial_end/btn_out");
    functionCommon::popToMain();
    game.wait(3s);
    // The defeat lies two trials back by now, and neither the victory nor the sweep may have wiped
    // it out.
    REQUIRE(game.shows("lose_reward"));
    game.tap("lose_reward/btn_saodan");  // where he was beaten, not where he has swept since
    game.wait(2s);
    CHECK(game.text("troop_lineup/lab_foe") == DescriptionLT::GetName(lost));
}

// What was fought once is played to the end on a new field each time.
TEST_CASE("after a defeat the advice is about those who fought, names who could have taken their place, and leads to what can be done")
{
    TestScreen game;
    constexpr int trialEpic = 100028;
    game.onHost([](Request& request) {
        for (const int gain : {trialEpic, 10013, 10014, 10020, 10023})
            Goods{request}.change(gain, 1);
    });
    game.wait(1s);
    auto heroes = heroMgr().GetSelfHeroItemListByType(HeroLine::Trials);
    // There must be more heroes than a team has places. Otherwise nobody would be left who could
    // have taken a place, and best would be in the team himself.
    REQUIRE(heroes.size() > TrialsLogic::mostHeroes);
    // Sorted from weak to strong, so a team of the first few is made up of the weakest, and the
    // strongest at the back stays out.
    std::ranges::sort(heroes, {}, [](const HeroItem* hero) { return hero->power(HeroLine::Trials); });
    const HeroItem &best = *heroes.back(), &weakest = *heroes.front();
    tutorial::PVEBattlePB lost;
    lost.set_zoneid(firstZone);
    const auto lose = [&](std::size_t count) {
        std::vector<tutorial::HeroDetailPB> team(count);
        for (std::size_t i = 0; i < count; ++i)
            setObjectId(team[i].mutable_herodata()->mutable_object(), heroes[i]->id());
        // Stands in for whatever would otherwise delay the way onward: the action is run at once.
        const auto openAtOnce = [](const std::function<void()>& then) { then(); };
        openWindow<HeroBattleResult>(lost, team, openAtOnce);
        game.wait(1s);
        return game.text("advice_1/lab_tip");
    };
    // With a full team the advice is an exchange, the weakest who fought for the best who didn't.
    CHECK(lose(TrialsLogic::mostHeroes) == textOf("pve_fail_change_tip", {{"name", best.name()}, {"other", weakest.name()}}));
    // Without this the next question could be answered by the old window, which has the same names
    // in it.
    game.find("trial_end").remove();
    CHECK(lose(1) == textOf("pve_fail_free_tip", {{"name", best.name()}}));  // of five places
    game.tap("advice_2");  // books that one owns
    game.wait(1s);
    CHECK(game.shows("row_126803"));
}

TEST_CASE("battles that have been watched leave nothing behind")
{
    TestScreen game;
    std::vector<FightMemberRow> members;
    // The same five heroes stand on both sides, so the battle is between equals and has something
    // to show.
    for (const HArmyCate side : {HArmyCate::HAtkArmy, HArmyCate::HDefArmy})
        for (const int id : {10000, 10003, 10001, 10004, 10002}) {
            FightMemberRow& hero = members.emplace_back(FightMemberRow{.HeroID = id, .HeroLv = 40, .StarLv = 3, .OrderLv = 314});
            hero.ArmyCate = side;
            hero.UnlockSkill.emplace();
            for (const int skill : HeroLT::GetPveHeroPropertyBase(id)->SkillID)
                hero.UnlockSkill->insert(hero.UnlockSkill->end(), {skill, 20});
        }
    HBaseBattleArena battle{battleTables()};
    // The battle is fought once and then only replayed, so each viewing shows the same steps and
    // differences in memory come from the showing.
    const auto record = std::make_shared<const HRecordList>(battle.AutoBattle(members, 7));
    const int steps = record->GetRecordVec().back().step;

    // One viewing on a new field. The listener holds references to the field and is registered in
    // the player, which is declared later and therefore goes away first.
    const auto watch = [&] {
        NodeRef<HeroField> field{engine::screen().scene()->add<HeroField>()};
        HBattleRecordPlayHelper player;
        player.BeginBattle(record);
        player.SetRecordEventListener([&](const HRecordList& all, std::span<const HSingleRecord> records) { field->show(all, records); });
        constexpr int pace = 10;  // steps between two looks
        while (player.GetCurStep() <= steps) {
            for (int i = 0; i < pace; ++i)
                player.UpdateBattle();
            // The field is told the time that ten steps take in the battle, while the scheduler
            // goes on by a fixed 50 ms for each look.
            field->look(pace / double(HBATTLE_STEP_PER_SEC));
            engine::scheduler().advance(50ms);
        }
        field->remove();
        // Gives what was begun during the battle time to end, or it would count as left behind.
        game.wait(2s);
    };
    const auto held = [&](int times) {
        for (int i = 0; i < times; ++i)
            watch();
        // The bytes that are handed out by malloc at this moment, as glibc counts them.
        return mallinfo2().uordblks;
    };
    const char* const wish = std::getenv("REALM_REPLAYS");
    const int times = wish ? std::atoi(wish) : 30;
    // The first ten viewings fill whatever is loaded once and kept, so that it is already part of
    // before. The two values are worked out from left to right, which this depends on.
    const auto before = held(10), after = held(times);
    MESSAGE(times, " battles watched, ", long(after) - long(before), " bytes more");
    // Over the usual 30 battles that allows less than 1,700 bytes for each, so even something
    // small that is forgotten in every battle adds up beyond it.
    CHECK(after < before + 50'000);
}
