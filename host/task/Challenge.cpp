/*
 * Players go through a table of challenges one at a time. begin notes the totals of the deeds and
 * sets a clock, countChallenge compares progress with the targets whenever it is called, and
 * reward pays and moves on to the next. Whether a challenge runs is told by nothing but its
 * ChallengeEnds entry among the dues; the challenge table holds which one it is and whether it is
 * done, and challenge_start the totals. If the clock runs out first, timeIsUp drops the totals and
 * the same challenge can be begun anew.
 */
#include "app/config/Certain.h"
#include "app/config/task/TaskTexts.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Pairs.h"
#include "host/task/Deeds.h"
#include "proto/GameTask.pb.h"

#include <algorithm>
#include <cmath>

// A few things to do within a time. It runs from "begin": deeds count from then on, levels as they stand. Whoever has done
// everything in time keeps the reward for good, who is late may begin again.
namespace {

// ListID names rows of the second table, L_LimitChallengeTask, where the targets are.
struct ChallengeRow {
    int ID;
    std::chrono::seconds Interval;
    std::vector<int> ListID;
    PairList Reward;

    static ChallengeRow read(const TableRow& row)
    {
        return {row.integer("ID"), row.seconds("Interval"), row.integers("ListID"), row.pairs("Reward")};
    }
};
const Table<ChallengeRow>& challenges()
{
    static const Table<ChallengeRow> table{"L_LimitChallenge", &ChallengeRow::ID};
    return table;
}

struct ChallengeTaskRow {
    int TaskID;
    std::vector<TaskTarget> Target;

    static ChallengeTaskRow read(const TableRow& row) { return {row.integer("TaskID"), taskTargets(row, "Target")}; }
};
// Each task that a challenge lists has to be in the table. The reference stays valid, as the table
// is static.
const std::vector<TaskTarget>& targetsOf(int task)
{
    static const Table<ChallengeTaskRow> table{"L_LimitChallengeTask", &ChallengeTaskRow::TaskID};
    return certain(table.find(task)).Target;
}

struct Challenge {
    const ChallengeRow* row = nullptr;  // nothing when all are done
    bool isDone = false;
};

// Each follows the one before it in the table.
Challenge present(const Request& request)
{
    auto row = request.db().query("SELECT challenge, done FROM challenge WHERE player = ?", request.player);
    // Who has never begun stands at the first challenge, not done.
    if (!row.step())
        return {&challenges().rows().front()};
    // reward stores the next id without asking whether there is one. After the last it isn't
    // found, and the null row means that all are done.
    return {challenges().find(row.get<int>(0)), row.get<int>(1) != 0};
}

// Replaces the whole row, so told, which isn't named here, falls back to its default of 0.
void keep(const Request& request, int challenge, bool isDone)
{
    request.db().run("INSERT OR REPLACE INTO challenge (player, challenge, done) VALUES (?, ?, ?)", request.player, challenge, int{isDone});
}

void forgetStart(const Request& request)
{
    request.db().run("DELETE FROM challenge_start WHERE player = ?", request.player);
}

std::int64_t totalAtStart(const Request& request, int task, int place)
{
    return request.db()
        .value<std::int64_t>("SELECT total FROM challenge_start WHERE player = ? AND task = ? AND place = ?", request.player, task, place)
        .value_or(0);
}

// Deeds count from the start: with a total of 40 then and 47 now it is 7, and with 55 a target of
// 10 caps it at 10. Without a running clock they are 0. Anything else is taken as it stands,
// running or not.
std::int64_t reached(const Request& request, const Progress& progress, int task, int place, bool isRunning)
{
    const TaskTarget& target = targetsOf(task)[static_cast<std::size_t>(place)];
    if (!Progress::isDeed(target))
        return std::min(progress.of(target), target.targetNum);
    return isRunning ? std::min(progress.of(target) - totalAtStart(request, task, place), target.targetNum) : 0;
}

tutorial::LimitChallengePB record(const Request& request, const Progress& progress)
{
    tutorial::LimitChallengePB answer;
    const Challenge challenge = present(request);
    if (!challenge.row)
        return answer;
    const auto running = due::findKind(request, HostDueKind::ChallengeEnds);
    answer.set_id(challenge.row->ID);
    answer.set_isfinish(challenge.isDone);
    for (const int task : challenge.row->ListID) {
        auto& entry = *answer.add_tasklist();
        entry.set_taskid(task);
        for (int place = 0; place < static_cast<int>(targetsOf(task).size()); ++place) {
            auto& target = *entry.add_targetgroup();
            target.set_targetnum(targetsOf(task)[static_cast<std::size_t>(place)].targetNum);
            // Once it is done the full numbers are shown. The clock and the totals are gone by
            // then, so reached would give 0 for deeds.
            target.set_targetfinishnum(challenge.isDone ? target.targetnum() : reached(request, progress, task, place, running.has_value()));
        }
    }
    addPairs(*answer.mutable_reward(), challenge.row->Reward);
    *answer.mutable_timeinfo() = running ? running->info(request.now) : due::info(request.now, request.now, request.now);
    // Set after the line above, which replaces the whole timeinfo. The full length comes from the
    // table, so it is there even while nothing runs.
    answer.mutable_timeinfo()->set_interval(challenge.row->Interval.count());
    return answer;
}

void tellChallenge(Request& request)
{
    request.reply(record(request, Progress{request}));
}

// Sent under the number that answers the list request, so the client gets it just as if it had
// asked.
void pushChallenge(Request& request, const Progress& progress)
{
    request.push(CMD_GAME_TASK, answerOf(CTS_REQUEST_LIMIT_CHALLENGE), record(request, progress));
}

void countChallenge(Request& request, const Progress& progress)
{
    // Without a clock nothing counts. This also covers the row used below, since begin sets the
    // clock only when there is one.
    if (!due::findKind(request, HostDueKind::ChallengeEnds))
        return;
    const Challenge challenge = present(request);
    // The sum of all capped counts stands for the state last told; it serves only to notice a
    // change.
    std::int64_t sum = 0;
    bool isDone = true;
    for (const int task : challenge.row->ListID)
        for (int place = 0; place < static_cast<int>(targetsOf(task).size()); ++place) {
            const std::int64_t count = reached(request, progress, task, place, true);
            sum += count;
            isDone = isDone && count >= targetsOf(task)[static_cast<std::size_t>(place)].targetNum;
        }
    // The due is dropped, or timeIsUp would still come for a challenge already won. The push is
    // last, so that it shows the challenge as done.
    if (isDone) {
        keep(request, challenge.row->ID, true);
        due::dropAll(request, HostDueKind::ChallengeEnds);
        forgetStart(request);
        return pushChallenge(request, progress);
    }
    // Gives a row back only if the sum differs from the one told last, up or down. With 7 told and
    // 7 counted nothing is updated and nothing is sent.
    auto last = request.db().query("UPDATE challenge SET told = ? WHERE player = ? AND told <> ? RETURNING told", sum, request.player, sum);
    if (last.step())
        pushChallenge(request, progress);
}
const DeedWatcher challengeWatches{countChallenge};

// The challenge row is left alone: the same one stays present and not done, which is what begin
// asks for.
void timeIsUp(Request& request, const Due&)
{
    forgetStart(request);
    pushChallenge(request, Progress{request});
}
const DueKind end{HostDueKind::ChallengeEnds, timeIsUp};

void begin(Request& request)
{
    const Progress progress{request};
    const Challenge challenge = present(request);
    // Refused when none is left, when the present one is done but its reward not yet taken, and
    // while one runs, as a new start would reset its totals and time.
    if (!challenge.row || challenge.isDone || due::findKind(request, HostDueKind::ChallengeEnds))
        request.refuse(record(request, progress), ErrDefine::Task_Status_Error);
    // Makes the row for a first challenge, which countChallenge needs: its update of told would
    // find nothing otherwise. It also sets told back to 0.
    keep(request, challenge.row->ID, false);
    // Old totals would clash with the primary key in the inserts below.
    forgetStart(request);
    // Only deeds need a total to subtract; for other targets reached never asks for one.
    for (const int task : challenge.row->ListID)
        for (int place = 0; place < static_cast<int>(targetsOf(task).size()); ++place)
            if (const TaskTarget& target = targetsOf(task)[static_cast<std::size_t>(place)]; Progress::isDeed(target))
                request.db().run("INSERT INTO challenge_start (player, task, place, total) VALUES (?, ?, ?, ?)", request.player, task, place,
                                 progress.of(target));
    // Before the reply, as record looks for this due to show the challenge as running.
    due::begin(request, HostDueKind::ChallengeEnds, challenge.row->Interval);
    request.reply(record(request, progress));
}

void reward(Request& request)
{
    const Challenge challenge = present(request);
    if (!challenge.row || !challenge.isDone)
        request.refuse(record(request, Progress{request}), ErrDefine::Task_Status_Error);
    Goods{request, SystemCate::TaskSys}.gain(challenge.row->Reward);
    // The next one is found by id, so the ids in the table have to follow each other without a
    // gap: after 3 comes 4, and a missing 4 would end the whole row of challenges. Storing it as
    // not done also keeps the reward from being taken twice.
    keep(request, challenge.row->ID + 1, false);
    request.reply(record(request, Progress{request}));
}

// place is the position of a target within its task, so changing the order of targets in the table
// would mix up the totals of challenges under way.
const Feature challengeFeature{
    R"(
    CREATE TABLE IF NOT EXISTS challenge (
        player INTEGER PRIMARY KEY,
        challenge INTEGER NOT NULL,
        done INTEGER NOT NULL,
        told INTEGER NOT NULL DEFAULT 0);
    CREATE TABLE IF NOT EXISTS challenge_start (
        player INTEGER NOT NULL,
        task INTEGER NOT NULL,
        place INTEGER NOT NULL,
        total INTEGER NOT NULL,
        PRIMARY KEY (player, task, place)) WITHOUT ROWID;
)",
    {{{CMD_GAME_TASK, CTS_REQUEST_LIMIT_CHALLENGE}, handle<tutorial::LimitChallengePB>(tellChallenge)},
     {{CMD_GAME_TASK, CTS_BEGIN_LIMIT_CHALLENGE}, handle<tutorial::LimitChallengePB>(begin)},
     {{CMD_GAME_TASK, CTS_GET_CHALLENGE_REWARD}, handle<tutorial::LimitChallengePB>(reward)}}};

} // namespace
