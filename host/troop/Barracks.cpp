/*
 * Handles training, dismissing and raising troops and traps. An order is either paid with gold and
 * joins at once, or is paid with resources and waits in a queue until trained or trainingCancelled
 * takes it up. Soldiers and traps have separate queues with the same handlers, and the number of
 * the troop decides where it belongs. Handlers make their checks before they take a price or men,
 * and rely on refuse to end the request.
 */
#include "app/config/troop/TroopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/task/Deeds.h"
#include "host/technology/HostResearch.h"
#include "host/troop/TroopOrders.h"
#include "host/troop/Troops.h"
#include "proto/TroopPB.pb.h"

#include <algorithm>
#include <cmath>

// Soldiers are trained, traps built, kinds raised and people sent away.
namespace {

using tutorial::TroopProductPB;

// With a queue for each, one order of soldiers and one of traps can run side by side.
QueueType queueOf(int troop)
{
    return DefenceLogic::isTrap(troop) ? QueueType::TrapProQue : QueueType::ArmyProQue;
}

bool isSealed(const Request& request, int troop)
{
    const auto technology = TroopLT::GetTroopTechnology(troop);
    const HostResearch research{request};
    const Technology* const known = technology ? research.find(*technology) : nullptr;
    // A kind that needs no technology, or whose technology the player has no entry for, does not
    // count as sealed.
    return known && known->state == TechnologyState::Sealed;
}

// Holds at most two entries, one for each queue; an idle queue is left out.
tutorial::TroopProductDataPB trainingOrders(const Request& request)
{
    tutorial::TroopProductDataPB list;
    for (const QueueType kind : {QueueType::ArmyProQue, QueueType::TrapProQue})
        if (const auto order = due::findKind(request, kind)) {
            TroopProductPB* entry = list.add_troopproductlist();
            entry->set_timeid(order->timeID);
            *entry->mutable_timeinfo() = order->info(request.now);
            setObjectId(entry->mutable_city(), cityID);
            troopOrders::write(troopOrders::of(request, order->timeID), *entry->mutable_troop());
        }
    return list;
}

void tellTraining(Request& request)
{
    // Uses the answer number of the list request, so the game can treat news and answers alike.
    request.push(CMD_TROOP_MODULE, answerOf(CTS_TROOP_PRODUCT_DATA), trainingOrders(request));
}

// Both ways of training end here, so the men and the deed are counted together whether gold or
// time was spent.
void join(Request& request, int troop, std::int64_t count)
{
    Goods{request}.change(troop, static_cast<double>(count));
    deeds::count(request, DefenceLogic::isTrap(troop) ? TaskClass::PRODUCE_TRAP : TaskClass::PRODUCE_ARMY, static_cast<double>(count), 0, troop);
}

void trained(Request& request, const Due& due)
{
    TroopProductPB done;
    done.set_timeid(due.timeID);
    request.push(CMD_TROOP_MODULE, STC_TROOP_PRODUCT_FINISH, done);
    for (const auto& [troop, count] : troopOrders::take(request, due.timeID))
        join(request, troop, count);
    request.sendGoods();
}

// Gives back half the recruiting price at the kind's present level, rounded down for each
// resource: 7 men at 5 apiece cost 35 and return 17. Gold needs no thought here, as orders paid
// with it never enter a queue.
void trainingCancelled(Request& request, const Due& due)
{
    Goods goods{request};
    for (const auto& [troop, count] : troopOrders::take(request, due.timeID))
        if (const PairList* price = TroopLT::GetRecruitCond(troop, troops::level(request, troop)))
            for (const Pair& pair : *price)
                goods.change(pair.key, std::floor(pair.value * static_cast<double>(count) / 2));
}

void changed(Request& request, const Due&)
{
    tellTraining(request);
}

const DueKind soldiersTrain{QueueType::ArmyProQue, trained, changed, trainingCancelled, trainingCancelled};
const DueKind trapsRise{QueueType::TrapProQue, trained, changed, trainingCancelled, trainingCancelled};

void train(Request& request, const TroopProductPB& wish)
{
    TroopProductPB answer;
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    // Exactly one kind per order, and a positive count; a negative one would turn the gain into a
    // loss.
    if (wish.troop_size() != 1 || wish.troop(0).value() <= 0)
        refuse(ErrDefine::Err_TroopEmpty);
    const int troop = static_cast<int>(wish.troop(0).key());
    const std::int64_t count = wish.troop(0).value();
    const HostTroops army{request};
    if (army.troopLevel(troop) == 0)
        refuse(ErrDefine::Err_Building_Lock);
    if (isSealed(request, troop))
        refuse(ErrDefine::Err_Train_Tech_Sealed);
    const HostCity city{request};
    // The size limit holds for gold as well, so it is tested before the way of paying matters.
    if (count > BarracksLogic::GetCanProductMaxSizeWithoutRes(city, army, troop))
        refuse(ErrDefine::Err_Troop_OverSize);

    const auto check = BarracksLogic::IsCanProductTroop(city, army, troop, count);
    // Both gold modes skip the tests for missing resources and for a busy queue, because gold pays
    // for the shortage and the men do not wait.
    const bool withGold = wish.productionmode() == ProductionMode::PM_Instant || wish.productionmode() == ProductionMode::PM_Replace;
    if (!withGold && check.state == OperateState::ResourceLack)
        refuse(ErrDefine::Err_Resource);
    if (!withGold && due::findKind(request, queueOf(troop)))
        refuse(ErrDefine::Err_Troop_Queue_Is_Full);
    Goods goods{request};
    // If no instant price is given, the order is refused just as if the gold were lacking.
    if (withGold && (!check.InstantCraft || !goods.pay(objectCateID::GOLD, static_cast<double>(*check.InstantCraft))))
        refuse(ErrDefine::Err_Gold);
    // The gold has bought what is missing, so what is there is taken.
    for (const auto& [resource, amount] : check.ResourceCond)
        goods.change(resource, -std::min(static_cast<double>(amount.needed), goods.ownedCount(resource)));

    if (withGold) {
        join(request, troop, count);
        return request.reply(answer);
    }
    troopOrders::begin(request, queueOf(troop), std::chrono::seconds{check.RecruitTime}, {{troop, count}});
    request.reply(answer);
    tellTraining(request);
}

void dismiss(Request& request, const TroopProductPB& wish)
{
    // The count must be positive, since it is negated below and a negative one would create men.
    if (wish.troop_size() != 1 || wish.troop(0).value() <= 0)
        request.refuse(ErrDefine::Err_TroopEmpty);
    const int troop = static_cast<int>(wish.troop(0).key());
    // Men are sent away for nothing in return, and never more than the player has.
    if (troops::level(request, troop) == 0 || troops::count(request, troop) < wish.troop(0).value())
        request.refuse(ErrDefine::Err_NoEnough_Troop);
    Goods{request}.change(troop, -static_cast<double>(wish.troop(0).value()));
    request.sendGoods();
    request.reply(TroopProductPB{});
}

// The next level of a kind. The first one only if it is gathered: all others open by themselves.
void raise(Request& request, const tutorial::TroopPB& wish)
{
    tutorial::TroopPB answer;
    *answer.mutable_troopid() = wish.troopid();
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    const int troop = wish.troopid().objectid();
    // The binary search needs TroopIDList to be sorted.
    if (!std::ranges::binary_search(TroopLT::TroopIDList(), troop))
        refuse(ErrDefine::Err_Building_Lock);
    const int next = troops::level(request, troop) + 1;
    const PairList* const price = TroopLT::GetUnlockCond(troop, next);
    // A kind without a known top level counts as having 0, so it cannot be raised.
    if (!price || next > TroopLT::GetTroopTopLevel(troop).value_or(0))
        refuse(ErrDefine::Err_Building_State);
    if (next == 1 && !troops::isGathered(troop))
        refuse(ErrDefine::Err_Building_Lock);
    if (isSealed(request, troop))
        refuse(ErrDefine::Err_Upgrade_Tech_Sealed);
    // The price is the last check, so a refusal for any other reason costs nothing.
    if (!Goods{request}.pay(*price))
        refuse(ErrDefine::Err_Not_Enough);
    request.replyFirst(answer);
    troops::setLevel(request, troop, next);
    request.sendGoods();
    // Chat hears of the first and the top level alone: with a top level of 5, levels 2 to 4 pass
    // quietly.
    if (next == 1 || next == TroopLT::GetTroopTopLevel(troop))
        chat::praise(request, ChatCate::Chat_TroopUp, troop, next);
}

const Feature barracks{"",
                       {{{CMD_TROOP_MODULE, CTS_TROOP_PRODUCT_DATA}, handle(trainingOrders)},
                        {{CMD_TROOP_MODULE, CTS_REQUEST_TROOP_PRODUCT}, handle(train)},
                        {{CMD_TROOP_MODULE, CTS_DISMISS_TROOP}, handle(dismiss)},
                        {{CMD_TROOP_MODULE, CTS_UPGRADE_TROOP}, handle(raise)}}};

} // namespace
