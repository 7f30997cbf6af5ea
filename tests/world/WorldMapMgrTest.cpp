/*
 * Checks what the client knows of the world map and what it reckons from it. Most cases start a
 * game, let time pass so that host and client can talk, and then ask the managers directly. News
 * reaches the map in two ways: the host is changed and tells the client, or a test hands a message
 * straight to worldMapMgr(). Listeners on gViewEvent record what views would hear. The last two
 * cases need no talk with the host and look only at names.
 */
#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/logic/world/FirstKingdoms.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/models/world/NearbyMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "host/core/Due.h"
#include "host/world/World.h"
#include "tests/game/TestGame.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

// Filters all known tiles by category, in the order of the map. The result is empty if there are
// none, so a caller who takes front() relies on a match.
std::vector<BlockPtr> known(int cate)
{
    std::vector<BlockPtr> blocks;
    for (const auto& [tile, block] : worldMapMgr().mapdata())
        if (block->GetBlockCate() == cate)
            blocks.push_back(block);
    return blocks;
}

}

TEST_CASE("the map around the city is known after the login, with whoever lives there")
{
    TestGame game;
    game.advance(3s);
    const auto home = worldMapMgr().GetCurrentCityPoint();
    // REQUIRE ends the case here, since the next line dereferences the point.
    REQUIRE(home);
    const BlockPtr city = worldMapMgr().GetPointData(*home);
    REQUIRE(city);
    CHECK(city->GetBlockCate() == MapBlockCate::Block_City);
    REQUIRE(city->GetCityData());
    CHECK(worldMapMgr().mapdata().size() >= 25 * 25);
    CHECK(known(MapBlockCate::Block_Monster).size() >= 11);

    // Both searches go out before the one wait, so their answers arrive within the same second.
    nearbyMgr().searchAroundMonster(*home, NearbyMgr::Asker::Game);
    nearbyMgr().sendReqAroundResource(*home, NearbyMgr::Asker::Game);
    game.advance(1s);
    REQUIRE(nearbyMgr().getMonsterList().size() >= 11);
    CHECK(nearbyMgr().getResourceList(objectCateID::FOOD).size() == 5);
    // Only the two ends of the list are compared: the nearest in time must not come after the
    // farthest.
    CHECK(nearbyMgr().getMonsterList().front().time <= nearbyMgr().getMonsterList().back().time);
}

TEST_CASE("a view hears which tiles have changed, and once when everything is in place")
{
    TestGame game;
    game.advance(3s);
    std::vector<Tile> changed;
    int complete = 0;
    // Declared after the two locals that it writes to, so it is destroyed before them.
    const auto listener = gViewEvent.addEventListener<event_worldmap_data>([&](const event_worldmap_data& news) {
        for (const auto& point : news.pointList)
            changed.push_back(Tile{point});
        // Counts the news that carries the flag for a complete map; the check below wants exactly
        // one.
        complete += news.push_state;
    });
    const BlockPtr monster = known(MapBlockCate::Block_Monster).front();
    const Tile tile{monster->GetPoint()};
    // The change is made on the host alone, so the client can learn of it only through news.
    game.onHost([&](Request& request) { world::clear(request, tile); });
    game.advance(1s);
    CHECK(changed == std::vector{tile});
    CHECK(complete == 1);
    CHECK(worldMapMgr().GetPointData(tile)->isIdle());
}

TEST_CASE("enemies who gather or march against the city are seen coming, and friends aren't taken for them")
{
    TestGame game;
    game.advance(3s);
    const auto home = worldMapMgr().GetPointData(*worldMapMgr().GetCurrentCityPoint());
    // A copy that grows: each call of tell() adds a march, and the earlier ones are sent along
    // again.
    tutorial::BlockDataPB city = home->data();
    // The list must be a field of city, because city is what goes into the message. The march is
    // added before the copy is made.
    const auto tell = [&](google::protobuf::RepeatedPtrField<tutorial::BattleQueuePB>& list, int cate, int seconds) {
        auto& march = *list.Add();
        march.set_cate(cate);
        march.mutable_timeinfo()->set_remaining(seconds);
        march.mutable_timeinfo()->set_interval(seconds);
        tutorial::MapDataPB news;
        *news.add_blockdata() = city;
        worldMapMgr().take(news);
        game.advance(500ms);
        return worldMapMgr().comingEnemies();
    };
    // Help is on the same list as attacks, so only its category keeps it from being taken for an
    // enemy.
    CHECK_FALSE(tell(*city.mutable_atklist(), BattleQueue_Cate::BattleQueue_Help, 20));
    const auto gathering = tell(*city.mutable_bedeclarelist(), BattleQueue_Cate::BattleQueue_AllianceBattle, 600);
    REQUIRE(gathering);
    CHECK_FALSE(gathering->isOut);
    game.advance(5min);
    // Of 600 seconds, 300 and the half second inside tell() have passed, so about 299.5 are left.
    CHECK(worldMapMgr().comingEnemies()->left <= 300);
    // The gathering is still in the message with 600 seconds, less than the 700 of this march. The
    // march must be reported all the same: who is already out goes before who still gathers.
    const auto marching = tell(*city.mutable_atklist(), BattleQueue_Cate::BattleQueue_Battle, 700);
    REQUIRE(marching);
    CHECK(marching->isOut);
}

TEST_CASE("what lies far from where the player looks is forgotten, but for the throne")
{
    TestGame game;
    game.advance(3s);
    // First a look at the middle, so that the throne sites and some monsters are known before the
    // player looks elsewhere.
    worldMapMgr().SetCenterPoint(Tile{1, 175, 175}.point());
    game.advance(3s);
    CHECK(worldMapMgr().getAllThornePoint().size() == 5);
    CHECK_FALSE(known(MapBlockCate::Block_Monster).empty());
    worldMapMgr().SetCenterPoint(Tile{1, 30, 300}.point());
    game.advance(3s);
    worldMapMgr().ClearBlockData();
    CHECK(known(MapBlockCate::Block_Throne).size() == 1);
    // What remains is either marked to be kept or less than two screens away, measured along x
    // only. The extra parentheses are needed because doctest can't take an || apart.
    for (const auto& [tile, block] : worldMapMgr().mapdata())
        CHECK((block->isSave || std::abs(tile.x - 30) < 2 * WholeDefine::ScreenX));
}

TEST_CASE("an army walks so long as host and client reckon, and not too far")
{
    TestGame game{TestGame::Start::LoggedIn, FirstCity::New};
    game.advance(3s);
    const Tile home{*worldMapMgr().GetCurrentCityPoint()};
    // Three tiles across and four down count as 7 steps, not as the straight line of 5.
    CHECK(BattleLogic::GetMoveTime({}, Tile{1, home.x + 3, home.y + 4}.point(), BattleQueue_Cate::BattleQueue_Battle) ==
          doctest::Approx(7 * WholeDefine::Base_Move_Time));
    // The way to one's own tile takes 1 and not 0.
    CHECK(BattleLogic::GetMoveTime({}, home.point(), BattleQueue_Cate::BattleQueue_Battle) == 1);
    CHECK_FALSE(BattleLogic::CheckCanBattle(Tile{1, 0, 350}.point(), BattleQueue_Cate::BattleQueue_Battle).allowed);
}

TEST_CASE("the host tells who has come over from another kingdom")
{
    TestGame game;
    game.advance(1s);
    const std::int64_t player = playerMgr().GetPlayerid();
    std::vector<bool> answers;
    const auto ears = gViewEvent.addEventListener<event_is_cross_player>([&](const event_is_cross_player& answer) {
        CHECK(answer.player == player);
        answers.push_back(answer.isCross);
    });
    crossServerMgr().reqPlayerIsCross(player);
    game.advance(1s);
    // This is all that changes between the two questions. The due runs for an hour, so it is still
    // open when the second answer is given a second later.
    game.onHost([](Request& request) { due::begin(request, HostDueKind::GuestGoesHome, 1h); });
    crossServerMgr().reqPlayerIsCross(player);
    game.advance(1s);
    CHECK(answers == std::vector{false, true});
}

TEST_CASE("a city that nobody has named is called by its lord")
{
    const TestGame game;
    // A name that was given wins. What read() returns for this city's key counts as no name, just
    // as an empty one does, and the lord's name steps in.
    CHECK(firstNames::cityOf(1000003, "Anna", "Elmhold") == "Elmhold");
    CHECK(firstNames::cityOf(1000003, "Anna", firstNames::read("City.1000003")) == "Anna");
    CHECK(firstNames::cityOf(1000003, "Anna", "") == "Anna");
}

TEST_CASE("kingdoms and teams that nobody has named are called by their names in the player's language")
{
    const TestGame game;
    setLocale("zh_cn");
    CHECK(ServerMgr::readKingdom("Wenmark") == "温马克");
    // A name that isn't among the first ones comes back unchanged, as does a key without a text,
    // like Team.1.99 below.
    CHECK(ServerMgr::readKingdom("Anna's Land") == "Anna's Land");
    CHECK(firstNames::read("Team.1.2") == "磨坊巷快刀队");
    CHECK(firstNames::read("Team.1.99") == "Team.1.99");
    setLocale("en_us");
    // In English each first kingdom reads as itself, so the stored name is also the English one.
    for (const auto& kingdom : firstKingdoms)
        CHECK(ServerMgr::readKingdom(std::string{kingdom}) == kingdom);
}
