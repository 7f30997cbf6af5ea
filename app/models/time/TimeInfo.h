#pragma once

#include "proto/TimeInfoPB.pb.h"

#include <memory>

// A countdown: one record, counted down in place and read live by everybody who holds it. A part of a larger message is
// shared with std::shared_ptr's second form: TimeInfoPtr{record, record->mutable_timeinfo()}.
using TimeInfo = tutorial::TimeInfoPB;
using TimeInfoPtr = std::shared_ptr<TimeInfo>;

inline bool isRunning(const TimeInfoPtr& timeInfo)
{
    return timeInfo && timeInfo->remaining() > 0;
}
