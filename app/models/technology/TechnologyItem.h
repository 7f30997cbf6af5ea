#pragma once

#include "app/constant/WholeDefineCity.h"
#include "app/logic/technology/TechnologyLogic.h"
#include "app/models/base/Item.h"
#include "app/models/time/TimerItem.h"
#include "proto/TechnologyPB.pb.h"

#include <memory>

// One technology. It is locked until the host has told of it for the first time.
class TechnologyItem final : public Item {
public:
    explicit TechnologyItem(int technology);

    void update(const std::shared_ptr<tutorial::TechnologyPB>& record);
    void SetTimeInfo(const TimeInfoPtr& timeInfo);  // of the research, or of the seal

    int lv() const { return lv_; }
    int MaxLv() const { return MaxLv_; }
    int state() const { return state_; }
    bool isUnlocked() const { return UnLock_; }
    bool isSealed() const { return state_ == TechnologyState::Sealed; }
    bool isResearching() const { return state_ == TechnologyState::Researching; }
    const TimeInfoPtr& timeInfo() const { return timeInfo_; }
    TechnologyView view() const;

private:
    int lv_ = 0;
    int MaxLv_;
    int state_ = TechnologyState::TechIdle;
    bool UnLock_ = false;
    TimeInfoPtr timeInfo_ = std::make_shared<TimeInfo>();
    TimerItem timer_;
};
