/*
 * Keeps the player's achievements, the wall that shows some of them and the special powers, all as
 * the host tells them. Full lists go through takeAchievements, whether asked for or pushed, and
 * replace all three together. The smaller questions replace only the wall or the powers and send
 * an event of their own. Another player's wall is kept apart from the player's, and points are
 * summed anew on each call.
 */
#include "app/models/task/AchievementMgr.h"

#include "app/component/Screens.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"

#include <algorithm>

namespace {

const StartRequest firstAchievements{StartStep::Achievements, [] { achievementMgr().getAchievementList(); }};

// The pointer reaches into `list` and is void once that list is replaced; an unknown id gives
// nullptr.
const tutorial::TaskPB* findAchievement(const AchievementMgr::Tasks& list, int id)
{
    const auto found = std::ranges::find(list, id, &tutorial::TaskPB::taskid);
    return found == list.end() ? nullptr : &*found;
}

AchievementMgr::Wall wallOf(const tutorial::AchievementListPB& message)
{
    // Places that the message doesn't fill stay 0, and entries beyond the wall's size are left
    // out. A message with one entry sets the first place and leaves 0 in the rest.
    AchievementMgr::Wall wall{};
    for (int i = 0; i < std::min<int>(message.showlist_size(), wall.size()); ++i)
        wall[static_cast<std::size_t>(i)] = message.showlist(i).taskid();
    return wall;
}

}

AchievementMgr::AchievementMgr(Svrconn& svrconn)
{
    // The host also sends the list unasked. It goes to the same method as an asked one, so both
    // raise toasts and events alike.
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_ACHIEVEMENT_MODULE, STC_SYN_ACHIEVEMENT_PROCESS, this, &AchievementMgr::takeAchievements},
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
    // The empty last handler does nothing on a refusal, so the list held so far stays.
    CmdPB::ask<tutorial::AchievementListPB>(
        CMD_ACHIEVEMENT_MODULE, CTS_GET_ACHIEVEMENT_LIST, [this](const tutorial::AchievementListPB& list) { takeAchievements(list); }, [] {});
}

const tutorial::TaskPB* AchievementMgr::achievement(int id) const
{
    return findAchievement(achievements_, id);
}

// Counts FinishQuest alone; achievements in any other status don't add to it.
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
    // Relies on the types being consecutive numbers between these two. A type added outside that
    // range would be missing from the sum.
    for (int type = AchievementType::General_Achievement; type <= AchievementType::Technology_Achievement; ++type)
        points += getAchievementPointByType(type);
    return points;
}

void AchievementMgr::takeAchievements(const tutorial::AchievementListPB& list)
{
    // The former list is moved out rather than overwritten, because the loop compares each
    // achievement with its earlier status.
    const Tasks before = std::exchange(achievements_, Tasks(list.taskgroup().begin(), list.taskgroup().end()));
    for (const tutorial::TaskPB& achievement : achievements_) {
        const tutorial::TaskPB* const known = findAchievement(before, achievement.taskid());
        // Only the step from pending to finished raises a toast. An achievement without an earlier
        // status raises none, so the first list after the start or after Refresh stays quiet,
        // however many are finished in it.
        if (known && known->status() == EmpireTaskStates::PendingQuest && achievement.status() == EmpireTaskStates::FinishQuest)
            screens().showToast({.type = InfoType::Achievement, .objectID = achievement.taskid()});
    }
    wall_ = wallOf(list);
    takePowers(list);
    // Comes after the list, the wall and the powers are all replaced, so a listener doesn't find
    // new and old mixed.
    dispatchModuleEvent({AchievementEvent::Achievements});
    mainNews().refresh(MainPart::Tasks);
}

void AchievementMgr::takePowers(const tutorial::AchievementListPB& list)
{
    // Cleared first, so a power that the message leaves out is locked again. The answer to
    // UseAchievementSpecial therefore has to name all the powers, not just the one used.
    powers_.clear();
    for (const auto& power : list.speciallist())
        powers_[power.specialid()] = power.isenable();
}

void AchievementMgr::getAchievementReward(int id)
{
    tutorial::TaskPB wish;
    wish.set_taskid(id);
    CmdPB::ask<tutorial::GroupTaskPB>(CMD_ACHIEVEMENT_MODULE, CTS_GET_ACHIEVEMENT_REWARD, wish);  // the new state comes with the next list
}

void AchievementMgr::getAchievementWall(int oldID, int newID)
{
    tutorial::AchievementAddShowPB wish;
    wish.set_oldid(oldID);
    wish.set_newid(newID);
    CmdPB::ask<tutorial::AchievementListPB>(CMD_ACHIEVEMENT_MODULE, CTS_ADD_ACHIEVEMENT_SHOW, wish, [this](const tutorial::AchievementListPB& reply) {
        // The answer brings the whole wall, so nothing is swapped here by oldID and newID.
        wall_ = wallOf(reply);
        dispatchModuleEvent({AchievementEvent::Wall});
    });
}

void AchievementMgr::getOtherAchievementList(std::int64_t playerID)
{
    // Emptied before the question, so that the wall of the player looked at earlier doesn't show
    // while the answer is under way or after a refusal.
    otherWall_ = {};
    tutorial::AchievementListPB wish;
    wish.set_playerid(playerID);
    const auto take = [this](const tutorial::AchievementListPB& reply) {
        otherWall_ = wallOf(reply);
        // The same event as for the player's own wall; it doesn't say which of the two has
        // changed.
        dispatchModuleEvent({AchievementEvent::Wall});
    };
    CmdPB::ask<tutorial::AchievementListPB>(CMD_ACHIEVEMENT_MODULE, CTS_GET_OTHER_ACHIEVEMENT_MESSAGE, wish, take, [] {});
}

AchievementMgr::Power AchievementMgr::powerOf(int specialID) const
{
    const auto power = powers_.find(specialID);
    // A power without an entry is locked, while an entry that holds false means that it is ready
    // but not on.
    return power == powers_.end() ? Power::Locked : power->second ? Power::On : Power::Ready;
}

void AchievementMgr::UseAchievementSpecial(int specialID)
{
    tutorial::AchievementSpecialPB wish;
    wish.set_specialid(specialID);
    const auto take = [this](const tutorial::AchievementListPB& reply) {
        // Only the powers are read from this answer, though its type could carry a list and a wall
        // too; those held here stay as they are.
        takePowers(reply);
        dispatchModuleEvent({AchievementEvent::Powers});
    };
    CmdPB::ask<tutorial::AchievementListPB>(CMD_ACHIEVEMENT_MODULE, CTS_USE_ACHIEVEMENT_SPECIAL, wish, take);
}

AchievementMgr& achievementMgr()
{
    return gModuleMgr.sharedMgr<AchievementMgr>();
}
