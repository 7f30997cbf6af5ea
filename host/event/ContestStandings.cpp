#include "host/event/ContestStandings.h"

#include "app/config/Certain.h"
#include "app/config/Table.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Treasury.h"
#include "host/city/HostCity.h"
#include "host/core/Rows.h"
#include "host/login/Accounts.h"
#include "host/player/People.h"

#include <algorithm>
#include <cmath>
#include <optional>

// Lords whom nobody plays take part: whoever is alone in his kingdom would win every day, and no prize could stand that.
namespace {

constexpr int spending = 11, recruits = 16;  // the day of gold, and the contest that is as hard at every castle
constexpr double castleOfTables = 10;  // the steps are made for it
constexpr double growth = 3.5;
constexpr int standingsShown = 150;

// On some days the steps are low, for beginners. The first prize isn't theirs, nor anybody's who spends what one evening brings.
double keenness(int content)
{
    return content == recruits ? 8 : content == spending ? 3 : 1;
}

std::int64_t twoDigits(double number)
{
    const double unit = std::pow(10, std::max(0.0, std::floor(std::log10(number)) - 1));
    return std::llround(std::round(number / unit) * unit);
}

// He works all day long, by one formula.
double pointsOfLord(PlayerId lord, const Occasion& occasion, HostTime now, double castle)
{
    return double(contests::stepsFor(occasion.content, castle).back()) * people::eagerness(lord, occasion.id) * occasion.passed(now);
}

std::vector<rankings::Standing> sorted(std::vector<rankings::Standing> all)
{
    std::erase_if(all, [](const rankings::Standing& each) { return each.score < 1; });
    std::ranges::sort(all, [](const auto& a, const auto& b) { return a.score != b.score ? a.score > b.score : a.who < b.who; });
    return all;
}

}

contests::ContestRow contests::ContestRow::read(const TableRow& row)
{
    return {row.integer("ID"), row.integers("Tasks"), row.integers("Steps"), row.integer("Tag")};
}

const contests::ContestRow& contests::contest(int content)
{
    static const Table<ContestRow> table{"L_Contest", &ContestRow::ID};
    return certain(table.find(content));
}

// Whoever has a larger castle does more in a day. The castle at the first point counts, so nobody is punished for building.
std::vector<std::int64_t> contests::stepsFor(int content, double castle)
{
    const bool grows = castle > castleOfTables && content != recruits;
    std::vector<std::int64_t> steps;
    for (const int step : contest(content).Steps)
        steps.push_back(grows ? twoDigits(step * std::pow(castle / castleOfTables, growth)) : step);
    return steps;
}

int contests::castleFor(const Request& request, std::int64_t occasion)
{
    return request.db()
        .value<int>("SELECT castle FROM contest WHERE player = ? AND occasion = ?", request.player, occasion)
        .value_or(HostCity{request}.castleLevel());
}

// The members' points together. Everybody counts as if his castle were small, since the steps of alliances don't grow.
double contests::pointsOfAlliance(const Request& request, std::int64_t aid, const Occasion& occasion)
{
    double points = rankings::scoreOf(request, aid, RankingListType::RL_ALLIANCE_EVENT, occasion.id);
    for (const PlayerId lord : alliances::lords(request.db(), aid))
        points += pointsOfLord(lord, occasion, request.now, 0);
    return points;
}

std::vector<rankings::Standing> contests::standings(const Request& request, const Occasion& occasion)
{
    const int kingdom = accounts::zoneOf(request.db(), request.player);
    std::vector<rankings::Standing> all;
    for (const auto& [player, score] : rows<PlayerId, double>(
             request, "SELECT player, score FROM ranking WHERE occasion = ? AND kind = ? AND player IN (SELECT id FROM player WHERE zone = ?)",
             occasion.id, int{RankingListType::RL_SOLO_EVENT}, kingdom))
        all.push_back({player, score});
    const int castle =
        request.db()
            .value<int>("SELECT max(castle) FROM contest WHERE occasion = ? AND player IN (SELECT id FROM player WHERE zone = ?)", occasion.id,
                        kingdom)
            .value_or(0);
    for (const PlayerId lord : people::lordsOf(kingdom))
        all.push_back({lord, keenness(occasion.content) * pointsOfLord(lord, occasion, request.now, people::castleOf(lord, castle))});
    return sorted(std::move(all));
}

std::vector<rankings::Standing> contests::standingsOfAlliances(const Request& request, const Occasion& occasion)
{
    std::vector<rankings::Standing> all;
    for (auto row = request.db().query("SELECT aid FROM alliance WHERE zone = ?", accounts::zoneOf(request.db(), request.player)); row.step();)
        all.push_back({row.get<std::int64_t>(0), 0});
    for (rankings::Standing& each : all)
        each.score = pointsOfAlliance(request, each.who, occasion);
    return sorted(std::move(all));
}

int contests::rankIn(const std::vector<rankings::Standing>& all, std::int64_t who)
{
    const auto found = std::ranges::find(all, who, &rankings::Standing::who);
    return found == all.end() ? 0 : static_cast<int>(found - all.begin()) + 1;
}

namespace {

// Without a number it is today's.
std::optional<Occasion> asked(const Request& request, const tutorial::RankingListPB& list)
{
    const auto named = calendar::isKnown(list.extraid()) ? std::optional{calendar::find(list.extraid())} : std::nullopt;
    return named && named->season == Season::Contest ? named : calendar::current(Season::Contest, request.now);
}

void fill(const Request& request, tutorial::RankingListPB& list, const std::vector<rankings::Standing>& all, std::int64_t own, bool isOfAlliances)
{
    list.set_myranking(contests::rankIn(all, own));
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

const RankingSource ranked(RankingListType::RL_SOLO_EVENT, [](Request& request, tutorial::RankingListPB& list) {
    if (const auto occasion = asked(request, list))
        fill(request, list, contests::standings(request, *occasion), request.player, false);
});
const RankingSource rankedAlliances(RankingListType::RL_ALLIANCE_EVENT, [](Request& request, tutorial::RankingListPB& list) {
    if (const auto occasion = asked(request, list))
        fill(request, list, contests::standingsOfAlliances(request, *occasion), alliances::of(request.db(), request.player), true);
});

// Who has helped the player's own alliance: whoever plays there, and the lords whom nobody plays.
void rankMembers(Request& request, tutorial::RankingListPB& list)
{
    const auto occasion = asked(request, list);
    if (!occasion)
        return;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    std::vector<rankings::Standing> helpers;
    for (const auto& [player, points] :
         rows<PlayerId, double>(request, "SELECT player, points FROM contest_help WHERE aid = ? AND occasion = ?", aid, occasion->id))
        helpers.push_back({player, points});
    for (const PlayerId lord : alliances::lords(request.db(), aid))
        helpers.push_back({lord, pointsOfLord(lord, *occasion, request.now, 0)});
    fill(request, list, sorted(std::move(helpers)), request.player, false);
}
const RankingSource members{RankingListType::RL_AllianceMemberEvent, rankMembers};

}
