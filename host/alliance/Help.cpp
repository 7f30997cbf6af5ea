/*
 * Lets members shorten each other's countdowns and rewards them for it. askForHelp stores a
 * request under the countdown's timeID, help counts one hand on it and moves the countdown's end,
 * and accept runs help for what a player chose from his open wishes. Lords take part on both
 * sides: lordHelps lends their hands on a timer, and lordsWishes makes up wishes of theirs that
 * exist only as numbers below 0. alliance_hand notes who has helped with which number, real or
 * made up, and wishesFor hides those wishes from him. Changes visible to others go out through
 * tellMembers.
 */
#include "app/config/alliance/AllianceLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Treasury.h"
#include "host/chat/Voices.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Rows.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "proto/AllianceHelp.pb.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

// Members shorten each other's work. A request lives as long as the countdown that it is for.
namespace {

using tutorial::AllianceHelpDataPB;
using tutorial::AllianceHelpListPB;

// These are the countdowns that askForHelp accepts. The order matters too, as lordsWishes picks
// from it by position.
constexpr std::array kinds{QueueType::BuildingProQue, QueueType::TechProQue, QueueType::CureProQue};
constexpr int strongerHands = 49201, moreHands = 49214;  // researches
constexpr HostTime leastOfHand = 60s;
constexpr HostTime moreOfHand = 6s;  // for each level
constexpr int loyaltyOfHand = 10;
constexpr int rewardedHands = 30;  // a day
constexpr HostTime firstLordComes = 8s;
constexpr int lordsInNeed = 5;
// The room for one hour's numbers. An index of 1000 would run into the next hour: 5 * 1000 + 1000
// equals 6 * 1000 + 0.
constexpr std::int64_t numbersOfHour = 1000;  // for the wishes of lords

std::int64_t hourOf(HostTime now)
{
    return std::chrono::floor<std::chrono::hours>(now).count();
}

bool hasHelped(const Request& helper, std::int64_t timeID)
{
    return helper.db().query("SELECT 1 FROM alliance_hand WHERE timeID = ? AND player = ?", timeID, helper.player).step();
}

// Each hour five other lords have something that could go faster. Their numbers are below 0, where no countdown is.
std::vector<AllianceHelpDataPB> lordsWishes(const Request& request, std::int64_t aid)
{
    // Nothing here is stored. The same hour and the same lords give the same wishes and numbers,
    // which is why a note in alliance_hand still fits when the list is built again.
    const std::int64_t hour = hourOf(request.now);
    std::vector<PlayerId> lords = alliances::lords(request.db(), aid);
    // Each hour starts five lords further on and wraps around. With 12 lords, hour 3 starts at 15
    // % 12 = 3 and takes positions 3 to 7. The test for an empty list also prevents a remainder by
    // zero.
    if (!lords.empty())
        std::rotate(lords.begin(), lords.begin() + hour * lordsInNeed % std::ssize(lords), lords.end());
    lords.resize(std::min<std::size_t>(lords.size(), lordsInNeed));
    std::vector<AllianceHelpDataPB> wishes;
    for (const PlayerId lord : lords) {
        const std::int64_t index = lord % people::playersOfServer - people::firstLord;
        AllianceHelpDataPB& wish = wishes.emplace_back();
        wish.set_playerid(lord);
        // Hour and index share one number: hour 480000 and index 7 give -480000007. The next hour
        // gives the same lord a new number, so he can be helped again.
        wish.set_timeid(-(hour * numbersOfHour + index));
        wish.set_type(kinds[static_cast<std::size_t>((hour + index) % std::ssize(kinds))]);
        wish.set_maxtime(static_cast<int>(5 + index % 10));
        // Between 0 and 4, while the most is at least 5, so a lord's wish never looks full.
        wish.set_helptime(static_cast<int>((hour + index) % 5));
    }
    return wishes;
}

// What the player can still do something about.
AllianceHelpListPB wishesFor(const Request& request)
{
    AllianceHelpListPB list;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    if (aid == 0)
        return list;
    {
        // The join with due drops requests whose countdown is over, and comparing both aids drops
        // those that were asked in another alliance or set to 0 on leaving.
        auto row = request.db().query(
            "SELECT wish.player, wish.timeID, due.kind, wish.hands, wish.most FROM alliance_help AS wish "
            "JOIN due USING (timeID) JOIN alliance_member AS member ON member.player = wish.player "
            "WHERE member.aid = ? AND wish.aid = member.aid AND wish.player <> ? AND wish.hands < wish.most ORDER BY wish.timeID",
            aid, request.player);
        while (row.step()) {
            auto& wish = *list.add_helplist();
            wish.set_playerid(row.get<PlayerId>(0));
            wish.set_timeid(row.get<std::int64_t>(1));
            wish.set_type(row.get<int>(2));
            wish.set_helptime(row.get<int>(3));
            wish.set_maxtime(row.get<int>(4));
        }
    }
    for (const AllianceHelpDataPB& wish : lordsWishes(request, aid))
        *list.add_helplist() = wish;
    auto& wishes = *list.mutable_helplist();
    // Runs over stored and made-up wishes alike, since both kinds leave their note in the same
    // table.
    wishes.erase(std::remove_if(wishes.begin(), wishes.end(), [&](const auto& wish) { return hasHelped(request, wish.timeid()); }), wishes.end());
    return list;
}

// Each list is built for its receiver, because his own requests and those he has helped with are
// left out. The player behind the request is skipped, so callers answer him themselves if he needs
// it.
void tellMembers(const Request& request, std::int64_t aid)
{
    for (const PlayerId member : alliances::playing(request.db(), aid))
        if (member != request.player && request.host().isOnline(member))
            request.tell(member, CMD_ALLIANCE_MODULE, answerOf(CTS_GET_ALLIANCE_HELP_LIST), wishesFor(request.about(member)));
}

bool canAnyMemberHelp(const Request& request, std::int64_t aid, std::int64_t timeID)
{
    return std::ranges::any_of(alliances::members(request.db(), aid), [&](PlayerId member) {
        return member != request.player && !hasHelped(request.about(member), timeID);
    });
}

// Full ones too: the game asks once for each countdown, also after a restart. Whoever has changed his alliance may ask anew, but
// not those alone who have helped already.
AllianceHelpListPB ownWishes(const Request& request)
{
    AllianceHelpListPB list;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    for (const auto& [timeID, kind, hands, most, asked] : rows<std::int64_t, int, int, int, std::int64_t>(
             request,
             "SELECT timeID, kind, hands, most, wish.aid FROM alliance_help AS wish JOIN due USING (timeID) "
             "WHERE wish.player = ? ORDER BY timeID",
             request.player)) {
        // Leaving a request out is what lets the player ask anew. One with aid 0 and 3 of 10 hands
        // is left out while some member of the present alliance has not helped yet. If all of them
        // have, it stays listed, as asking again would gain nothing.
        if (asked == 0 && hands < most && canAnyMemberHelp(request, aid, timeID))
            continue;
        auto& wish = *list.add_helplist();
        wish.set_playerid(request.player);
        wish.set_timeid(timeID);
        wish.set_type(kind);
        wish.set_helptime(hands);
        wish.set_maxtime(most);
    }
    return list;
}

void askForHelp(Request& request, const tutorial::AllianceRequestHelpPB& wish)
{
    tutorial::AllianceRequestHelpPB answer = wish;
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    const std::int64_t aid = alliances::of(request.db(), request.player);
    if (aid == 0)
        refuse(ErrDefine::Err_Not_Member);
    const auto countdown = due::find(request, wish.timeid());
    if (!countdown || std::ranges::find(kinds, countdown->kind) == kinds.end())
        refuse(ErrDefine::Err_Not_Found_TimeID);
    // A request with aid 0 has lost its alliance when the player left, and may be asked again. The
    // insert below then takes its conflict branch.
    if (request.db().query("SELECT 1 FROM alliance_help WHERE timeID = ? AND aid <> 0", wish.timeid()).step())
        refuse(ErrDefine::Err_Asked_Already);

    const HostTime whole = countdown->end - countdown->begin;
    // One hundredth of the whole countdown, but at least a minute, plus 6 seconds a level. Ten
    // hours give 360s, and 390s at level 5; below 100 minutes the minute counts. The value is
    // stored with the request, so later research does not change hands on it.
    const HostTime saved = std::max(leastOfHand, whole / 100) + moreOfHand * alliances::research(request.db(), aid, strongerHands);
    const int most = AllianceLT::HelpMax(HostCity{request}.castleLevel()) + alliances::research(request.db(), aid, moreHands);
    // Hands that were lent by friends of before count on.
    request.db().run("INSERT INTO alliance_help (timeID, player, aid, most, saved, hands) VALUES (?, ?, ?, ?, ?, 0) "
                     "ON CONFLICT (timeID) DO UPDATE SET aid = excluded.aid, most = excluded.most, saved = excluded.saved",
                     wish.timeid(), request.player, aid, most, saved.count());
    // Starts the chain that lordHelps carries on by itself. The timeID travels as the subject, so
    // the lord can find the countdown again.
    if (!alliances::lords(request.db(), aid).empty())
        due::begin(request, HostDueKind::LordHelps, firstLordComes, wish.timeid());

    request.reply(answer);
    request.push(CMD_ALLIANCE_MODULE, answerOf(CTS_ALLIANCE_REQUEST_HELP_LIST), ownWishes(request));
    tellMembers(request, aid);
}

// Puts a hand to a friend's work. False when there is nothing left to do.
bool help(const Request& helper, PlayerId friendID, std::int64_t timeID)
{
    Request owner = helper.as(friendID);
    const auto countdown = due::find(owner, timeID);
    if (!countdown || hasHelped(helper, timeID))
        return false;
    HostTime saved{};
    bool isFull = false;
    {
        // Test and count are one statement, so hands cannot pass most. RETURNING gives the values
        // after the update: with most at 10, the tenth hand returns hands = 10 and so full, and an
        // eleventh finds no row.
        auto row =
            helper.db().query("UPDATE alliance_help SET hands = hands + 1 WHERE timeID = ? AND hands < most RETURNING saved, hands = most", timeID);
        if (!row.step())
            return false;
        saved = row.get<HostTime>(0);
        isFull = row.get<bool>(1);
        row.step();
    }
    // Written only once the hand has counted. The earlier hasHelped check keeps this insert from
    // meeting the table's primary key.
    helper.db().run("INSERT INTO alliance_hand (timeID, player) VALUES (?, ?)", timeID, helper.player);
    tutorial::AllianceHelpFeedbackPB thanks;
    thanks.set_icon(static_cast<int>(Goods{helper}.ownedCount(objectCateID::ICON)));
    thanks.set_helpername(players::name(helper));
    owner.push(CMD_TIMEUPDATE_MODULE, STC_ALLIANCE_HELP_FEEDBACK, thanks);
    // Each hand takes off the same stored amount, starting from the end as it was found above,
    // after earlier hands had moved it.
    due::moveEnd(owner, *countdown, countdown->end - saved);
    // A full request disappears from the others' lists, so they get new ones. Hands before the
    // last send no lists.
    if (isFull)
        tellMembers(owner, alliances::of(owner.db(), owner.player));
    return true;
}

// Lends one hand a turn, from the first lord who still can, and then sets the next turn 10 to 60
// seconds ahead. The chain ends by itself when the countdown is gone, the owner has no alliance,
// the request is full or each lord has helped.
void lordHelps(Request& owner, const Due& due)
{
    const auto countdown = due::find(owner, due.subject);
    const std::int64_t aid = alliances::of(owner.db(), owner.player);
    if (!countdown || aid == 0)
        return;
    for (const PlayerId lord : alliances::lords(owner.db(), aid)) {
        people::meet(owner, lord);
        if (help(owner.about(lord), owner.player, due.subject)) {
            due::begin(owner, HostDueKind::LordHelps, std::chrono::seconds{chance::between(10, 60)}, due.subject);
            return;
        }
    }
}
const DueKind lordsHand{HostDueKind::LordHelps, lordHelps};

void reward(const Request& helper, int hands)
{
    const std::int64_t today = players::dayOf(helper.now);
    // One row for each player holds the current day only. Both expressions read the old row, so a
    // new day starts from 0 although day is set in the same statement.
    const int after =
        helper.db()
            .value<int>("INSERT INTO alliance_helper (player, day, hands) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET "
                        "hands = CASE WHEN day = excluded.day THEN hands ELSE 0 END + excluded.hands, day = excluded.day "
                        "RETURNING hands",
                        helper.player, today, hands)
            .value();
    const int before = after - hands;
    // Pays only the hands that fall within the day's first 30. With 28 before and 5 now, clamp(2,
    // 0, 5) pays 2 hands, or 20 points; with 40 before, clamp(-10, 0, 5) pays nothing. The deeds
    // below count all 5.
    Goods{helper, SystemCate::AllianceWelfareSys}.change(objectCateID::LOYAL_POINT, loyaltyOfHand * std::clamp(rewardedHands - before, 0, hands));
    deeds::count(helper, TaskClass::HELP_GIVEN, hands);
    deeds::count(helper, CountedDeed::allyHelped, hands);
}

void accept(Request& request, const AllianceHelpListPB& wish)
{
    int hands = 0;
    // The list is built anew rather than trusting the ids sent. Looping over it means that an
    // unknown or closed id is ignored and one sent twice counts once.
    const AllianceHelpListPB all = wishesFor(request);
    for (const AllianceHelpDataPB& open : all.helplist()) {
        const bool isMeant = std::ranges::any_of(wish.helplist(), [&](const auto& chosen) { return chosen.timeid() == open.timeid(); });
        if (!isMeant)
            continue;
        if (people::isMadeUp(open.playerid()))
            voices::speak(request, {.occasion = voices::Occasion::Thanks, .lord = open.playerid()});
        // Numbers above 0 are real countdowns, and help may still return false, which adds 0. A
        // lord's wish has no countdown to shorten, so the note alone is the help, and it counts
        // towards the reward just the same.
        if (open.timeid() > 0)
            hands += help(request, open.playerid(), open.timeid());
        else {
            request.db().run("INSERT INTO alliance_hand (timeID, player) VALUES (?, ?)", open.timeid(), request.player);
            ++hands;
        }
    }
    if (hands > 0)
        reward(request, hands);
    request.reply(wishesFor(request));
}

void tellWishes(Request& request)
{
    // What is over needs no note of who helped.
    request.db().run(
        "DELETE FROM alliance_hand WHERE player = ? AND (timeID BETWEEN ? AND -1 OR timeID > 0 AND timeID NOT IN (SELECT timeID FROM due))",
        request.player, -hourOf(request.now) * numbersOfHour);
    request.reply(wishesFor(request));
}

// Nobody is called to help with what is done.
const TurnEnd workDone{[](Request& request) {
    bool wasSeen = false;
    {
        auto row =
            request.db().query("DELETE FROM alliance_help WHERE player = ? AND timeID NOT IN (SELECT timeID FROM due) RETURNING aid", request.player);
        while (row.step())
            wasSeen = wasSeen || row.get<std::int64_t>(0) != 0;
    }
    if (wasSeen)
        tellMembers(request, alliances::of(request.db(), request.player));
}};

// The request is kept with aid 0 instead of deleted, so its hands survive for the next alliance.
// The old aid comes as a parameter, for the lists of those who stay.
const AllianceLeft leavesHelp{[](Request& request, PlayerId player, std::int64_t aid) {
    request.db().run("UPDATE alliance_help SET aid = 0 WHERE player = ?", player);
    tellMembers(request, aid);
}};

// The key of alliance_help allows one request for each countdown, which the ON CONFLICT (timeID)
// in askForHelp needs. In alliance_hand the player comes first in the key, which serves the
// deletion by player in tellWishes.
const Feature helpFeature{
    R"(
    CREATE TABLE IF NOT EXISTS alliance_help (
        timeID INTEGER PRIMARY KEY,
        player INTEGER NOT NULL,
        aid INTEGER NOT NULL DEFAULT 0,
        most INTEGER NOT NULL,
        saved INTEGER NOT NULL,
        hands INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS alliance_help_player ON alliance_help(player);
    CREATE TABLE IF NOT EXISTS alliance_hand (
        timeID INTEGER NOT NULL,
        player INTEGER NOT NULL,
        PRIMARY KEY (player, timeID)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS alliance_helper (
        player INTEGER PRIMARY KEY,
        day INTEGER NOT NULL,
        hands INTEGER NOT NULL);
)",
    {{{CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_REQUEST_HELP}, handle(askForHelp)},
     {{CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_ACCEPT_HELP}, handle(accept).answeredLike(CTS_GET_ALLIANCE_HELP_LIST)},
     {{CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_HELP_LIST}, handle<AllianceHelpListPB>(tellWishes)},
     {{CMD_ALLIANCE_MODULE, CTS_ALLIANCE_REQUEST_HELP_LIST}, handle(ownWishes)}}};

}
