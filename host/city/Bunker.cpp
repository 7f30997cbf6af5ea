#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Production.h"
#include "host/troop/Troops.h"

#include <algorithm>
#include <map>

// Troops that hide in the bunker for a while.
namespace {

using tutorial::BunkerDataPB;

constexpr int paidInResources = 1;  // the first of the lengths; the others cost gold

BunkerDataPB state(const Request& request)
{
    BunkerDataPB state;
    setObjectId(state.mutable_cityid(), cityID);
    if (const auto running = due::findKind(request, QueueType::ProtectTroopProQue))
        *state.mutable_timeinfo() = running->info(request.now);
    else
        state.set_err(ErrDefine::Err_No_Protect_Queue);
    return state;
}

void tellState(Request& request, const BunkerDataPB&)
{
    request.reply(STC_GET_PROTECT_TROOP_BACK, state(request));
}

struct Bunkers {
    int room = 0;
    int level = 0;
};
Bunkers bunkersOf(const HostCity& city)
{
    Bunkers bunkers;
    for (const Building& building : city.all())
        if (building.id.ObjectID == Build_Cate::Build_Bunker && building.lv > 0) {
            bunkers.level = std::max(bunkers.level, building.lv);
            if (building.state != BlockState::Paralysis)
                bunkers.room += BuildLT::GetMarchSize(building.id.ObjectID, building.lv);
        }
    return bunkers;
}

// Any mixture of resources will do, if it adds up.
bool payInResources(Request& request, const BunkerDataPB& wish, int needed)
{
    PairList price;
    double total = 0;
    for (const auto& pair : wish.resource()) {
        if (!production::isResource(static_cast<int>(pair.key())) || pair.value() < 0 || pair.value() > needed)
            return false;
        price.add(static_cast<int>(pair.key()), static_cast<double>(pair.value()));
        total += static_cast<double>(pair.value());
    }
    return total == needed && Goods{request}.pay(price);
}

void protect(Request& request, const BunkerDataPB& wish)
{
    BunkerDataPB answer;
    setObjectId(answer.mutable_cityid(), cityID);
    const auto refuse = [&](int err) { request.refuse(STC_REQUEST_PROTECT_TROOP_BACK, answer, err); };

    const TroopProtectCostRow* const offer = BuildLT::GetBunkerProtectInfo(wish.timeindex());
    if (!offer)
        refuse(ErrDefine::Err_No_Timeval);
    if (due::findKind(request, QueueType::ProtectTroopProQue))
        refuse(ErrDefine::Err_Protect_Queue_Is_Full);
    std::map<int, double> chosen;
    for (const auto& pair : wish.trooplist())
        if (pair.value() > 0)
            chosen[static_cast<int>(pair.key())] += static_cast<double>(pair.value());
    if (chosen.empty())
        refuse(ErrDefine::Err_TroopEmpty);
    const Bunkers bunkers = bunkersOf(HostCity{request});
    double places = 0;
    for (const auto& [troop, count] : chosen) {
        if (ItemLibClassify::GetCateIDOID(troop) != objectCateID::ARMY || troops::count(request, troop) < count)
            refuse(ErrDefine::Err_NoEnough_Troop);
        places += count * TroopLT::GetTroopPopul(troop, troops::level(request, troop));
    }
    if (places > bunkers.room)
        refuse(ErrDefine::Err_Protect_OverSize);
    if (wish.timeindex() == paidInResources) {
        if (!payInResources(request, wish, BuildLT::GetBunkerProtectCost(Build_Cate::Build_Bunker, bunkers.level)))
            refuse(ErrDefine::Err_Resource);
    } else if (!Goods{request}.pay(offer->Cond)) {
        refuse(ErrDefine::Err_Gold);
    }

    for (const auto& [troop, count] : chosen)
        troops::setAside(request, troop, TroopState::Troop_Protect, count);
    due::begin(request, QueueType::ProtectTroopProQue, offer->Time);
    request.reply(STC_REQUEST_PROTECT_TROOP_BACK, answer);
    request.push(CMD_CITY_MODULE, STC_GET_PROTECT_TROOP_BACK, state(request));
}

void comeOut(Request& request, const Due&)
{
    for (const int troop : TroopLT::TroopIDList())
        if (const double count = troops::count(request, troop, TroopState::Troop_Protect); count > 0)
            troops::setAside(request, troop, TroopState::Troop_Protect, -count);
    request.sendGoods();
    request.push(CMD_CITY_MODULE, STC_GET_PROTECT_TROOP_BACK, state(request));
}
const DueKind kind{QueueType::ProtectTroopProQue, comeOut, nullptr, comeOut};

const Feature feature{"",
                      {{{CMD_CITY_MODULE, CTS_GET_PROTECT_TROOP}, handle(tellState)},
                       {{CMD_CITY_MODULE, CTS_REQUEST_PROTECT_TROOP}, handle(protect)}}};

} // namespace
