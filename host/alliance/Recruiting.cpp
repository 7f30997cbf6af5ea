/*
 * Keeps the words with which an alliance calls for members, lets them go out to chat at most once
 * an hour, and compares the alliances of a server by power and battles. The call lives in one row
 * of alliance_call: changing it replaces the words, sending it replaces words and time, and the
 * replies turn that time into a countdown. Battle figures are not stored here but summed from the
 * members' deeds at each request. The battle record of one alliance and the ranking lists start
 * from the same sorted list, so equal scores are ordered alike in both.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/login/Accounts.h"
#include "host/player/Players.h"
#include "host/rank/Rankings.h"
#include "host/task/Deeds.h"
#include "proto/AllianceLogic.pb.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

// How alliances make themselves known: the call for members, and what they have done.
namespace {

constexpr HostTime rest = 1h;  // of the herald
// Compared with std::string::size, so 50 characters of three bytes each already fill it.
constexpr std::size_t longestCall = 150;  // bytes

// A zero last stands for a call that was never sent. Its words may be kept all the same, because
// changeCall stores them without sending.
struct Call {
    std::string content;
    HostTime last{};
};

// An alliance without a row gets empty words and a zero time, so callers need no separate case for
// it.
Call callOf(const Request& request, std::int64_t aid)
{
    auto row = request.db().query("SELECT content, last FROM alliance_call WHERE aid = ?", aid);
    return row.step() ? Call{row.get<std::string>(0), row.get<HostTime>(1)} : Call{};
}

// Replaces the whole row, so a caller who changes one field must bring the other along.
void keep(const Request& request, std::int64_t aid, const Call& call)
{
    request.db().run("INSERT OR REPLACE INTO alliance_call (aid, content, last) VALUES (?, ?, ?)", aid, call.content, call.last.count());
}

// The reply holds the seconds left until the next sending, not a point in time. Rounding up keeps
// it at 1 with half a second to go, so it doesn't show 0 while sendCall still refuses; afterwards
// max holds it at 0. Without an earlier sending the field stays unset.
tutorial::AllianceRecruitPB record(const Request& request, const Call& call)
{
    tutorial::AllianceRecruitPB answer;
    answer.set_content(call.content);
    if (call.last != HostTime{})
        answer.set_time(std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(call.last + rest - request.now).count()));
    return answer;
}

// Shared gate of changeCall and sendCall: the right comes first, then the words. Text that is
// empty or made of spaces and line breaks is refused too, since find_first_not_of then finds
// nothing. The callers write straight afterwards and count on refuse not coming back.
std::int64_t allianceThatCalls(const Request& request, const tutorial::AllianceRecruitPB& wish)
{
    if (!alliances::may(request, AllianceLogic::Operation::Recruitment))
        request.refuse(ErrDefine::Err_Alliance_Right);
    if (wish.content().size() > longestCall || !players::isReadable(wish.content()) || wish.content().find_first_not_of(" \n") == std::string::npos)
        request.refuse(ErrDefine::Err_Text_Length);
    return alliances::of(request.db(), request.player);
}

void tellCall(Request& request, const tutorial::AllianceRecruitPB&)
{
    request.reply(record(request, callOf(request, alliances::of(request.db(), request.player))));
}

// New words don't shorten the herald's rest.
void changeCall(Request& request, const tutorial::AllianceRecruitPB& wish)
{
    const std::int64_t aid = allianceThatCalls(request, wish);
    // The time has to be read before keep replaces the row; a zero here would end the countdown
    // and let sendCall through at once.
    const Call call{wish.content(), callOf(request, aid).last};
    keep(request, aid, call);
    request.reply(record(request, call));
}

void sendCall(Request& request, const tutorial::AllianceRecruitPB& wish)
{
    const std::int64_t aid = allianceThatCalls(request, wish);
    const HostTime last = callOf(request, aid).last;
    // A call sent at 12:00 blocks the next one until just before 13:00; at 13:00 exactly it
    // passes.
    if (last != HostTime{} && request.now < last + rest)
        request.refuse(ErrDefine::Err_Too_Early);
    // Words that are sent also become the stored words, so the next tellCall shows them.
    const Call call{wish.content(), request.now};
    keep(request, aid, call);
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::COUNTRY_CHAT);
    line.set_messageid(ChatCate::Chat_Recruit_Send);
    line.set_content(wish.content());
    chat::say(request, line);
    request.reply(record(request, call));
}

// What the members have done, each in his whole life.
struct Record {
    // attacks holds won and lost attacks, while won and lost take in defences as well, so won +
    // lost can be larger than attacks.
    std::int64_t power = 0, kills = 0, attacks = 0, cities = 0, won = 0, lost = 0;

    // Gives a double for counts and ratio alike, so that the same code can sort both. A kind
    // without a case of its own falls to the ratio.
    double scoreIn(int kind) const
    {
        switch (kind) {
        case RankingListType::RL_PowerRank: return static_cast<double>(power);
        case RankingListType::RL_KillsRank: return static_cast<double>(kills);
        case RankingListType::RL_DestroyRank: return static_cast<double>(cities);
        case RankingListType::RL_AttackRank: return static_cast<double>(attacks);
        case RankingListType::RL_WinRank: return static_cast<double>(won);
        // 3 won and 1 lost give 0.75. Without a battle the divisor is 1 and the score 0; 0 / 0
        // would be NaN, which can't be ordered.
        default: return static_cast<double>(won) / static_cast<double>(std::max<std::int64_t>(1, won + lost));
        }
    }
};

// Counts those who are members now: the deeds of one who joins come along, and those of one who
// leaves go with him.
Record recordOf(const Request& request, std::int64_t aid)
{
    Record record{.power = alliances::power(request, aid)};
    // CROSS JOIN makes SQLite start from the alliance's members rather than from the deeds. How
    // goods is read depends on the class: for kills it is summed over, for the other class it is a
    // CountedDeed.
    for (const auto& [taskClass, goods, times] : rows<int, int, std::int64_t>(
             request,
             "SELECT class, goods, sum(total) FROM alliance_member CROSS JOIN deed USING (player) "
             "WHERE aid = ? AND class IN (?, ?) GROUP BY class, goods",
             aid, int{TaskClass::FINISH_COUNT}, int{TaskClass::KILL_ARMY})) {
        if (taskClass == int{TaskClass::KILL_ARMY}) {
            record.kills += times;
            continue;
        }
        // One deed can count twice: 4 attacks won, 1 lost and 2 defences won make 5 attacks, 6 won
        // and 1 lost.
        const auto deed = static_cast<CountedDeed>(goods);
        if (deed == CountedDeed::attackWon || deed == CountedDeed::attackLost)
            record.attacks += times;
        if (deed == CountedDeed::attackWon || deed == CountedDeed::defenceWon)
            record.won += times;
        if (deed == CountedDeed::attackLost || deed == CountedDeed::defenceLost)
            record.lost += times;
        if (deed == CountedDeed::cityTaken)
            record.cities += times;
    }
    return record;
}

// The oldest first: lords founded theirs before any player came, though with larger numbers.
std::vector<std::pair<std::int64_t, Record>> recordsOfServer(const Request& request, int zone)
{
    std::vector<std::pair<std::int64_t, Record>> all;
    auto row = request.db().query("SELECT aid FROM alliance WHERE zone = ? ORDER BY aid", zone);
    while (row.step())
        all.emplace_back(row.get<std::int64_t>(0), recordOf(request, row.get<std::int64_t>(0)));
    // The key is a bool, so greater puts the made-up ones first, and stability keeps the order by
    // aid within both groups. Later steps break ties by this order.
    std::ranges::stable_sort(all, std::greater{}, [](const auto& each) { return people::isMadeUp(each.first); });
    return all;
}

void tellRecord(Request& request, const tutorial::AllianceBattleInfoPB& wish)
{
    tutorial::AllianceBattleInfoPB answer;
    // An id of 0 asks for the player's own alliance.
    const std::int64_t aid = wish.allianceid() != 0 ? wish.allianceid() : alliances::of(request.db(), request.player);
    answer.set_allianceid(aid);
    // The aid contains the number of its server, which the integer division brings out. So an
    // alliance of another server is compared with its neighbours there, not with the player's.
    const auto all = recordsOfServer(request, static_cast<int>(aid / people::playersOfServer));
    const auto own = std::ranges::find(all, aid, &std::pair<std::int64_t, Record>::first);
    if (own == all.end())
        request.refuse(answer, ErrDefine::Err_No_Alliance);
    const Record& record = own->second;
    answer.set_attack(record.attacks);
    answer.set_citydestroy(record.cities);
    answer.set_battlewin(record.won);
    answer.set_battlelost(record.lost);
    // own must stay an iterator into all, as it ends the range of older equals. With scores 9, 7,
    // 7, 4 in list order the third gets 1 + 1 better + 1 equal before it = 3.
    const auto rank = [&](int kind) {  // of equals the older alliance is ahead
        const double score = record.scoreIn(kind);
        const auto isBetter = [&](const auto& other) { return other.second.scoreIn(kind) > score; };
        const auto isEqual = [&](const auto& other) { return other.second.scoreIn(kind) == score; };
        return 1 + static_cast<int>(std::ranges::count_if(all, isBetter) + std::count_if(all.begin(), own, isEqual));
    };
    answer.set_powerrank(rank(RankingListType::RL_PowerRank));
    answer.set_troopkilledrank(rank(RankingListType::RL_KillsRank));
    answer.set_citydestroyrank(rank(RankingListType::RL_DestroyRank));
    answer.set_attackrank(rank(RankingListType::RL_AttackRank));
    answer.set_battlewinrank(rank(RankingListType::RL_WinRank));
    answer.set_ratiorank(rank(RankingListType::RL_RatioRank));
    request.reply(answer);
}

// All alliances of the server in one of the kinds, the best first.
template <int kind>
void rank(Request& request, tutorial::RankingListPB& answer)
{
    auto all = recordsOfServer(request, accounts::zoneOf(request.db(), request.player));
    // An alliance with nothing to show in this kind is left out, and myranking then stays unset
    // for its members. tellRecord still gives it a rank.
    std::erase_if(all, [](const auto& each) { return each.second.scoreIn(kind) <= 0; });
    // Stability keeps the older of two equals ahead, which matches the rank that tellRecord
    // counts.
    std::ranges::stable_sort(all, [](const auto& a, const auto& b) { return a.second.scoreIn(kind) > b.second.scoreIn(kind); });
    const std::int64_t own = alliances::of(request.db(), request.player);
    for (const auto& [aid, record] : all) {
        auto* const entry = answer.add_rankinglist();
        alliances::describe(request, aid, *entry);
        // The entry has already been added, so the size is its place, beginning at 1.
        entry->set_ranking(answer.rankinglist_size());
        entry->set_score(record.scoreIn(kind));
        if (aid == own)
            answer.set_myranking(entry->ranking());
    }
    answer.set_count(answer.rankinglist_size());
}
// The kind is a template argument, so that what stands here takes just request and answer. A new
// kind needs a larger array and a case in scoreIn, or it is ranked by ratio.
const std::array<RankingSource, 6> rankings{
    {{RankingListType::RL_PowerRank, rank<RankingListType::RL_PowerRank>},
     {RankingListType::RL_KillsRank, rank<RankingListType::RL_KillsRank>},
     {RankingListType::RL_DestroyRank, rank<RankingListType::RL_DestroyRank>},
     {RankingListType::RL_AttackRank, rank<RankingListType::RL_AttackRank>},
     {RankingListType::RL_WinRank, rank<RankingListType::RL_WinRank>},
     {RankingListType::RL_RatioRank, rank<RankingListType::RL_RatioRank>}}};

// The primary key on aid is what makes keep replace a row instead of adding a second one. IF NOT
// EXISTS leaves an existing table as it is, so a new column needs more than an edit here.
const Feature recruiting{
    R"(
    CREATE TABLE IF NOT EXISTS alliance_call (
        aid INTEGER PRIMARY KEY,
        content TEXT NOT NULL,
        last INTEGER NOT NULL);
)",
    {{{CMD_ALLIANCE_MODULE, CTS_ALLIANCE_RECRUIT_DATA}, handle(tellCall)},
     {{CMD_ALLIANCE_MODULE, CTS_ALLIANCE_RECRUIT_SEND}, handle(sendCall)},
     {{CMD_ALLIANCE_MODULE, CTS_ALLIANCE_RECRUIT_CHANGE_CONTENT}, handle(changeCall)},
     {{CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_BATTLEINFO}, handle(tellRecord)}}};

}
