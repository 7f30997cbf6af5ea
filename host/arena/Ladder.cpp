/*
 * Keeps the arena's ladder: who stands at which rank, whom he may challenge and how many fights he
 * has left today. A player gets his row through enrolled when he first comes; a rank without a row
 * belongs to a made-up fighter whose id follows from the rank. The handlers load a Fighter, let
 * ladder renew opponents who no longer stand where they stood, and answer with a copy. A changed
 * Fighter lasts only if keep writes it back.
 */
#include "host/arena/Ladder.h"

#include "app/constant/globalcmd.h"
#include "app/logic/player/People.h"
#include "host/arena/ArenaTeams.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/DueKinds.h"
#include "host/core/Feature.h"
#include "host/player/Players.h"
#include "host/vip/Vip.h"

#include <algorithm>
#include <set>

using arena::Fighter;

namespace {

// Sets player to 0 when nobody has the rank, so 0 can't serve as a real player's id.
bool findHolder(engine::Database& db, int rank, PlayerId& player)
{
    player = db.value<PlayerId>("SELECT player FROM arena_fighter WHERE rank = ?", rank).value_or(0);
    return player != 0;
}

// One far above, one above, one just above; near the top whoever stands next.
void drawOpponents(const Request& request, Fighter& fighter)
{
    fighter.offered.clear_curchallengeranklist();
    const auto faceAt = [&](int rank) { return arena::captainOf(arena::teamOf(request, arena::holderOf(request, rank))); };
    std::vector<int> ranks;
    std::set<int> faces;  // three with one face look like a fault
    // Percent of his own rank, where a smaller rank is better: from rank 1000 the three fall
    // roughly into 450 to 620, 650 to 800 and 830 to 980.
    for (const auto& [least, most] : {std::pair{45, 62}, {65, 80}, {83, 98}}) {
        int rank = 0;
        // A rank of 0 means that nothing is drawn yet, so faceAt isn't asked about it. After ten
        // draws a repeated face is accepted, since near the top there may be no other to draw.
        for (int tries = 10; tries > 0 && (rank == 0 || faces.contains(faceAt(rank))); --tries)
            rank = std::max(1, fighter.rank * chance::between(least, most) / 100);
        // Steps down past himself and past places already taken. At rank 1 each draw gives 1, and
        // the three become 2, 3 and 4.
        while (rank == fighter.rank || std::ranges::find(ranks, rank) != ranks.end())
            ++rank;
        ranks.push_back(rank);
        faces.insert(faceAt(rank));
    }
    std::ranges::sort(ranks);
    for (const int rank : ranks) {
        auto& entry = *fighter.offered.add_curchallengeranklist();
        entry.set_playerid(arena::holderOf(request, rank));
        entry.set_playerrank(rank);
    }
}

bool stillStand(const Request& request, const Fighter& fighter)
{
    // An offer is void once he himself stands on one of its ranks or somebody else holds one. A
    // made-up holder keeps his id until a player takes the rank.
    return !fighter.offered.curchallengeranklist().empty() &&
           std::ranges::all_of(fighter.offered.curchallengeranklist(), [&](const tutorial::ArenaRankEntry& entry) {
               return entry.playerrank() != fighter.rank && arena::holderOf(request, entry.playerrank()) == entry.playerid();
           });
}

void askLadder(Request& request, const tutorial::RankListPB& wish)
{
    Fighter fighter = arena::enrolled(request);
    // ladder may draw new opponents into fighter, so tellOpponents has to come after it.
    request.reply(arena::ladder(request, fighter, wish.needrefresh()));
    arena::tellOpponents(request, fighter);
}

// The ladder as it is, for whoever opens a ranking or the arena's shop.
void tellLadder(Request& request)
{
    Fighter fighter = arena::enrolled(request);
    request.reply(arena::ladder(request, fighter, false));
}

const Feature ladderFeature{R"(
    CREATE TABLE IF NOT EXISTS arena_fighter (
        player INTEGER PRIMARY KEY,
        rank INTEGER NOT NULL UNIQUE,
        best INTEGER NOT NULL,
        wins INTEGER NOT NULL,
        streak INTEGER NOT NULL,
        day INTEGER NOT NULL,
        used INTEGER NOT NULL,
        bought INTEGER NOT NULL,
        teams BLOB NOT NULL,
        offered BLOB NOT NULL);
)",
                            {{{CMD_GAME_ARENA_MODULE, CTS_ARENA_CHALLENGEINFO_REQUEST}, handle(askLadder)},
                             {{CMD_GAME_ARENA_MODULE, CTS_ARENA_RANKINFO_REQUEST}, handle<tutorial::RankListPB>(tellLadder)},
                             {{CMD_GAME_ARENA_MODULE, CTS_ARENA_REQUEST_SHOP}, handle<tutorial::RankListPB>(tellLadder)}}};

} // namespace

namespace arena {

std::optional<Fighter> find(const Request& request)
{
    auto row =
        request.db().query("SELECT rank, best, wins, streak, day, used, bought, teams, offered FROM arena_fighter WHERE player = ?", request.player);
    if (!row.step())
        return std::nullopt;
    // used and bought belong to the stored day and read as 0 on another one. keep then stores them
    // under today.
    const bool isOfToday = row.get<std::int64_t>(4) == players::dayOf(request.now);
    Fighter fighter{.rank = row.get<int>(0),
                    .best = row.get<int>(1),
                    .wins = row.get<int>(2),
                    .streak = row.get<int>(3),
                    .used = isOfToday ? row.get<int>(5) : 0,
                    .bought = isOfToday ? row.get<int>(6) : 0};
    fighter.teams.ParseFromString(row.get<std::string>(7));
    fighter.offered.ParseFromString(row.get<std::string>(8));
    return fighter;
}

Fighter enrolled(const Request& request)
{
    if (auto known = find(request))
        return *std::move(known);
    // Climbs from 5000 until a rank has no row: with 5000 and 4999 held he gets 4998.
    Fighter fighter{.rank = places};
    for (PlayerId somebody = 0; fighter.rank > 0 && findHolder(request.db(), fighter.rank, somebody);)
        --fighter.rank;
    if (fighter.rank == 0) {  // the ladder is full, and he waits below it
        // The first to find it full gets 5001, the next 5002. MAX has a value here, since rows
        // were found on all places.
        fighter.rank = request.db().value<int>("SELECT MAX(rank) FROM arena_fighter").value() + 1;
    }
    fighter.best = fighter.rank;
    keep(request, fighter);
    due::begin(request, HostDueKind::ArenaPrize, untilMidnight(request));
    return fighter;
}

void keep(const Request& request, const Fighter& fighter)
{
    // rank is UNIQUE, so OR REPLACE deletes his old row and also that of any other player at the
    // same rank. Whoever trades places must free the rank first, or the other loses his row.
    request.db().run("INSERT OR REPLACE INTO arena_fighter (player, rank, best, wins, streak, day, used, bought, teams, offered) "
                     "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
                     request.player, fighter.rank, fighter.best, fighter.wins, fighter.streak, players::dayOf(request.now), fighter.used,
                     fighter.bought, fighter.teams.SerializeAsString(), fighter.offered.SerializeAsString());
}

PlayerId holderOf(const Request& request, int rank)
{
    PlayerId player;
    return findHolder(request.db(), rank, player) ? player : madeUpAt(request, rank);
}

const ArenaBaseDataRow& rules(const Request& request)
{
    return VIPLT::GetArenaBaseDataByVip(vip::level(request), vip::isActive(request));
}

int fightsLeft(const Request& request, const Fighter& fighter)
{
    // With 5 free, 2 bought and 4 used, 3 are left. The free count hangs on his VIP state and may
    // drop below what he used, hence the floor of 0.
    return std::max(0, rules(request).FreeChallengeCount + fighter.bought - fighter.used);
}

HostTime untilMidnight(const Request& request)
{
    return std::chrono::days{players::dayOf(request.now) + 1} - request.now;
}

tutorial::RankListPB ladder(const Request& request, Fighter& fighter, bool isNew)
{
    if (isNew || !stillStand(request, fighter)) {
        drawOpponents(request, fighter);
        keep(request, fighter);
    }
    // A copy, because his own entry, added below, must not get into fighter.offered: stillStand
    // rejects a list with his own rank.
    tutorial::RankListPB list = fighter.offered;
    list.set_currank(fighter.rank);
    list.set_rewardcd(std::chrono::ceil<std::chrono::seconds>(untilMidnight(request)).count());
    for (auto& entry : *list.mutable_curchallengeranklist())
        if (const auto other = people::isMadeUp(entry.playerid()) ? std::nullopt : find(request.about(entry.playerid())))
            entry.set_victorynum(other->wins);
    auto& own = *list.add_curchallengeranklist();
    own.set_playerid(request.player);
    own.set_playerrank(fighter.rank);
    own.set_hisrank(fighter.best);
    own.set_winningstreak(fighter.streak);
    own.set_victorynum(fighter.wins);
    return list;
}

void tellOpponents(Request& request, const Fighter& fighter)
{
    std::vector<PlayerId> opponents;
    for (const auto& entry : fighter.offered.curchallengeranklist())
        opponents.push_back(entry.playerid());
    tellTeams(request, opponents);
}

}
