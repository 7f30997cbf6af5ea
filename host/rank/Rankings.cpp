/*
 * Keeps scores in one table, by occasion, kind and player, and turns them into places and prizes.
 * Scores come in through set and setFor, while lords whom nobody plays have theirs worked out by
 * lordsIn from the time that has passed. rankOf therefore adds up two counts, one from the table
 * and one among the lords, and must agree with the order that rankings::kept gives the list.
 * Reward brackets are read once from a table, and sendPrize mails what belongs to a rank.
 */
#include "host/rank/Rankings.h"

#include "app/config/Table.h"
#include "app/logic/player/People.h"
#include "host/core/Feature.h"
#include "host/core/Pairs.h"
#include "host/event/Calendar.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/player/People.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

namespace {

const Feature rankingFeature{R"(
    CREATE TABLE IF NOT EXISTS ranking (
        occasion INTEGER NOT NULL,
        kind INTEGER NOT NULL,
        player INTEGER NOT NULL,
        score REAL NOT NULL,
        since INTEGER NOT NULL,
        PRIMARY KEY (occasion, kind, player)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS ranking_order ON ranking(occasion, kind, score DESC, since);  -- as a list is read
)",
                             {}};
const WorldChange inOrder{"2027-01-01 rankings are kept in their order", "DROP INDEX IF EXISTS ranking_score;"};

}

namespace rankings {

void set(const Request& request, int kind, double score, std::int64_t occasion)
{
    setFor(request, request.player, kind, score, occasion);
}

void setFor(const Request& request, std::int64_t who, int kind, double score, std::int64_t occasion)
{
    // An unchanged score leaves the row alone, and with it the time that decides among equals: 50
    // reached at 100 and set again at 200 still counts from 100, while 60 at 300 counts from 300.
    request.db().run("INSERT INTO ranking (occasion, kind, player, score, since) VALUES (?, ?, ?, ?, ?) "
                     "ON CONFLICT DO UPDATE SET score = excluded.score, since = excluded.since WHERE score <> excluded.score",
                     occasion, kind, who, score, request.now.count());
}

double scoreOf(const Request& request, std::int64_t who, int kind, std::int64_t occasion)
{
    return request.db().value<double>("SELECT score FROM ranking WHERE occasion = ? AND kind = ? AND player = ?", occasion, kind, who).value_or(0);
}

int rankOf(const Request& request, int kind, std::int64_t occasion)
{
    return rankOf(request, request.player, kind, occasion);
}

int rankOf(const Request& request, std::int64_t who, int kind, std::int64_t occasion)
{
    const int kingdom = accounts::zoneOf(request.db(), who);
    auto own = request.db().query("SELECT score, since FROM ranking WHERE occasion = ? AND kind = ? AND player = ?", occasion, kind, who);
    const std::vector<Standing> all = lordsIn(request, kingdom, kind, occasion);
    const bool isKept = own.step();
    const auto lord = std::ranges::find(all, who, &Standing::who);  // whom nobody plays: he has no row
    if (!isKept && lord == all.end())
        return 0;
    // A row in the table goes before a score worked out for a lord.
    const double score = isKept ? own.get<double>(0) : lord->score;
    // The latest possible time puts each kept score that equals the lord's ahead of him, as in the
    // list.
    const auto since = isKept ? own.get<std::int64_t>(1) : std::numeric_limits<std::int64_t>::max();
    // Counts those of the same kingdom who are ahead: a higher score, or the same one reached
    // earlier, or at the same time with a lower number. With 80 since 5 against 90, 80 since 3 and
    // 80 since 9, two are ahead, so the rank is 3 if no lord comes between. Whoever has no zone on
    // record belongs to the kingdom of his number.
    auto ahead = request.db().query(
        "SELECT count(*) FROM ranking WHERE occasion = ? AND kind = ? AND score >= ? AND "
        "(score > ? OR since < ? OR (since = ? AND player < ?)) AND "
        "coalesce((SELECT zone FROM player WHERE id = ranking.player), ranking.player / ?) = ?",
        occasion, kind, score, score, since, since, who, people::playersOfServer, kingdom);
    // Strictly higher, because a lord with an equal score stands behind a kept one.
    auto lords = std::ranges::count_if(all, [score](const Standing& each) { return each.score > score; });
    if (!isKept)
        lords += std::ranges::count(all.begin(), lord, score, &Standing::score);  // equals keep their order, as in the list
    return ahead.step() ? ahead.get<int>(0) + static_cast<int>(lords) + 1 : 0;
}

// Nothing is stored: the scores follow from the time of the request. They come in the order of
// lordsOf, not by score.
std::vector<Standing> lordsIn(const Request& request, int kingdom, int kind, std::int64_t occasion)
{
    const auto part = std::ranges::find(LordsTakePart::all(), kind, &LordsTakePart::kind);
    // Empty for a kind that lords take no part in, and for an occasion that the calendar does not
    // know.
    if (part == LordsTakePart::all().end() || !calendar::isKnown(occasion))
        return {};
    const double passed = calendar::find(occasion).passed(request.now);
    std::vector<Standing> lords;
    // A score of 1000, an eagerness of 0.5 and a quarter of the time passed give 125. Rounded down
    // to 0, a lord is not in the ranking yet.
    for (const PlayerId lord : people::lordsOf(kingdom))
        if (const double score = std::floor((*part)->score * people::eagerness(lord, occasion) * passed); score > 0)
            lords.push_back({lord, score});
    return lords;
}

const std::vector<Bracket>& bracketsOf(int kind)
{
    // Read at the first call and kept until the process ends, so references and the pointers of
    // bracketFor stay valid, but a changed table is not noticed.
    static const std::map<int, std::vector<Bracket>> all = [] {
        std::map<int, std::vector<Bracket>> found;
        readTable("L_RankReward", [&found](const TableRow& row) {
            found[row.integer("Kind")].push_back({row.integer("First"), row.integer("Last"), row.pairs("Reward")});
        });
        return found;
    }();
    static const std::vector<Bracket> none;
    const auto brackets = all.find(kind);
    return brackets == all.end() ? none : brackets->second;
}

const Bracket* bracketFor(int kind, int rank)
{
    const auto& brackets = bracketsOf(kind);
    // Both ends belong to the bracket. Should two overlap, the earlier row counts.
    const auto found = std::ranges::find_if(brackets, [rank](const Bracket& each) { return each.first <= rank && rank <= each.last; });
    return found == brackets.end() ? nullptr : &*found;
}

void sendPrize(Request& request, int kind, int rank, int letter)
{
    const Bracket* const bracket = bracketFor(kind, rank);
    if (!bracket)
        return;
    tutorial::Mail mail;
    mail.mutable_rankinfo()->set_ranking(rank);
    // The reward goes in twice, once beside the rank and once as the items of the mail. The mail
    // goes to the request's player, so the request must be about the winner.
    addPairs(*mail.mutable_rankinfo()->mutable_reward(), bracket->reward);
    addPairs(*mail.mutable_item(), bracket->reward);
    mail::send(request, request.player, letter, std::move(mail));
}

}
