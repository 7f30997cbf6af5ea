#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineAlliance.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/models/base/Svrconn.h"
#include "proto/AllianceWelfarePB.pb.h"

#include <map>
#include <vector>

struct AlliancePayNews {
    AlliancePayEvent type;
};

// The alliance's day: what its members do and how many of them came by, and the chests that both open.
class AlliancePayMgr final : public ModuleEvent<AlliancePayNews> {
public:
    explicit AlliancePayMgr(Svrconn& svrconn);
    void Refresh();

    void ReqActiveList();
    void ReqWelfareList();
    void ReqWelfareReward(const std::vector<int>& points, alliancePayType bar);  // a chest is known by its points

    struct Task {
        int id;
        int done;
        int most;
        bool isFinished() const { return done >= most; }
    };
    std::vector<Task> taskList() const;  // the finished ones last

    int activePoint() const { return activePoint_; }
    int loginCount() const { return loginCount_; }

    enum class Chest { Locked, Ready, Taken };
    Chest stateOf(alliancePayType bar, std::size_t place) const;  // in the table of its bar, from 0
    std::vector<int> ready(alliancePayType bar) const;            // their points
    int getActiveRewardNum() const { return static_cast<int>(ready(alliancePayType::activeType).size()); }
    int getLoginRewardNum() const { return static_cast<int>(ready(alliancePayType::loginType).size()); }
    int getCanGetBoxNum() const { return getActiveRewardNum() + getLoginRewardNum(); }

private:
    using Chests = google::protobuf::RepeatedPtrField<tutorial::WelfareRewardPB>;

    void takeTasks(const tutorial::AllianceActivenessTaskGroupPB& reply);
    void takeWelfare(const tutorial::AllianceWelfarePB& reply);
    void takeActiveness(const tutorial::AllianceActivenessPB& push);
    void announce(AlliancePayEvent type);

    int activePoint_ = 0;
    int loginCount_ = 0;
    Chests activeReward_, loginReward_;
    std::map<int, int> tasks_;  // how often each was done
    engine::Listener moving_;  // to another alliance
    engine::Listener nextDay_;
    CommandCallbacks callbacks_;
};

AlliancePayMgr& alliancePayMgr();
