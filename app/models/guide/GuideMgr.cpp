/*
 * Keeps the set of finished guides. InitGuide() asks the host, take() adds what it reports as
 * finished, and FinishGuideStep() marks guides here before it tells the host. Until the first good
 * answer after Refresh() each guide counts as finished.
 */
#include "app/models/guide/GuideMgr.h"

#include "app/models/base/ModuleMgr.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/GuideSteps.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/login/DataLoadMgr.h"
#include "proto/StepStatePB.pb.h"

namespace {

const DataLoadMgr::FirstData<GuideMgr> firstData{"GuideMgr", &GuideMgr::InitGuide};

} // namespace

GuideMgr::GuideMgr(Svrconn& svrconn)
{
    telling_ = svrconn.addcmdcallback({CMD_GAME_GUILD, answerOf(CTS_GUILD_UPDATE_STEP), this, &GuideMgr::take});
}

void GuideMgr::Refresh()
{
    finished_.clear();
    hasCome_ = false;
}

void GuideMgr::InitGuide()
{
    CmdPB::ask(CMD_GAME_GUILD, CTS_GUILD_UPDATE_STEP, tutorial::StepStatePB{});
}

bool GuideMgr::GuideIsFinish(int guideID) const
{
    return !hasCome_ || finished_.contains(guideID) || guideSteps(guideID).empty();
}

// What is over is over at once, whenever the host hears of it.
void GuideMgr::FinishGuideStep(const std::vector<int>& guides)
{
    tutorial::StepStatePB request;
    for (const int guide : guides) {
        finished_.insert(guide);
        auto& step = *request.add_stepstate();
        step.set_step(guide);
        step.set_state(false);
    }
    CmdPB::sendpbtable(CMD_GAME_GUILD, CTS_GUILD_FINISH_STEP, request);
    dispatchModuleEvent({});
}

void GuideMgr::take(const tutorial::StepStatePB& steps)
{
    // After an error hasCome_ stays as it was and no event goes out.
    if (steps.err() != ErrDefine::Err_None)
        return;  // DataLoadMgr asks again
    // Answers only add to the set, so a guide finished here stays finished even if this answer
    // doesn't know of it yet.
    for (const auto& step : steps.stepstate())
        if (step.state())
            finished_.insert(step.step());
    // Set before the events, or listeners that ask GuideIsFinish() would still hear true for
    // everything.
    hasCome_ = true;
    dispatchModuleEvent({});
    gViewEvent.dispatchEvent(event_initnotice{"GuideMgr"});
}

GuideMgr& guideMgr()
{
    return gModuleMgr.sharedMgr<GuideMgr>();
}
