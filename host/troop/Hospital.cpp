/*
 * Answers the client's requests to list and to cure wounded soldiers. With gold, cure sends them
 * home at once; otherwise it moves them from wounded to healing and begins a CureProQue order. At
 * its end healed takes the order's soldiers and brings them home, while healingCancelled puts them
 * back among the wounded and returns part of the price. The soldiers of an order are therefore
 * kept twice, in the healing place and in the order, and both must change together.
 */
#include "app/config/troop/TroopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/troop/HospitalLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/task/Deeds.h"
#include "host/troop/TroopOrders.h"
#include "host/troop/Troops.h"
#include "proto/TroopPB.pb.h"

#include <cmath>

// The wounded get well, in time or for gold.
namespace {

using tutorial::CureTroopPB;

constexpr std::int64_t mostPatients = 1'000'000'000;

tutorial::CureTroopListPB healingOrders(const Request& request)
{
    tutorial::CureTroopListPB list;
    if (const auto order = due::findKind(request, QueueType::CureProQue)) {
        CureTroopPB* entry = list.add_curetrooplist();
        *entry->mutable_timeinfo() = order->info(request.now);
        setObjectId(entry->mutable_city(), cityID);
        troopOrders::write(troopOrders::of(request, order->timeID), *entry->mutable_troop());
    }
    return list;
}

void tellHealing(Request& request)
{
    request.push(CMD_TROOP_MODULE, answerOf(CTS_REQUEST_CURE_TROOP_LIST), healingOrders(request));
}

// A finished order passes healing as the place they leave, a cure for gold passes wounded; both
// count towards the CURE_ARMY task.
void heal(Request& request, const Soldiers& soldiers, troops::Place from)
{
    troops::move(request, soldiers, from, troops::home);
    for (const auto& [troop, count] : soldiers)
        deeds::count(request, TaskClass::CURE_ARMY, static_cast<double>(count), 0, troop);
}

void healed(Request& request, const Due& due)
{
    CureTroopPB done;
    *done.mutable_timeinfo() = due.info(request.now);
    request.push(CMD_TROOP_MODULE, STC_CURE_TROOP_FINISH, done);
    // Taking the order deletes its rows as they are read, so the same soldiers can't be brought
    // home from it again.
    heal(request, troopOrders::take(request, due.timeID), troops::healing);
    request.sendGoods();
}

void healingCancelled(Request& request, const Due& due)
{
    const Soldiers soldiers = troopOrders::take(request, due.timeID);
    troops::move(request, soldiers, troops::healing, troops::wounded);
    Goods goods{request};
    // The price paid isn't kept with the order, so it is reckoned anew from the city as it stands
    // now. Half comes back, rounded down: 25 gives 12.
    for (const Pair& pair : HospitalLogic::GetTroopCureInfo(HostCity{request}, HostTroops{request}, soldiers).ResourceCond)
        goods.change(pair.key, std::floor(pair.value / 2));
}

const DueKind healing{QueueType::CureProQue, healed, [](Request& request, const Due&) { tellHealing(request); }, healingCancelled, healingCancelled};

void cure(Request& request, const CureTroopPB& wish)
{
    Soldiers soldiers;
    // Entries for the same troop add up, so the check below sees their sum: two entries of 60 are
    // refused when 100 lie wounded.
    for (const auto& pair : wish.troop())
        if (pair.value() > 0)
            soldiers[static_cast<int>(pair.key())] += std::min(pair.value(), mostPatients);
    if (soldiers.empty())
        request.refuse(ErrDefine::Err_TroopEmpty);
    for (const auto& [troop, count] : soldiers)
        if (count > troops::count(request, troop, troops::wounded))
            request.refuse(ErrDefine::Err_NoEnough_Troop);

    const auto quote = HospitalLogic::GetTroopCureInfo(HostCity{request}, HostTroops{request}, soldiers);
    const bool withGold = wish.productionmode() == ProductionMode::PM_Instant;
    // Only a timed cure needs the queue; one for gold goes through while another order runs.
    if (!withGold && due::findKind(request, QueueType::CureProQue))
        request.refuse(ErrDefine::Err_Troop_Queue_Is_Full);
    Goods goods{request};
    if (!goods.pay(quote.ResourceCond))
        request.refuse(ErrDefine::Err_Resource);
    // Gold is paid on top of the resources, not instead of them. A quote without InstantCraft is
    // refused like missing gold.
    if (withGold && (!quote.InstantCraft || !goods.pay(objectCateID::GOLD, static_cast<double>(*quote.InstantCraft))))
        request.refuse(ErrDefine::Err_Gold);
    if (withGold) {
        heal(request, soldiers, troops::wounded);
        return request.reply(CureTroopPB{});
    }
    troops::move(request, soldiers, troops::wounded, troops::healing);
    troopOrders::begin(request, QueueType::CureProQue, std::chrono::seconds{quote.RecruitTime}, soldiers);
    request.reply(CureTroopPB{});
    tellHealing(request);
}

const Feature hospital{
    "", {{{CMD_TROOP_MODULE, CTS_REQUEST_CURE_TROOP_LIST}, handle(healingOrders)}, {{CMD_TROOP_MODULE, CTS_CURE_TROOP}, handle(cure)}}};

} // namespace
