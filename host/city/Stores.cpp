/*
 * Keeps the stocks that wait in buildings until the player collects them, and sets the pace of the
 * city's resources. When a turn is settled, reckon works out new paces, fixes in the database what
 * has gathered so far, and then tells its listeners. Telling the player runs as a chain: watch
 * plans one look, the look pushes the stores and calls watch again, until he is away or nothing
 * grows. Entry and reckoning can start the chain anew. Collecting takes whole units and leaves the
 * rest in the building.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Production.h"

#include <algorithm>
#include <cmath>
#include <vector>

using namespace std::chrono_literals;

// A mine's gold and the elves' wood wait in their buildings. While the player is there he is told how they grow.
namespace {

using tutorial::BuildingDataPB;
using OwnStores = std::vector<BuildingLogic::OwnStore>;

// Plans at most one look at a time, and none when the stores are full or stand still; without the
// check for a pending one, each reckoning would add another chain.
void watch(Request& request, const HostCity& city, const OwnStores& stores)
{
    const auto isFilling = [&](const BuildingLogic::OwnStore& store) {
        return store.perHour > 0 && city.storedNow(*city.find(store.building)) < static_cast<double>(store.limit);
    };
    // The wait runs to the next multiple of betweenLooks. If that were 60 and now 130, it would be
    // 50; at exactly 120 it is 60, so it is never zero.
    if (request.host().isOnline(request.player) && !due::findKind(request, HostDueKind::StoresGrow) && std::ranges::any_of(stores, isFilling))
        due::begin(request, HostDueKind::StoresGrow, HostCity::betweenLooks - request.now % HostCity::betweenLooks);
}

void lookAtStores(Request& request, const Due&)
{
    if (!request.host().isOnline(request.player))
        return;  // the next entry brings everything
    const HostCity city{request};
    const OwnStores stores = BuildingLogic::GetOwnStores(city);
    tutorial::CityDataPB push;
    setObjectId(push.mutable_cityid(), cityID);
    for (const auto& store : stores) {
        *push.add_buildinglist() = city.message(*city.find(store.building));
        push.mutable_buildinglist()->rbegin()->set_operation("CHANGE");
    }
    request.push(CMD_CITY_MODULE, STC_UPDATE_BUILDING_DATA, push);
    // Carries the chain on, or lets it end here if nothing is filling any more.
    watch(request, city, stores);
}
const DueKind growth{HostDueKind::StoresGrow, lookAtStores};
const EntryNotice storesAtEntry{[](Request& request) {
    const HostCity city{request};
    watch(request, city, BuildingLogic::GetOwnStores(city));
}};

// What he knows he reckons on by himself, and it may be from before the world had caught up.
void tellStocks(Request& request)
{
    tutorial::CityDataListPB message;
    auto* const city = message.add_citydatalist();
    setObjectId(city->mutable_cityid(), cityID);
    production::describe(request, production::resources(), *city->mutable_cityresource());
    request.push(CMD_CITY_RESOURCE_MODULE, STC_UPDATE_CITY_RESOURCE_DATA, message);
}
const DayBegins stocksOfToday{tellStocks};

// Amount, pace and moment belong together: a new amount with an old moment would count the time
// since then twice.
void setStore(const Request& request, const Building& building, double stored, double perHour)
{
    request.db().run("UPDATE building SET stored = ?, storedPerHour = ?, storedSince = ? WHERE row = ?", stored, perHour, request.now.count(),
                     building.row);
}

// What waits was made at the old pace, whatever has changed it: a new level, research, fire, a spell, another people.
void reckonOwn(Request& request, const HostCity& city)
{
    const OwnStores stores = BuildingLogic::GetOwnStores(city);
    for (const Building& building : city.all()) {
        const auto store = std::ranges::find(stores, building.id, &BuildingLogic::OwnStore::building);
        // The building no longer has a store of its own, so what is left in it is dropped. Rows
        // already at zero are not written again.
        if (store == stores.end() && building.stored + building.storedPerHour > 0)
            setStore(request, building, 0, 0);
        else if (store != stores.end() && store->perHour != building.storedPerHour)
            setStore(request, building, city.storedNow(building), store->perHour);
    }
    watch(request, city, stores);
}

void reckon(Request& request)
{
    const HostCity city{request};
    if (city.all().empty())
        return;
    for (const int resource : production::resources()) {
        const auto info = BuildingLogic::GetResourceInfo(city, resource);
        // Only food is eaten by troops, and the pace may fall below zero: an output of 500 with an
        // upkeep of 620 gives -120.
        const double eaten = resource == objectCateID::FOOD ? city.troopUpKeep() : 0;
        production::setPace(request, resource, static_cast<double>(info.TotalOutPut) - eaten, static_cast<double>(info.TotalCapacity));
    }
    reckonOwn(request, city);
    // The listeners come last, when paces and stores have been written.
    for (const StoresReckoned* listener : StoresReckoned::all())
        listener->tell(request, city);
}
const TurnSettled afterTurn{reckon};

void collect(Request& request, const BuildingDataPB& wish, int resource, int least)
{
    BuildingDataPB answer;
    *answer.mutable_buildingid() = wish.buildingid();
    const HostCity city{request};
    const Building* building = city.find(toObjectId(wish.buildingid()));
    // A refusal has to end the request, as the lines after it use the building without another
    // check.
    if (!building)
        request.refuse(answer, ErrDefine::Err_Not_Found_Building);
    if (building->state == BlockState::Paralysis)
        request.refuse(answer, ErrDefine::Err_Building_Paralysis);
    // Asking for gold where something else waits counts as finding nothing there, which the check
    // against least then judges.
    const double stored = resource == HostCity::goodsWaitingIn(*building) ? city.storedNow(*building) : 0;
    // Only whole units leave: of 37.8 the player gets 37, and 0.8 stays to grow on at the same
    // pace.
    const double taken = std::floor(stored);
    if (taken < least)
        request.refuse(answer, ErrDefine::Err_Collect_Little);
    setStore(request, *building, stored - taken, building->storedPerHour);
    Goods{request}.change(resource, taken);
    // Told after the write, and by row.
    city::tellBuilding(request, building->row);
    request.reply(answer);
}

void collectGold(Request& request, const BuildingDataPB& wish)
{
    collect(request, wish, objectCateID::GOLD, WholeDefine::GetGoldCount);
}

// With a least of 1, a store holding less than one whole unit is refused.
void collectFairyWood(Request& request, const BuildingDataPB& wish)
{
    collect(request, wish, objectCateID::FAIRY_WOOD, 1);
}

const Feature stores{"",
                     {{{CMD_CITY_MODULE, CTS_COLLECT_GOLD}, handle(collectGold)}, {{CMD_CITY_MODULE, CTS_COLLECT_TREE}, handle(collectFairyWood)}}};

} // namespace
