#pragma once

#include "app/models/base/Svrconn.h"
#include "app/models/time/TimerItem.h"
#include "proto/GameTask.pb.h"

#include <memory>

// The limited challenge: a task against the clock.
class ChallengeMgr {
public:
    explicit ChallengeMgr(Svrconn& svrconn);
    void Refresh();

    using Challenge = std::shared_ptr<tutorial::LimitChallengePB>;
    const Challenge& getLimtChallengeTable() const { return challenge_; }  // never null; id 0 for none
    TimeInfoPtr time() const { return {challenge_, challenge_->mutable_timeinfo()}; }  // counts down while it runs
    void getLimtChallengeList();
    void BeginLimtChallenge();
    void getLimtChallengeReward();

private:
    void takeChallenge(const std::shared_ptr<tutorial::LimitChallengePB>& reply);
    void updateChallenge(const std::shared_ptr<tutorial::LimitChallengePB>& reply);

    Challenge challenge_ = std::make_shared<tutorial::LimitChallengePB>();
    TimerItem challengeTimer_;
    CommandCallbacks callbacks_;
};

ChallengeMgr& challengeMgr();
