/*
 * Holds what the host last said of one technology, and tells the time queues when its countdown
 * begins, changes or ends.
 */
#include "app/models/technology/TechnologyItem.h"

#include "app/config/technology/TechnologyLT.h"
#include "app/models/time/TimeQueueMgr.h"

TechnologyItem::TechnologyItem(int technology) : Item({technology, 0}), MaxLv_(TechnologyLT::GetTechnologyMaxLevel(technology)) {}

void TechnologyItem::update(const std::shared_ptr<tutorial::TechnologyPB>& record)
{
    lv_ = record->lv();
    state_ = record->state();
    UnLock_ = true;
    SetTimeInfo({record, record->mutable_timeinfo()});
}

void TechnologyItem::SetTimeInfo(const TimeInfoPtr& timeInfo)
{
    // A copy, because follow overwrites the old record or sets its remaining time to 0.
    const TimeInfo old = *timeInfo_;
    follow(timeInfo_, timeInfo);
    auto& queues = timeQueueMgr();
    // From 0 to 50 seconds left is ADD, from 30 to 50 CHANGE, and from 30 to 0 REMOVE, which needs
    // the old id because the new record may carry another.
    if (isRunning(timeInfo_))
        queues.dispatchQueueEvent(old.remaining() > 0 ? OperateType::CHANGE : OperateType::ADD, QueueType::TechProQue, timeInfo_->timeid());
    else if (old.timeid() > 0)
        queues.dispatchQueueEvent(OperateType::REMOVE, QueueType::TechProQue, old.timeid());
    timer_.start(timeInfo_);
}

TechnologyView TechnologyItem::view() const
{
    return {.id = ObjectID_, .lv = lv_, .state = state_, .isUnlocked = UnLock_, .remaining = timeInfo_->remaining(), .endTime = timeInfo_->endtime()};
}
