/*
 * Follows a city through the client's managers while a host answers: a bonus that runs out, a
 * building from payment to completion, and the advice on what to build next. The advice cases
 * share a pattern: they set the goods to an exact amount, bring the buildings into a known state,
 * and then ask TaskLogic. Giving a negative amount takes goods away, which is how a shortage is
 * made.
 */
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "tests/game/TestGame.h"

using namespace std::chrono_literals;

TEST_CASE("the altar strengthens the army for a while after an execution")
{
    TestGame game;
    // Asked afresh at each use, so the three readings show the value before, during and after the
    // bonus.
    const auto attack = [] { return buffMgr().GetAdditionPercentage(PropertyAdditionID::TroopAttack); };
    const double before = attack();
    tutorial::CityDataPB push;
    // The host pushes this once and says nothing when the time is up. The client has to end the
    // bonus by itself, and does so within the 61 seconds below.
    push.mutable_prisondata()->mutable_timeinfo()->set_remaining(60);
    game.server.push(CMD_CITY_MODULE, STC_UPDATE_PRISON_DATA, push);
    game.advance(100ms);
    CHECK(attack() > before);
    game.advance(61s);
    // The comparison is exact, so the bonus has to be gone entirely, without a rounding rest.
    CHECK(attack() == before);
}

TEST_CASE("a building is paid at once, counts down, and stands by itself")
{
    TestGame game{TestGame::Start::LoggedIn, FirstCity::New};
    auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    auto& player = playerMgr();
    const CityItem& city = *cityMgr.GetCurrentCityItem();
    const auto wood = player.GetGoodsCount(objectCateID::WOOD);
    std::vector<OperateType> queueNews;
    // CheckQueue is true when the queue is free: false while ADD is told, true when REMOVE is. The
    // queue must therefore be changed before its event goes out. News of other queues is left
    // aside.
    const auto listener = timeQueueMgr().addModuleEventListener([&](const QueueEvent& event) {
        if (event.queueType != QueueType::BuildingProQue)
            return;
        queueNews.push_back(event.type);
            // Who hears the news finds the queue as it is told.
        CHECK(QueueLogic::CheckQueue(QueueType::BuildingProQue) == (event.type == OperateType::REMOVE));
    });
    constexpr int emptyBlock = 1012;

    cityMgr.CreateBuilding(Build_Cate::Build_Barrack, emptyBlock, ProductionMode::PM_Resources);
    game.advance(100ms);
    REQUIRE(city.onTag(emptyBlock));
    // Taken from the running building, so the test holds whatever duration the tables give.
    const std::chrono::seconds remaining{city.onTag(emptyBlock)->timeInfo()->remaining()};
    CHECK(remaining > 1s);
    CHECK(player.GetGoodsCount(objectCateID::WOOD) < wood);
    CHECK(QueueLogic::GetBuildingTimeQueue().size() == 1);

    // One second before the end the building still has level 0; two seconds later the end has
    // passed and it stands at level 1, with no further call.
    game.advance(remaining - 1s);
    CHECK(city.onTag(emptyBlock)->lv() == 0);
    game.advance(2s);
    CHECK(city.onTag(emptyBlock)->lv() == 1);
    CHECK(QueueLogic::GetBuildingTimeQueue().empty());
    // One event for the start and one for the end; a repeated or missing one fails here.
    CHECK(queueNews == std::vector{OperateType::ADD, OperateType::REMOVE});
}

TEST_CASE("the castle is advised when what it lacks lies in crates, and lesser buildings wait for the store")
{
    TestGame game;
    constexpr int foodCrate = 90200;
    // Asks about the next level of a building, the present one plus one, as a task target would.
    const auto mayBegin = [](int kind) {
        const int next = BuildingLogic::GetBuildingLevel(*cityMgr().GetCurrentCityItem(), kind) + 1;
        return TaskLogic::canBegin({.targetClass = TaskClass::EVENT_LEVEL, .object = kind, .targetNum = next});
    };
    for (const int resource : {objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE})
        game.give(resource, 100'000);
    // Takes exactly the food there is. The other three goods are plentiful, so food is the one
    // thing lacking.
    game.give(objectCateID::FOOD, -double(playerMgr().GetGoodsCount(objectCateID::FOOD)));
    CHECK_FALSE(mayBegin(Build_Cate::Build_Castle));
    game.give(foodCrate, 20);
    // Crates that could be opened count for the castle. The storehouse needs the goods themselves,
    // so the same twenty crates don't help it.
    CHECK(mayBegin(Build_Cate::Build_Castle));
    CHECK_FALSE(mayBegin(Build_Cate::Build_Storehouse));
}

TEST_CASE("whoever lacks goods is advised to save for what his castle allows")
{
    TestGame game;
    const CityItem& city = *cityMgr().GetCurrentCityItem();
    const int castle = BuildingLogic::GetBuildingLevel(city, Build_Cate::Build_Castle);
    // Lifts these buildings to the castle's level straight in the host's table; the client learns
    // of it during the next second.
    game.onHost([&](Request& request) { request.db().run("UPDATE building SET lv = ? WHERE player = ? AND kind > 20000", castle, request.player); });
    game.advance(1s);
    constexpr std::array goods{objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE};
    for (const int resource : goods)
        game.give(resource, 1'000'000);
    cityMgr().UpgradeBuilding({Build_Cate::Build_Castle, 1}, ProductionMode::PM_Resources);
    game.advance(1s);
    // Emptied only after the castle's upgrade has been paid for, as it couldn't begin otherwise.
    for (const int resource : goods)
        game.give(resource, -double(playerMgr().GetGoodsCount(resource)));
    const TaskRow* const task = TaskLogic::GetTodoBuildTask();
    REQUIRE(task);
    const TaskTarget& target = task->Target.front();
    const BuildingItem* const building = city.GetBuildingLessThanLv(target.object, int(target.targetNum));
    REQUIRE(building);
    // ResourceLack must be the reason given: a building held back by anything else would be
    // useless to save for.
    CHECK(BuildingLogic::IsCanUpgradeBuilding(city, building->id()).state == OperateState::ResourceLack);
}

TEST_CASE("what is being raised already isn't advised")
{
    TestGame game;
    CityMgr& cities = cityMgr();
    const auto take = [&](double sign) { game.give(objectCateID::FOOD, sign * 1'000'000); };
    // Sets the food to exactly 1,000,000, so that taking a million leaves none and giving it back
    // restores the amount.
    game.give(objectCateID::FOOD, 1'000'000 - double(playerMgr().GetGoodsCount(objectCateID::FOOD)));
    take(-1);
    // Remembers which task is advised when food is short, as the row itself, so that it can be
    // compared by address later.
    const TaskRow* const lacking = TaskLogic::GetTodoBuildTask();
    REQUIRE(lacking);
    const TaskTarget& target = lacking->Target.front();
    const BuildingItem* const building = cities.GetCurrentCityItem()->GetBuildingLessThanLv(target.object, int(target.targetNum));
    REQUIRE(building);
    take(+1);
    // Begins the very building that was advised.
    cities.UpgradeBuilding(building->id(), ProductionMode::PM_Resources);
    game.advance(1s);
    REQUIRE(QueueLogic::GetBuildingTimeQueue().size() == 1);
    // Without food again the situation is as it was at the first question, except that the
    // building is now in the queue. Only that may change the advice.
    game.give(objectCateID::FOOD, -double(playerMgr().GetGoodsCount(objectCateID::FOOD)));
    CHECK(TaskLogic::GetTodoBuildTask() != lacking);
    CHECK(TaskLogic::GetRecommendTask() != lacking);
}

TEST_CASE("the question for the city's buildings reaches the host, whose answer leaves them as they are")
{
    TestGame game;
    auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    const int castle = cityMgr.GetBuildCastleLv();
    cityMgr.sendBuildingData();
    game.advance(1s);
    CHECK(cityMgr.GetBuildCastleLv() == castle);
    int questions = 0;
    // The check above would also pass if no question were ever sent. Counting it at the server
    // shows that sendBuildingData really asks, and asks once.
    game.server.on<tutorial::BuildingDataPB>(CTS_BUILDING_DATA, [&](const auto&) { ++questions; });
    cityMgr.sendBuildingData();
    game.advance(1s);
    CHECK(questions == 1);
}
