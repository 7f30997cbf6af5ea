#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/Neighbours.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/main/MainLayer.h"
#include "host/core/Goods.h"
#include "host/world/World.h"
#include "tests/game/TestScreen.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

BlockPtr nearestFarm()
{
    auto& map = gModuleMgr.sharedMgr<WorldMapMgr>();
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
    auto& map = gModuleMgr.sharedMgr<WorldMapMgr>();
    auto& armies = gModuleMgr.sharedMgr<ArmyMgr>();
    const BlockPtr farm = nearestFarm();
    REQUIRE(farm);
    const Tile tile{farm->GetPoint()};

    game.tap("btn_home");
    game.wait(3s);
    gMainLayer->gotoWorldMapPos(farm->GetPoint());
    game.wait(1s);
    game.tap("field_357_" + std::to_string(tile.x) + "_" + std::to_string(tile.y));
    game.wait(1s);
    game.tap("resource_info/btn_occupied");
    game.wait(1s);
    game.tap("battle_prepare_page/btn_all");
    game.tap("battle_prepare_page/btn_march");
    game.wait(1s);
    CHECK_FALSE(game.shows("battle_prepare_page"));
    REQUIRE(armies.armiesOut() == 1);
    REQUIRE(map.GetArmyList().size() == 1);
    CHECK(map.GetArmyList().front().peopleCount > 1000);
    CHECK(QueueLogic::GetBattleTimeQueue().size() == 1);
    CHECK(game.tree().find("march_plate") != std::string::npos);

    game.wait(std::chrono::seconds{distance(tile, Tile{*map.GetCurrentCityPoint()}) * WholeDefine::Base_Move_Time + 2});
    REQUIRE(map.GetPointData(tile));
    CHECK(map.GetPointData(tile)->data().gatherdata().armyinfo().playerid() == gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
    CHECK(map.GetArmyList().front().march->cate() == BattleQueue_Cate::BattleQueue_GatherResource);

    armies.ReqCallBackArmy(map.GetArmyList().front().march->armyinfo().armyid());
    game.wait(2min);
    CHECK(armies.armiesOut() == 0);
    CHECK(map.GetArmyList().empty());
}

TEST_CASE("a player joins an alliance, reinforces a friend, and calls his men back by leaving it")
{
    TestScreen game;
    game.wait(3s);
    CHECK(neighbours.allianceID() == 0);
    functionCommon::openListed("AllianceCreateController");
    game.wait(1s);
    game.tap("btn_start");
    game.wait(1s);
    game.tap("row_1900001/btn_act_1");
    game.wait(5s);
    REQUIRE(neighbours.allianceID() == 1'900'001);

    functionCommon::popToMain();
    game.tap("btn_home");
    game.wait(3s);
    gMainLayer->gotoWorldMapPos(Tile{1, 189, 72}.point());  // Jory Dunn
    game.wait(2s);
    game.tap("place_189_72");
    game.wait(1s);
    game.tap("city_info/btn_save");
    game.wait(1s);
    game.tap("battle_prepare_page/btn_march");
    game.wait(1s);
    CHECK(gModuleMgr.sharedMgr<ArmyMgr>().armiesOut() == 1);
    game.wait(3min);
    CHECK(gModuleMgr.sharedMgr<ArmyMgr>().armiesOut() == 0);
    CHECK(gModuleMgr.sharedMgr<EmbassyMgr>().GetHelpdefenseData().size() == 1);

    gModuleMgr.sharedMgr<AllianceBaseMgr>().Quit();
    game.wait(3min);
    CHECK(neighbours.allianceID() == 0);
    CHECK(gModuleMgr.sharedMgr<EmbassyMgr>().GetHelpdefenseData().empty());
    CHECK(gModuleMgr.sharedMgr<ArmyMgr>().armiesOut() == 0);
}

TEST_CASE("a rally that nobody joins sets out alone, and its men come home")
{
    TestScreen game;
    game.wait(3s);
    gModuleMgr.sharedMgr<AllianceBaseMgr>().ApplyAlliance(1'900'001);
    game.wait(5s);
    game.tap("btn_home");
    game.wait(3s);
    gMainLayer->gotoWorldMapPos(Tile{1, 178, 59}.point());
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
    game.wait(2s);
    CHECK_FALSE(game.shows("battle_prepare_page"));
    CHECK(gModuleMgr.sharedMgr<ArmyMgr>().armiesOut() == 1);
    game.wait(20min);
    CHECK(gModuleMgr.sharedMgr<ArmyMgr>().armiesOut() == 0);
}
