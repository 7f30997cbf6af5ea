/*
 * Keeps one limited challenge and its countdown in step with the server. Beginning it and taking
 * its reward bring the reply to a callback of their own, while the plain request is answered
 * through the command table in updateChallenge. All three paths store the reply with takeChallenge
 * before they send events, so a window that redraws on an event already reads the new record.
 */
#include "app/models/task/ChallengeMgr.h"

#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"

namespace {

const StartRequest firstChallenge{StartStep::ChallengesAndBlessings, [] { challengeMgr().getLimtChallengeList(); }};

}

ChallengeMgr::ChallengeMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_TASK, answerOf(CTS_REQUEST_LIMIT_CHALLENGE), this, &ChallengeMgr::updateChallenge},
    });
}

void ChallengeMgr::Refresh()
{
    challengeTimer_.removeTime();
    // An empty record instead of null, because time() dereferences challenge_ without a check.
    challenge_ = std::make_shared<tutorial::LimitChallengePB>();
}

void ChallengeMgr::getLimtChallengeList()
{
    CmdPB::ask(CMD_GAME_TASK, CTS_REQUEST_LIMIT_CHALLENGE);
}

void ChallengeMgr::BeginLimtChallenge()
{
    const auto begin = [this](const std::shared_ptr<tutorial::LimitChallengePB>& reply) {
        takeChallenge(reply);
        gViewEvent.dispatchEvent(event_begin_limit_challenge_receive{});
        gViewEvent.dispatchEvent(event_limit_challenge_list_receive{});
    };
    CmdPB::ask<tutorial::LimitChallengePB>(CMD_GAME_TASK, CTS_BEGIN_LIMIT_CHALLENGE, begin);
}

void ChallengeMgr::getLimtChallengeReward()
{
    const auto end = [this](const std::shared_ptr<tutorial::LimitChallengePB>& reply) {
        takeChallenge(reply);
        gViewEvent.dispatchEvent(event_limit_challenge_reward_receive{});
    };
    CmdPB::ask<tutorial::LimitChallengePB>(CMD_GAME_TASK, CTS_GET_CHALLENGE_REWARD, end);
}

// A window that is open keeps the record that it has, until it asks again.
void ChallengeMgr::takeChallenge(const std::shared_ptr<tutorial::LimitChallengePB>& reply)
{
    challenge_ = reply;
    // The timer gets a pointer into the reply that also shares its ownership, so the time inside
    // challenge_ is the one it works on.
    challengeTimer_.start(TimeInfoPtr{reply, reply->mutable_timeinfo()});
}

void ChallengeMgr::updateChallenge(const std::shared_ptr<tutorial::LimitChallengePB>& reply)
{
    // A failed answer leaves the old record and its countdown as they were.
    if (!ErrHandle::hasWorked(reply->err()))
        return;
    takeChallenge(reply);
    gViewEvent.dispatchEvent(event_limit_challenge_list_receive{});
    // A challenge that is already running, say with 90 left, is announced as begun too; with 0
    // left only the list event goes out.
    if (reply->timeinfo().remaining() > 0)
        gViewEvent.dispatchEvent(event_begin_limit_challenge_receive{});
}

ChallengeMgr& challengeMgr()
{
    return gModuleMgr.sharedMgr<ChallengeMgr>();
}
