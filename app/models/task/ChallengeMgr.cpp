#include "app/models/task/ChallengeMgr.h"

#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"

namespace {

const StartRequest first{StartStep::ChallengesAndBlessings, [] { gModuleMgr.sharedMgr<ChallengeMgr>().getLimtChallengeList(); }};

}

ChallengeMgr::ChallengeMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_TASK, STC_REQUEST_LIMIT_CHALLENGE_BACK, this, &ChallengeMgr::getLimtChallengeListRsp},
        {CMD_GAME_TASK, STC_BEGIN_LIMIT_CHALLENGE_BACK, this, &ChallengeMgr::BeginLimtChallengeRsp},
        {CMD_GAME_TASK, STC_GET_CHALLENGE_REWARD_BACK, this, &ChallengeMgr::getLimtChallengeRewardRsp},
    });
}

void ChallengeMgr::Refresh()
{
    challengeTimer_.removeTime();
    challenge_ = std::make_shared<tutorial::LimitChallengePB>();
}

void ChallengeMgr::getLimtChallengeList()
{
    CmdPB::sendpbtable(CMD_GAME_TASK, CTS_REQUEST_LIMIT_CHALLENGE);
}

void ChallengeMgr::BeginLimtChallenge()
{
    CmdPB::sendpbtable(CMD_GAME_TASK, CTS_BEGIN_LIMIT_CHALLENGE);
}

void ChallengeMgr::getLimtChallengeReward()
{
    CmdPB::sendpbtable(CMD_GAME_TASK, CTS_GET_CHALLENGE_REWARD);
}

// A window that is open keeps the record that it has, until it asks again.
void ChallengeMgr::takeChallenge(const std::shared_ptr<tutorial::LimitChallengePB>& reply)
{
    challenge_ = reply;
    challengeTimer_.start(TimeInfoPtr{reply, reply->mutable_timeinfo()});
}

void ChallengeMgr::getLimtChallengeListRsp(const std::shared_ptr<tutorial::LimitChallengePB>& reply)
{
    if (reply->err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply->err());
    takeChallenge(reply);
    gViewEvent.dispatchEvent(event_limit_challenge_list_receive{});
    if (reply->timeinfo().remaining() > 0)
        gViewEvent.dispatchEvent(event_begin_limit_challenge_receive{});
}

void ChallengeMgr::BeginLimtChallengeRsp(const std::shared_ptr<tutorial::LimitChallengePB>& reply)
{
    if (reply->err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply->err());
    takeChallenge(reply);
    gViewEvent.dispatchEvent(event_begin_limit_challenge_receive{});
    gViewEvent.dispatchEvent(event_limit_challenge_list_receive{});
}

void ChallengeMgr::getLimtChallengeRewardRsp(const std::shared_ptr<tutorial::LimitChallengePB>& reply)
{
    if (reply->err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply->err());
    takeChallenge(reply);
    gViewEvent.dispatchEvent(event_limit_challenge_reward_receive{});
}
