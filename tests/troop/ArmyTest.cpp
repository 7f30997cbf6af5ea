/*
 * Plays through the life of soldiers: training, raising, healing, dismissal, traps, marches, and
 * the task strip that gives advice about them. A case typically brings stores or troops to a known
 * state by gifts or by code run on the host, then taps widgets by name, waits, and compares the
 * screen or the client's managers with numbers read beforehand. The waits belong to the sequence,
 * because the effect of a tap is looked for only after them. Cases with a screen build on `Army`
 * or `TestScreen`; those that need none use `TestGame` and call the managers directly. Each case
 * builds its own game, so none relies on what another left behind.
 */
#include "tests/game/TestScreen.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/CityMonsterMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/task/TaskMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/Windows.h"
#include "app/views/task/TaskWay.h"
#include "app/views/troop/SelectHealCountLayer.h"
#include "app/views/world/TileWindow.h"
#include "engine/widget/Button.h"
#include "host/task/Deeds.h"
#include "host/troop/Troops.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr int spearman = 80000;
constexpr int whiteBanner = 55000;
constexpr int caltrops = 86000;

// The base class is constructed before the members, so the game is already running when `barracks`
// is fetched from it.
struct Army : TestScreen {
    BarracksMgr& barracks = barracksMgr();

    void enter(int building)
    {
        functionCommon::openBuildingLayerByObjID(building);
        wait(1s);
    }
    // The cast to a reference throws if the widget found is no button. A wrong name therefore
    // fails the test and can't pass for a disabled button.
    bool mayTap(std::string_view button) { return dynamic_cast<engine::Button&>(find(button)).isEnabled(); }
    void write(std::string_view field, const std::string& text)
    {
        type(field, text);
        wait(200ms);
    }
};

}

TEST_CASE("who trains more than his fields feed is told so before the night")
{
    Army game;
    game.give(spearman, 10000);
    // A gift is a difference, not a new total, so the present stock is subtracted: whatever he
    // began with, he ends with exactly 25,000. With 4,000 in store the gift is 21,000; with 30,000
    // it is -5,000.
    game.give(objectCateID::FOOD, 25000 - double(playerMgr().GetGoodsCount(objectCateID::FOOD)));
    game.wait(6s);
    CHECK(game.text("recommended_task/lab_desc") == textOf("need_food_soon"));
    game.enter(Build_Cate::Build_Barrack);
    game.tap("troop_80000/img_bk");
    game.wait(500ms);
    game.write("soldier_detail/edit_count", "10");
    const std::string few = game.text("soldier_detail/lab_food");
    game.write("soldier_detail/edit_count", "200");
    // This compares texts, not numbers. It puts the shorter time first only while both begin with
    // the same count of digits: "08" sorts before "12", but "9" would sort after it.
    CHECK(game.text("soldier_detail/lab_food") < few);  // hours with two digits
}

TEST_CASE("whoever lacks food for soldiers has it in three taps, and is back at their training")
{
    Army game;
    // Taking away exactly what he owns leaves no food, which is the state in which the training
    // button has to be disabled below.
    game.give(objectCateID::FOOD, -double(playerMgr().GetGoodsCount(objectCateID::FOOD)));
    game.enter(Build_Cate::Build_Barrack);
    game.tap("troop_80000/img_bk");
    game.wait(500ms);
    CHECK_FALSE(game.mayTap("soldier_detail/btn_train"));

    game.tap("soldier_detail/btn_good_1");
    game.wait(1s);
    game.tap("row_90100/btn_buy");
    game.wait(500ms);
    game.tap("window/resource_use_cell/btn_use");
    game.wait(1s);
    game.back();
    game.wait(1s);
    // The way back has to end on the same training page. If it ended elsewhere, the next line
    // would look for a button that isn't there.
    REQUIRE(game.shows("soldier_detail/btn_train"));
    CHECK(game.mayTap("soldier_detail/btn_train"));

    const auto before = game.barracks.GetIdleTroopCount(spearman);
    game.write("soldier_detail/edit_count", "100");
    game.tap("soldier_detail/btn_train");
    game.wait(1s);
    CHECK_FALSE(game.shows("soldier_detail"));
    CHECK(game.shows("panel_job/lab_job"));
    // The clock runs on until the first new spearman appears, however long the training takes. The
    // exact comparison after it then proves that the whole hundred came, not just a part.
    game.advanceUntil([&] { return game.barracks.GetIdleTroopCount(spearman) > before; });
    game.wait(1s);
    CHECK(game.barracks.GetIdleTroopCount(spearman) == before + 100);
    CHECK_FALSE(game.shows("panel_job/lab_job"));
}

TEST_CASE("whoever can be raised is named as soon as the banners come, and not after they have gone to another")
{
    TestGame game;
    int named = 0;
    // The listener writes to `named` through a reference, so it is declared after it and is
    // destroyed before it.
    const auto listener = gViewEvent.addEventListener<event_open_troop_unlock_and_update>([&](const auto& event) { named = event.troopid; });
    game.give(whiteBanner, 10);
    CHECK(named != 0);
    game.give(whiteBanner, -10);
    barracksMgr().refreshUnclockAndUpdate(BarracksMgr::LastNews::Told);  // he has seen that
    // `named` keeps its last value until another event arrives. Zero therefore proves that the
    // refresh really sent an event naming nobody; silence would have left the old kind here.
    CHECK(named == 0);
}

TEST_CASE("whoever doesn't want to raise soldiers just now taps beside the news, and is back in his city")
{
    TestScreen game;
    game.open("ArmsUnlockAndUpLayer");
    REQUIRE(game.shows("main_city_up"));
    game.tapAt({60, 200});
    game.wait(500ms);
    CHECK_FALSE(game.shows("main_city_up"));
}

TEST_CASE("whoever is sent against squatters wins and keeps most of his men, whatever arms he has")
{
    constexpr int firstOnes = 31000, squatters = 31001, archer = 80001;
    // This target isn't handed in as a task. It serves as a gauge: `canBegin` tells when the army
    // counts as strong enough for the squatters.
    const TaskTarget target{.targetClass = TaskClass::KILL_MONSTER, .object = squatters, .targetNum = 1};
    for (const int arms : {spearman, archer}) {
        CAPTURE(arms);
        TestGame game{TestGame::Start::LoggedIn, FirstCity::New};
        // The first monsters are fought before the army is rearranged, so they are met with the
        // men a new city starts with.
        armyMgr().ReqBattleCityMonster({}, firstOnes);
        game.advance(1s);
        game.onHost([&](Request& request) {
            troops::setLevel(request, arms, 1);
            // The spearmen are removed in both rounds. Otherwise they would fight beside the
            // archers, or be counted among the spearmen raised below.
            Goods{request}.change(spearman, -double(troops::count(request, spearman)));
        });
        auto& barracks = barracksMgr();
        int raised = 0;
        // Ten men are added at a time until the game itself advises the fight, so the battle is
        // fought with barely enough. If 500 don't suffice, the loop ends and the `REQUIRE` below
        // fails.
        for (; raised < 500 && !TaskLogic::canBegin(target); raised += 10)
            game.give(arms, 10);
        REQUIRE(TaskLogic::canBegin(target));
        armyMgr().ReqBattleCityMonster({}, squatters);
        game.advance(1s);
        CHECK(cityMonsterMgr().isWinByMonsterID(squatters));
        // If advice came after four gifts, `raised` is 40 and more than 20 must still be idle
        // after the battle.
        CHECK(barracks.GetIdleTroopCount(arms) > raised / 2);
    }
}

TEST_CASE("one kind that opens far below the others doesn't cost the barracks their scene")
{
    Army game;
    constexpr int shieldWarden = 82005;
    game.give(shieldWarden, 50);
    // Without this the case could pass for nothing: if the gift hadn't opened the kind, the scene
    // below would be drawn without it.
    REQUIRE(game.barracks.CheckTroopLock(shieldWarden));
    game.enter(Build_Cate::Build_Barrack);
    CHECK(game.shows("place/ground"));
}

TEST_CASE("banners raise a kind, and who isn't wanted any more is sent home")
{
    Army game;
    // Twelve banners pay for the first step but not for the one after it, so one gift tests both
    // the raise and the disabled button.
    game.give(whiteBanner, 12);
    game.enter(Build_Cate::Build_Barrack);
    game.tap("troop_80000/img_bk");
    game.wait(500ms);
    game.tap("soldier_detail/btn_stats");
    game.wait(500ms);
    game.tap("troop_upgrade_info/btn_stats");
    game.wait(1s);
    CHECK(game.barracks.getTroopLv(spearman) == 2);
    CHECK_FALSE(game.mayTap("troop_upgrade_info/btn_stats"));  // the next level takes 20

    // Read only after the raise, so that the difference below comes from the dismissal alone. The
    // case needs at least 200 spearmen at home from the start.
    const auto before = game.barracks.GetIdleTroopCount(spearman);
    game.write("troop_upgrade_info/edit_count", "200");
    game.tap("troop_upgrade_info/btn_dismiss");
    game.wait(1s);
    CHECK(game.barracks.GetIdleTroopCount(spearman) == before - 200);
}

TEST_CASE("one tap chooses all the wounded whom the stores can heal, another heals them")
{
    Army game;
    game.onHost([](Request& request) {
        // The host moves the men first and tells the client afterwards, so that the barracks and
        // the hospital page work with the new numbers.
        troops::move(request, {{spearman, 90}}, troops::home, troops::wounded);
        troops::tell(request);
    });
    // The 90 wounded have already left this number. That is why each healing below shows up as an
    // addition: 60 at once, then 30 more.
    const auto before = game.barracks.GetIdleTroopCount(spearman);
    game.enter(Build_Cate::Build_Hospital);
    CHECK_FALSE(game.mayTap("btn_heal"));
    game.tap("btn_queue_all");
    CHECK(game.text("troop_80000/lab_more") == "+90");

    // A tap on a kind lowers its number, or leaves it out.
    game.tap("troop_80000/img_bk");
    game.wait(500ms);
    game.write("window/edit_count", "0");
    game.tap("window/btn_train");
    game.wait(500ms);
    CHECK_FALSE(game.mayTap("btn_heal"));
    game.tap("btn_queue_all");
    game.tap("troop_80000/img_bk");
    game.wait(500ms);
    // Closing the window without confirming doesn't bring back the 90 chosen before: the tap on
    // the kind has already taken them out, so nothing is left to heal.
    game.tap("btn_top_close");
    game.wait(500ms);
    CHECK_FALSE(game.mayTap("btn_heal"));
    game.tap("troop_80000/img_bk");
    game.wait(500ms);
    game.write("window/edit_count", "30");
    game.tap("window/btn_train");
    game.wait(500ms);
    CHECK(game.text("troop_80000/lab_more") == "+30");
    game.tap("btn_heal");
    game.wait(1s);
    CHECK(game.shows("panel_job/lab_job"));
    // With 30 in treatment, this chooses the other 60. The ordinary healing must wait its turn,
    // but the instant one may run beside it.
    game.tap("btn_queue_all");
    CHECK_FALSE(game.mayTap("btn_heal"));  // one healing at a time
    game.tap("btn_instant_heal");
    game.wait(1s);
    CHECK(game.barracks.GetIdleTroopCount(spearman) == before + 60);
    // The 30 who were healed the slow way come home last, which makes 60 + 30 = 90.
    game.advanceUntil([&] { return game.barracks.GetIdleTroopCount(spearman) > before + 60; });
    CHECK(game.barracks.GetIdleTroopCount(spearman) == before + 90);

    // Who can't pay for a single one learns what is short, also when others are to have what there is.
    game.onHost([](Request& request) {
        troops::move(request, {{spearman, 90}}, troops::home, troops::wounded);
        troops::tell(request);
    });
    // All of his wood is declared as spoken for by others. He still owns it, yet none remains for
    // this kind, and the window has to name wood as what is short.
    const PairList allWood{{objectCateID::WOOD, double(playerMgr().GetGoodsCount(objectCateID::WOOD))}};
    openWindow<SelectHealCountLayer>(spearman, allWood, [](std::int64_t) {});
    CHECK(game.text("window/lab_costs").starts_with("Wood"));
    game.back();
    game.onHost([](Request& request) {
        // Now the wood is really gone. The test taps no kind after this: choosing all must open
        // the window by itself when not even one man can be paid for.
        Goods goods{request};
        goods.change(objectCateID::WOOD, -goods.ownedCount(objectCateID::WOOD));
    });
    game.wait(1s);
    game.tap("btn_queue_all");
    game.wait(500ms);
    CHECK_FALSE(game.mayTap("window/btn_train"));
}

TEST_CASE("the strip tells how many are wounded now")
{
    Army game;
    const auto move = [&](troops::Place from, troops::Place to, std::int64_t count) {
        // Nothing is told to the client here, unlike in the other cases that move troops. The long
        // wait gives the strip time to catch up.
        game.onHost([&](Request& request) { troops::move(request, {{spearman, count}}, from, to); });
        game.wait(12s);
    };
    move(troops::home, troops::wounded, 700);
    CHECK(game.text("recommended_task/lab_desc").find("700") != std::string::npos);
    // 200 of the 700 go home, so 500 remain. A strip that kept its first number, or added the two,
    // would fail.
    move(troops::wounded, troops::home, 200);
    CHECK(game.text("recommended_task/lab_desc").find("500") != std::string::npos);
}

TEST_CASE("the strip tells how much of a task is done")
{
    Army game;
    game.wait(6s);
    const std::string wish = game.text("recommended_task/lab_desc");
    // Only the deed is recorded and no soldier is made, so the strip's text can change through the
    // count alone. The text read before carries no count, as the new one must equal it with "
    // 4/10" added.
    game.onHost([](Request& request) { deeds::count(request, TaskClass::PRODUCE_ARMY, 4, 0, spearman); });
    game.wait(6s);
    CHECK(game.text("recommended_task/lab_desc") == wish + " 4/10");
}

TEST_CASE("the barracks propose no more soldiers than the strip still asks for, to a newcomer, too")
{
    Army game;
    // The body runs once for each subcase. This empty one gives the run in which the castle stays
    // as it is.
    SUBCASE("") {}
    SUBCASE("newcomer")
    {
        game.onHost([](Request& request) {
            // The level is written straight into the database, so the player comes back afterwards
            // to begin with it.
            request.db().run("UPDATE building SET lv = 6 WHERE player = ? AND kind = ?", request.player, int{Build_Cate::Build_Castle});
        });
        game.comeAnew();
    }
    game.onHost([](Request& request) { deeds::count(request, TaskClass::PRODUCE_ARMY, 4, 0, spearman); });
    game.wait(6s);
    game.enter(Build_Cate::Build_Barrack);
    game.tap("troop_80000/img_bk");
    game.wait(500ms);
    // The task asks for ten and four are recorded as done, which leaves six to propose.
    CHECK(game.text("soldier_detail/edit_count") == "6");
}

TEST_CASE("the strip pays what it names, however much else has been done")
{
    Army game;
    game.wait(6s);
    const int named = TaskLogic::GetRecommendTask()->TaskID;
    game.onHost([](Request& request) {
        constexpr int firstFarm = 60314;
        // A second task is made ready for payment along with the named one, so that there are two
        // the strip could pay.
        request.db().run("UPDATE task SET state = ? WHERE player = ? AND task = ?", int{EmpireTaskStates::PendingQuest}, request.player, firstFarm);
        deeds::count(request, TaskClass::PRODUCE_ARMY, 10, 0, spearman);
    });
    game.wait(6s);
    // The case means something only if the game would pick another finished task first. If both
    // were the same, the last check would pass whichever rule the strip followed.
    REQUIRE(TaskLogic::GetrEecommendFinishTask()->taskid() != named);
    game.tap("recommended_task/img_bk");
    game.wait(1s);
    CHECK_FALSE(taskMgr().mainTask(named));
}

TEST_CASE("the wall builds traps, and the army's page tells where everybody is")
{
    Army game;
    game.enter(Build_Cate::Build_Wall);
    // The number proposed below follows from this stock, so it is set exactly. Half of 10,000 is
    // 5,000, and 56 traps fit into that at 88 or 89 stone each.
    game.give(objectCateID::STONE, 10'000 - double(playerMgr().GetGoodsCount(objectCateID::STONE)));
    game.tap("troop_86000/img_bk");
    game.wait(500ms);
    CHECK(game.text("soldier_detail/edit_count") == "56");  // for half of his stone
    game.write("soldier_detail/edit_count", "50");
    game.tap("soldier_detail/btn_instant_train");
    game.wait(1s);
    CHECK(game.barracks.GetIdleTroopCount(caltrops) == 50);
    game.back();
    game.onHost([](Request& request) {
        // The hidden 100 differ from the 50 traps, so neither row can pass by showing the other's
        // number.
        troops::move(request, {{spearman, 100}}, troops::home, troops::hidden);
        troops::tell(request);
    });
    game.open("TroopDetailViewController");
    CHECK(game.text("row_hidden/lab_total").find("100") != std::string::npos);
    CHECK(game.text("row_traps/lab_total").find("50") != std::string::npos);
}

TEST_CASE("an army that gathers is found on the army's page, and comes home when it is called")
{
    Army game;
    game.wait(5s);
    auto& map = worldMapMgr();
    // The kind of tile is asked first, so only tiles with resources are asked which resource they
    // hold.
    const auto field = std::ranges::find_if(map.mapdata(), [](const auto& tile) {
        return tile.second->GetBlockCate() == MapBlockCate::Block_Resources && tile.second->GetLastResource().key() == objectCateID::FOOD;
    });
    // The search gives the end of the map when no such field is near, and that must not be
    // dereferenced below.
    REQUIRE(field != map.mapdata().end());
    showTileWindow(field->second->GetPoint());
    game.wait(1s);
    game.tap("resource_info/btn_occupied");
    game.wait(1s);
    game.tap("battle_prepare_page/btn_all");
    game.tap("battle_prepare_page/btn_march");
    game.wait(1s);

    game.open("TroopDetailViewController");
    game.tap("row_march_1/btn_orders");
    game.wait(1s);
    // Asks the list afresh on each call and takes its first army, so it may be called only while
    // one is on its way.
    const auto left = [&] { return map.GetArmyList().front().timeInfo->remaining(); };
    const auto before = left();
    game.tap("army_cell/btn_speed");
    game.wait(1s);
    game.tap("btn_buy");
    game.wait(1s);
    // At least a fifth of the way must be saved: with 100 seconds left before, fewer than 80 may
    // remain.
    CHECK(left() < before * 4 / 5);
    game.advanceUntil([&] { return game.shows("army_cell/bar_load"); });  // boots are no longer offered when it has arrived
    game.tap("army_cell/btn_back");
    // This tip appears when the list has nobody to show, so the page itself notices the return
    // before the map's list is checked.
    game.advanceUntil([&] { return game.shows("lab_tip"); });
    CHECK(map.GetArmyList().empty());
}

TEST_CASE("soldiers who stand with friends are listed one by one, and come back when they are called")
{
    Army game;
    // No second player exists in this game, so the answer about the guests is written by hand and
    // pushed as if the host had sent it.
    tutorial::CityDataPB city;
    setObjectId(city.mutable_cityid(), cityMgr().id());
    for (const std::int64_t player : {4711, 4712}) {
        auto* const guests = city.mutable_embassydata()->add_embassydetaillist();
        guests->set_playerid(playerMgr().GetPlayerid());
        guests->set_targetplayerid(player);
        guests->set_isarrived(true);
        auto* const soldiers = guests->add_troopdatalist();
        soldiers->set_troopid(spearman);
        soldiers->set_lv(1);
        // The numbers come from the friends' ids, 11 men with 4711 and 12 with 4712, so a mixed-up
        // row shows the wrong count.
        soldiers->set_count(player - 4700);
    }
    std::int64_t called = 0;
    // The handler has to be in place before the tap on the recall button. It only notes whom the
    // request names and sends nothing back itself.
    game.server.on<tutorial::RequestReinforceRecallPB>(CTS_EMBASSY_CALLBACK_ARMY, [&](const auto& wish) { called = wish.playerid(); });
    game.server.push(CMD_CITY_MODULE, answerOf(CTS_REQUEST_EMBASSY_LIST), city);
    game.open("ArmyListController");
    CHECK_FALSE(game.shows("lab_tip"));
    CHECK(game.shows("row_-4711"));
    game.tap("row_-4712/btn_army");
    game.wait(500ms);
    CHECK(game.text("troop_80000/lab_count").find("12") != std::string::npos);
    game.back();
    game.tap("row_-4712/btn_back");
    game.wait(500ms);
    // In the list `playerid` is the owner of the soldiers, but in this request it is the friend
    // with whom they stand.
    CHECK(called == 4712);
}

TEST_CASE("a newcomer leads three kinds of soldiers within his first hour")
{
    TestGame game(TestGame::Start::LoggedIn, FirstCity::New);
    auto& city = cityMgr();
    auto& barracks = barracksMgr();
    const auto level = [&](int kind) { return city.GetCurrentCityItem()->GetBuildingLevel(kind).lv; };
    const auto raise = [&](int kind) {
        const int before = level(kind);
        // Whatever is built from nothing goes to this one place, so only one of the kinds passed
        // in may start at level zero.
        constexpr int place = 1012;
        if (before == 0)
            city.CreateBuilding(kind, place, ProductionMode::PM_Resources);
        else
            city.UpgradeBuilding({kind, 1}, ProductionMode::PM_Resources);
        // Time advances by the minute until the level rises. A building that takes more than ten
        // fails the `REQUIRE` and doesn't hold up the test forever.
        for (int minutes = 0; minutes < 10 && level(kind) == before; ++minutes)
            game.advance(1min);
        CAPTURE(kind);
        REQUIRE(level(kind) == before + 1);
    };
    const auto begin = engine::scheduler().now();
    raise(Build_Cate::Build_Barrack);
    // Levels rise in rounds, with the castle first in each. The barracks, already at 1, go to 2
    // and then to 3, and whatever has reached the round's level is passed over.
    for (int next = 2; next <= 3; ++next)
        for (const int kind : {Build_Cate::Build_Castle, Build_Cate::Build_Barrack, Build_Cate::Build_Wall})
            if (level(kind) < next)
                raise(kind);
    for (const int kind : {80000, 80001, 80002}) {
        barracks.ProductTroop(kind, 20, ProductionMode::PM_Resources);
        // The three batches take nine minutes of the hour, which leaves the buildings less than
        // 51.
        game.advance(3min);
        CHECK(barracks.GetIdleTroopCount(kind) >= 20);
    }
    CHECK(engine::scheduler().now() - begin < 1h);
}

TEST_CASE("a task about soldiers is advised when they can be trained, and leads to their training")
{
    Army game;
    game.give(objectCateID::FOOD, 100'000);
    const TaskTarget task{.targetClass = TaskClass::PRODUCE_ARMY, .object = spearman, .targetNum = 50};
    CHECK(TaskLogic::canBegin(task));
    const Way way = TaskWay::to(task);
    // The size is checked first because the steps are read by index below. Opening the barracks
    // directly stands for the first three; only the last two are tapped or tested.
    REQUIRE(way.size() == 5);
    game.enter(Build_Cate::Build_Barrack);
    game.tap(way[3]);
    game.wait(500ms);
    CHECK(game.mayTap(way[4]));
}
