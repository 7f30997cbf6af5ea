#include "host/rank/Rankings.h"

#include "app/config/Table.h"
#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"

#include <algorithm>
#include <map>

namespace {

void tellList(Request& request, const tutorial::RankingListPB& wish)
{
    tutorial::RankingListPB answer;
    answer.set_rankingtype(wish.rankingtype());
    answer.set_extraid(wish.extraid());
    for (const RankingSource* source : RankingSource::all())
        if (source->kind == wish.rankingtype())
            source->fill(request, answer);
    // Only the part that was asked for; both ends belong to it.
    auto& list = *answer.mutable_rankinglist();
    const int all = list.size();
    const int first = std::clamp(wish.start(), 0, all);
    const int last = std::clamp(wish.stop() + 1, first, all);
    list.DeleteSubrange(last, all - last);
    list.DeleteSubrange(0, first);
    answer.set_start(first);
    answer.set_stop(std::max(first, last - 1));
    answer.set_count(all);
    request.reply(STC_REQUEST_RANKING_LIST_BACK, answer);
}

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS ranking (
        occasion INTEGER NOT NULL,
        kind INTEGER NOT NULL,
        player INTEGER NOT NULL,
        score REAL NOT NULL,
        since INTEGER NOT NULL,
        PRIMARY KEY (occasion, kind, player)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS ranking_score ON ranking(occasion, kind, score);
)",
                      {{{CMD_RANK_MODULE, CTS_REQUEST_RANKING_LIST}, handle(tellList)}}};

}

namespace rankings {

void set(const Request& request, int kind, double score, std::int64_t occasion)
{
    request.db().run("INSERT INTO ranking (occasion, kind, player, score, since) VALUES (?, ?, ?, ?, ?) "
                     "ON CONFLICT DO UPDATE SET score = excluded.score, since = excluded.since WHERE score <> excluded.score",
                     occasion, kind, request.player, score, request.now.count());
}

int rankOf(const Request& request, int kind, std::int64_t occasion)
{
    auto own = request.db().query("SELECT score, since FROM ranking WHERE occasion = ? AND kind = ? AND player = ?", occasion, kind, request.player);
    if (!own.step())
        return 0;
    const double score = own.get<double>(0);
    const auto since = own.get<std::int64_t>(1);
    auto ahead = request.db().query("SELECT count(*) FROM ranking WHERE occasion = ? AND kind = ? AND score >= ? AND "
                                    "(score > ? OR since < ? OR (since = ? AND player < ?))",
                                    occasion, kind, score, score, since, since, request.player);
    return ahead.step() ? ahead.get<int>(0) + 1 : 0;
}

const std::vector<Bracket>& bracketsOf(int kind)
{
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

}
