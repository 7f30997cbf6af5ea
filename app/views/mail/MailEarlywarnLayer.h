#pragma once

#include "app/models/time/TimeInfo.h"
#include "engine/using.h"
#include "proto/EarlyWarningPB.pb.h"

// An army on its way to the player's wall, and the time until it is there. Without a clear view it is a shadow.
class MailEarlywarnLayer final : public Node {
public:
    MailEarlywarnLayer(const tutorial::EarlyWarningMarchPB& march, bool isClear);

private:
    void showTime(const TimeInfoPtr& timeInfo);
};
