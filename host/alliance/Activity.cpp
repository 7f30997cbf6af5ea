/*
 * Counts what alliance members do in a day, turns it into points and hands out chests for them,
 * and for the number of members who came by. The listener near the end writes each matching deed
 * to alliance_deed; timesDone reads it back as whole counts, from which the points and the records
 * for the client are worked out afresh. What a request adds gathers in ActivityProgress, which
 * tells the player and then the others. openBox checks a wish against the same totals and notes
 * the chest in alliance_chest.
 */
#include "app/config/alliance/AllianceLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Treasury.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "proto/AllianceWelfarePB.pb.h"

#include <algorithm>
#include <map>
#include <set>

// Chests for busy days: one row for what members do, one for how many came by. Deeds and opened chests belong to the member
// and the day, so another alliance opens nothing twice.
namespace {

constexpr int pointsOfLord = 25;
constexpr int mostFromOthers = 50;
constexpr int othersShare = 10;  // one point of so many counts
constexpr int pointsForMedal = 4;

// The numbers are stored in alliance_chest, so they must keep their meaning.
enum Bar { Logins = 1, Deeds = 2 };

// How often the player has done each task today, as far as it counts.
std::map<int, int> timesDone(const Request& request)
{
    // Only rows of today are read, so those of earlier days count for nothing without being
    // deleted. With 100 needed for one time, 250 done are 2 times, as long as MaxCount allows
    // them.
    std::map<int, int> times;
    for (const auto& [taskID, done] :
         rows<int, double>(request, "SELECT task, done FROM alliance_deed WHERE player = ? AND day = ?", request.player, players::dayOf(request.now)))
        for (const AllianceActivenessTaskRow& task : AllianceLT::ActivenessTasks())
            if (task.TaskID == taskID)
                times[task.TaskID] = std::min(task.MaxCount, static_cast<int>(done / task.ReachedCond.at(3)));
    return times;
}

int pointsOf(const std::map<int, int>& times)
{
    int points = 0;
    for (const auto& [task, count] : times)
        points += AllianceLT::GetActiveScore(task, count).points;
    return points;
}

// The alliance's, seen by one member: what others do helps him a little.
int seenBy(int own, int others)
{
    // With 30 of his own and 240 from others he has 30 + 24 = 54; from 500 on, others add no more
    // than 50.
    return own + std::min(mostFromOthers, others / othersShare);
}

int pointsFor(const Request& request, std::int64_t aid)
{
    // Each lord adds a fixed 25 to the sum of the others. The player himself is left out of the
    // loop, since his own points count in full.
    int others = static_cast<int>(alliances::lords(request.db(), aid).size()) * pointsOfLord;
    for (const PlayerId member : alliances::playing(request.db(), aid))
        if (member != request.player)
            others += pointsOf(timesDone(request.about(member)));
    return seenBy(pointsOf(timesDone(request)), others);
}

// Lords whom nobody plays never miss a day.
int presentMembers(const Request& request, std::int64_t aid)
{
    // The day begins at dayOf(now) whole days, so a login at its first moment counts. Rows with an
    // empty account are left out of the query; the lords are added after it by their number.
    return request.db()
               .value<int>("SELECT count(*) FROM alliance_member AS member JOIN player ON player.id = member.player "
                           "WHERE member.aid = ? AND player.account <> '' AND player.lastLogin >= ?",
                           aid, HostTime{std::chrono::days{players::dayOf(request.now)}}.count())
               .value() +
           static_cast<int>(alliances::lords(request.db(), aid).size());
}

std::set<int> opened(const Request& request, Bar bar)
{
    std::set<int> points;
    auto row = request.db().query(
        "SELECT point FROM alliance_chest WHERE player = ? AND day = ? AND bar = ?", request.player, players::dayOf(request.now), int{bar});
    while (row.step())
        points.insert(row.get<int>(0));
    return points;
}

const std::vector<AllianceChest>& chestsOf(Bar bar)
{
    return bar == Deeds ? AllianceLT::GetActiveReward().first : AllianceLT::GetLoginReward().first;
}

// Only what is reached, in the order of the table.
template <class List>
void addChests(const Request& request, Bar bar, int reached, List& list)
{
    const std::set<int> taken = opened(request, bar);
    for (const AllianceChest& chest : chestsOf(bar))
        if (chest.Point <= reached) {
            auto& entry = *list.Add();
            entry.set_index(chest.Point);
            entry.set_isget(taken.contains(chest.Point));
        }
}

tutorial::AllianceActivenessPB activeness(const Request& request, std::int64_t aid)
{
    tutorial::AllianceActivenessPB record;
    record.set_activenesspoint(pointsFor(request, aid));
    addChests(request, Deeds, record.activenesspoint(), *record.mutable_reward());
    return record;
}

tutorial::AllianceWelfarePB welfare(const Request& request)
{
    tutorial::AllianceWelfarePB record;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    if (aid == 0)
        return record;
    *record.mutable_activenesspb() = activeness(request, aid);
    auto& logins = *record.mutable_loginwelfarepb();
    logins.set_loginmembercount(presentMembers(request, aid));
    addChests(request, Logins, logins.loginmembercount(), *logins.mutable_reward());
    return record;
}

// All of them, or only these.
tutorial::AllianceActivenessTaskGroupPB tasks(const Request& request, const std::set<int>* wanted = nullptr)
{
    tutorial::AllianceActivenessTaskGroupPB group;
    std::map<int, int> times = timesDone(request);
    for (const AllianceActivenessTaskRow& task : AllianceLT::ActivenessTasks())
        if (!wanted || wanted->contains(task.TaskID)) {
            auto& entry = *group.add_taskgroup();
            entry.mutable_task()->set_taskid(task.TaskID);
            // A task without a deed today isn't in the map, and the brackets then give 0.
            entry.set_curcompletecount(times[task.TaskID]);
        }
    return group;
}

// Whoever fills a chest by coming tells the others.
void greetFriends(Request& request)
{
    const std::int64_t aid = alliances::of(request.db(), request.player);
    // Only the exact number of a chest counts: with one at 5 and the next at 10, the fifth member
    // is announced and the sixth isn't. Each friend gets a record of his own, because deeds and
    // opened chests differ.
    if (aid != 0 && std::ranges::count(chestsOf(Logins), presentMembers(request, aid), &AllianceChest::Point) > 0)
        for (const PlayerId friendly : alliances::playing(request.db(), aid))
            if (friendly != request.player && request.host().isOnline(friendly))
                request.tell(friendly, CMD_ALLIANCE_MEMBER_MODULE, STC_UPDATE_WELFARE_DATA, welfare(request.about(friendly)));
}
const EntryNotice comesBy{greetFriends};

void tellTasks(Request& request)
{
    const bool isMember = alliances::of(request.db(), request.player) != 0;
    request.reply(isMember ? tasks(request) : tutorial::AllianceActivenessTaskGroupPB{});
}

void openBox(Request& request, const tutorial::AllianceWelfarePB& wish)
{
    // The lines after each call rely on refuse not coming back: they take the alliance as given
    // and the chest as found.
    const auto refuse = [&] { request.refuse(ErrDefine::Err_CanNot_Receive); };
    const std::int64_t aid = alliances::of(request.db(), request.player);
    if (aid == 0)
        refuse();
    // opened asks for today alone, so older rows are of no more use.
    request.db().run("DELETE FROM alliance_chest WHERE player = ? AND day < ?", request.player, players::dayOf(request.now));
    tutorial::AllianceWelfarePB answer;
    const auto openChests = [&](Bar bar, const auto& wished, int reached, auto& answered) {
        for (const auto& chosen : wished) {
            const auto& chests = chestsOf(bar);
            const auto chest = std::ranges::find(chests, chosen.index(), &AllianceChest::Point);
            // opened is asked again for each chest, after the rows of the earlier ones are
            // written. The same chest named twice in one wish is therefore refused the second
            // time.
            if (chest == chests.end() || chest->Point > reached || opened(request, bar).contains(chest->Point))
                refuse();
            request.db().run("INSERT INTO alliance_chest (player, day, bar, point) VALUES (?, ?, ?, ?)", request.player, players::dayOf(request.now),
                             int{bar}, chest->Point);
            Goods{request, SystemCate::AllianceWelfareSys}.gain(chest->Reward);
            auto& entry = *answered.Add();
            entry.set_index(chest->Point);
            entry.set_isget(true);
        }
    };
    if (wish.has_activenesspb())
        openChests(Deeds, wish.activenesspb().reward(), pointsFor(request, aid), *answer.mutable_activenesspb()->mutable_reward());
    if (wish.has_loginwelfarepb())
        openChests(Logins, wish.loginwelfarepb().reward(), presentMembers(request, aid), *answer.mutable_loginwelfarepb()->mutable_reward());
    request.reply(answer);
}

// The others hear of it when it has filled a chest of theirs.
void tellFriends(Request& request, std::int64_t aid, int gained)
{
    std::map<PlayerId, int> points;
    int all = static_cast<int>(alliances::lords(request.db(), aid).size()) * pointsOfLord;
    for (const PlayerId member : alliances::playing(request.db(), aid))
        all += points[member] = pointsOf(timesDone(request.about(member)));
    for (const auto& [member, own] : points) {
        // The new deeds are already in the sum, so the state before is found by taking them off.
        // If the others rise from 95 to 100 and the member has 20 himself, he goes from 29 to 30,
        // which fills a chest at 30; a rise from 96 to 99 changes nothing for him.
        const int before = seenBy(own, all - own - gained), now = seenBy(own, all - own);
        const auto isFilled = [&](const AllianceChest& chest) { return before < chest.Point && chest.Point <= now; };
        if (member != request.player && request.host().isOnline(member) && std::ranges::any_of(chestsOf(Deeds), isFilled))
            request.tell(member, CMD_ALLIANCE_MEMBER_MODULE, STC_ADD_ALLIANCE_ACTIVENESS_BACK, activeness(request.about(member), aid));
    }
}

// What the turn has added, told once.
struct ActivityProgress {
    std::set<int> changed;
    // The sum over all deeds gathered here, from which tellFriends works out the state before
    // them.
    int points = 0;

    void tell(Request& request) const
    {
        const std::int64_t aid = alliances::of(request.db(), request.player);
        if (aid == 0)
            return;
        request.push(CMD_GAME_TASK, STC_SYN_CLIENT_ALLIANCE_TASK_PROCESS, tasks(request, &changed));
        request.push(CMD_ALLIANCE_MEMBER_MODULE, STC_ADD_ALLIANCE_ACTIVENESS_BACK, activeness(request, aid));
        tellFriends(request, aid, points);
    }
};

bool isMeant(const AllianceActivenessTaskRow& task, const Deed& deed)
{
    // A 0 for goods or object means that any will do. For PRODUCE_ARMY and PRODUCE_TRAP the goods
    // don't matter at all, but the object still has to fit.
    const int kind = task.ReachedCond.at(0), goods = task.ReachedCond.at(1), object = task.ReachedCond.at(2);
    const bool isTrained = kind == TaskClass::PRODUCE_ARMY || kind == TaskClass::PRODUCE_TRAP;  // of any arm
    return kind == deed.kind && (isTrained || goods == 0 || goods == deed.goods) && (object == 0 || object == deed.object);
}

const DeedListener listener{[](Request& request, const Deed& deed) {
    for (const AllianceActivenessTaskRow& task : AllianceLT::ActivenessTasks()) {
        if (!isMeant(task, deed) || people::isMadeUp(request.player) || alliances::of(request.db(), request.player) == 0)
            continue;
        const std::map<int, int> before = timesDone(request);
        // There is one row for each player and task. On the same day 15 added to 40 make 55; a row
        // of another day starts again, so 15 stay 15. The CASE still sees the old day, although
        // the same statement replaces it.
        request.db().run("INSERT INTO alliance_deed (player, task, day, done) VALUES (?, ?, ?, ?) "
                         "ON CONFLICT DO UPDATE SET done = CASE WHEN day = excluded.day THEN done ELSE 0 END + excluded.done, day = excluded.day",
                         request.player, task.TaskID, players::dayOf(request.now), deed.number);
        const std::map<int, int> now = timesDone(request);
        // Nothing is told or paid while a deed doesn't complete another time, or once the task has
        // reached its MaxCount.
        if (now == before)
            continue;
        // Comparing whole totals keeps the rest for later deeds of the day: going from 3 to 5
        // points brings 1 medal, from 5 to 7 none, from 7 to 8 another. Dividing each gain by
        // itself would lose whatever is below 4.
        Goods{request, SystemCate::AllianceWelfareSys}.change(
            objectCateID::MEDAL_OF_HONOR, pointsOf(now) / pointsForMedal - pointsOf(before) / pointsForMedal);
        auto& progress = request.part<ActivityProgress>();
        progress.changed.insert(task.TaskID);
        progress.points += pointsOf(now) - pointsOf(before);
    }
}};

// The bar is part of the chest's key, so that both bars can have a chest at the same points.
const Feature activity{R"(
    CREATE TABLE IF NOT EXISTS alliance_deed (
        player INTEGER NOT NULL,
        task INTEGER NOT NULL,
        day INTEGER NOT NULL,
        done REAL NOT NULL,
        PRIMARY KEY (player, task)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS alliance_chest (
        player INTEGER NOT NULL,
        day INTEGER NOT NULL,
        bar INTEGER NOT NULL,
        point INTEGER NOT NULL,
        PRIMARY KEY (player, day, bar, point)) WITHOUT ROWID;
)",
                       {{{CMD_ALLIANCE_MEMBER_MODULE, CTS_REQUEST_WELFARE_DATA}, handle(welfare)},
                        {{CMD_ALLIANCE_MEMBER_MODULE, CTS_REQUEST_WRLFARE_REWARD}, handle(openBox)},
                        {{CMD_GAME_TASK, CTS_REQUEST_ALLIANCE_ACTIVENESS_TASK_LIST}, handle<tutorial::AllianceActivenessTaskGroupPB>(tellTasks)}}};

}
