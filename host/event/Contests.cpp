#include "app/config/Table.h"
#include "app/config/event/ContestLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Treasury.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/event/Calendar.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/player/People.h"
#include "host/rank/Rankings.h"
#include "host/task/Deeds.h"
#include "proto/MiracleEventPB.pb.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>
#include <optional>

// A contest a day: certain deeds bring points, points reach steps, and the best are ranked. What a member does counts for
// his alliance, too. Everybody's own end pays him, so nobody has to be there.
//
// Lords whom nobody plays take part: whoever is alone in his kingdom would win every day, and no prize could stand that.
namespace {

constexpr int recruits = 16;            // the contest that is as hard at every castle
constexpr int ofAlliances = 10;         // its number is so much higher than that of the lords' contest beside it
constexpr double castleOfTables = 10;   // the steps are made for it
constexpr double growth = 3.5;
constexpr int standingsShown = 150;

struct ContestRow {
    int ID;
    std::vector<int> Tasks;
    std::vector<int> Steps;

    static ContestRow read(const TableRow& row) { return {row.integer("ID"), row.integers("Tasks"), row.integers("Steps")}; }
};
const ContestRow& contest(int content)
{
    static const Table<ContestRow> table{"L_Contest", &ContestRow::ID};
    return *table.find(content);
}

// In the order of the steps.
const std::vector<PairList>& prizesOf(int content)
{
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
    for (const int id : contest(content).Tasks)
        if (const ContestTaskRow& task = *ContestLT::GetTask(id); deeds::isMeant(task.Target, deed))
            points += task.Prize * deed.number / double(std::max<std::int64_t>(1, task.Target.targetNum));
    return points;
}

std::int64_t twoDigits(double number)
{
    const double unit = std::pow(10, std::max(0.0, std::floor(std::log10(number)) - 1));
    return std::llround(std::round(number / unit) * unit);
}

// Whoever has a larger castle does more in a day. The castle at the first point counts, so nobody is punished for building.
std::vector<std::int64_t> stepsFor(int content, double castle)
{
    const bool grows = castle > castleOfTables && content != recruits;
    std::vector<std::int64_t> steps;
    for (const int step : contest(content).Steps)
        steps.push_back(grows ? twoDigits(step * std::pow(castle / castleOfTables, growth)) : step);
    return steps;
}

int castleFor(const Request& request, std::int64_t occasion)
{
    auto row = request.db().query("SELECT castle FROM contest WHERE player = ? AND occasion = ?", request.player, occasion);
    return row.step() ? row.get<int>(0) : HostCity{request}.castleLevel();
}

// How eager a lord is in this contest: 1 takes him to the last step. Few are.
double eagerness(PlayerId lord, std::int64_t occasion)
{
    std::uint64_t mixed = std::uint64_t(lord) * 0x9E3779B97F4A7C15ull + std::uint64_t(occasion);
    mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9ull;
    mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBull;
    const double part = double(mixed >> 11) / double(1ull << 53);
    return 2.2 * part * part;
}

// He works all day long, by one formula.
double pointsOfLord(PlayerId lord, const Occasion& occasion, HostTime now, double castle)
{
    const double passed = std::chrono::duration<double>(std::min(now, occasion.end) - occasion.begin) / std::chrono::duration<double>(occasion.end - occasion.begin);
    return double(stepsFor(occasion.content, castle).back()) * eagerness(lord, occasion.id) * passed;
}

// Lords keep up with the best player who takes part, or he would have nobody to fear for the rest of his life.
double castleOfLord(PlayerId lord, int bestPlayer)
{
    static const int bestLord = [] {
        int best = 1;
        for (const PlayerId each : people::lordsOf(0))
            best = std::max(best, people::castleOf(each));
        return best;
    }();
    return people::castleOf(lord) * std::max(1.0, double(bestPlayer) / bestLord);
}

// The members' points together. Everybody counts as if his castle were small, since the steps of alliances don't grow.
double pointsOfAlliance(const Request& request, std::int64_t aid, const Occasion& occasion)
{
    double points = rankings::scoreOf(request, aid, RankingListType::RL_ALLIANCE_EVENT, occasion.id);
    for (const PlayerId lord : alliances::lords(request.db(), aid))
        points += pointsOfLord(lord, occasion, request.now, 0);
    return points;
}

std::vector<rankings::Standing> sorted(std::vector<rankings::Standing> all)
{
    std::erase_if(all, [](const rankings::Standing& each) { return each.score < 1; });
    std::ranges::sort(all, [](const auto& a, const auto& b) { return a.score != b.score ? a.score > b.score : a.who < b.who; });
    return all;
}

std::vector<rankings::Standing> standings(const Request& request, const Occasion& occasion)
{
    const int kingdom = accounts::zoneOf(request.db(), request.player);
    std::vector<rankings::Standing> all;
    auto row = request.db().query("SELECT player, score FROM ranking WHERE occasion = ? AND kind = ? AND player IN (SELECT id FROM player WHERE zone = ?)",
                                  occasion.id, int{RankingListType::RL_SOLO_EVENT}, kingdom);
    while (row.step())
        all.push_back({row.get<PlayerId>(0), row.get<double>(1)});
    auto best = request.db().query("SELECT max(castle) FROM contest WHERE occasion = ? AND player IN (SELECT id FROM player WHERE zone = ?)", occasion.id, kingdom);
    const int castle = best.step() ? best.get<int>(0) : 0;
    for (const PlayerId lord : people::lordsOf(kingdom))
        all.push_back({lord, pointsOfLord(lord, occasion, request.now, castleOfLord(lord, castle))});
    return sorted(std::move(all));
}

std::vector<rankings::Standing> standingsOfAlliances(const Request& request, const Occasion& occasion)
{
    std::vector<rankings::Standing> all;
    for (auto row = request.db().query("SELECT aid FROM alliance WHERE zone = ?", accounts::zoneOf(request.db(), request.player)); row.step();)
        all.push_back({row.get<std::int64_t>(0), 0});
    for (rankings::Standing& each : all)
        each.score = pointsOfAlliance(request, each.who, occasion);
    return sorted(std::move(all));
}

int rankIn(const std::vector<rankings::Standing>& all, std::int64_t who)
{
    const auto found = std::ranges::find(all, who, &rankings::Standing::who);
    return found == all.end() ? 0 : static_cast<int>(found - all.begin()) + 1;
}

template <class Letter>
void addReward(Letter& list, const PairList& prizes)
{
    for (const Pair& pair : prizes) {
        auto* const entry = list.Add();
        entry->set_key(pair.key);
        entry->set_value(std::llround(pair.value));
    }
}

void add(tutorial::ActivityEventListPB& list, const Occasion& occasion, HostTime now, int content, double points, const std::vector<std::int64_t>& steps)
{
    auto& event = *list.add_activityeventlist();
    event.set_actid(occasion.id);
    event.set_remainingtime(std::chrono::ceil<std::chrono::seconds>(occasion.end - now).count());
    event.set_activation(static_cast<std::int64_t>(points));
    for (std::size_t i = 0; i < steps.size(); ++i) {
        auto& step = *event.add_claimprizegroup();
        step.set_prizeid(steps[i]);
        step.set_isclaimed(points >= static_cast<double>(steps[i]));
        addReward(*step.mutable_reward(), prizesOf(content)[i]);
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
    for (const Occasion& occasion : calendar::open(Season::Contest, request.now))
        add(list, occasion, request.now, occasion.content + ofAlliances, pointsOfAlliance(request, aid, occasion),
            stepsFor(occasion.content + ofAlliances, 0));
    // It has neither points nor steps here: the throne keeps its own.
    for (const Occasion& war : calendar::open(Season::Throne, request.now)) {
        auto& event = *list.add_activityeventlist();
        event.set_actid(war.id);
        event.set_remainingtime(std::chrono::ceil<std::chrono::seconds>(war.end - request.now).count());
        event.set_isthroneactivity(true);
    }
    return list;
}

void tellLord(Request& request)
{
    request.push(CMD_GAME_TASK, STC_TASK_GET_SOLO_LIST_BACK, ofLord(request));
}

void tellAlliance(Request& request)
{
    request.push(CMD_ALLIANCE_MODULE, STC_REQUEST_ALLIANCE_EVENT_LIST_BACK, ofAlliance(request, alliances::of(request.db(), request.player)));
}

struct Progressed {
    void tell(Request& request) const
    {
        tellLord(request);
        if (const std::int64_t aid = alliances::of(request.db(), request.player))
            alliances::tellAll(request, aid, CMD_ALLIANCE_MODULE, STC_REQUEST_ALLIANCE_EVENT_LIST_BACK, ofAlliance(request, aid));
    }
};

void gain(Request& request, const Occasion& occasion, double points)
{
    const double before = rankings::scoreOf(request, request.player, RankingListType::RL_SOLO_EVENT, occasion.id);
    if (before == 0) {
        request.db().run("INSERT OR IGNORE INTO contest (player, occasion, castle) VALUES (?, ?, ?)", request.player, occasion.id,
                         HostCity{request}.castleLevel());
        due::begin(request, due_kinds::ContestEnds, occasion.end - request.now, occasion.id);
    }
    rankings::set(request, RankingListType::RL_SOLO_EVENT, before + points, occasion.id);
    if (const std::int64_t aid = alliances::of(request.db(), request.player)) {
        const double share = points * contest(occasion.content).Steps.back() / double(stepsFor(occasion.content, castleFor(request, occasion.id)).back());
        request.db().run("INSERT INTO contest_help (aid, occasion, player, points) VALUES (?, ?, ?, ?) "
                         "ON CONFLICT DO UPDATE SET points = points + excluded.points",
                         aid, occasion.id, request.player, share);
        const double together = rankings::scoreOf(request, aid, RankingListType::RL_ALLIANCE_EVENT, occasion.id);
        rankings::setFor(request, aid, RankingListType::RL_ALLIANCE_EVENT, together + share, occasion.id);
    }
    request.part<Progressed>();
}

const DeedListener listener{[](Request& request, const Deed& deed) {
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
    for (std::size_t i = 0; i < steps.size(); ++i)
        if (points >= static_cast<double>(steps[i]))
            together.add(prizesOf(content)[i]);
    addReward(*mail.mutable_item(), together);
    if (!mail.item().empty())
        mail::send(request, request.player, letter, std::move(mail));
}

bool hasHelped(const Request& request, std::int64_t aid, std::int64_t occasion)
{
    return request.db().query("SELECT 1 FROM contest_help WHERE aid = ? AND occasion = ? AND player = ?", aid, occasion, request.player).step();
}

void pay(Request& request, const Due& due)
{
    const Occasion occasion = calendar::find(due.subject);
    const int content = occasion.content;
    paySteps(request, content, rankings::scoreOf(request, request.player, RankingListType::RL_SOLO_EVENT, due.subject),
             stepsFor(content, castleFor(request, due.subject)), MessageType::MAIL_SOLO_EVENT_GOAL);
    rankings::sendPrize(request, RankingListType::RL_SOLO_EVENT, rankIn(standings(request, occasion), request.player), MessageType::MAIL_SOLO_EVENT_RANK);
    if (const std::int64_t aid = alliances::of(request.db(), request.player); aid != 0 && hasHelped(request, aid, due.subject)) {
        paySteps(request, content + ofAlliances, pointsOfAlliance(request, aid, occasion),
                 stepsFor(content + ofAlliances, 0), MessageType::MAIL_ALLIANCE_EVENT_GOAL);
        rankings::sendPrize(request, RankingListType::RL_ALLIANCE_EVENT, rankIn(standingsOfAlliances(request, occasion), aid),
                            MessageType::MAIL_ALLIANCE_EVENT_RANK);
    }
    tellLord(request);
    tellAlliance(request);
}
const DueKind ends{due_kinds::ContestEnds, pay};

// Without a number it is today's.
std::optional<Occasion> asked(const Request& request, const tutorial::RankingListPB& list)
{
    return list.extraid() != 0 && calendar::isKnown(list.extraid()) ? calendar::find(list.extraid()) : calendar::current(Season::Contest, request.now);
}

void fill(const Request& request, tutorial::RankingListPB& list, const std::vector<rankings::Standing>& all, std::int64_t own, bool isOfAlliances)
{
    list.set_myranking(rankIn(all, own));
    for (const rankings::Standing& each : all) {
        if (list.rankinglist_size() == standingsShown)
            return;
        auto& entry = *list.add_rankinglist();
        if (isOfAlliances) {
            alliances::describe(request, each.who, entry);
        } else {
            people::meet(request, each.who);
            rankings::describe(request, each.who, entry);
        }
        entry.set_ranking(list.rankinglist_size());
        entry.set_score(std::floor(each.score));
    }
}

const RankingSource ranked{RankingListType::RL_SOLO_EVENT, [](Request& request, tutorial::RankingListPB& list) {
    if (const auto occasion = asked(request, list))
        fill(request, list, standings(request, *occasion), request.player, false);
}};
const RankingSource rankedAlliances{RankingListType::RL_ALLIANCE_EVENT, [](Request& request, tutorial::RankingListPB& list) {
    if (const auto occasion = asked(request, list))
        fill(request, list, standingsOfAlliances(request, *occasion), alliances::of(request.db(), request.player), true);
}};

// Who has helped the player's own alliance.
void rankMembers(Request& request, tutorial::RankingListPB& list)
{
    const auto now = calendar::current(Season::Contest, request.now);
    const std::int64_t occasion = list.extraid() != 0 ? list.extraid() : now ? now->id : 0;
    auto row = request.db().query("SELECT player, points FROM contest_help WHERE aid = ? AND occasion = ? ORDER BY points DESC, player",
                                  alliances::of(request.db(), request.player), occasion);
    while (row.step()) {
        auto& entry = *list.add_rankinglist();
        rankings::describe(request, row.get<PlayerId>(0), entry);
        entry.set_ranking(list.rankinglist_size());
        entry.set_score(std::floor(row.get<double>(1)));
        if (entry.id() == request.player)
            list.set_myranking(entry.ranking());
    }
}
const RankingSource members{RankingListType::RL_AllianceMemberEvent, rankMembers};

const Feature feature{R"(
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
                      {{{CMD_GAME_TASK, CTS_TASK_GET_SOLO_LIST}, handle(tellLord)},
                       {{CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_EVENT_LIST}, handle(tellAlliance)}}};

}
