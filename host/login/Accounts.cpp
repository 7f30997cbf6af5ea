/*
 * Decides who gets into the world and as which player. login checks the proof for an account, then
 * the state of the server asked for, and only then looks for the account's players there, founding
 * a city through addRole if there is none. unwanted names those who have to leave again, and
 * giveGifts hands out what a player still lacks; the gatekeeper ties the three together. All of
 * them rest on the account, player and gift tables, which the functions in `accounts` open to
 * others.
 */
#include "host/login/Accounts.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/logic/player/People.h"
#include "host/city/Construction.h"
#include "host/core/Feature.h"
#include "host/core/Gatekeeper.h"
#include "host/core/Host.h"
#include "host/login/Zones.h"
#include "net/AccountKey.h"
#include "net/Random.h"

#include <algorithm>
#include <cstring>

namespace {

// Compared with the size of the string, thus in bytes and not in letters.
constexpr std::size_t longestAccount = 64;

// The world number is drawn once: the check on id allows a single row, and later inserts are
// ignored. The remainder is taken before abs, because abs fails in SQLite on the smallest 64-bit
// integer; the result lies between 1 and 1000000000000.
const Feature accountFeature{R"(
    CREATE TABLE IF NOT EXISTS account (
        name TEXT PRIMARY KEY,
        key TEXT NOT NULL) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS player (
        id INTEGER PRIMARY KEY,
        account TEXT NOT NULL,
        zone INTEGER NOT NULL,
        name TEXT NOT NULL,
        cityName TEXT NOT NULL,
        blocked INTEGER NOT NULL DEFAULT 0,
        lastLogin INTEGER NOT NULL DEFAULT 0,
        loginDays INTEGER NOT NULL DEFAULT 0,
        introduction TEXT NOT NULL DEFAULT '',
        founded INTEGER NOT NULL DEFAULT 0);
    CREATE INDEX IF NOT EXISTS player_account ON player(account, zone);
    CREATE INDEX IF NOT EXISTS player_zone ON player(zone);
    CREATE INDEX IF NOT EXISTS player_blocked ON player(id) WHERE blocked = 1;
    CREATE TABLE IF NOT EXISTS gift (
        player INTEGER NOT NULL,
        name TEXT NOT NULL,
        PRIMARY KEY (player, name)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS world_number (
        id INTEGER PRIMARY KEY CHECK (id = 1),
        number INTEGER NOT NULL);
    INSERT OR IGNORE INTO world_number (id, number) VALUES (1, abs(random() % 1000000000000) + 1);
)",
                             {}};

// These were given before anybody kept count.
const WorldChange countedGifts{"gifts are counted", R"(
    INSERT OR IGNORE INTO gift (player, name) SELECT id, 'welcome' FROM player UNION ALL SELECT id, 'guides' FROM player;
)"};

// Spreads a block to the other cities of the same account, as setBlocked does for new ones.
// Players without an account name are left out, since sharing none doesn't make them one person.
const WorldChange allCities{"2027-01-03 who is shut out has no other city", R"(
    UPDATE player SET blocked = 1 WHERE account IN (SELECT account FROM player WHERE blocked = 1 AND account <> '');
)"};

// Nobody's account is free to be had.
bool mayOwn(engine::Database& db, const std::string& account, const std::string& key)
{
    auto row = db.query("SELECT key FROM account WHERE name = ?", account);
    // A name that nobody has yet passes as well, otherwise no first login could succeed.
    return !row.step() || row.get<std::string>(0) == key;
}

int newKey()
{
    std::int32_t key = 0;
    std::memcpy(&key, randomBytes(sizeof key).data(), sizeof key);
    // The remainder keeps its sign, so the key lies between -1999999999 and 1999999999; 2100000000
    // becomes 100000000.
    return key % 2'000'000'000;  // the client takes no larger number
}

std::int64_t worldNumber(engine::Database& db)
{
    return db.value<std::int64_t>("SELECT number FROM world_number").value_or(0);
}

struct Role {
    PlayerId id;
    bool blocked;
};
// Who is shut out finds that at each server, in place of a new city.
std::vector<Role> rolesOf(engine::Database& db, const std::string& account, int zone)
{
    std::vector<Role> roles;
    // Blocked players come along from all zones. Somebody blocked in zone 2 who enters zone 5 gets
    // that role back, so the list isn't empty and login founds nothing.
    auto row = db.query("SELECT id, blocked FROM player WHERE account = ? AND (zone = ? OR blocked = 1) ORDER BY id", account, zone);
    while (row.step())
        roles.push_back({row.get<PlayerId>(0), row.get<int>(1) != 0});
    return roles;
}

// Those that this player hasn't had yet.
void giveGifts(Request& request)
{
    for (const Gift* gift : Gift::all()) {
        if (request.db().query("SELECT 1 FROM gift WHERE player = ? AND name = ?", request.player, gift->name).step())
            continue;
        // Noted only after it has been given: if giving throws, no row claims that the player had
        // it.
        gift->give(request);
        request.db().run("INSERT INTO gift (player, name) VALUES (?, ?)", request.player, gift->name);
    }
}

// The first proof for an account name claims the name for its key.
NCLogin::LoginPB login(Request& request, const NCLogin::LoginPB& wish, const std::string& challenge, const std::function<bool()>& mayJoin)
{
    NCLogin::LoginPB answer;
    // Set before the first check, so that refusals name the account and zone too.
    answer.set_accountid(wish.accountid());
    answer.set_thissvrzoneid(wish.thissvrzoneid());
    const auto refuse = [&](int code) {
        answer.set_errorcode(code);
        return answer;
    };

    const std::string& account = wish.accountid();
    const auto key = checkProof(account, challenge, wish.proof());
    // Has to happen before mayOwn compares keys, or the old key would still refuse the new one.
    // For an unknown name it changes nothing.
    if (key && request.host().takesNewKeys)
        request.db().run("UPDATE account SET key = ? WHERE name = ?", *key, account);
    // The test of `key` must stay first, as mayOwn is handed its content.
    if (!key || account.empty() || account.size() > longestAccount || !mayOwn(request.db(), account, *key))
        return refuse(LoginError::PROOF_REFUSED);
    const auto all = zones::all(request.db());
    const auto zone = std::find_if(all.begin(), all.end(), [&](const Zone& z) { return z.id == wish.thissvrzoneid(); });
    if (zone == all.end())
        return refuse(LoginError::MAINTENANCE);
    if (zone->status == svStatus::maintain && !zones::isLetInAnyway(request.db(), account))
        return refuse(LoginError::MAINTENANCE);

    std::vector<Role> roles = rolesOf(request.db(), account, zone->id);
    if (roles.empty()) {
        // Only newcomers are turned away by a full server; who has a city here gets in, and
        // mayJoin isn't even asked.
        if (zone->status == svStatus::full || !mayJoin())
            return refuse(LoginError::Login_Full);
        // The name is claimed only now that a city is sure to be attempted. It may exist already,
        // from a city on another server, hence the IGNORE.
        request.db().run("INSERT OR IGNORE INTO account (name, key) VALUES (?, ?)", account, *key);
        roles.push_back({accounts::addRole(request, account, zone->id), false});
    }
    answer.set_errorcode(LoginError::Login_OK);
    answer.set_world(worldNumber(request.db()));
    for (const Role& role : roles) {
        auto* entry = answer.add_rsprolelist();
        entry->set_roleid(role.id);
        entry->set_validatekey(newKey());
        entry->set_roleblocked(role.blocked);
        // The name of the server entered, even if a blocked role belongs to another one.
        entry->set_svrzonename(zone->name);
    }
    return answer;
}

// Maintained zones yield only players who are online and not let in anyway, while blocked ones are
// listed whether online or not. Somebody to whom both apply appears twice.
std::vector<PlayerId> unwanted(Host& host)
{
    engine::Database& db = host.db();
    std::vector<PlayerId> players;
    for (const Zone& zone : zones::all(db))
        if (zone.status == svStatus::maintain)
            for (const PlayerId player : accounts::playersIn(db, zone.id))
                if (host.isOnline(player) && !zones::isLetInAnyway(db, accounts::accountOf(db, player)))
                    players.push_back(player);
    for (auto row = db.query("SELECT id FROM player WHERE blocked = 1"); row.step();)
        players.push_back(row.get<PlayerId>(0));
    return players;
}
const Gatekeeper gatekeeper{login, unwanted, giveGifts};

} // namespace

namespace accounts {

PlayerId addRole(Request& request, const std::string& account, int zone)
{
    // Each zone owns a block of ids, and new players get those below `firstFighter` within it. If
    // blocks held 1000 ids and `firstFighter` were 900, zone 3 would start at 3000, follow 3041
    // with 3042, and be full once 3899 is taken.
    const PlayerId first = zone * people::playersOfServer;
    PlayerId id = first;
    {
        // max() over no rows still gives one row, holding null, so an empty zone keeps `first`.
        // The braces end this query before the insert below.
        auto row = request.db().query("SELECT max(id) FROM player WHERE id >= ? AND id < ?", first, first + people::firstFighter);
        if (row.step() && !row.isNull(0))
            id = row.get<PlayerId>(0) + 1;
    }
    // As there is no return, this too counts on refuse to leave the function; otherwise an id
    // outside the range would be inserted.
    if (id >= first + people::firstFighter)
        request.refuse(ErrDefine::Err_Kingdom_Full);
    request.db().run("INSERT INTO player (id, account, zone, name, cityName, founded) VALUES (?, ?, ?, ?, ?, ?)", id, account, zone,
                     "Player." + std::to_string(id), "City." + std::to_string(id), request.now.count());
    // City and gifts must go to the new player, not to whoever `request` stands for: giveGifts
    // looks at the player of the request it gets.
    Request newcomer = request.as(id);
    city::found(newcomer, request.host().firstCity);
    giveGifts(newcomer);
    return id;
}

void setBlocked(engine::Database& db, PlayerId player, bool blocked)
{
    const std::string account = accountOf(db, player);
    // The id is compared as well, so that a player without an account name can be blocked alone.
    // Lifting a block reaches all cities of the account in the same way.
    db.run("UPDATE player SET blocked = ? WHERE id = ? OR (account = ? AND account <> '')", int{blocked}, player, account);
}

int zoneOf(engine::Database& db, PlayerId player)
{
    // Without a row the zone follows from the id, the reverse of how addRole forms it: with blocks
    // of 1000, 3042 / 1000 is 3.
    return db.value<int>("SELECT zone FROM player WHERE id = ?", player).value_or(static_cast<int>(player / people::playersOfServer));
}

std::vector<PlayerId> playersIn(engine::Database& db, int zone)
{
    std::vector<PlayerId> players;
    for (auto row = db.query("SELECT id FROM player WHERE zone = ? ORDER BY id", zone); row.step();)
        players.push_back(row.get<PlayerId>(0));
    return players;
}

std::string accountOf(engine::Database& db, PlayerId player)
{
    return db.value<std::string>("SELECT account FROM player WHERE id = ?", player).value_or("");
}

std::optional<std::string> onlyAccount(engine::Database& db)
{
    // With no account or with several, no row meets the condition and the result is empty.
    return db.value<std::string>("SELECT name FROM account WHERE (SELECT count(*) FROM account) = 1");
}

int lastZone(engine::Database& db, const std::string& account)
{
    return db.value<int>("SELECT zone FROM player WHERE account = ? AND lastLogin > 0 ORDER BY lastLogin DESC LIMIT 1", account).value_or(0);
}

}
