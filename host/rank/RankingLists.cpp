/*
 * Answers a player's wish for a ranking list, and keeps the hero scores that a few of those lists
 * show. tellList limits the wanted rows, takes them from a registered RankingSource if there is
 * one for the kind, or else lets fill build them, and adds the reward brackets. fill settles the
 * occasion, has standingsOf put the whole list in order and describes just the rows in the window.
 * Power, deeds and achievements are added up from their own tables at each request, while other
 * kinds are read from the ranking table. Hero scores take the opposite way: heroesChanged asks for
 * HeroScores, which writes three scores and the team that fill later merges into its rows.
 */
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/arena/ArenaTeams.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Pairs.h"
#include "host/core/Rows.h"
#include "host/equip/Equipment.h"
#include "host/event/Calendar.h"
#include "host/hero/Heroes.h"
#include "host/login/Accounts.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/rank/Rankings.h"
#include "host/world/World.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <limits>
#include <map>
#include <optional>

// The lists that players read. Whatever a player counts in his life is looked up when somebody asks; scores of events and
// of heroes are kept.
namespace {

using rankings::Standing;
using Standings = std::vector<Standing>;

// HeroScores adds up this many heroes for the team score and keepTeam stores the same number, so
// the score belongs to the heroes shown beside it.
constexpr int heroesOfTeam = 5;
constexpr int rowsAtMost = 150;

// Those of the reader's server. A number tells where its player began, and only some have moved.
Standings ofServer(const Request& request, Standings standings)
{
    const int server = accounts::zoneOf(request.db(), request.player);
    // The binary search below needs these numbers in ascending order.
    const std::vector<PlayerId> players = accounts::playersIn(request.db(), server);
    // Whoever is not in the list stays only if his number lies in the server's block and zoneOf
    // agrees. The division comes first because it is cheap: zoneOf is asked just for numbers that
    // began here, and it sorts out those who have moved away.
    std::erase_if(standings, [&](const Standing& each) {
        return !std::ranges::binary_search(players, each.who) &&
               (each.who / people::playersOfServer != server || accounts::zoneOf(request.db(), each.who) != server);
    });
    return standings;
}

// The best first; of equals, whoever came first into this world.
void sort(Standings& standings)
{
    // A score of nothing earns no place, so it counts neither in the length of the list nor in
    // anybody's rank.
    std::erase_if(standings, [](const Standing& each) { return each.score <= 0; });
    // The lower number wins among equals: with 500 points each, player 12 stands before player 40.
    // These lists have no time at which a score was reached.
    std::ranges::sort(standings, [](const Standing& a, const Standing& b) { return a.score != b.score ? a.score > b.score : a.who < b.who; });
}

// Says which lords byPower meets before it reads. It does not narrow the result, which standingsOf
// does.
enum class Realm { All, Own };

Standings byPower(const Request& request, Realm realm)
{
    // Lords whom nobody plays live from the moment when somebody looks at them.
    const int server = accounts::zoneOf(request.db(), request.player);
    // The remainder is a number's place within its server's block, and from firstLord on the
    // places belong to lords.
    for (const auto& [lord] :
         rows<PlayerId>(request, "SELECT player FROM ground WHERE player != 0 AND player % ? >= ?", people::playersOfServer, people::firstLord))
        if (realm == Realm::All || accounts::zoneOf(request.db(), lord) == server)
            people::meet(request, lord);
    // Read after the loop, so that what a lord gains when he is met is already in the result.
    // Owners of every server are in it, in no order.
    Standings found;
    // Ties the number in the query, and in the index item_power below, to the constant: should it
    // change, the build stops instead of the list reading another object.
    static_assert(objectCateID::POWER == 345);  // an index of some rows is used only where its condition is spelt out
    for (const auto& [player, count] : rows<PlayerId, double>(request, "SELECT player, count FROM item WHERE object = 345"))
        found.push_back({player, count});
    return found;
}

// Adds up one class of deeds for each player. An empty list of deeds means every deed of the
// class; otherwise whoever has none of the named ones is missing from the map, rather than there
// with zero.
std::map<PlayerId, double> deedsOf(const Request& request, TaskClass kind, std::initializer_list<CountedDeed> deeds)
{
    std::map<PlayerId, double> sums;
    for (const auto& [player, goods, total] :
         rows<PlayerId, int, double>(request, "SELECT player, goods, total FROM deed WHERE class = ?", int{kind}))
        if (deeds.size() == 0 || std::ranges::count(deeds, static_cast<CountedDeed>(goods)) > 0)
            sums[player] += total;
    return sums;
}

// Leaves the order to standingsOf, which also drops those of other servers.
Standings byDeeds(const Request& request, TaskClass kind, std::initializer_list<CountedDeed> deeds = {})
{
    Standings found;
    for (const auto& [player, sum] : deedsOf(request, kind, deeds))
        found.push_back({player, sum});
    return found;
}

// The share of battles won, attacks and defences together: 30 won and 10 lost give 30 / 40 = 0.75.
// The loop runs over the winners, so whoever has no victory on record does not appear, and a
// winner without a defeat on record counts 0 for it.
Standings byShareWon(const Request& request)
{
    const auto lost = deedsOf(request, TaskClass::FINISH_COUNT, {CountedDeed::attackLost, CountedDeed::defenceLost});
    Standings found;
    for (const auto& [player, won] : deedsOf(request, TaskClass::FINISH_COUNT, {CountedDeed::attackWon, CountedDeed::defenceWon}))
        found.push_back({player, won / (won + (lost.contains(player) ? lost.at(player) : 0))});
    return found;
}

// Points are not stored with the achievement but looked up at each reading, so a change of their
// worth also counts for achievements reached long ago.
Standings byAchievements(const Request& request)
{
    std::map<PlayerId, double> points;
    for (const auto& [player, achievement] : rows<PlayerId, int>(request, "SELECT player, achievement FROM achievement"))
        points[player] += TaskLT::GetAchievementPoints(achievement);
    Standings found;
    for (const auto& [player, sum] : points)
        found.push_back({player, sum});
    return found;
}

// The kinds that belong to an event. For these, occasionOf looks for an occasion and fill rounds
// the shown score down; the others have nothing to do with the calendar.
std::optional<Season> seasonOf(int kind)
{
    switch (kind) {
    case RankingListType::RL_LuckyDraw_Count: return Season::LuckyDraw;
    case RankingListType::RL_Mvip_Rank: return Season::MonthlyVip;
    case RankingListType::RL_DiamondRank: return Season::Diamonds;
    default: return std::nullopt;
    }
}

// An event's ranking without a number is that of the occasion which runs, or ran last.
std::int64_t occasionOf(const Request& request, int kind, std::int64_t wished)
{
    const auto season = seasonOf(kind);
    // A kind without a season gets 0, whatever number the reader sent. For a season's kind, a
    // number that was asked for is taken as it is.
    if (wished != 0 || !season)
        return season ? wished : 0;
    if (const auto now = calendar::current(*season, request.now))
        return now->id;
    // With nothing running, the latest change of a score tells which occasion was last; 0 if no
    // score was ever kept for this kind.
    return request.db().value<std::int64_t>("SELECT occasion FROM ranking WHERE kind = ? ORDER BY since DESC LIMIT 1", kind).value_or(0);
}

// Kept scores of all kingdoms, the best first, in the order in which they were reached.
Standings keptOfAll(const Request& request, int kind, std::int64_t occasion)
{
    // Equals stand by the time at which they reached their score. Callers keep this order, so the
    // result must not go through sort, which would put equals in order of their numbers.
    Standings found;
    for (const auto& [player, score] : rows<std::int64_t, double>(
             request, "SELECT player, score FROM ranking WHERE occasion = ? AND kind = ? AND score > 0 ORDER BY score DESC, since, player", occasion,
             kind))
        found.push_back({player, score});
    return found;
}

// Cases that end in break gather raw scores, which are cut to the reader's server and sorted at
// the end. Cases that return have their order already, with equals by time. A new kind that is
// looked up needs a break, and one that is kept a return.
Standings standingsOf(const Request& request, int kind, std::int64_t occasion)
{
    using enum CountedDeed;
    Standings found;
    switch (kind) {
    case RankingListType::RL_PowerRank_PID: found = byPower(request, Realm::All); break;
    case RankingListType::RL_PowerRank_PID_Current: found = byPower(request, Realm::Own); break;
    case RankingListType::RL_KillsRank_PID: found = byDeeds(request, TaskClass::KILL_ARMY); break;
    case RankingListType::RL_DestroyRank_PID: found = byDeeds(request, TaskClass::FINISH_COUNT, {cityTaken}); break;
    case RankingListType::RL_AttackRank_PID: found = byDeeds(request, TaskClass::FINISH_COUNT, {attackWon, attackLost}); break;
    case RankingListType::RL_WinRank_PID: found = byDeeds(request, TaskClass::FINISH_COUNT, {attackWon, defenceWon}); break;
    case RankingListType::RL_RatioRank_PID: found = byShareWon(request); break;
    case RankingListType::RL_Equipment_PID: found = byDeeds(request, TaskClass::FINISH_COUNT, {equipmentCrafted}); break;
    case RankingListType::RL_AchievementPoint:
    case RankingListType::RL_AchievementPoint_Cross: found = byAchievements(request); break;
    // HeroScores stores equipment power under the kind of the server's list alone, so the list of
    // all kingdoms reads the same rows without the cut.
    case RankingListType::RL_EquipmentPower_Cross: return keptOfAll(request, RankingListType::RL_EquipmentPower_PID, 0);
    case RankingListType::RL_PVEHero_ZoneTeamPowerRank_Cross:
    case RankingListType::RL_PVEHero_PowerSumRank_Cross: return keptOfAll(request, kind, 0);
    // Any other kind is taken as kept, with the lords who take part. One that nobody has scores in
    // gives an empty list.
    default: return rankings::kept(request, kind, occasion);
    }
    // These two lists compare all kingdoms, so they skip the cut to the reader's server.
    if (kind != RankingListType::RL_PowerRank_PID && kind != RankingListType::RL_AchievementPoint_Cross)
        found = ofServer(request, std::move(found));
    sort(found);
    return found;
}

// The strongest of a player's heroes first, as they are in the trials.
std::vector<std::pair<double, Hero>> byStrength(const Request& request)
{
    std::vector<std::pair<double, Hero>> all;
    for (Hero& hero : heroes::all(request)) {
        tutorial::HeroDetailPB detail;
        equipment::describe(request, hero, detail);
        // The power comes from detail and not from the hero, so moving the hero in the same call
        // does no harm.
        all.emplace_back(static_cast<double>(arena::powerOf(detail)), std::move(hero));
    }
    // Heroes of equal power keep the order of heroes::all, so the choice for the last place in a
    // team does not hang on the sorting.
    std::ranges::stable_sort(all, std::greater{}, &std::pair<double, Hero>::first);
    return all;
}

// His team is kept with its score: a list shows fifty.
tutorial::RankingDataPB keepTeam(const Request& request, const std::vector<std::pair<double, Hero>>& heroes)
{
    tutorial::RankingDataPB team;
    // Takes the heroes as they come, so they must be sorted already. Whoever has fewer than five
    // gets a shorter team.
    for (const auto& [power, hero] : heroes) {
        if (team.pveherodata_size() == heroesOfTeam)
            break;
        auto& member = *team.add_pveherodata();
        member.set_heroid(hero.id.ObjectID);
        member.set_pvelayer(hero.base().pvelayer());
        member.set_pvelv(hero.base().pvelv());
        member.set_pvestar(hero.base().pvestar());
    }
    request.note("INSERT OR REPLACE INTO ranked_team (player, team) VALUES (?, ?)", request.player, team.SerializeAsString());
    return team;
}

// Works out three scores in one pass over the heroes. The team is stored from the same sorted
// heroes, so that it fits its score.
struct HeroScores {
    void tell(Request& request) const
    {
        double team = 0, sum = 0, equipment = 0;
        int place = 0;
        const auto heroes = byStrength(request);
        for (const auto& [power, hero] : heroes) {
            // Only the first five count for the team: heroes of 100, 90, 80, 70, 60 and 50 give a
            // team of 400 and a sum of 450.
            team += place++ < heroesOfTeam ? power : 0;
            sum += power;
            equipment += static_cast<double>(hero.base().equipmentpow());
        }
        keepTeam(request, heroes);
        rankings::set(request, RankingListType::RL_PVEHero_ZoneTeamPowerRank_Cross, team);
        rankings::set(request, RankingListType::RL_PVEHero_PowerSumRank_Cross, sum);
        rankings::set(request, RankingListType::RL_EquipmentPower_PID, equipment);
    }
};

// In an older world a score may stand alone.
tutorial::RankingDataPB teamOf(const Request& lord)
{
    const auto kept = lord.db().value<std::string>("SELECT team FROM ranked_team WHERE player = ?", lord.player);
    tutorial::RankingDataPB team;
    // A team that is missing or cannot be parsed is worked out anew and stored, so the next reader
    // finds it. The request must be about the team's owner, since both steps use its player.
    return kept && team.ParseFromString(*kept) ? team : keepTeam(lord, byStrength(lord));
}

// Keeps the rows from start to stop, both included and counted from 0. Of ten rows with 3 and 5,
// first is 3 and last is 6, and three rows stay. A start behind the end leaves nothing.
void cut(tutorial::RankingListPB& answer, int start, int stop)
{
    auto& list = *answer.mutable_rankinglist();
    const int first = std::clamp(start, 0, list.size());
    const int last = std::clamp(stop + 1, first, list.size());
    // The tail goes first: removing the head would shift the rows that last points to.
    list.DeleteSubrange(last, list.size() - last);
    list.DeleteSubrange(0, first);
}

void fill(const Request& request, tutorial::RankingListPB& answer, int start, int stop)
{
    const int kind = answer.rankingtype();
    const std::int64_t occasion = occasionOf(request, kind, answer.extraid());
    const Standings standings = standingsOf(request, kind, occasion);
    // The length of the whole list, not of the part that is sent.
    answer.set_count(std::ssize(standings));
    for (int i = 0; i < static_cast<int>(standings.size()); ++i) {
        const Standing& each = standings[static_cast<std::size_t>(i)];
        // Looked for in every row, as the reader may stand outside the window. That is why the
        // loop goes on past stop. If he is in no row, his ranking stays unset.
        if (each.who == request.player)
            answer.set_myranking(i + 1);
        if (i < start || i > stop)
            continue;
        people::meet(request, each.who);
        auto& entry = *answer.add_rankinglist();
        rankings::describe(request, each.who, entry);
        // The stored team carries nothing but heroes, so merging adds them and leaves the
        // described fields alone.
        if (kind == RankingListType::RL_PVEHero_ZoneTeamPowerRank_Cross)
            entry.MergeFrom(teamOf(request.about(each.who)));
        entry.set_ranking(i + 1);
        // Event scores may have fractions, which decide the order but are not shown: 12.7 appears
        // as 12.
        entry.set_score(seasonOf(kind) ? std::floor(each.score) : each.score);
    }
}

void tellList(Request& request, const tutorial::RankingListPB& wish)
{
    tutorial::RankingListPB answer;
    answer.set_rankingtype(wish.rankingtype());
    answer.set_extraid(wish.extraid());
    // The upper limit leaves room for start + 149 here and for stop + 1 in cut, without overflow
    // of an int.
    const int start = std::clamp(wish.start(), 0, std::numeric_limits<int>::max() - rowsAtMost);
    // At least one row and at most 150: a wish for 20 to 500 becomes 20 to 169, and a stop before
    // the start becomes the start.
    const int stop = std::clamp(wish.stop(), start, start + rowsAtMost - 1);
    const auto source = std::ranges::find(RankingSource::all(), wish.rankingtype(), &RankingSource::kind);
    if (source != RankingSource::all().end()) {
        (*source)->fill(request, answer);
        // A source fills in everybody, so the count has to be taken before cut removes rows.
        answer.set_count(answer.rankinglist_size());
        cut(answer, start, stop);
    } else {
        fill(request, answer, start, stop);
    }
    answer.set_start(start);
    answer.set_stop(stop);
    for (const rankings::Bracket& bracket : rankings::bracketsOf(wish.rankingtype())) {
        auto& reward = *answer.add_rankingrewardinfo();
        // A bracket for a single place reads "1", a wider one "4-10".
        reward.set_ranking(
            bracket.first == bracket.last ? std::to_string(bracket.first) : std::to_string(bracket.first) + "-" + std::to_string(bracket.last));
        addPairs(*reward.mutable_rewardlist(), bracket.reward);
    }
    request.reply(answer);
}

const Feature rankingLists{R"(
    CREATE TABLE IF NOT EXISTS ranked_team (
        player INTEGER PRIMARY KEY,
        team BLOB NOT NULL);
)",
                           {{{CMD_RANK_MODULE, CTS_REQUEST_RANKING_LIST}, handle(tellList)}}};
// item_power serves byPower and deed_class the class filter of deedsOf. Neither statement has IF
// NOT EXISTS, so a second run in the same world would fail.
const WorldChange indexes{
    "2027-01-01 rankings are looked up", "CREATE INDEX item_power ON item(count) WHERE object = 345; CREATE INDEX deed_class ON deed(class, goods);"};

}

std::vector<rankings::Standing> rankings::kept(const Request& request, int kind, std::int64_t occasion)
{
    Standings found = ofServer(request, keptOfAll(request, kind, occasion));
    // Lords are appended behind the players, and the stable sort leaves them there among equals.
    // rankOf counts by the same rule, so a change here has to be made there too.
    std::ranges::copy(lordsIn(request, accounts::zoneOf(request.db(), request.player), kind, occasion), std::back_inserter(found));
    std::ranges::stable_sort(found, std::greater{}, &Standing::score);
    return found;
}

void rankings::describe(const Request& request, PlayerId player, tutorial::RankingDataPB& entry)
{
    // Name, goods and city are read through a request about the described player; the reader's own
    // would give the reader's.
    const Request lord = request.about(player);
    entry.set_id(player);
    entry.set_name(players::name(lord));
    entry.set_kingdom(accounts::zoneOf(request.db(), player));
    entry.set_orignsvrid(accounts::zoneOf(request.db(), player));
    entry.set_icon(static_cast<int>(Goods{lord}.ownedCount(objectCateID::ICON)));
    // Without a city the coordinates stay unset, as do the alliance fields below for whoever has
    // no alliance.
    if (const auto city = world::findCity(lord)) {
        entry.set_cityx(city->x);
        entry.set_cityy(city->y);
    }
    if (const auto alliance = alliances::find(request.db(), alliances::of(request.db(), player))) {
        entry.set_allianceid(alliance->aid);
        entry.set_alliancename(alliance->name);
        entry.set_alliancetag(alliance->sign);
        entry.set_pos(alliances::post(request.db(), player));
    }
}

void rankings::heroesChanged(const Request& request)
{
    // Lords whom nobody plays get no hero scores from here.
    if (!people::isMadeUp(request.player))
        request.part<HeroScores>();
}
