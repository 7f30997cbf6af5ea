/*
 * Turns the deeds of players into points for the contests open at that moment, shows lists of
 * points and steps, and pays by letter at the end. A deed goes from the listener through pointsFor
 * to gain, which stores the points for the player and a share for his alliance. A player's first
 * points in a contest also fix his castle level and start the due that later runs payWinners for
 * him. Lists and payment take their steps from stepsFor and their prizes from prizesOf, matched by
 * position, so both tables must keep the same order.
 */
#include "app/config/Certain.h"
#include "app/config/Table.h"
#include "app/config/event/ContestLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Pairs.h"
#include "host/event/Calendar.h"
#include "host/event/ContestStandings.h"
#include "host/mail/PostOffice.h"
#include "host/rank/Rankings.h"
#include "host/task/Deeds.h"
#include "proto/MiracleEventPB.pb.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>

// A contest a day: certain deeds bring points, points reach steps, and the best are ranked. What a member does counts for
// his alliance, too. Everybody's own end pays him, so nobody has to be there.
namespace {

using namespace contests;

// In the order of the steps.
const std::vector<PairList>& prizesOf(int content)
{
    // Both tables share one map, which works because an alliance's contest has a number of its
    // own, higher by ofAlliances. Rows are appended as they are read, so their order in the table
    // decides which step a prize belongs to. A contest without prizes makes at throw.
    static const std::map<int, std::vector<PairList>> all = [] {
        std::map<int, std::vector<PairList>> found;
        for (const auto* const table : {"L_ActivationReward", "L_AllianceActivationReward"})
            readTable(table, [&found](const TableRow& row) { found[row.integer("ActivityID")].push_back(row.pairs("Prize")); });
        return found;
    }();
    return all.at(content);
}

double pointsFor(int content, const Deed& deed)
{
    double points = 0;
    // One deed may serve several tasks, and their points add up. Parts count too: with a prize of
    // 5 for every 100, a deed of 250 brings 12.5. The lower bound of 1 keeps a target without a
    // number from dividing by zero.
    for (const int id : contest(content).Tasks)
        if (const ContestTaskRow& task = certain(ContestLT::GetTask(id)); deeds::isMeant(task.Target, deed))
            points += task.Prize * deed.number / double(std::max<std::int64_t>(1, task.Target.targetNum));
    return points;
}

// The parameter content picks prizes and tasks and may be the alliance's number, while the
// occasion keeps that of the lords. There must be a prize for each step, as the index isn't
// checked.
void add(tutorial::ActivityEventListPB& list, const Occasion& occasion, HostTime now, int content, double points,
         const std::vector<std::int64_t>& steps)
{
    auto& event = *list.add_activityeventlist();
    event.set_actid(occasion.id);
    event.set_contest(occasion.content);
    // Rounded up, so a contest that is still open doesn't show 0 seconds.
    event.set_remainingtime(std::chrono::ceil<std::chrono::seconds>(occasion.end - now).count());
    event.set_activation(static_cast<std::int64_t>(points));
    for (std::size_t i = 0; i < steps.size(); ++i) {
        auto& step = *event.add_claimprizegroup();
        step.set_prizeid(steps[i]);
        // Nobody claims by hand: a step counts as claimed once it is reached, though its prize
        // comes with the letter at the end.
        step.set_isclaimed(points >= static_cast<double>(steps[i]));
        addPairs(*step.mutable_reward(), prizesOf(content)[i]);
    }
    for (const int task : contest(content).Tasks)
        event.add_taskgroup()->set_taskid(task);
}

tutorial::ActivityEventListPB ofLord(const Request& request)
{
    tutorial::ActivityEventListPB list;
    for (const Occasion& occasion : calendar::open(Season::Contest, request.now))
        add(list, occasion, request.now, occasion.content, rankings::scoreOf(request, request.player, RankingListType::RL_SOLO_EVENT, occasion.id),
            stepsFor(occasion.content, castleFor(request, occasion.id)));
    return list;
}

tutorial::ActivityEventListPB ofAlliance(const Request& request, std::int64_t aid)
{
    tutorial::ActivityEventListPB list;
    if (aid == 0)
        return list;
    // Castle 0 leaves the steps as they are in the table, the same for every alliance.
    for (const Occasion& occasion : calendar::open(Season::Contest, request.now))
        add(list, occasion, request.now, occasion.content + ofAlliances, pointsOfAlliance(request, aid, occasion),
            stepsFor(occasion.content + ofAlliances, 0));
    // It has neither points nor steps here: the throne keeps its own.
    for (const Occasion& war : calendar::ofToday(Season::Throne, request.now)) {
        auto& event = *list.add_activityeventlist();
        event.set_actid(war.id);
        event.set_remainingtime(std::chrono::ceil<std::chrono::seconds>(war.end - request.now).count());
        // A war that has begun would give a negative number here, so it shows 0.
        event.set_untilbegin(std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(war.begin - request.now).count()));
        event.set_isthroneactivity(true);
    }
    return list;
}

tutorial::ActivityEventListPB ofOwnAlliance(const Request& request)
{
    return ofAlliance(request, alliances::of(request.db(), request.player));
}

void tellLord(Request& request)
{
    request.push(CMD_GAME_TASK, answerOf(CTS_TASK_GET_SOLO_LIST), ofLord(request));
}

// It holds no data: both lists are built from what is stored when tell runs. Nothing in the
// alliance's list depends on who asks, so one list fits all its members.
struct Progressed {
    void tell(Request& request) const
    {
        tellLord(request);
        if (const std::int64_t aid = alliances::of(request.db(), request.player))
            alliances::tellAll(request, aid, CMD_ALLIANCE_MODULE, answerOf(CTS_REQUEST_ALLIANCE_EVENT_LIST), ofAlliance(request, aid));
    }
};

void gain(Request& request, const Occasion& occasion, double points)
{
    const double before = rankings::scoreOf(request, request.player, RankingListType::RL_SOLO_EVENT, occasion.id);
    // The listener passes only points above 0, so a score of 0 means that this is his first gain
    // here. The castle is written before castleFor is asked below, and from then on building
    // doesn't move his steps.
    if (before == 0) {
        request.db().run("INSERT OR IGNORE INTO contest (player, occasion, castle) VALUES (?, ?, ?)", request.player, occasion.id,
                         HostCity{request}.castleLevel());
        due::begin(request, due_kinds::ContestEnds, occasion.end - request.now, occasion.id);
    }
    rankings::set(request, RankingListType::RL_SOLO_EVENT, before + points, occasion.id);
    if (const std::int64_t aid = alliances::of(request.db(), request.player)) {
        // Larger castles have higher steps, so their points are scaled back to the table's. If the
        // last step is 1000 in the table and 11000 at castle 20, then 550 points count as 50 for
        // the alliance. Up to castle 10 the share equals the points.
        const double share =
            points * contest(occasion.content).Steps.back() / double(stepsFor(occasion.content, castleFor(request, occasion.id)).back());
        // Kept under the alliance he is in now, so what he did stays there if he changes to
        // another. The same share goes into the alliance's score below; the two must grow
        // together.
        request.db().run("INSERT INTO contest_help (aid, occasion, player, points) VALUES (?, ?, ?, ?) "
                         "ON CONFLICT DO UPDATE SET points = points + excluded.points",
                         aid, occasion.id, request.player, share);
        const double together = rankings::scoreOf(request, aid, RankingListType::RL_ALLIANCE_EVENT, occasion.id);
        rankings::setFor(request, aid, RankingListType::RL_ALLIANCE_EVENT, together + share, occasion.id);
    }
    request.part<Progressed>();
}

const DeedListener listener{[](Request& request, const Deed& deed) {
    // The standings reckon these lords' points by formula, so points for their deeds would count
    // twice.
    if (people::isMadeUp(request.player))
        return;
    for (const Occasion& occasion : calendar::open(Season::Contest, request.now))
        if (const double points = pointsFor(occasion.content, deed); points > 0)
            gain(request, occasion, points);
}};

void paySteps(Request& request, int content, double points, const std::vector<std::int64_t>& steps, int letter)
{
    tutorial::Mail mail;
    PairList together;
    // Every step reached pays, not just the highest, and all prizes go into one letter. Whoever
    // has reached none gets no letter.
    for (std::size_t i = 0; i < steps.size(); ++i)
        if (points >= static_cast<double>(steps[i]))
            together.add(prizesOf(content)[i]);
    addPairs(*mail.mutable_item(), together);
    if (!mail.item().empty())
        mail::send(request, request.player, letter, std::move(mail));
}

bool hasHelped(const Request& request, std::int64_t aid, std::int64_t occasion)
{
    return request.db().query("SELECT 1 FROM contest_help WHERE aid = ? AND occasion = ? AND player = ?", aid, occasion, request.player).step();
}

// Runs once for each player with points, from the due that gain began, with the occasion's number
// as its subject. The contest is closed to new points by then, and the lords whom nobody plays
// have their full points, as passed stays at 1 after the end.
void payWinners(Request& request, const Due& due)
{
    const Occasion occasion = calendar::find(due.subject);
    const int content = occasion.content;
    paySteps(request, content, rankings::scoreOf(request, request.player, RankingListType::RL_SOLO_EVENT, due.subject),
             stepsFor(content, castleFor(request, due.subject)), MessageType::MAIL_SOLO_EVENT_GOAL);
    rankings::sendPrize(request, RankingListType::RL_SOLO_EVENT, rankIn(standings(request, occasion), request.player),
                        MessageType::MAIL_SOLO_EVENT_RANK);
    // The alliance is the one he is in at the end. If he has earned nothing for it in this
    // contest, he gets no part of its prizes, so joining a winner late doesn't pay.
    if (const std::int64_t aid = alliances::of(request.db(), request.player); aid != 0 && hasHelped(request, aid, due.subject)) {
        paySteps(request, content + ofAlliances, pointsOfAlliance(request, aid, occasion), stepsFor(content + ofAlliances, 0),
                 MessageType::MAIL_ALLIANCE_EVENT_GOAL);
        rankings::sendPrize(request, RankingListType::RL_ALLIANCE_EVENT, rankIn(standingsOfAlliances(request, occasion), aid),
                            MessageType::MAIL_ALLIANCE_EVENT_RANK);
    }
    // Sent last: the contest that ended is no longer open, so it drops out of both lists.
    tellLord(request);
    request.push(CMD_ALLIANCE_MODULE, answerOf(CTS_REQUEST_ALLIANCE_EVENT_LIST), ofOwnAlliance(request));
}
const DueKind contestEnds{due_kinds::ContestEnds, payWinners};

// The castle table has one row for each player and contest, written at his first points. Its index
// lets the highest castle of a contest be found without reading all its rows, which the standings
// need for the lords whom nobody plays.
const Feature contestFeature{
    R"(
    CREATE TABLE IF NOT EXISTS contest (
        player INTEGER NOT NULL,
        occasion INTEGER NOT NULL,
        castle INTEGER NOT NULL,
        PRIMARY KEY (player, occasion)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS contest_occasion ON contest(occasion, castle);
    CREATE TABLE IF NOT EXISTS contest_help (
        aid INTEGER NOT NULL,
        occasion INTEGER NOT NULL,
        player INTEGER NOT NULL,
        points REAL NOT NULL,
        PRIMARY KEY (aid, occasion, player)) WITHOUT ROWID;
)",
    {{{CMD_GAME_TASK, CTS_TASK_GET_SOLO_LIST}, handle(ofLord)}, {{CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_EVENT_LIST}, handle(ofOwnAlliance)}}};

}
