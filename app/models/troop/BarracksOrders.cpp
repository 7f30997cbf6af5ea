/*
 * Sends the player's wishes about troops to the host and keeps the time queues of training, trap
 * building and healing. A request changes no queue by itself: lists, pushes and the time queues
 * do, by way of keep and end, which alter queues_ first and announce it afterwards. A queue is
 * known by its time id, under the kind it was filed with.
 */
#include "app/models/troop/BarracksMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/WholeDefineSound.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/base/Ask.h"
#include "app/models/city/CityMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"
#include "proto/TroopPB.pb.h"

namespace {

void announce(OperateType type, QueueType kind, std::int64_t timeID)
{
    timeQueueMgr().dispatchQueueEvent(type, kind, timeID);
}

int categoryOf(int troop)
{
    return ItemLibClassify::GetCateIDOID(troop);
}

// A kind that is listed twice is added up: pairs of 10 and 5 for the same key give 15.
template <class List>
Soldiers soldiersOf(const List& list)
{
    Soldiers soldiers;
    for (const auto& pair : list)
        soldiers[static_cast<int>(pair.key())] += pair.value();
    return soldiers;
}

// Serves any message that has a troop list and a city. The order is placed for the city that
// cityMgr() names at the moment of the call.
template <class Wish>
Wish wishFor(const Soldiers& soldiers)
{
    Wish wish;
    for (const auto& [troop, count] : soldiers) {
        auto* entry = wish.add_troop();
        entry->set_key(troop);
        entry->set_value(count);
    }
    setObjectId(wish.mutable_city(), cityMgr().id());
    return wish;
}

}

void BarracksMgr::ProductTroop(int troop, std::int64_t count, ProductionMode proMode)
{
    if (!CheckTroopLock(troop))
        return engine::logWarning("troop {} is locked and can't be trained", troop);
    auto wish = wishFor<tutorial::TroopProductPB>({{troop, count}});
    wish.set_productionmode(proMode);
    // The same handler is passed twice below, so event_producttroop goes out whichever of the two
    // is called; the sound needs a reply that worked.
    const auto told = [](const tutorial::TroopProductPB& reply) {
        gViewEvent.dispatchEvent(event_producttroop{});
        if (ErrHandle::hasWorked(reply.err()))
            screens().playSound(Sound::TRAIN);
    };
    CmdPB::ask<tutorial::TroopProductPB>(CMD_TROOP_MODULE, CTS_REQUEST_TROOP_PRODUCT, wish, told, told);
}

void BarracksMgr::DismissTroop(int troop, std::int64_t count)
{
    if (CheckTroopLock(troop))
        CmdPB::ask<tutorial::TroopProductPB>(CMD_TROOP_MODULE, CTS_DISMISS_TROOP, wishFor<tutorial::TroopProductPB>({{troop, count}}));
}

void BarracksMgr::CureTroop(const Soldiers& soldiers, ProductionMode proMode)
{
    auto wish = wishFor<tutorial::CureTroopPB>(soldiers);
    wish.set_productionmode(proMode);
    CmdPB::ask<tutorial::CureTroopPB>(CMD_TROOP_MODULE, CTS_CURE_TROOP, wish);
}

void BarracksMgr::SendTroopUpgrade(int troop)
{
    tutorial::TroopPB wish;
    setObjectId(wish.mutable_troopid(), {troop, 0});
    CmdPB::ask<tutorial::TroopPB>(CMD_TROOP_MODULE, CTS_UPGRADE_TROOP, wish);  // the new level comes as a record of the store house
}

// The answer isn't handled here but in updateOrders, which the constructor registered for it.
void BarracksMgr::ReqTroopProductInfo()
{
    CmdPB::ask(CMD_TROOP_MODULE, CTS_TROOP_PRODUCT_DATA);
}

void BarracksMgr::ReqTroopCureList()
{
    CmdPB::ask(CMD_TROOP_MODULE, CTS_REQUEST_CURE_TROOP_LIST);
}

// A known time id keeps its record and its TimerItem, which is started again with the new time;
// the announcement is then CHANGE instead of ADD. It comes last, so that whoever asks for jobs()
// on hearing it finds the record complete.
void BarracksMgr::keep(QueueType kind, const TimeInfoPtr& timeInfo, Soldiers soldiers)
{
    const auto [entry, isNew] = queues_[kind].try_emplace(timeInfo->timeid());
    entry->second.timeInfo = timeInfo;
    entry->second.troop = std::move(soldiers);
    entry->second.Timer->start(timeInfo);
    announce(isNew ? OperateType::ADD : OperateType::CHANGE, kind, timeInfo->timeid());
}

// Whoever ended is no longer found when the end is told.
void BarracksMgr::end(std::int64_t timeID)
{
    // Returning straight from the announcement means that the loop doesn't go on over queues_
    // after listeners have run.
    for (auto& [kind, queues] : queues_)
        if (queues.erase(timeID) > 0)
            return announce(OperateType::REMOVE, kind, timeID);
    // An id that isn't kept here is announced all the same, with no defined kind.
    announce(OperateType::REMOVE, QueueType::NoDefineQue, timeID);
}

void BarracksMgr::updateOrders(const std::shared_ptr<tutorial::TroopProductDataPB>& list)
{
    // A failed answer leaves its part of the initial notice open, so that notice keeps waiting for
    // a good one.
    if (list->err() != ErrDefine::Err_None)
        return;
    for (auto& entry : *list->mutable_troopproductlist()) {
        Soldiers soldiers = soldiersOf(entry.troop());
        // The kind with the highest id decides for the whole order whether it belongs to soldiers
        // or traps. An order without troops gets 0, is logged and skipped, and the rest of the
        // list still counts.
        const int cate = soldiers.empty() ? 0 : categoryOf(soldiers.rbegin()->first);
        if (cate != objectCateID::ARMY && cate != objectCateID::TRAP_ARMY) {
            engine::logError("order {} trains neither soldiers nor traps", entry.timeid());
            continue;
        }
        // keep files the record under the id inside the time info, so the order's own id has to be
        // copied there first.
        entry.mutable_timeinfo()->set_timeid(entry.timeid());
        // The pointer leads into the list and shares its ownership, so the whole answer stays
        // alive as long as a record holds its time info.
        keep(cate == objectCateID::ARMY ? QueueType::ArmyProQue : QueueType::TrapProQue, {list, entry.mutable_timeinfo()}, std::move(soldiers));
    }
    InitCompleteNotice(0);
}

void BarracksMgr::updateWounded(const std::shared_ptr<tutorial::CureTroopListPB>& list)
{
    if (list->err() != ErrDefine::Err_None)
        return;
    // What is kept but no longer listed has ended: with 7 and 8 kept and 8 and 9 listed, 7 ends, 8
    // changes and 9 is added. The ids are gathered beforehand because end() erases from the map
    // they come from.
    std::set<std::int64_t> ended;
    for (const auto& [timeID, record] : queues_[QueueType::CureProQue])
        ended.insert(timeID);
    for (const auto& entry : list->curetrooplist())
        ended.erase(entry.timeinfo().timeid());
    for (const std::int64_t timeID : ended)
        end(timeID);
    for (auto& entry : *list->mutable_curetrooplist())
        keep(QueueType::CureProQue, {list, entry.mutable_timeinfo()}, soldiersOf(entry.troop()));
    InitCompleteNotice(1);
}

void BarracksMgr::finishProduct(const tutorial::TroopProductPB& push)
{
    end(push.timeid());
    screens().playSound(Sound::TimeOver);
}

void BarracksMgr::finishCure(const tutorial::CureTroopPB& push)
{
    end(push.timeinfo().timeid());
}

// Brings just a new time, so the soldiers are copied from the old record; keep would otherwise
// overwrite them. Ids that aren't kept here are ignored.
void BarracksMgr::UpdateTimeQueue(const TimeInfoPtr& timeInfo)
{
    for (auto& [kind, queues] : queues_)
        if (const auto* const found = engine::lookUp(queues, timeInfo->timeid()))
            return keep(kind, timeInfo, found->troop);
}

// The check keeps foreign ids away from end(), which would announce them as an undefined queue.
void BarracksMgr::RemoveTimeQueue(std::int64_t timeID)
{
    for (const auto& [kind, queues] : queues_)
        if (queues.contains(timeID))
            return end(timeID);
}

// Jobs come in the order of their time ids. A kind that never had a queue gives an empty list.
std::vector<QueueJob> BarracksMgr::jobs(QueueType kind) const
{
    std::vector<QueueJob> jobs;
    const auto queues = queues_.find(kind);
    if (queues == queues_.end())
        return jobs;
    for (const auto& [timeID, record] : queues->second) {
        QueueJob& job = jobs.emplace_back(QueueJob{.timeInfo = record.timeInfo});
        for (const auto& [troop, count] : record.troop)
            job.parts.push_back({troop, count});
    }
    return jobs;
}
