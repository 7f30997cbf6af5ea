/*
 * Hides soldiers of a player for a set time and brings them back afterwards. A request runs
 * through protect, which checks length, soldiers, room and payment in that order, moves the
 * soldiers from home to hidden and begins a due of kind ProtectTroopProQue. That due is what state
 * reports to the client, and comeOut, bound to the same kind, moves the soldiers home.
 */
#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Production.h"
#include "host/troop/Troops.h"

#include <algorithm>

// Troops that hide in the bunker for a while.
namespace {

using tutorial::BunkerDataPB;

constexpr std::int64_t mostSoldiers = 1'000'000'000;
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

// Any mixture of resources will do, if it adds up.
bool payInResources(Request& request, const BunkerDataPB& wish, int needed)
{
    PairList price;
    double total = 0;
    for (const auto& pair : wish.resource()) {
        // The sum has to hit needed exactly: for 1000, a mixture of 600 and 400 passes, while 600
        // and 300 doesn't. A negative value can't make room for a larger one, so 1200 and -200
        // fails too.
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
    // Has to leave protect: offer is used further down without another check.
    const auto refuse = [&](int err) { request.refuse(answer, err); };

    const TroopProtectCostRow* const offer = BuildLT::GetBunkerProtectInfo(wish.timeindex());
    if (!offer)
        refuse(ErrDefine::Err_No_Timeval);
    if (due::findKind(request, QueueType::ProtectTroopProQue))
        refuse(ErrDefine::Err_Protect_Queue_Is_Full);
    Soldiers chosen;  // a kind may stand there twice
    for (const auto& pair : wish.trooplist())
        if (pair.value() > 0)
            chosen[static_cast<int>(pair.key())] += std::min<std::int64_t>(pair.value(), mostSoldiers);
    if (chosen.empty())
        refuse(ErrDefine::Err_TroopEmpty);
    const HostCity city{request};
    std::int64_t places = 0;
    for (const auto& [troop, count] : chosen) {
        // Entries of one kind were added up before, so two times 60 out of 100 soldiers is refused
        // here.
        if (DefenceLogic::isTrap(troop) || troops::count(request, troop) < count)
            refuse(ErrDefine::Err_NoEnough_Troop);
        places += count * TroopLT::GetTroopPopul(troop, troops::level(request, troop));
    }
    if (places > BuildingLogic::GetMarchSize(city, Build_Cate::Build_Bunker))
        refuse(ErrDefine::Err_Protect_OverSize);
    // Paying comes last, so no refusal can follow once the price is taken.
    if (wish.timeindex() == paidInResources) {
        const int level = BuildingLogic::GetBuildingLevel(city, Build_Cate::Build_Bunker);
        if (!payInResources(request, wish, BuildLT::GetBunkerProtectCost(Build_Cate::Build_Bunker, level)))
            refuse(ErrDefine::Err_Resource);
    } else if (!Goods{request}.pay(offer->Cond)) {
        refuse(ErrDefine::Err_Gold);
    }

    troops::move(request, chosen, troops::home, troops::hidden);
    // state looks for the running due, so the push has to come after this.
    due::begin(request, QueueType::ProtectTroopProQue, offer->Time);
    request.reply(answer);
    request.push(CMD_CITY_MODULE, answerOf(CTS_GET_PROTECT_TROOP), state(request));
}

// Moves everybody who is hidden. That is right because protect lets only one hiding run at a time.
void comeOut(Request& request, const Due&)
{
    troops::move(request, troops::in(request, troops::hidden), troops::hidden, troops::home);
    request.sendGoods();
    request.push(CMD_CITY_MODULE, answerOf(CTS_GET_PROTECT_TROOP), state(request));
}
const DueKind kind{QueueType::ProtectTroopProQue, comeOut, nullptr, comeOut};

const Feature bunker{"",
                     {{{CMD_CITY_MODULE, CTS_GET_PROTECT_TROOP}, handle(state)}, {{CMD_CITY_MODULE, CTS_REQUEST_PROTECT_TROOP}, handle(protect)}}};

} // namespace
