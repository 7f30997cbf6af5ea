/*
 * Keeps who holds the throne and the barracks, what honour that brings, and who guards them.
 * Honour lives in two places: what is settled stands in throne_alliance, and what the present
 * holder earns is worked out from the time since he came. When a site changes hands, the running
 * part is settled before the new holder is written. Standings and rankings add both parts, so they
 * are current without a timer. Places and yields of the sites come from the configuration, and the
 * tables hold only what changes.
 */
#include "host/throne/Sites.h"

#include "app/config/Certain.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMap.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/march/Marches.h"
#include "host/rank/Rankings.h"

#include <algorithm>
#include <cmath>

using throne::Place;
using throne::Site;

namespace {

// Used for the guards of sites as well as for the men of guardians.
constexpr int guardLevel = 5;

// The keys matter to the writes below: credit adds to a row when kingdom and alliance are already
// there, and occupy replaces the one row of a site.
const Feature sites{R"(
    CREATE TABLE IF NOT EXISTS throne_site (
        kingdom INTEGER NOT NULL,
        site INTEGER NOT NULL,
        occupant INTEGER NOT NULL,
        since INTEGER NOT NULL,
        PRIMARY KEY (kingdom, site)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS throne_guard (
        kingdom INTEGER NOT NULL,
        site INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (kingdom, site, troop)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS throne_alliance (
        kingdom INTEGER NOT NULL,
        aid INTEGER NOT NULL,
        honour INTEGER NOT NULL,
        wins INTEGER NOT NULL,
        PRIMARY KEY (kingdom, aid)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS throne_warrior (
        player INTEGER PRIMARY KEY,
        kills INTEGER NOT NULL,
        wins INTEGER NOT NULL);
)",
                    {}};

// Expects an id from the configuration; isKnown can tell beforehand whether it is one.
const ThroneSite& rowOf(int id)
{
    return certainOf(L_Throne(), &ThroneSite::BlockID, id);
}

int honourOf(int id)
{
    // Whole numbers only: an Exploit of 25 gives 12.
    return rowOf(id).Exploit / 2;
}

// Counts full spans of honourTime only: after three and a half spans at 10 each, 30 are earned. An
// empty site earns nothing, nor does one whose start lies ahead of now.
std::int64_t earned(const Site& site, HostTime now)
{
    return site.occupant == 0 || now < site.since ? 0 : (now - site.since) / throne::honourTime * honourOf(site.id);
}

// Finds the guardian nearest to the site among those that are on the map. At equal distance the
// earlier row stays, and the result is empty when none is found.
std::optional<Ground> guardianOf(const Request& request, const Site& site)
{
    std::optional<Ground> best;
    for (const GuardianRow& row : L_Guardian())
        if (const auto ground = world::find(request, {site.tile.kingdom, row.x, row.y});
            ground && (!best || distance(ground->tile, site.tile) < distance(best->tile, site.tile)))
            best = ground;
    return best;
}

// While the guardian before a barracks is beaten, only half of its guards stand.
double guardsStanding(const Request& request, const Site& site)
{
    // The throne itself has no guardian before it, so its guards always stand in full.
    const auto guardian = site.id == Thorne::Throne ? std::nullopt : guardianOf(request, site);
    return guardian && guardian->until > request.now ? 0.5 : 1;
}

// One ranking for either score, chosen by the member given as template argument.
template <std::int64_t Place::* score>
void rank(Request& request, tutorial::RankingListPB& list)
{
    std::vector<Place> places = throne::standings(request, world::cityOf(request).kingdom);
    // Standings come sorted by honour and this sort is stable, so alliances with equal wins stay
    // in order of honour.
    std::ranges::stable_sort(places, std::greater{}, score);
    for (std::size_t i = 0; i < places.size(); ++i) {
        // An alliance may be gone while its row remains; it is left out of the list.
        if (!alliances::find(request.db(), places[i].aid))
            continue;
        auto& entry = *list.add_rankinglist();
        alliances::describe(request, places[i].aid, entry);
        entry.set_ranking(static_cast<int>(i) + 1);
        entry.set_score(static_cast<double>(places[i].*score));
        if (places[i].aid == alliances::of(request.db(), request.player))
            list.set_myranking(static_cast<int>(i) + 1);
    }
}
const RankingSource byHonour{RankingListType::PL_THRONE_WAR_HONOR, rank<&Place::honour>};
const RankingSource byWins{RankingListType::RL_THRONE_WAR_WIN_AID, rank<&Place::wins>};

} // namespace

namespace throne {

std::optional<Occasion> war(HostTime now)
{
    return calendar::current(Season::Throne, now);
}

Site find(const Request& request, int kingdom, int id)
{
    // The position comes from the configuration, so a site that was never taken is found as well,
    // only without an occupant from the table.
    Site site{.tile = {kingdom, rowOf(id).x, rowOf(id).y}, .id = id};
    auto row = request.db().query("SELECT occupant, since FROM throne_site WHERE kingdom = ? AND site = ?", kingdom, id);
    if (row.step()) {
        site.occupant = row.get<std::int64_t>(0);
        site.since = row.get<HostTime>(1);
    }
    return site;
}

// Adds the settled honour to what is still running. With 120 settled and one site held for three
// spans at 10 each, the sum is 150.
std::int64_t honour(const Request& request, int kingdom, std::int64_t aid)
{
    std::int64_t sum = request.db().value<std::int64_t>("SELECT honour FROM throne_alliance WHERE kingdom = ? AND aid = ?", kingdom, aid).value_or(0);
    for (const ThroneSite& each : L_Throne())
        if (const Site site = find(request, kingdom, each.BlockID); site.occupant == aid)
            sum += earned(site, request.now);
    return sum;
}

// Adds to what is there or starts a row. Passing 0 wins settles honour alone, as occupy does.
void credit(const Request& request, int kingdom, std::int64_t aid, std::int64_t honour, int wins)
{
    request.db().run("INSERT INTO throne_alliance (kingdom, aid, honour, wins) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET "
                     "honour = honour + excluded.honour, wins = wins + excluded.wins",
                     kingdom, aid, honour, wins);
}

// Names one player for a site held by an alliance: its leader if he is played, otherwise the first
// played one whose army stands there, and failing that the leader after all. An empty site gives
// 0.
PlayerId holderOf(const Request& request, const Site& site)
{
    if (site.occupant == 0)
        return 0;
    const PlayerId leader = alliances::leaderOf(request.db(), site.occupant);
    const Band there = marches::standingOn(request, site.tile);
    const auto player = std::ranges::find_if(there, [](const Army& army) { return !people::isMadeUp(army.player); });
    const bool isLeaderPlayed = leader != 0 && !people::isMadeUp(leader);
    return isLeaderPlayed || player == there.end() ? leader : player->player;
}

void occupy(Request& request, Site site, std::int64_t aid)
{
    // Has to come before the row is replaced, which overwrites the old occupant and his start. The
    // site passed in should be freshly read, as the honour is worked out from it.
    if (site.occupant != 0)
        credit(request, site.tile.kingdom, site.occupant, earned(site, request.now), 0);
    request.db().run("INSERT OR REPLACE INTO throne_site (kingdom, site, occupant, since) VALUES (?, ?, ?, ?)", site.tile.kingdom, site.id, aid,
                     request.now.count());
    // Comes after the write, so that whoever looks at the tile now finds the new holder.
    world::changed(request, site.tile);
}

bool isKnown(int site)
{
    return std::ranges::find(L_Throne(), site, &ThroneSite::BlockID) != L_Throne().end();
}

// Lists the alliances that have a row in throne_alliance, most honour first. Ties stay in order of
// aid, since the query sorts by it and the sort is stable.
std::vector<Place> standings(const Request& request, int kingdom)
{
    std::vector<Place> places;
    for (const auto& [alliance, wins] :
         rows<std::int64_t, std::int64_t>(request, "SELECT aid, wins FROM throne_alliance WHERE kingdom = ? ORDER BY aid", kingdom))
        places.push_back({alliance, 0, wins});
    // Filled in once the rows are read, as honour runs queries of its own for each alliance.
    for (Place& place : places)
        place.honour = honour(request, kingdom, place.aid);
    std::ranges::stable_sort(places, std::greater{}, &Place::honour);
    return places;
}

std::vector<RoundBattle::Troops> guardsOf(const Request& request, const Site& site)
{
    std::vector<RoundBattle::Troops> guards;
    // Counts are rounded up after the share is applied: of 5 guards 3 stand, and a single one
    // stays 1, so no kind of troop vanishes by halving.
    const double share = guardsStanding(request, site);
    for (const auto& [troop, count] :
         rows<int, std::int64_t>(request, "SELECT troop, count FROM throne_guard WHERE kingdom = ? AND site = ? AND count > 0 ORDER BY troop",
                                 site.tile.kingdom, site.id))
        guards.push_back({troop, guardLevel, static_cast<std::int64_t>(std::ceil(static_cast<double>(count) * share))});
    return guards;
}

// Scales the configured troops by progress, rounding up: 10 men at 0.25 give 3. At a progress of 0
// the entries remain, with a count of 0.
std::vector<RoundBattle::Troops> menOf(const GuardianRow& guardian, double progress)
{
    std::vector<RoundBattle::Troops> men;
    for (const Pair& troop : guardian.NPCTroop)
        men.push_back({troop.key, guardLevel, static_cast<std::int64_t>(std::ceil(troop.value * progress))});
    return men;
}

}
