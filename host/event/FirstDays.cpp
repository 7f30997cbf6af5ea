/*
 * Follows a player through thirty days that start with begin(), counting the days he visits and
 * measuring his goals. Each value is worked out when it is asked for, fetch() gives the gift of a
 * reached stage once, and a check at the end of a turn tells him when the number of reached steps
 * has changed. When the month is over, a prize goes out by mail for his place among those of his
 * week. That place rests on the sum of points in first_days, which begin() sets, addPoints()
 * raises and sumUp() fills in where it is unknown.
 */
#include "host/event/FirstDays.h"

#include "app/config/task/TaskLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Pairs.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "proto/MiracleEventPB.pb.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <vector>

// A player's first month: a gift for each day on which he comes by, and goals. It begins with him, not with the calendar.
// Whatever he has reached waits until he fetches it.
namespace {

constexpr std::chrono::days length{30};
constexpr double pointsOfEager = 500;  // an eager lord's achievements after it: lords whom nobody plays are compared, too
// 7 days of 86400000 milliseconds make that number. The queries and the index spell it out, so a
// change here has to be made there as well.
constexpr std::chrono::days season{7};  // whoever began in the same one is compared: 604800000 in the queries

struct Days {
    HostTime began{};
    int visits = 0;
    std::int64_t lastVisit = 0;
    int told = 0;  // how many steps were reached when he was last told

    // Somebody without a row has began at zero, so his end lies thirty days after the start of the
    // clock and his month counts as over.
    HostTime end() const { return began + length; }
};

Days loadDays(const Request& request)
{
    auto row = request.db().query("SELECT began, visits, lastVisit, told FROM first_days WHERE player = ?", request.player);
    return row.step() ? Days{.began = row.get<HostTime>(0), .visits = row.get<int>(1), .lastVisit = row.get<std::int64_t>(2), .told = row.get<int>(3)}
                      : Days{};
}

// The higher the number, the better the kind. Only the first rank also has kinds that are gathered piece by piece: they need no
// barracks, so they would pass over what a beginner has to build first.
std::int64_t bestTroop(const Request& request)
{
    // The kinds between the two numbers are left out: with 80002 and 80007 made the answer is
    // 80002, and with 81001 as well it is 81001.
    constexpr int lastOfBarracks = 80003, secondRank = 81000;
    return request.db()
        .value<std::int64_t>("SELECT max(object) FROM deed WHERE player = ? AND class = ? AND (object <= ? OR object >= ?)", request.player,
                             int{TaskClass::PRODUCE_ARMY}, lastOfBarracks, secondRank)
        .value_or(0);
}

// Only purchases from the beginning of his month on count, the first moment included.
std::int64_t goldBought(const Request& request, HostTime since)
{
    return request.db()
        .value<std::int64_t>("SELECT sum(gold) FROM purchase WHERE player = ? AND time >= ?", request.player, since.count())
        .value_or(0);
}

// Adds up the single achievements instead of reading the kept sum. The player is passed separately
// because sumUp() asks for others than the one whose request it is.
int points(const Request& request, PlayerId player)
{
    int sum = 0;
    for (auto row = request.db().query("SELECT achievement FROM achievement WHERE player = ?", player); row.step();)
        sum += TaskLT::GetAchievementPoints(row.get<int>(0));
    return sum;
}

// A world from before the sums were kept gets them when somebody asks first.
void sumUp(const Request& request, std::int64_t week)
{
    // The players are collected first and changed afterwards, because the update alters the very
    // column by which the query picks its rows.
    std::vector<PlayerId> unknown;
    for (auto row = request.db().query("SELECT player FROM first_days WHERE began / 604800000 = ? AND points < 0", week); row.step();)
        unknown.push_back(row.get<PlayerId>(0));
    for (const PlayerId player : unknown)
        request.db().run("UPDATE first_days SET points = ? WHERE player = ?", points(request, player), player);
}

// Among those who began on his server in the same week: else no newcomer would ever win.
int placeByAchievements(const Request& request, const Days& days)
{
    // A whole number, rounded down: a beginning at 1900000000 lies in week 3, just as the division
    // in the queries has it.
    const std::int64_t week = days.began / season;
    // Has to come before the count below: a sum that is still -1 would rank below everybody, and
    // the place would come out too good.
    sumUp(request, week);
    // Cuts the id down to the first one of his server: with 1000 players to a server, 5123 gives
    // 5000, and the query looks from 5000 to 5999.
    const PlayerId server = request.player / people::playersOfServer * people::playersOfServer;
    const int own = points(request, request.player);
    // One more than the number of those with more points, so equals share a place: 90, 70 and 70
    // points give the places 1, 2 and 2.
    const int place =
        request.db()
            .value<int>("SELECT 1 + count(*) FROM first_days WHERE began / 604800000 = ? AND points > ? AND player BETWEEN ? AND ?", week, own,
                        server, server + people::playersOfServer - 1)
            .value_or(1);
    // The lords' points grow evenly over the month and stop at its end. After 15 days passed is
    // 0.5, so a lord with an eagerness of 0.8 stands at 500 * 0.8 * 0.5 = 200 points and goes
    // before a player who has 150.
    const double passed = std::min(1.0, std::chrono::duration<double>(request.now - days.began) / std::chrono::duration<double>(length));
    const auto lords = std::ranges::count_if(people::lordsOf(accounts::zoneOf(request.db(), request.player)), [&](PlayerId lord) {
        return pointsOfEager * people::eagerness(lord, week) * passed > own;
    });
    return place + static_cast<int>(lords);
}

std::int64_t valueOf(const Request& request, const Days& days, int type)
{
    switch (type) {
    case NewActivityType::NewEvent_Login: return days.visits;
    case NewActivityType::NewEvent_Pow: return static_cast<std::int64_t>(Goods{request}.ownedCount(objectCateID::POWER));
    case NewActivityType::NewEvent_City: return HostCity{request}.castleLevel();
    case NewActivityType::NewEvent_Money: return goldBought(request, days.began);
    case NewActivityType::NewEvent_Change: return bestTroop(request);
    // This value is a place, where less is better, unlike the amounts above. fetch() and the check
    // at the end of a turn leave its type out, and its prize comes by mail. Any type not named
    // above would end up here, too.
    default: return placeByAchievements(request, days);
    }
}

std::set<int> fetched(const Request& request)
{
    std::set<int> stages;
    for (auto row = request.db().query("SELECT stage FROM first_days_gift WHERE player = ?", request.player); row.step();)
        stages.insert(row.get<int>(0));
    return stages;
}

tutorial::NewPlayerEventListPB list(const Request& request)
{
    tutorial::NewPlayerEventListPB answer;
    const Days days = loadDays(request);
    const std::set<int> taken = fetched(request);
    const std::string end = due::info(request.now, days.began, days.end()).endtime();
    // The loop needs the numbers of the types to follow one another from the first to the last.
    // The value is worked out once for each type, as all its stages share it.
    for (int type = NewActivityType::NewEvent_Login; type <= NewActivityType::NewEvent_Achievement; ++type) {
        const std::int64_t value = valueOf(request, days, type);
        for (const NewEventRow* const row : TaskLT::NewEvent(type)) {
            auto& stage = *answer.add_eventlist();
            stage.set_id(row->ID);
            stage.set_type(type);
            stage.set_value(value);
            stage.set_receive(taken.contains(row->ID));
            stage.set_endtime(end);
        }
    }
    return answer;
}

// Counts a day once, however often it is called: the second time lastVisit is already today, and
// no row matches. So both the entry and the asking for the list may call it.
void visit(const Request& request)
{
    request.db().run("UPDATE first_days SET visits = visits + 1, lastVisit = ? WHERE player = ? AND lastVisit < ?", players::dayOf(request.now),
                     request.player, players::dayOf(request.now));
}

void tellFirstDays(Request& request)
{
    // Comes before the list, so that today is already counted in it.
    visit(request);
    request.reply(list(request));
}

void fetch(Request& request, const tutorial::NewPlayerEventListPB& wish)
{
    tutorial::NewPlayerEventListPB answer;
    answer.set_id(wish.id());
    const Days days = loadDays(request);
    const NewEventRow* stage = nullptr;
    // The last type is left out, so the id of one of its stages finds nothing and is refused.
    for (int type = NewActivityType::NewEvent_Login; type < NewActivityType::NewEvent_Achievement; ++type)
        for (const NewEventRow* const row : TaskLT::NewEvent(type))
            if (row->ID == wish.id())
                stage = row;
    // Gifts for visits can be fetched after the month as well. The other goals are measured afresh
    // when he fetches, so what he reaches later would count, too, if they stayed open.
    const bool isOver = stage && stage->Type != NewActivityType::NewEvent_Login && days.end() <= request.now;
    // The order matters: the missing stage is tested first, because everything after it reads the
    // stage.
    if (!stage || isOver || !stage->isReached(valueOf(request, days, stage->Type)) || fetched(request).contains(stage->ID))
        request.refuse(answer, ErrDefine::Err_CanNot_Receive);
    request.db().run("INSERT INTO first_days_gift (player, stage) VALUES (?, ?)", request.player, stage->ID);
    Goods{request, SystemCate::NewPlayerSYs}.gain(stage->Reward);
    request.reply(answer);
    // Sent after the gift was noted, so the stage shows as received.
    request.push(CMD_EVENT_MODULE, STC_SYN_NEWPLAYEREVENT, list(request));
}

void begin(Request& request)
{
    if (people::isMadeUp(request.player))
        return;
    // The first day counts as a visit already, with today as the last one, so visit() adds nothing
    // more until tomorrow. The points include achievements he has by now, since addPoints() only
    // adds what comes later.
    request.db().run("INSERT INTO first_days (player, began, visits, lastVisit, told, points) VALUES (?, ?, 1, ?, 0, ?)", request.player,
                     request.now.count(), players::dayOf(request.now), points(request, request.player));
    due::begin(request, due_kinds::FirstDaysEnd, length);
}

void endFirstDays(Request& request, const Due&)
{
    const int place = placeByAchievements(request, loadDays(request));
    for (const NewEventRow* const row : TaskLT::NewEvent(NewActivityType::NewEvent_Achievement)) {
        // The first and the last number of a stage bound the places it rewards, both included: one
        // from 4 to 10 takes place 7. Whoever fits none gets no letter.
        if (place < row->Stage.front() || place > row->Stage.back())
            continue;
        tutorial::Mail letter;
        letter.mutable_rankinfo()->set_ranking(place);
        addPairs(*letter.mutable_rankinfo()->mutable_reward(), row->Reward);
        addPairs(*letter.mutable_item(), row->Reward);
        mail::send(request, request.player, MessageType::MAIL_NEW_EVENT_REWARD, std::move(letter));
    }
    request.push(CMD_EVENT_MODULE, STC_SYN_NEWPLAYEREVENT, list(request));
}
const DueKind firstDaysEnd{due_kinds::FirstDaysEnd, endFirstDays};

// Whoever reaches something hears of it.
const TurnEnd lookAgain{[](Request& request) {
    const Days days = loadDays(request);
    if (days.end() <= request.now)
        return;
    // Visits are not among these steps, nor is the place by achievements.
    int reached = 0;
    for (int type = NewActivityType::NewEvent_Pow; type < NewActivityType::NewEvent_Achievement; ++type) {
        const std::int64_t value = valueOf(request, days, type);
        for (const NewEventRow* const row : TaskLT::NewEvent(type))
            reached += row->isReached(value);
    }
    // Tests for a difference, not for a rise: if a value falls and a step is lost, he is told as
    // well. The new number is then stored, so that the next turn stays quiet.
    if (reached == days.told)
        return;
    request.db().run("UPDATE first_days SET told = ? WHERE player = ?", reached, request.player);
    request.push(CMD_EVENT_MODULE, STC_SYN_NEWPLAYEREVENT, list(request));
}};

const EntryNotice entered{[](Request& request) { visit(request); }};

// SQLite uses an index on an expression only where a query has the same expression, so the
// division must read alike in both. The default of -1 marks a sum that nobody has worked out yet.
const Feature firstDays{R"(
    CREATE TABLE IF NOT EXISTS first_days (
        player INTEGER PRIMARY KEY,
        began INTEGER NOT NULL,
        visits INTEGER NOT NULL,
        lastVisit INTEGER NOT NULL,
        told INTEGER NOT NULL,
        points INTEGER NOT NULL DEFAULT -1);
    CREATE INDEX IF NOT EXISTS first_days_points ON first_days(began / 604800000, points);
    CREATE TABLE IF NOT EXISTS first_days_gift (
        player INTEGER NOT NULL,
        stage INTEGER NOT NULL,
        PRIMARY KEY (player, stage)) WITHOUT ROWID;
)",
                        {{{CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_DATA}, handle<tutorial::NewPlayerEventListPB>(tellFirstDays)},
                         {{CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_REWARD}, handle(fetch)}},
                        begin};

}

// A sum below 0 is still unknown and stays so: 10 added to -1 would make 9 and pass for a real
// one, and sumUp() would never correct it. Without a row nothing happens.
void first_days::addPoints(const Request& request, int points)
{
    request.db().run("UPDATE first_days SET points = points + ? WHERE player = ? AND points >= 0", points, request.player);
}
