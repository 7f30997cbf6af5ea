#include "app/models/task/AchievementMgr.h"

#include "app/component/Screens.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"

#include <algorithm>

namespace {

const StartRequest first{StartStep::Achievements, [] { gModuleMgr.sharedMgr<AchievementMgr>().getAchievementList(); }};

const tutorial::TaskPB* findTask(const AchievementMgr::Tasks& list, int id)
{
    const auto found = std::ranges::find(list, id, &tutorial::TaskPB::taskid);
    return found == list.end() ? nullptr : &*found;
}

AchievementMgr::Wall wallOf(const tutorial::AchievementListPB& message)
{
    AchievementMgr::Wall wall{};
    for (int i = 0; i < std::min<int>(message.showlist_size(), wall.size()); ++i)
        wall[static_cast<std::size_t>(i)] = message.showlist(i).taskid();
    return wall;
}

}

AchievementMgr::AchievementMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_ACHIEVEMENT_MODULE, STC_GET_ACHIEVEMENT_LIST_BACK, this, &AchievementMgr::takeAchievements},
        {CMD_ACHIEVEMENT_MODULE, STC_SYN_ACHIEVEMENT_PROCESS, this, &AchievementMgr::takeAchievements},
        {CMD_ACHIEVEMENT_MODULE, STC_GET_ACHIEVEMENT_REWARD_BACK, this, &AchievementMgr::getAchievementRewardRsp},
        {CMD_ACHIEVEMENT_MODULE, STC_ADD_ACHIEVEMENT_SHOW_BACK, this, &AchievementMgr::getAchievementWallRsp},
        {CMD_ACHIEVEMENT_MODULE, STC_USE_ACHIEVEMENT_SPECIAL_BACK, this, &AchievementMgr::useAchievementSpecialRsp},
        {CMD_ACHIEVEMENT_MODULE, STC_GET_OTHER_ACHIEVEMENT_MESSAGE_BACK,
         CmdPB::reading<tutorial::AchievementListPB>([this](const tutorial::AchievementListPB& reply) {
             otherWall_ = wallOf(reply);
             dispatchModuleEvent({AchievementEvent::Wall});
         })},
    });
}

void AchievementMgr::Refresh()
{
    achievements_.clear();
    wall_ = otherWall_ = {};
    powers_.clear();
}

void AchievementMgr::getAchievementList()
{
    CmdPB::sendpbtable(CMD_ACHIEVEMENT_MODULE, CTS_GET_ACHIEVEMENT_LIST);
}

const tutorial::TaskPB* AchievementMgr::achievement(int id) const
{
    return findTask(achievements_, id);
}

int AchievementMgr::getAchievementCanGetNum() const
{
    return static_cast<int>(std::ranges::count(achievements_, int{EmpireTaskStates::FinishQuest}, &tutorial::TaskPB::status));
}

int AchievementMgr::getAchievementPointByType(int type) const
{
    int points = 0;
    for (const tutorial::TaskPB& achievement : achievements_)
        if (achievement.achievetype() == type && achievement.status() != EmpireTaskStates::PendingQuest)
            points += TaskLT::GetAchievementPoints(achievement.taskid());
    return points;
}

int AchievementMgr::getAchievementAllPoint() const
{
    int points = 0;
    for (int type = AchievementType::General_Achievement; type <= AchievementType::Technology_Achievement; ++type)
        points += getAchievementPointByType(type);
    return points;
}

void AchievementMgr::takeAchievements(const tutorial::AchievementListPB& list)
{
    const Tasks before = std::exchange(achievements_, Tasks(list.taskgroup().begin(), list.taskgroup().end()));
    for (const tutorial::TaskPB& achievement : achievements_) {
        const tutorial::TaskPB* const known = findTask(before, achievement.taskid());
        if (known && known->status() == EmpireTaskStates::PendingQuest && achievement.status() == EmpireTaskStates::FinishQuest)
            screens().showToast({.type = InfoType::Achievement, .objectID = achievement.taskid()});
    }
    wall_ = wallOf(list);
    powers_.clear();
    for (const auto& power : list.speciallist())
        powers_[power.specialid()] = power.isenable();
    dispatchModuleEvent({AchievementEvent::Achievements});
    mainNews().refresh(MainPart::Tasks);
}

void AchievementMgr::getAchievementReward(int id)
{
    tutorial::TaskPB request;
    request.set_taskid(id);
    CmdPB::sendpbtable(CMD_ACHIEVEMENT_MODULE, CTS_GET_ACHIEVEMENT_REWARD, request);
}

// The new state comes with the next list.
void AchievementMgr::getAchievementRewardRsp(const tutorial::GroupTaskPB& reply)
{
    screens().stopWaiting();
    ErrHandle::Handle(reply.error());
}

void AchievementMgr::getAchievementWall(int oldID, int newID)
{
    tutorial::AchievementAddShowPB request;
    request.set_oldid(oldID);
    request.set_newid(newID);
    CmdPB::sendpbtable(CMD_ACHIEVEMENT_MODULE, CTS_ADD_ACHIEVEMENT_SHOW, request);
}

void AchievementMgr::getAchievementWallRsp(const tutorial::AchievementListPB& reply)
{
    ErrHandle::Handle(reply.err());
    wall_ = wallOf(reply);
    dispatchModuleEvent({AchievementEvent::Wall});
}

void AchievementMgr::getOtherAchievementList(std::int64_t playerID)
{
    otherWall_ = {};
    tutorial::AchievementListPB request;
    request.set_playerid(playerID);
    CmdPB::sendpbtable(CMD_ACHIEVEMENT_MODULE, CTS_GET_OTHER_ACHIEVEMENT_MESSAGE, request);
}

AchievementMgr::Power AchievementMgr::powerOf(int specialID) const
{
    const auto power = powers_.find(specialID);
    return power == powers_.end() ? Power::Locked : power->second ? Power::On : Power::Ready;
}

void AchievementMgr::UseAchievementSpecial(int specialID)
{
    tutorial::AchievementSpecialPB request;
    request.set_specialid(specialID);
    CmdPB::sendpbtable(CMD_ACHIEVEMENT_MODULE, CTS_USE_ACHIEVEMENT_SPECIAL, request);
}

void AchievementMgr::useAchievementSpecialRsp(const tutorial::AchievementListPB& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    powers_.clear();
    for (const auto& power : reply.speciallist())
        powers_[power.specialid()] = power.isenable();
    dispatchModuleEvent({AchievementEvent::Powers});
}
