/*
 * Plays the marches of armies from the player's side: gathering, reinforcing, rallies, goods sent
 * by friends, line-ups and the search for targets. Most steps go through buttons found by name,
 * while onHost changes the host's data directly to set up what other players or the passing of
 * time would bring about. The client learns of such changes by news from the host, or by comeAnew
 * where a table was written behind its back, so the waits in between belong to the checks. Cases
 * with friends begin with joinFriends, which gives the player an alliance and the houses it needs.
 */
#include "app/config/DescriptionLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/march/MarchController.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/march/GoodsRequestMgr.h"
#include "app/models/march/WarMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/main/MainLayer.h"
#include "app/views/task/TaskPanel.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"
#include "host/buff/Buffs.h"
#include "host/city/HostCity.h"
#include "host/core/Goods.h"
#include "host/march/Rallies.h"
#include "host/troop/Troops.h"
#include "host/world/World.h"
#include "tests/game/TestScreen.h"
#include "tests/world/Friends.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <sstream>

using namespace std::chrono_literals;

namespace {

// Looks only through the blocks the client already knows, so callers wait after the start before
// they ask. The result is null if no field of food is known; of two fields equally far away the
// first one found stays.
BlockPtr nearestFarm()
{
    auto& map = worldMapMgr();
    const Tile home{*map.GetCurrentCityPoint()};
    BlockPtr best;
    for (const auto& [tile, block] : map.mapdata())
        if (block->GetBlockCate() == MapBlockCate::Block_Resources && block->GetLastResource().key() == objectCateID::FOOD &&
            (!best || distance(tile, home) < distance(Tile{best->GetPoint()}, home)))
            best = block;
    return best;
}

}

TEST_CASE("a player sends soldiers to a field, sees them gather, and has the harvest in his city")
{
    TestScreen game;
    game.wait(5s);
    auto& map = worldMapMgr();
    auto& armies = armyMgr();
    const BlockPtr farm = nearestFarm();
    REQUIRE(farm);
    const Tile tile{farm->GetPoint()};

    constexpr int gatherFood = 60612;
    goToTask(gatherFood);  // his castle is too high for a hand, but he comes to the field
    game.wait(4s);
    // The map must have moved to this very field before it can be tapped by a name that holds its
    // place.
    CHECK(game.text("lab_pos").find("X " + std::to_string(tile.x)) != std::string::npos);
    game.tap("field_357_" + std::to_string(tile.x) + "_" + std::to_string(tile.y));
    game.wait(1s);
    game.tap("resource_info/btn_occupied");
    game.wait(1s);
    game.tap("battle_prepare_page/btn_all");
    game.tap("battle_prepare_page/btn_march");
    game.wait(1s);
    CHECK_FALSE(game.shows("battle_prepare_page"));
    // Must hold before front() is called on the list below.
    REQUIRE(armies.armiesOut() == 1);
    REQUIRE(map.GetArmyList().size() == 1);
    CHECK(map.GetArmyList().front().peopleCount > 1000);
    CHECK(QueueLogic::GetBattleTimeQueue().size() == 1);
    game.tap("btn_my");
    game.wait(1s);
    game.tap("march_plate");
    CHECK(game.shows("march_info"));
    game.back();

    // The way takes Base_Move_Time seconds for each tile; the 2 s on top leave room for the news
    // of the arrival. For a field 3 tiles away that is three times Base_Move_Time plus 2.
    game.wait(std::chrono::seconds{distance(tile, Tile{*map.GetCurrentCityPoint()}) * WholeDefine::Base_Move_Time + 2});
    REQUIRE(map.GetPointData(tile));
    // On arrival the army shows up in the field's own data, and its entry in the list of armies
    // turns from a march into gathering.
    CHECK(map.GetPointData(tile)->data().gatherdata().armyinfo().playerid() == playerMgr().GetPlayerid());
    CHECK(map.GetArmyList().front().march->cate() == BattleQueue_Cate::BattleQueue_GatherResource);

    // Men who fall where they stand are missed at once.
    const std::int64_t army = map.GetArmyList().front().march->armyinfo().armyid(), men = armies.GetArmyTroopCount(army);
    // Takes 100 men of the first kind in the army. No wait follows, so the client has to know of
    // the loss as soon as onHost returns.
    game.onHost([army](Request& request) {
        const auto [kind, count] = *troops::in(request, troops::away(army)).begin();
        troops::starve(request, {{kind, 100}}, troops::away(army));
    });
    CHECK(armies.GetArmyTroopCount(army) == men - 100);

    armies.ReqCallBackArmy(army);
    // Covers the way home, after which the army must be gone both from the count and from the map.
    game.wait(2min);
    CHECK(armies.armiesOut() == 0);
    CHECK(map.GetArmyList().empty());
}

TEST_CASE("armies that set out together hide none of their countdowns on the map")
{
    TestScreen game;
    game.wait(3s);
    game.tap("btn_home");
    game.wait(3s);
    const Tile home{*worldMapMgr().GetCurrentCityPoint()};
    tutorial::MapDataPB news;
    // Takes the true block of the home tile as a base, so that the news below differs from what
    // the client knows only by its marches.
    game.onHost([&](Request& request) { *news.add_blockdata() = world::blocks(request, {home, home}).front(); });
    // Three marches share one end and lie one tile apart at the other, and each has 99 of 100 s
    // left. Their plates would therefore fall close together if nothing kept them apart.
    for (const int friends : {1, 2, 3}) {
        auto& march = *news.mutable_blockdata(0)->add_battlelist();
        march.set_queueid(friends);
        march.set_cate(BattleQueue_Cate::BattleQueue_BackCity);
        *march.mutable_out() = home.point();
        *march.mutable_target() = Tile{home.kingdom, home.x - 4, home.y + friends}.point();
        // Each army belongs to a different lord, and none to the player.
        march.mutable_armyinfo()->set_playerid(playerMgr().GetPlayerid() + friends);
        march.mutable_timeinfo()->set_interval(100);
        march.mutable_timeinfo()->set_remaining(99);
    }
    game.server.push(CMD_WORLD_MAP_MODULE, STC_UPDATE_MAPDATA, news);
    game.wait(1s);
    std::vector<float> tops;
    std::istringstream tree{game.tree()};
    // The tree is read word by word, and the two numbers after the name of a plate are its left
    // and top. If they can't be read, the stream fails and the loop ends.
    for (std::string word; tree >> word;)
        if (float left = 0, top = 0; word == "march_plate" && tree >> left >> top)
            tops.push_back(top);
    REQUIRE(tops.size() == 3);
    // The order in the tree says nothing about the place on the screen, so only sorted values give
    // the gaps between neighbours. Tops of 100, 160 and 220 would pass with gaps of 60; 100 and
    // 140 would not.
    std::ranges::sort(tops);
    CHECK(tops[1] - tops[0] > 50);
    CHECK(tops[2] - tops[1] > 50);
}

TEST_CASE("the map tells who has a title of the throne, and who has come from another kingdom")
{
    TestScreen game;
    game.wait(3s);
    game.tap("btn_home");
    game.wait(3s);
    const Tile tile{1, 189, 72};
    // The city's block is known to the client only after the map has gone there.
    gMainLayer->gotoWorldMapPos(tile.point());
    game.wait(2s);
    const BlockPtr city = worldMapMgr().GetPointData(tile);
    REQUIRE(city);
    // Changes what the client knows of the lord and leaves the host alone, so the map has to
    // redraw on the client's own event.
    otherMgr().updatePlayerData(
        [](tutorial::NotityPlayerPB& lord) {
            lord.set_thronetitleid(901);
            lord.set_kingdom(7);
        },
        city->ownerID());
    game.wait(1s);
    CHECK(game.text("map_title/lab_title") == DescriptionLT::GetName(901));
    // The quotation mark in front ties the match to the beginning of a text, so a kingdom such as
    // 17 wouldn't be taken for 7.
    CHECK(game.tree().find("\"7 (") != std::string::npos);
}

TEST_CASE("a player joins an alliance, reinforces a friend, and calls his men back by leaving it")
{
    TestScreen game;
    game.wait(3s);
    // The case starts without an alliance; otherwise the same button would lead elsewhere, as is
    // checked after joining.
    CHECK(ownAlliance::id() == 0);
    game.tap("btn_home");
    game.wait(3s);
    game.tap("panel_small_map");  // of friends
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(1s);
    game.tap("btn_start");
    game.wait(1s);
    game.tap("row_1900001/btn_act_1");
    game.wait(5s);
    REQUIRE(ownAlliance::id() == 1'900'001);

    functionCommon::popToMain();
    game.tap("panel_small_map");
    game.wait(1s);
    CHECK(game.shows("btn_zones"));
    game.back();
    gMainLayer->gotoWorldMapPos(Tile{1, 189, 72}.point());  // Jory Dunn
    game.wait(2s);
    // Needs the map on top with the friend's city in view, and comes back to the map at its end.
    // Its count of exactly one army also shows that no earlier one is still out.
    const auto reinforce = [&game] {
        game.tap("place_189_72");
        game.wait(1s);
        game.tap("city_info/btn_save");
        game.wait(1s);
        game.tap("battle_prepare_page/btn_march");
        game.wait(1s);
        CHECK(armyMgr().armiesOut() == 1);
        game.back();
    };
    // Whoever is called back on his way can be sent again.
    game.give(SpecialItem::TOWN_PORTIAL, 1);
    reinforce();
    armyMgr().ReqCallBackArmy(worldMapMgr().GetArmyList().front().march->armyinfo().armyid());
    // The men called back need this time to get home; only then does the second reinforce() find
    // them ready and the count at one.
    game.wait(1min);
    reinforce();
    game.wait(3min);
    // Men who have arrived no longer count as out; they are found among the embassy's data
    // instead.
    CHECK(armyMgr().armiesOut() == 0);
    CHECK(embassyMgr().GetHelpdefenseData().size() == 1);

    // Others gather against that friend: the hall of war knows that the player's men stand there already.
    game.onHost([](Request& request) {
        const Request enemy = request.about(people::playersOfServer + people::firstLord + 17);  // of the second alliance
        const Tile home = world::cityOf(enemy);
        // Writes a rally against the friend straight into the table, with 77 as its number, which
        // names its row in the hall below. It is due to set out in an hour, far beyond the end of
        // this case, so it is still gathering when the page opens.
        request.db().run("INSERT INTO rally (id, player, kingdom, homeX, homeY, targetX, targetY, aim, lord, slots, timeID) "
                         "VALUES (77, ?, 1, ?, ?, 189, 72, ?, ?, 5, ?)",
                         enemy.player, home.x, home.y, int{MapBlockCate::Block_City}, world::find(request, {1, 189, 72})->player,
                         due::begin(enemy, HostDueKind::RallySetsOut, 1h, 77));
    });
    functionCommon::openListed("PalaceOfWarController");
    game.wait(1s);
    game.tap("btn_right");
    game.wait(1s);
    // With his men already in the target city, the player may only look at this rally, not join
    // it.
    CHECK(game.text("row_77/btn_act") == textOf("btn_tittle_look"));
    functionCommon::popToMain();

    // Fills the list of wanted goods first, so that finding it empty after leaving means
    // something.
    askFriends(game);
    CHECK_FALSE(goodsRequestMgr().GetAllMemberResList().empty());
    allianceBaseMgr().Quit();
    // The men first have to walk home before no army is out any more.
    game.wait(3min);
    CHECK(goodsRequestMgr().GetAllMemberResList().empty());
    CHECK(ownAlliance::id() == 0);
    CHECK(embassyMgr().GetHelpdefenseData().empty());
    CHECK(armyMgr().armiesOut() == 0);
}

TEST_CASE("whoever helps a friend keeps his peace, however far away that friend lives")
{
    TestScreen game;
    game.wait(3s);
    joinFriends(game);
    // The peace lasts an hour, so it can't run out by itself during the case.
    game.onHost([](Request& request) { buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, 1h); });
    game.open("AllianceSupportController");
    game.wait(1s);
    game.tap("row_1910004/btn_act_2");
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(1s);
    // After this single confirmation the choice of soldiers has to be open, with no further
    // question about the peace in between.
    CHECK(game.shows("battle_prepare_page"));
}

TEST_CASE("whoever has nobody to send against a lord keeps his peace")
{
    TestScreen game;
    game.wait(3s);
    game.onHost([](Request& request) { buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, 1h); });
    // A negative amount takes soldiers away, so afterwards no troop of any kind is idle at home.
    for (const auto& [troop, count] : barracksMgr().troopsIn(TroopState::Troop_Idle))
        game.give(troop, -static_cast<double>(count));
    game.wait(1s);
    MarchController::March({.point = Tile{1, 180, 59}.point()});
    game.wait(1s);
    // Instead of a choice of soldiers the player is led to his barracks. No army sets out, so the
    // peace must still be there.
    CHECK(game.shows("btn_to_barrack"));
    CHECK(buffMgr().GetBuff(PropertyAdditionID::WarFreeBuff));
}

TEST_CASE("friends join the player's rally, and he joins theirs from the hall of war")
{
    TestScreen game;
    game.wait(3s);
    joinFriends(game);
    // He picks with btn_all twice, once for their rally and once for his own, so there must be men
    // left after the first.
    game.give(80000, 20'000);
    auto& wars = warMgr();
    const auto armiesOut = [] { return armyMgr().armiesOut(); };

    functionCommon::openBuildingLayerByObjID(Build_Cate::Build_WarHalls);
    game.wait(2s);
    // A friend calls a rally once the player looks, and opening the hall is that look.
    REQUIRE(wars.GetDeclareList().size() == 1);
    const std::int64_t theirs = wars.GetDeclareList().front().declareID();
    game.tap("row_" + std::to_string(theirs) + "/btn_act");
    game.wait(1s);
    game.tap("btn_join");
    game.wait(1s);
    game.tap("battle_prepare_page/btn_all");
    game.tap("battle_prepare_page/btn_march");
    game.wait(2s);
    CHECK(armiesOut() == 1);
    // One army is the caller's, the other the player's.
    CHECK(wars.find(theirs)->data->armylist_size() == 2);

    game.tap("btn_home");
    game.wait(3s);
    gMainLayer->gotoWorldMapPos(Tile{1, 180, 59}.point());  // Poppy Grange
    game.wait(2s);
    game.tap("place_180_59");
    game.wait(1s);
    game.tap("city_info/btn_assembly");
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(1s);
    game.tap("battle_prepare_page/btn_all");
    game.tap("battle_prepare_page/btn_march");
    // Gives the friends time to join the player's new rally before its armies are counted.
    game.wait(12s);
    CHECK_FALSE(game.shows("battle_prepare_page"));
    REQUIRE(wars.GetDeclareList().size() == 2);
    // The player's own rally comes last in the list. Its 4 armies are his own and those of three
    // friends.
    CHECK(wars.GetDeclareList().back().data->armylist_size() == 4);
    // Runs on until both rallies are over and every army is home. The two conditions are then
    // checked one by one, so that a failure names the one that didn't hold.
    game.advanceUntil([&] { return armiesOut() == 0 && wars.GetDeclareList().empty(); });
    CHECK(armiesOut() == 0);
    CHECK(wars.GetDeclareList().empty());
}

TEST_CASE("the hall of war offers a place in a rally only to whom the rally's own page lets in")
{
    TestScreen game;
    game.wait(3s);
    joinFriends(game);
    // The card in the hall and the rally's own page have to agree: the card offers only a look,
    // and the page behind it gives the reason. It ends on the main page, so it can be called
    // again.
    const auto checkRefused = [&](const char* const reason) {
        game.open("PalaceOfWarController");
        CHECK(game.text("war_card/btn_act") == textOf("btn_tittle_look"));
        game.tap("war_card/btn_act");
        game.wait(1s);
        CHECK(game.text("lab_way") == textOf(reason));
        functionCommon::popToMain();
    };
    game.open("PalaceOfWarController");
    CHECK(game.text("war_card/btn_act") == textOf("alliance_join"));
    functionCommon::popToMain();
    // The caller's own army already fills the single place.
    game.onHost([](Request& request) { request.db().run("UPDATE rally SET slots = 1"); });
    checkRefused("rally_full");
    game.onHost([](Request& request) {
        // Opens the places again, so that the castle at level 4 is the only thing left that can
        // keep the player out.
        request.db().run("UPDATE rally SET slots = 5");
        request.db().run("UPDATE building SET lv = 4 WHERE player = ? AND kind = ?", request.player, int{Build_Cate::Build_Castle});
    });
    // The level was written into the table without any news to the client, which learns of it only
    // by entering the game again.
    game.comeAnew();
    checkRefused("tip_join_alliance_battle");
}

TEST_CASE("the choice of soldiers for a rally closes when the rally is called off")
{
    TestScreen game;
    game.wait(3s);
    joinFriends(game);
    game.open("PalaceOfWarController");
    game.tap("war_card/btn_act");
    game.wait(1s);
    game.tap("btn_join");
    game.wait(1s);
    REQUIRE(game.shows("battle_prepare_page"));
    // Only one rally exists in this case, so the query needs no condition. Without any rally,
    // value() throws and the case fails.
    const auto leader = [](Request& request) { return request.about(request.db().value<PlayerId>("SELECT player FROM rally").value()); };
    // News of a rally that still stands must leave the page open; only its end may close it.
    game.onHost([&](Request& request) { rallies::changed(request, *rallies::rallyOf(leader(request))); });
    game.wait(1s);
    CHECK(game.shows("battle_prepare_page"));  // somebody else has joined
    game.onHost([&](Request& request) { rallies::end(request, *rallies::rallyOf(leader(request)), false); });
    game.wait(2s);
    CHECK_FALSE(game.shows("battle_prepare_page"));
}

TEST_CASE("friends bring what the player asks for, and their research makes room in his embassy")
{
    TestScreen game;
    game.wait(3s);
    joinFriends(game);
    constexpr int moreGuests = 49221, level = 2;
    // Works out the expected room on the host: today's size plus 500 for each level of the
    // research, so 1000 more at level 2. The size is read before the row is written, or the gain
    // would be counted twice.
    const int room = game.onHost([&](Request& request) {
        const int today = BuildingLogic::GetMarchSize(HostCity{request}, Build_Cate::Build_Embassy);
        request.db().run("INSERT OR REPLACE INTO alliance_research (aid, technology, lv, exp) VALUES (?, ?, ?, 0)",
                         alliances::of(request.db(), request.player), moreGuests, level);
        return today + 500 * level;
    });
    functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Embassy);
    game.wait(2s);
    // No guest has come yet, so the first number is 0 and the second is the room with the research
    // included.
    CHECK(game.text("lab_num") == "0 / " + functionCommon::convertkDecimalStyle(room));
    game.back();
    game.wait(1s);
    functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Market);
    game.wait(2s);
    game.tap("btn_" + std::to_string(objectCateID::WOOD));
    game.tap("panel_own/btn_help");
    game.wait(1s);
    const auto wood = [] { return playerMgr().GetGoodsCount(objectCateID::WOOD); };
    // Keeps the count of this moment, while wood() asks anew on every call. The wait below
    // therefore ends once more than 40,000 have been added.
    const std::int64_t before = wood();
    CHECK(goodsRequestMgr().requestOf(playerMgr().GetPlayerid()));
    game.advanceUntil([&] { return wood() > before + 40'000; });
    CHECK(wood() > before + 40'000);
}

TEST_CASE("carts of a young city take what it has earned, and the page says why no more")
{
    TestScreen game;
    game.wait(5s);
    constexpr std::int64_t earned = 4321;
    // Both calls concern wood, but only the 4321 given by carry count as earned; the 100,000 given
    // by change stay in the city.
    game.onHost([](Request& request) {
        Goods{request}.change(objectCateID::WOOD, 100'000);
        Goods{request}.carry(objectCateID::WOOD, double(earned));
    });
    game.wait(1s);
    // What may be sent is all the wood less what the city keeps back.
    const std::int64_t may = playerMgr().GetGoodsCount(objectCateID::WOOD) - cityMgr().GetCurrentCityItem()->keptGoods(objectCateID::WOOD);
    CHECK(may >= earned);
    // Leaves up to 1000 for wood that comes in by itself meanwhile. If the 100,000 counted too,
    // the result would be far above this limit.
    CHECK(may < earned + 1000);
    game.open("MarketHelpController");
    CHECK(game.text("lab_about") == textOf("tip_errdefine_3143"));
    game.onHost([](Request& request) {
        // With a founding time of 0 and a castle at level 10 the city no longer counts as young,
        // so nothing is kept back.
        request.db().run("UPDATE player SET founded = 0 WHERE id = ?", request.player);
        request.db().run("UPDATE building SET lv = 10 WHERE player = ? AND kind = ?", request.player, int{Build_Cate::Build_Castle});
    });
    // Both tables were changed without telling the client, so it has to enter again before it is
    // asked.
    game.comeAnew();
    CHECK(cityMgr().GetCurrentCityItem()->keptGoods(objectCateID::WOOD) == 0);
}

TEST_CASE("a castle that was struck loads its carts slowly, and the march screen leads to its mending")
{
    TestScreen game;
    game.wait(5s);
    const BlockPtr farm = nearestFarm();
    REQUIRE(farm);
    // Leaves the march page open, so that its other labels can be read afterwards. Whoever calls
    // it again has to go back to the main page first.
    const auto load = [&] {
        MarchController::March({.point = farm->GetPoint()});
        game.wait(1s);
        game.tap("battle_prepare_page/btn_all");
        const std::string text = game.text("battle_prepare_page/lab_load");
        return text;
    };
    const std::string whole = load();
    // Without damage there is no second number beside the load.
    CHECK_FALSE(game.shows("lab_load_full"));
    functionCommon::popToMain();
    game.wait(1s);
    game.onHost([](Request& request) { city::slow(request, BuildingLogic::GetClastInfo(HostCity{request}).id, 0.25, 1h); });
    game.wait(1s);
    CHECK(load() != whole);
    CHECK(game.text("lab_load_full") == whole);  // crossed out beside it
    // A few seconds of the hour have passed by now, so the time left begins with 59 minutes.
    CHECK(game.text("lab_slow_time").find("00:59:") != std::string::npos);
    game.tap("btn_mend");
    game.wait(1s);
    CHECK_FALSE(game.shows("battle_prepare_page"));
}

TEST_CASE("a line-up whose men are all away can't be saved empty")
{
    TestScreen game;
    game.wait(5s);
    const BlockPtr farm = nearestFarm();
    REQUIRE(farm);
    static constexpr int spearman = 80000;
    // Stores the line-up without the page, so that it names spearmen whether or not they are at
    // home later.
    cityMgr().sendArmyConfig(1, 1, {{.troopID = spearman, .count = 100}});
    game.wait(1s);
    // Opens the page afresh each time, so that it shows the troops as they are now. On a line-up
    // it is btn_all that saves, and its state is read before the page is closed.
    const auto maySave = [&] {
        MarchController::March({.point = farm->GetPoint()});
        game.wait(1s);
        game.tap("btn_2");
        game.wait(1s);
        const bool isEnabled = dynamic_cast<engine::Button&>(game.find("battle_prepare_page/btn_all")).isEnabled();
        functionCommon::popToMain();
        game.wait(1s);
        return isEnabled;
    };
    CHECK(maySave());
    game.onHost([](Request& request) {
        // Moves every spearman at home out of reach. The line-up still names 100 of them, but none
        // is left to fill it.
        troops::move(request, {{spearman, troops::count(request, spearman)}}, troops::home, troops::hidden);
        troops::tell(request);
    });
    CHECK_FALSE(maySave());
}

TEST_CASE("a line-up says that it was saved, and whoever comes home keeps his place in it")
{
    TestScreen game;
    game.wait(5s);
    const BlockPtr farm = nearestFarm();
    REQUIRE(farm);
    static constexpr int spearman = 80000, outrider = 80002;
    // Both kinds must be at home, or their rows couldn't be filled and their order compared.
    game.onHost([](Request& request) { Goods{request}.gain({{spearman, 100}, {outrider, 100}}); });
    game.wait(1s);
    MarchController::March({.point = farm->GetPoint()});
    game.wait(1s);
    game.tap("btn_2");
    game.wait(1s);
    const auto hint = [&] { return dynamic_cast<engine::Label&>(game.find("battle_prepare_page/lab_hint")).text(); };
    const std::string before = hint();
    // Fills both rows first and saves last, since btn_all stores what the rows hold at that
    // moment.
    for (const char* const name : {"row_80000/btn_most", "row_80002/btn_most", "btn_all"}) {
        game.tap(name);
        game.wait(1s);
    }
    CHECK(hint() != before);

    // Moves the outriders, tells the client, and says whether their row still has the greater y of
    // the two. The page stays open all the while.
    const auto send = [&](troops::Place from, troops::Place to) {
        game.onHost([=](Request& request) {
            troops::move(request, {{outrider, 100}}, from, to);
            troops::tell(request);
        });
        game.wait(1s);
        return game.find("row_80002").worldBox().y > game.find("row_80000").worldBox().y;
    };
    // The order must hold both while the outriders are away and after they have come back.
    CHECK(send(troops::home, troops::hidden));
    CHECK(send(troops::hidden, troops::home));
}

TEST_CASE("nobody marches against monsters that another army has just beaten")
{
    TestScreen game;
    game.wait(5s);
    const auto& known = worldMapMgr().mapdata();
    // Any monsters will do, so the first ones in the client's map are taken.
    const auto monsters = std::ranges::find_if(known, [](const auto& entry) { return entry.second->GetBlockCate() == MapBlockCate::Block_Monster; });
    REQUIRE(monsters != known.end());
    // A copy, since the entry may vanish from the map once the monsters are taken away below.
    const Tile place = monsters->first;
    MarchController::March({.point = place.point()});
    game.wait(1s);
    game.tap("row_80000/btn_most");
    const auto mayMarch = [&] { return dynamic_cast<engine::Button&>(game.find("battle_prepare_page/btn_march")).isEnabled(); };
    CHECK(mayMarch());
    // Removes the monsters on the host as another army's victory would, while the player still has
    // his march page open.
    game.onHost([&](Request& request) { world::takeAway(request, *world::find(request, place)); });
    game.wait(1s);
    // The soldiers are still chosen, so it is the missing target that bars the march, and a
    // warning has to say so.
    CHECK_FALSE(mayMarch());
    CHECK_FALSE(game.text("lab_warning").empty());
}

TEST_CASE("the search shows its places on their land, and a tap on a row leads there before the window opens")
{
    TestScreen game;
    game.wait(5s);
    game.open("WorldMapSearchController");
    game.tap("btn_right");
    game.wait(2s);
    const auto& list = dynamic_cast<engine::ListView&>(game.find("map_search/list"));
    // The fourth row is used below, so the list must be long enough.
    REQUIRE(list.count() > 5);
    // The name is copied before the tap, as the list may be gone afterwards. From its first
    // underscore on it holds the place: "row_190_70" gives "_190_70".
    const std::string row = list.rows()[3]->name(), tile = row.substr(row.find('_'));
    game.tap(row);
    game.wait(1s);
    // Builds the same form from the key of each block, so that the tapped row can be matched with
    // a place on the map.
    const auto isThere = [&](const auto& entry) { return "_" + std::to_string(entry.first.x) + "_" + std::to_string(entry.first.y) == tile; };
    const auto block = std::ranges::find_if(worldMapMgr().mapdata(), isThere);
    REQUIRE(block != worldMapMgr().mapdata().end());
    // The picture's name holds the level of the monster; where the table has none, 1 is used.
    // Level 5 at the place above gives "monster_lv5_190_70".
    const int level = WorldMapLT::GetMLV(block->second->GetBlockID()).value_or(1);
    const engine::Vec2 monster = game.find("panel_land/monster_lv" + std::to_string(level) + tile).worldBox().middle();
    // Being in the tree isn't enough: the middle of the monster has to lie inside the visible
    // land.
    CHECK(game.find("panel_land").worldBox().contains(monster));
    CHECK(game.shows("btn_attack"));
}
