#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/general/TimeQueueMgr.h"
#include "tests/game/TestGame.h"

using namespace std::chrono_literals;

TEST_CASE("an upgrade is paid at once, counts down, and ends by itself")
{
    TestGame game{TestGame::Start::LoggedIn, FirstCity::New};
    auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    auto& player = gModuleMgr.sharedMgr<PlayerMgr>();
    const CityItem& city = *cityMgr.GetCurrentCityItem();
    const auto wood = player.GetGoodsCount(objectCateID::WOOD);
    const auto buildings = city.all();
    const auto ready = std::ranges::find_if(buildings, [&](const BuildingItem* building) {
        return building->blockState() == BlockState::Normal_State
            && BuildingLogic::IsCanUpgradeBuilding(city, building->id()).state == OperateState::NotCond;
    });
    REQUIRE(ready != buildings.end());
    const BuildingItem& building = **ready;
    const int before = building.lv();

    cityMgr.UpgradeBuilding(building.id(), ProductionMode::PM_Resources);
    game.advance(100ms);
    const auto remaining = std::chrono::seconds{building.timeInfo()->remaining()};
    CHECK(remaining > 1s);
    CHECK(player.GetGoodsCount(objectCateID::WOOD) < wood);
    CHECK(QueueLogic::GetBuildingTimeQueue().size() == 1);

    game.advance(remaining - 1s);
    CHECK(building.lv() == before);
    game.advance(2s);
    CHECK(building.lv() == before + 1);
    CHECK(QueueLogic::GetBuildingTimeQueue().empty());
}
