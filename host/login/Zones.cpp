/*
 * Holds the servers of this world with their states, the accounts that get in despite maintenance,
 * and the client versions by channel. Readers go through zones::all, which shows a closed server
 * as maintained while its own status stays stored underneath. tellServers sends all this to a
 * player on entry, adapted to what his account may do.
 */
#include "host/login/Zones.h"

#include "app/constant/WholeDefineSystem.h"
#include "app/constant/globalcmd.h"
#include "app/logic/world/FirstKingdoms.h"
#include "app/logic/world/Terrain.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/login/Accounts.h"
#include "proto/ServerListPB.pb.h"

#include <array>

#include <fmt/core.h>

namespace {

// One in each state that players may meet.
std::string firstZones()
{
    constexpr std::array states{svStatus::new_default, svStatus::new_, svStatus::normal, svStatus::limit, svStatus::full, svStatus::maintain};
    // States and names are paired by position, so a kingdom added to one list needs a partner in
    // the other.
    static_assert(states.size() == firstKingdoms.size());
    std::string rows;
    // Gives "(1, 'name', status), (2, ...)", with ids from 1. The names go into the SQL as they
    // are, so none may contain an apostrophe.
    for (std::size_t i = 0; i < states.size(); ++i)
        rows += fmt::format("{}({}, '{}', {})", i == 0 ? "" : ", ", i + 1, firstKingdoms[i], int{states[i]});
    return rows;
}

// Zones that exist already keep their name and status, as the insert ignores known ids. The text
// passes through fmt, where a literal brace would have to be doubled.
const Feature zoneFeature{fmt::format(R"(
    CREATE TABLE IF NOT EXISTS zone (
        id INTEGER PRIMARY KEY,
        name TEXT NOT NULL,
        status INTEGER NOT NULL,
        closed INTEGER NOT NULL DEFAULT 0,
        noTransfer INTEGER NOT NULL DEFAULT 0,
        hasFirstMap INTEGER NOT NULL DEFAULT 0);
    INSERT OR IGNORE INTO zone (id, name, status) VALUES {};
    CREATE TABLE IF NOT EXISTS let_in_anyway (account TEXT PRIMARY KEY) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS version (channel TEXT PRIMARY KEY, base INTEGER NOT NULL, version TEXT NOT NULL) WITHOUT ROWID;
)",
                                      firstZones()),
                          {}};

const WorldChange lands{
    "2027-01-02 kingdoms that stand keep the first map", "UPDATE zone SET hasFirstMap = 1 WHERE id IN (SELECT DISTINCT kingdom FROM ground);"};

void tellServers(Request& request)
{
    tutorial::ServerMessagePB message;
    const bool maySeeClosed = zones::isLetInAnyway(request.db(), accounts::accountOf(request.db(), request.player));
    for (const Zone& zone : zones::all(request.db())) {
        auto* state = message.add_list();
        state->set_serverid(zone.id);
        // Who is let in anyway sees a maintained server as normal; the others see its real state.
        state->set_status(zone.status == svStatus::maintain && maySeeClosed ? int{svStatus::normal} : zone.status);
        state->set_name(zone.name);
        state->set_notransfer(zone.noTransfer);
    }
    message.set_citylv(HostCity{request}.castleLevel());
    for (const auto& [channel, base, number] : rows<std::string, int, std::string>(request, "SELECT channel, base, version FROM version")) {
        auto* version = message.add_version();
        version->set_channelname(channel);
        version->set_base(base);
        version->set_version(number);
    }
    request.push(CMD_GAME_INIT, STC_SEND_SERVER_MESSAGE, message);
}
const EntryNotice serverMessage{tellServers};

} // namespace

namespace zones {

std::vector<Zone> all(engine::Database& db)
{
    std::vector<Zone> zones;
    // Closing is laid over the status only while reading, so login and the server lists need no
    // test of their own for it.
    auto row = db.query("SELECT id, name, CASE WHEN closed THEN ? ELSE status END, noTransfer FROM zone ORDER BY id", int{svStatus::maintain});
    while (row.step())
        zones.push_back({.id = row.get<int>(0), .name = row.get<std::string>(1), .status = row.get<int>(2), .noTransfer = row.get<int>(3) != 0});
    return zones;
}

int mapOf(engine::Database& db, int kingdom)
{
    // Anything below 1 is no kingdom of the table and gets the first map without a query. That
    // also keeps the remainder below from turning negative: with 4 maps, kingdoms 1 and 5 would
    // get 0 and kingdom 4 would get 3.
    const bool hasFirst = kingdom < 1 || db.query("SELECT 1 FROM zone WHERE id = ? AND hasFirstMap", kingdom).step();
    return hasFirst ? Terrain::firstMap : (kingdom - 1) % Terrain::maps;
}

void setStatus(engine::Database& db, int zone, int status)
{
    // Doesn't touch `closed`: a closed server still shows as maintained, and the new status
    // appears once it opens.
    db.run("UPDATE zone SET status = ? WHERE id = ?", status, zone);
}

void setClosed(engine::Database& db, int zone, bool closed)
{
    db.run("UPDATE zone SET closed = ? WHERE id = ?", int{closed}, zone);
    // A server that was full before closing is full again. One whose own status is maintenance
    // would stay shut after opening, so that status alone becomes normal.
    if (!closed)
        db.run("UPDATE zone SET status = ? WHERE id = ? AND status = ?", int{svStatus::normal}, zone, int{svStatus::maintain});
}

void letInAnyway(engine::Database& db, const std::string& account)
{
    db.run("INSERT OR IGNORE INTO let_in_anyway (account) VALUES (?)", account);
}

bool isLetInAnyway(engine::Database& db, const std::string& account)
{
    return db.query("SELECT 1 FROM let_in_anyway WHERE account = ?", account).step();
}

void setVersion(engine::Database& db, const std::string& channel, int base, const std::string& version)
{
    // One row for each channel: a new version replaces the old one together with its base.
    db.run("INSERT OR REPLACE INTO version (channel, base, version) VALUES (?, ?, ?)", channel, base, version);
}

std::string versionOf(engine::Database& db, const std::string& channel)
{
    // Looks for exactly this channel; falling back on `anyChannel` doesn't happen here.
    return db.value<std::string>("SELECT version FROM version WHERE channel = ?", channel).value_or("");
}

}
