/*
 * Passes speed-ups and cancellations to the host and hands the outcome to the manager that owns
 * the queue. Owners enrol by kind through Owns; for a cancelled queue the job lists of QueueJobs
 * show which owner holds the time id. Changes of queues are announced through dispatchQueueEvent.
 */
#include "app/models/time/TimeQueueMgr.h"

#include "app/models/base/ModuleMgr.h"
#include "app/component/Screens.h"
#include "app/component/events/QueueEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/time/QueueJobs.h"
#include "engine/base/LookUp.h"
#include "proto/AllianceHelp.pb.h"

#include <algorithm>

namespace {

const ModuleMgr::StartsWithGame<TimeQueueMgr> starts;

}

std::map<int, TimeQueueMgr::Owner>& TimeQueueMgr::owners()
{
    static std::map<int, Owner> byKind;
    return byKind;
}

TimeQueueMgr::TimeQueueMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_TIMEUPDATE_MODULE, STC_ALLIANCE_HELP_FEEDBACK, this, &TimeQueueMgr::AllianceHelpNotify},
    });
}

void TimeQueueMgr::SpeedUp(std::int64_t timeID, int item, std::int64_t count)
{
    tutorial::SpeedUpPB wish;
    wish.mutable_timeinfo()->set_timeid(timeID);
    wish.mutable_speeditem()->set_objectid(item);
    wish.set_count(count);
    CmdPB::ask<tutorial::SpeedUpPB>(CMD_TIMEUPDATE_MODULE, CTS_TIME_SPEED_UP, wish, [](const std::shared_ptr<tutorial::SpeedUpPB>& reply) {
        const TimeInfoPtr timeInfo{reply, reply->mutable_timeinfo()};
        // The reply names the kind of its queue, which leads to the owner; a kind that nobody has
        // enrolled is passed over.
        if (const auto* const owner = engine::lookUp(owners(), timeInfo->queuecate()))
            owner->update(timeInfo);
    });
    dataAnalysisMgr().UseItem(item, 1);
}

void TimeQueueMgr::CancelTimeQueue(std::int64_t timeID)
{
    tutorial::TimeInfoPB wish;
    wish.set_timeid(timeID);
    // The queue stays in place here until the host has answered.
    CmdPB::ask<tutorial::TimeInfoPB>(CMD_TIMEUPDATE_MODULE, CTS_TIME_CANCEL, wish, [this, timeID] { removeQueue(timeID); });
}

// Only the time id is known, so each owner's jobs are searched for it. For research under way, the
// jobs of TechProQue contain the id and ResearchInstituteMgr removes it. The first match ends the
// search; an id found nowhere changes nothing.
void TimeQueueMgr::removeQueue(std::int64_t timeID)
{
    const auto isMeant = [timeID](const QueueJob& job) { return job.timeInfo && job.timeInfo->timeid() == timeID; };
    for (const auto& [kind, owner] : owners()) {
        // Buildings and crafting lists come anew with a push of their own.
        if (kind == QueueType::BuildingProQue || kind == QueueType::EquipMergeProQue || !owner.remove)
            continue;
        // An owner whose kind has no enrolled job list can't be searched, so it is skipped.
        const auto jobs = QueueJobs::all().find(kind);
        if (jobs != QueueJobs::all().end() && std::ranges::any_of(jobs->second(), isMeant))
            return owner.remove(timeID);
    }
}

void TimeQueueMgr::dispatchQueueEvent(OperateType type, QueueType queueType, std::optional<std::int64_t> timeID)
{
    dispatchModuleEvent({type, queueType, timeID});
    // Listeners of this manager have been told by now; only these three kinds send the views a
    // second event.
    if (queueType == QueueType::BuildingProQue || queueType == QueueType::ArmyProQue || queueType == QueueType::TechProQue)
        gViewEvent.dispatchEvent(event_refresh_tui_jian_ren_wu{});
}

void TimeQueueMgr::AllianceHelpNotify(const tutorial::AllianceHelpFeedbackPB& push)
{
    screens().showToast({.type = InfoType::AllianceHelpBK, .value = push.icon(), .name = push.helpername()});
}

TimeQueueMgr& timeQueueMgr()
{
    return gModuleMgr.sharedMgr<TimeQueueMgr>();
}
