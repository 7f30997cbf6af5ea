/*
 * Enrols one reminder for the daily quests and one for those of the alliance, each turning the
 * time left until its list is refreshed into a single push entry, or into none.
 */
#include "app/config/Text.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/constant/objectCateID.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/push/PushSchedule.h"
#include "app/models/task/TaskMgr.h"

namespace {

// New quests are dealt.
std::vector<PushEntry> newQuests(int cateid, PushType kind, std::string_view task)
{
    const std::int64_t left = gModuleMgr.sharedMgr<TaskMgr>().quests(cateid).refreshtime().remaining();
    // A list that has not come yet is an empty record, whose remaining time reads 0, so nothing is
    // scheduled for it.
    if (left <= 0)
        return {};
    return {{left, textOf("push_task_refresh", {{"task", textOf(task)}}), gModuleMgr.sharedMgr<PlayerMgr>().GetPushState(kind)}};
}

const PushSchedule::Reminder daily{"dailytaskrefresh", [] {
    return newQuests(objectCateID::DAILY_TASK, PushType::PushDailyTaskRefresh, "lab_queue_quest_daily");
}};
const PushSchedule::Reminder ofAlliance{"alliancetaskrefresh", [] {
    return newQuests(objectCateID::ALLIANCE_TASK, PushType::PushAllianceTaskRefresh, "lab_queue_quest_alliance");
}};

} // namespace
