/*
 * Holds one building's record and keeps its two countdowns in step with it, the main one and the
 * slow one. update takes a new record and passes its times to the two setters, which compare old
 * and new, announce to the time queues what was added, changed or removed, and then start their
 * timers. end sends empty times the same way. The other methods read from the record.
 */
#include "app/models/city/BuildingItem.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/StateDefine.h"
#include "app/models/time/TimeQueueMgr.h"

namespace {

constexpr int leastOutsideKind = 2;  // of the table's column OnlyOne

void announce(OperateType type, QueueType queueType, std::int64_t timeID)
{
    timeQueueMgr().dispatchQueueEvent(type, queueType, timeID);
}

}

void BuildingItem::update(std::shared_ptr<tutorial::BuildingDataPB> record)
{
    // A change says nothing of the stored resources when they stayed as they were.
    if (record_ && !record->has_resource())
        *record->mutable_resource() = record_->resource();
    record_ = std::move(record);
    // Each pointer shares the ownership of the record but points at a part of it, so that part
    // lives on even when record_ is replaced. The mutable_ calls create a missing part, so the
    // setters get no null.
    SetTimeInfo({record_, record_->mutable_timeinfo()});
    setFairyTime({record_, record_->mutable_mapblock()->mutable_info()});
}

void BuildingItem::SetTimeInfo(const TimeInfoPtr& timeInfo)
{
    // Must be a copy, taken before follow: what is announced depends on the state before.
    const TimeInfo old = *timeInfo_;
    follow(timeInfo_, timeInfo);
    if (isRunning(timeInfo_)) {
        announce(old.remaining() > 0 ? OperateType::CHANGE : OperateType::ADD, QueueType::BuildingProQue, timeInfo_->timeid());
    } else if (old.timeid() > 0) {
        // When nothing runs any more, the old time tells which queue it stood in. An old timeid is
        // enough here, even if its countdown had already reached 0.
        const bool wasRepair = old.queuecate() == QueueType::ParalysisProQue;
        announce(OperateType::REMOVE, wasRepair ? QueueType::ParalysisProQue : QueueType::BuildingProQue, old.timeid());
    }
    timer_.start(timeInfo_);
}

void BuildingItem::setFairyTime(const TimeInfoPtr& timeInfo)
{
    const TimeInfo old = *slowTimeInfo_;
    follow(slowTimeInfo_, timeInfo);
    const bool runs = isRunning(slowTimeInfo_);
    // The old countdown must still have had time left to be changed or removed, and it is
    // announced by its old timeid.
    if (old.remaining() > 0)
        announce(runs ? OperateType::CHANGE : OperateType::REMOVE, QueueType::SlowProQue, old.timeid());
    else if (runs)
        announce(OperateType::ADD, QueueType::SlowProQue, slowTimeInfo_->timeid());
    slowTimer_.start(slowTimeInfo_);
}

// Goes through the setters rather than just dropping the times, so that the queues hear of the
// removal.
void BuildingItem::end()
{
    SetTimeInfo(std::make_shared<TimeInfo>());
    setFairyTime(std::make_shared<TimeInfo>());
}

bool BuildingItem::isParalysed() const
{
    return blockState() == BlockState::Paralysis;
}

bool BuildingItem::isSlowed() const
{
    // Slowness is read from beforeblockstate, paralysis from blockState, so both can hold at once.
    return mapBlock().beforeblockstate() == BlockState::Slow;
}

bool BuildingItem::isOutside() const
{
    return BuildLT::GetOnlyOne(ObjectID_) >= leastOutsideKind;
}

double BuildingItem::GetResource(int resource) const
{
    // A resource may be listed more than once: entries of 300 and 200 give 500. One that isn't
    // listed gives 0.
    double sum = 0;
    for (const auto& pair : record_->resource().resourcelist())
        if (pair.key() == resource)
            sum += static_cast<double>(pair.value());
    return sum;
}

BuildingView BuildingItem::view() const
{
    // A snapshot: the remaining times are those of this call and don't run on in the view.
    return {.id = id(),
            .lv = lv(),
            .blockState = blockState(),
            .beforeBlockState = mapBlock().beforeblockstate(),
            .deBuff = mapBlock().debuff(),
            .remaining = timeInfo_->remaining(),
            .slowRemaining = slowTimeInfo_->remaining(),
            .endTime = timeInfo_->endtime()};
}
