#include "app/models/troop/BarracksMgr.h"

#include "app/command/TroopCmd.h"
#include "app/component/Screens.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineSound.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/time/TimeQueueMgr.h"
#include "engine/base/Log.h"
#include "proto/TroopPB.pb.h"

namespace {

void announce(OperateType type, QueueType kind, std::int64_t timeID)
{
    gModuleMgr.sharedMgr<TimeQueueMgr>().dispatchQueueEvent(type, kind, timeID);
}

int cateOf(int troop)
{
    return ItemLibClassify::GetCateIDOID(troop);
}

template <class List>
Soldiers soldiersOf(const List& list)
{
    Soldiers soldiers;
    for (const auto& pair : list)
        soldiers[static_cast<int>(pair.key())] += pair.value();
    return soldiers;
}

// An answer that only says whether it was granted.
void finishWaiting(int err)
{
    screens().stopWaiting();
    ErrHandle::Handle(err);
}

}

void BarracksMgr::ProductTroop(int troop, std::int64_t count, ProductionMode proMode)
{
    if (!CheckTroopLock(troop))
        return engine::logWarning("troop {} is locked and can't be trained", troop);
    TroopCmd::sendReqTroopProduct(troop, count, proMode);
}

void BarracksMgr::DismissTroop(int troop, std::int64_t count)
{
    if (CheckTroopLock(troop))
        TroopCmd::sendDismissTroop(troop, count);
}

void BarracksMgr::CureTroop(const Soldiers& soldiers, ProductionMode proMode)
{
    TroopCmd::sendCureTroop(soldiers, proMode);
}

void BarracksMgr::SendTroopUpgrade(int troop)
{
    TroopCmd::sendTroopUpgrade(troop);
}

void BarracksMgr::ReqTroopProductInfo()
{
    TroopCmd::sendReqProductInfo();
}

void BarracksMgr::ReqTroopCureList()
{
    TroopCmd::sendReqCureList();
}

void BarracksMgr::ProductTroopRsp(const tutorial::TroopProductPB& reply)
{
    gViewEvent.dispatchEvent(event_producttroop{});
    finishWaiting(reply.err());
}

void BarracksMgr::CureTroopRsp(const tutorial::CureTroopPB& reply)
{
    finishWaiting(reply.err());
}

void BarracksMgr::DismissTroopRsp(const tutorial::TroopProductPB& reply)
{
    ErrHandle::Handle(reply.err());
}

// The new level comes as a record of the store house, which also ends the wait.
void BarracksMgr::TroopUpgradeCallBack(const tutorial::TroopPB& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        finishWaiting(reply.err());
}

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
    for (auto& [kind, queues] : queues_)
        if (queues.erase(timeID) > 0)
            return announce(OperateType::REMOVE, kind, timeID);
    announce(OperateType::REMOVE, QueueType::NoDefineQue, timeID);
}

void BarracksMgr::ReqTroopProductInfoRsp(const std::shared_ptr<tutorial::TroopProductDataPB>& reply)
{
    for (auto& entry : *reply->mutable_troopproductlist()) {
        Soldiers soldiers = soldiersOf(entry.troop());
        const int cate = soldiers.empty() ? 0 : cateOf(soldiers.rbegin()->first);
        if (cate != objectCateID::ARMY && cate != objectCateID::TRAP_ARMY) {
            engine::logError("order {} trains neither soldiers nor traps", entry.timeid());
            continue;
        }
        entry.mutable_timeinfo()->set_timeid(entry.timeid());
        keep(cate == objectCateID::ARMY ? QueueType::ArmyProQue : QueueType::TrapProQue, {reply, entry.mutable_timeinfo()},
             std::move(soldiers));
    }
    InitCompleteNotice(0);
}

void BarracksMgr::ReqTroopCureListRsp(const std::shared_ptr<tutorial::CureTroopListPB>& reply)
{
    std::set<std::int64_t> ended;
    for (const auto& [timeID, record] : queues_[QueueType::CureProQue])
        ended.insert(timeID);
    for (const auto& entry : reply->curetrooplist())
        ended.erase(entry.timeinfo().timeid());
    for (const std::int64_t timeID : ended)
        end(timeID);
    for (auto& entry : *reply->mutable_curetrooplist())
        keep(QueueType::CureProQue, {reply, entry.mutable_timeinfo()}, soldiersOf(entry.troop()));
    InitCompleteNotice(1);
}

void BarracksMgr::ProductTroopFinishRsp(const tutorial::TroopProductPB& push)
{
    end(push.timeid());
    screens().playSound(Sound::TimeOver);
}

void BarracksMgr::CureTroopFinishRsp(const tutorial::CureTroopPB& push)
{
    end(push.timeinfo().timeid());
}

void BarracksMgr::UpdateTimeQueue(const TimeInfoPtr& timeInfo)
{
    for (auto& [kind, queues] : queues_)
        if (const auto found = queues.find(timeInfo->timeid()); found != queues.end())
            return keep(kind, timeInfo, found->second.troop);
}

void BarracksMgr::RemoveTimeQueue(std::int64_t timeID)
{
    for (const auto& [kind, queues] : queues_)
        if (queues.contains(timeID))
            return end(timeID);
}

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
