#include "host/alliance/Alliances.h"

#include "host/core/Feature.h"

namespace {

constexpr int outsider = 2508;
constexpr int leader = 2512;

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS alliance_member (
        player INTEGER PRIMARY KEY,
        aid INTEGER NOT NULL,
        post INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS alliance_member_aid ON alliance_member(aid);
)",
                      {}};

std::int64_t ask(engine::Database& db, std::string_view sql, std::int64_t value, std::int64_t otherwise)
{
    auto row = db.query(sql, value);
    return row.step() ? row.get<std::int64_t>(0) : otherwise;
}

}

namespace alliances {

std::int64_t of(engine::Database& db, PlayerId player)
{
    return ask(db, "SELECT aid FROM alliance_member WHERE player = ?", player, 0);
}

int post(engine::Database& db, PlayerId player)
{
    return static_cast<int>(ask(db, "SELECT post FROM alliance_member WHERE player = ?", player, outsider));
}

PlayerId leaderOf(engine::Database& db, std::int64_t aid)
{
    for (const PlayerId player : members(db, aid))
        if (post(db, player) == leader)
            return player;
    return 0;
}

std::vector<PlayerId> members(engine::Database& db, std::int64_t aid)
{
    std::vector<PlayerId> players;
    for (auto row = db.query("SELECT player FROM alliance_member WHERE aid = ? ORDER BY player", aid); row.step();)
        players.push_back(row.get<PlayerId>(0));
    return players;
}

int research(engine::Database&, std::int64_t, int)
{
    return 0;
}

void present(Request&, std::int64_t, int) {}

}
