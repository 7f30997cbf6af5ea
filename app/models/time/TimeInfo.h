#pragma once

#include "proto/TimeInfoPB.pb.h"

#include <memory>

// A countdown: one record for the life of a job, counted down in place and read live by everybody who holds it. A part of
// a larger message is shared with std::shared_ptr's second form: TimeInfoPtr{record, record->mutable_timeinfo()}.
using TimeInfo = tutorial::TimeInfoPB;
using TimeInfoPtr = std::shared_ptr<TimeInfo>;

inline bool isRunning(const TimeInfoPtr& timeInfo)
{
    return timeInfo && timeInfo->remaining() > 0;
}

// Takes what the host says now. The same job keeps its record, so that its bars follow; that of a job which is over rests
// at 0, by which they know it.
inline void follow(TimeInfoPtr& timeInfo, const TimeInfoPtr& pushed)
{
    if (timeInfo == pushed)
        return;
    if (isRunning(timeInfo) && isRunning(pushed) && timeInfo->timeid() == pushed->timeid()) {
        *timeInfo = *pushed;
        return;
    }
    if (timeInfo)
        timeInfo->set_remaining(0);
    timeInfo = pushed;
}
