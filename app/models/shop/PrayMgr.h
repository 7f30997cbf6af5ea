#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/ObjectId.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/TimeInfo.h"
#include "app/models/time/TimerItem.h"
#include "proto/BlessingGiftsPB.pb.h"
#include "proto/MoonBayPB.pb.h"

#include <memory>
#include <vector>

struct PrayEvent {
    enum What {
        Prayer,   // the ways to pray, or how far the hero is
        Refused,
        Gifts,    // of friends
        Opened,   // one of them, `gift`
    };
    What what;
    std::int64_t gift = 0;
};

// The temple: one hero prays at a time, and what it gives besides his wisdom is there for all friends.
class PrayMgr final : public ModuleEvent<PrayEvent> {
public:
    explicit PrayMgr(Svrconn& svrconn);
    void Refresh();

    void getPrayList();
    void RequestPray(ObjectId hero, int activityID);
    void getPrayReward();
    const tutorial::MoonBayDataListPB* getPrayDataList() const { return data_.get(); }  // nothing before the host has answered
    const tutorial::MoonBayPrayPB* prayer() const;  // nothing while nobody prays
    static std::int64_t experienceOf(double exp);  // what a prayer's reward comes to, with all that lets heroes learn faster
    bool isReady() const { return prayer() && prayer()->canreceive(); }
    TimeInfoPtr getPrayTimeInfo() const { return time_; }
    void UpdateTimeQueue(const TimeInfoPtr& timeInfo);

    void sendBlessingGiftsList(int start, int stop);
    void sendGetShareReward(std::int64_t uniqueID);
    std::vector<tutorial::BlessingGiftsPB> getShareList() const;  // the newest first
    int giftsToTake() const;  // that the player has had no share of

private:
    void takePrayer(const std::shared_ptr<tutorial::MoonBayDataListPB>& reply);
    void updatePrayer(const std::shared_ptr<tutorial::MoonBayDataListPB>& reply);
    void refused(const tutorial::MoonBayDataListPB& reply);

    std::shared_ptr<tutorial::MoonBayDataListPB> data_;
    TimeInfoPtr time_;
    TimerItem timer_;
    std::vector<tutorial::BlessingGiftsPB> shares_;
    CommandCallbacks callbacks_;
};

PrayMgr& prayMgr();
