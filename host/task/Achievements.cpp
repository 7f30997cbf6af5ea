/*
 * Progress is compared with the targets in the table, and what is reached is written down as rows
 * that book loads into a map. countAchievements adds those rows, claimAchievement marks one as
 * paid and hands out its prizes, and a paid one may unlock a power that usePower turns into a buff
 * for a time. The wall is stored apart: hang rearranges it, and addWall puts it into answers, also
 * for another player in tellOthers. Most requests load the book first, as it decides what is open,
 * claimable or unlocked.
 */
#include "app/config/object/ObjectLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ObjectRange.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "host/buff/Buffs.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "host/event/FirstDays.h"
#include "host/task/Deeds.h"
#include "proto/GameTask.pb.h"

#include <algorithm>
#include <array>
#include <set>

using namespace std::chrono_literals;

// Achievements: kept is only when each was reached and whether it is paid. With them come a wall of four that others see,
// and special powers that some of them unlock.
namespace {

constexpr int firstOfChain = 1;  // PTID
constexpr int nails = 4;
constexpr auto powerTime = 24h;

// Being in the Book at all means reached; what is missing there is still pending.
struct Reached {
    HostTime at;
    bool isPaid;
};
using Book = std::map<int, Reached>;

Book book(const Request& request)
{
    Book reached;
    for (const auto& [achievement, time, paid] :
         rows<int, HostTime, bool>(request, "SELECT achievement, at, paid FROM achievement WHERE player = ?", request.player))
        reached.emplace(achievement, Reached{time, paid});
    return reached;
}

// PTID names the achievement before this one. It has to be reached, but needn't be paid.
bool isOpen(const AchievementRow& row, const Book& reached)
{
    return row.PTID == firstOfChain || reached.contains(row.PTID);
}

int kindOf(int achievement)
{
    return TaskLT::GetAchievementOthers(achievement);
}

// Places without a row stay 0, which stands for free. A place outside the four is passed over, as
// it would write beyond the array.
std::array<int, nails> wall(const Request& request)
{
    std::array<int, nails> hanging{};
    for (const auto& [place, achievement] :
         rows<int, int>(request, "SELECT place, achievement FROM achievement_wall WHERE player = ?", request.player))
        if (place >= 0 && place < nails)
            hanging[static_cast<std::size_t>(place)] = achievement;
    return hanging;
}

// Adds four entries in the order of their places, free ones included. For 0 there is nothing to
// look up, so its type is 0.
void addWall(const Request& request, tutorial::AchievementListPB& answer)
{
    for (const int achievement : wall(request)) {
        auto& place = *answer.add_showlist();
        place.set_taskid(achievement);
        place.set_achievetype(achievement ? kindOf(achievement) : 0);
    }
}

// On means that a buff of the achievement type holds AchievementPower with this very buff id as
// its value. usePower stores the additions from the table, so those have to contain that pair for
// the power to show as enabled.
bool isPowerOn(const Request& request, int buff)
{
    auto row = request.db().query("SELECT 1 FROM buff JOIN buff_addition USING (timeID) WHERE player = ? AND type = ? AND addition = ? AND value = ?",
                                  request.player, int{buffType::BT_Achievement}, PropertyAdditionID::AchievementPower, buff);
    return row.step();
}

// A power appears once its achievement is paid; reached alone isn't enough.
void addPowers(const Request& request, const Book& reached, tutorial::AchievementListPB& answer)
{
    for (const AchievementSpecialRow& power : TaskLT::AchievementSpecial()) {
        const auto found = reached.find(power.AchievementID);
        if (found == reached.end() || !found->second.isPaid)
            continue;
        auto& entry = *answer.add_speciallist();
        entry.set_specialid(power.SpecailID);
        entry.set_isenable(isPowerOn(request, power.BuffID));
    }
}

tutorial::AchievementListPB all(const Request& request, const Progress& progress)
{
    tutorial::AchievementListPB answer;
    const Book reached = book(request);
    for (const AchievementRow& row : TaskLT::Achievement()) {
        // Later links of a chain stay hidden until the one before is reached.
        if (!isOpen(row, reached))
            continue;
        auto& record = *answer.add_taskgroup();
        record.set_taskid(row.achievementID);
        record.set_achievetype(row.Other);
        const auto found = reached.find(row.achievementID);
        const bool isReached = found != reached.end();
        // Not in the book is pending, in it but unpaid is finished, and paid is claimed.
        record.set_status(!isReached             ? EmpireTaskStates::PendingQuest
                          : found->second.isPaid ? EmpireTaskStates::ClaimQuest
                                                 : EmpireTaskStates::FinishQuest);
        if (isReached)
            record.set_overtime(due::info(request.now, found->second.at, found->second.at).begintime());
        for (const TaskTarget& target : row.Target) {
            auto& entry = *record.add_targetgroup();
            entry.set_targetnum(target.targetNum);
            // A reached achievement shows its full target, even if the progress has fallen since.
            // Otherwise it is capped: 14 of 10 is sent as 10 while another target is still open.
            entry.set_targetfinishnum(isReached ? target.targetNum : std::min(progress.of(target), target.targetNum));
        }
    }
    addWall(request, answer);
    addPowers(request, reached, answer);
    return answer;
}

void tellAchievements(Request& request)
{
    request.reply(all(request, Progress{request}));
}

// Takes the caller's progress, so that it needn't be gathered a second time.
void pushAchievements(Request& request, const Progress& progress)
{
    request.push(CMD_ACHIEVEMENT_MODULE, STC_SYN_ACHIEVEMENT_PROCESS, all(request, progress));
}

// Writes down what has been reached and pushes the list once if there was anything new. Prizes
// wait for claimAchievement, but the points of the first days are given here.
void countAchievements(Request& request, const Progress& progress)
{
    Book reached = book(request);
    const std::size_t before = reached.size();
    // Reaching one may open the next, which may be fulfilled already and may stand earlier in the
    // table. So it goes through the table until a pass finds nothing: if B follows A but stands
    // before it, the first pass finds A, the second B, and the third ends it.
    for (bool isMore = true; isMore;) {
        isMore = false;
        for (const AchievementRow& row : TaskLT::Achievement()) {
            // What is in the book is skipped first: a second row for it would break the primary
            // key, and its points would be given again.
            if (reached.contains(row.achievementID) || !isOpen(row, reached) || !progress.reaches(row.Target))
                continue;
            reached.emplace(row.achievementID, Reached{request.now, false});
            request.db().run("INSERT INTO achievement (player, achievement, at, paid) VALUES (?, ?, ?, 0)", request.player, row.achievementID,
                             request.now.count());
            first_days::addPoints(request, TaskLT::GetAchievementPoints(row.achievementID));
            isMore = true;
        }
    }
    // The book only grows here, so a different size means that something was reached.
    if (reached.size() != before)
        pushAchievements(request, progress);
}
const DeedWatcher achievementsWatch{countAchievements};

void claimAchievement(Request& request, const tutorial::TaskPB& wish)
{
    tutorial::GroupTaskPB answer;
    answer.set_taskid(wish.taskid());
    const Book reached = book(request);
    const auto found = reached.find(wish.taskid());
    // Already paid is refused like not reached, which keeps a prize from being given twice.
    if (found == reached.end() || found->second.isPaid)
        request.refuse(answer, ErrDefine::Task_Status_Error);
    request.db().run("UPDATE achievement SET paid = 1 WHERE player = ? AND achievement = ?", request.player, wish.taskid());
    Goods goods{request};
    // Objects that stand for powers aren't handed over as goods. The paid mark is what unlocks
    // them, as addPowers and usePower look at that.
    for (const Pair& prize : TaskLT::GetAchievementPriceByID(wish.taskid()))
        if (!ObjectRange::AchievementPowerObject.contains(prize.key))
            goods.change(prize.key, prize.value);
    request.reply(answer);
    // The book loaded above doesn't know of the payment, so the list is built from a new one, with
    // progress gathered after the prizes were given.
    pushAchievements(request, Progress{request});
}

// The old one gives its place, 0 stands for a free one. What hangs already moves there.
void hang(Request& request, const tutorial::AchievementAddShowPB& wish)
{
    tutorial::AchievementListPB answer;
    auto hanging = wall(request);
    // The first place that holds the old id. On a wall of 7, 0, 9, 0 an old id of 0 finds the
    // second place.
    const auto place = std::ranges::find(hanging, wish.oldid());
    // A new id of 0 takes the old one down and needs no achievement. Any other must be reached,
    // paid or not.
    const bool isReached = wish.newid() == 0 || book(request).contains(wish.newid());
    // The refusal brings the wall as it is stored, so that the client can show the true one again.
    if (place == hanging.end() || !isReached) {
        addWall(request, answer);
        request.refuse(answer, ErrDefine::Task_Status_Error);
    }
    // Before the new id is set, or it would be wiped as well. On 7, 0, 9, 0, hanging 9 in place of
    // 7 first gives 7, 0, 0, 0 and then 9, 0, 0, 0.
    if (wish.newid() != 0)
        std::ranges::replace(hanging, wish.newid(), 0);
    *place = wish.newid();
    // All four are written, as a move changes two places at once.
    for (int i = 0; i < nails; ++i)
        request.db().run("INSERT OR REPLACE INTO achievement_wall (player, place, achievement) VALUES (?, ?, ?)", request.player, i,
                         hanging[static_cast<std::size_t>(i)]);
    addWall(request, answer);
    request.reply(answer);
}

void usePower(Request& request, const tutorial::AchievementSpecialPB& wish)
{
    tutorial::AchievementListPB answer;
    const Book reached = book(request);
    const auto& powers = TaskLT::AchievementSpecial();
    const auto power = std::ranges::find(powers, wish.specialid(), &AchievementSpecialRow::SpecailID);
    // An unknown power leads to end() and a null pointer instead of being dereferenced; the single
    // check below then refuses it.
    const auto found = power == powers.end() ? reached.end() : reached.find(power->AchievementID);
    const ResultList* const additions = power == powers.end() ? nullptr : ObjectLT::GetResult(power->BuffID);
    if (found == reached.end() || !found->second.isPaid || !additions)
        request.refuse(answer, ErrDefine::Task_Status_Error);
    // The price is asked only when everything else is in order, and each use costs it again.
    if (!Goods{request}.pay(power->Cond))
        request.refuse(answer, ErrDefine::Err_Gold);
    PairList list;
    // Every addition is taken with its key and value; the weights that a ResultList may bear play
    // no part.
    for (const Result& addition : *additions)
        list.set(addition.key, addition.value);
    buffs::add(request, buffType::BT_Achievement, list, powerTime);
    // The book is still right, since using a power changes no achievement. Whether a power is on
    // is read from the buffs, so this has to follow buffs::add. The answer holds the powers only.
    addPowers(request, reached, answer);
    request.reply(answer);
}

// Reads the wall in the name of the other player, while the reply goes to the one who asked. Only
// the wall and the id are told, nothing of progress or powers.
void tellOthers(Request& request, const tutorial::AchievementListPB& wish)
{
    tutorial::AchievementListPB answer;
    answer.set_playerid(wish.playerid());
    addWall(request.about(wish.playerid()), answer);
    request.reply(answer);
}

// The key by player and place lets hang replace a place's row instead of adding a second.
const Feature achievements{
    R"(
    CREATE TABLE IF NOT EXISTS achievement (
        player INTEGER NOT NULL,
        achievement INTEGER NOT NULL,
        at INTEGER NOT NULL,
        paid INTEGER NOT NULL,
        PRIMARY KEY (player, achievement)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS achievement_wall (
        player INTEGER NOT NULL,
        place INTEGER NOT NULL,
        achievement INTEGER NOT NULL,
        PRIMARY KEY (player, place)) WITHOUT ROWID;
)",
    {{{CMD_ACHIEVEMENT_MODULE, CTS_GET_ACHIEVEMENT_LIST}, handle<tutorial::AchievementListPB>(tellAchievements)},
     {{CMD_ACHIEVEMENT_MODULE, CTS_GET_ACHIEVEMENT_REWARD}, handle<tutorial::GroupTaskPB>(claimAchievement)},
     {{CMD_ACHIEVEMENT_MODULE, CTS_ADD_ACHIEVEMENT_SHOW}, handle<tutorial::AchievementListPB>(hang)},
     {{CMD_ACHIEVEMENT_MODULE, CTS_USE_ACHIEVEMENT_SPECIAL}, handle<tutorial::AchievementListPB>(usePower)},
     {{CMD_ACHIEVEMENT_MODULE, CTS_GET_OTHER_ACHIEVEMENT_MESSAGE}, handle(tellOthers)}}};

} // namespace
