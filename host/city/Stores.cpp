#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"

#include <cmath>

using namespace std::chrono_literals;

// A mine's gold and the elves' wood wait in their buildings. While the player is there he is told how they grow.
namespace {

using tutorial::BuildingDataPB;

constexpr auto betweenLooks = 10min;

bool hasStore(const HostCity& city, const Building& building)
{
    const int kind = building.id.ObjectID;
    return building.lv > 0 && (kind == Build_Cate::Build_Gold ||
                               (kind == Build_Cate::Build_Loggingfield && BuildingLogic::GetRace(city) == Race::Fairy));
}

void watch(Request& request)
{
    if (due::findKind(request, HostDueKind::StoresGrow))
        return;
    const HostCity city{request};
    for (const Building& building : city.all())
        if (hasStore(city, building) && city.isFilling(building)) {
            due::begin(request, HostDueKind::StoresGrow, betweenLooks);
            return;
        }
}

void lookAtStores(Request& request, const Due&)
{
    if (!request.host().isOnline(request.player))
        return;  // the next entry brings everything
    const HostCity city{request};
    tutorial::CityDataPB push;
    setObjectId(push.mutable_cityid(), cityID);
    for (const Building& building : city.all())
        if (hasStore(city, building)) {
            *push.add_buildinglist() = city.message(building);
            push.mutable_buildinglist()->rbegin()->set_operation("CHANGE");
        }
    request.push(CMD_CITY_MODULE, STC_UPDATE_BUILDING_DATA, push);
    watch(request);
}
const DueKind growth{HostDueKind::StoresGrow, lookAtStores};
const EntryNotice storesAtEntry{watch};
const BuildingRisen afterBuilding{[](Request& request, ObjectId, int) { watch(request); }};

void collect(Request& request, const BuildingDataPB& wish, int resource, int least)
{
    BuildingDataPB answer;
    *answer.mutable_buildingid() = wish.buildingid();
    const HostCity city{request};
    const Building* building = city.find(toObjectId(wish.buildingid()));
    if (!building)
        request.refuse(answer, ErrDefine::Err_Not_Found_Building);
    const double stored = std::floor(city.storedIn(building->id, resource));
    if (stored < least)
        request.refuse(answer, ErrDefine::Err_Collect_Little);
    request.db().run("UPDATE building SET storedSince = ? WHERE row = ?", request.now.count(), building->row);
    Goods{request}.change(resource, stored);
    city::tellBuilding(request, building->row);
    watch(request);
    request.reply(answer);
}

void collectGold(Request& request, const BuildingDataPB& wish)
{
    collect(request, wish, objectCateID::GOLD, WholeDefine::GetGoldCount);
}

void collectFairyWood(Request& request, const BuildingDataPB& wish)
{
    collect(request, wish, objectCateID::FAIRY_WOOD, 1);
}

const Feature stores{"",
                     {{{CMD_CITY_MODULE, CTS_COLLECT_GOLD}, handle(collectGold)},
                      {{CMD_CITY_MODULE, CTS_COLLECT_TREE}, handle(collectFairyWood)}}};

} // namespace
