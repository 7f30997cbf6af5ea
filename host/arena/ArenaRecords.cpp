/*
 * Stores finished arena fights so that players can look at them again. A fight lives in two
 * tables: the whole record under a random key, and a short entry in a player's own log. keep must
 * run before note, because it writes the key into the record and note copies it from there. The
 * tables are trimmed apart, records by age and logs by length, so a log entry can outlive its
 * record; whoever reads therefore asks for the record first.
 */
#include "host/arena/ArenaRecords.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/globalcmd.h"
#include "host/alliance/Alliances.h"
#include "host/arena/ArenaTeams.h"
#include "host/chat/Chat.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"

#include <algorithm>

#include <fmt/core.h>

namespace {

constexpr int logLength = 20;
constexpr std::chrono::days recordsAreKept{14};

bool isKept(const Request& request, const std::string& battleKey)
{
    return request.db().query("SELECT 1 FROM arena_record WHERE key = ?", battleKey).step();
}

// Only fights that can still be watched.
void askLog(Request& request)
{
    tutorial::ArenaBattleResultListPB list;
    std::vector<PlayerId> others;
    auto row = request.db().query("SELECT entry FROM arena_log WHERE player = ? ORDER BY number DESC", request.player);
    while (row.step()) {
        tutorial::ArenaLogEntry entry;
        entry.ParseFromString(row.get<std::string>(0));
        // An entry whose record is gone stays in the table and is merely left out of the answer.
        if (!isKept(request, entry.battlekey()))
            continue;
        *list.add_battlerecordlist() = entry;
        // armycate is the player's own side: 0 means he attacked, so the other one is the
        // defender. Each opponent is described once, however often they fought.
        const PlayerId other = entry.armycate() == 0 ? entry.defid() : entry.atkid();
        if (std::ranges::find(others, other) == others.end())
            others.push_back(other);
    }
    arena::tellTeams(request, others);
    request.reply(list);
}

void showRecord(Request& request, const tutorial::PVEBattleRecordPB& wish)
{
    tutorial::PVEBattleRecordPB record;
    auto row = request.db().query("SELECT record FROM arena_record WHERE key = ?", wish.battlekey());
    // refuse must not come back here: the next lines read a row that exists only when step
    // succeeded.
    if (!row.step())
        request.refuse(wish, ErrDefine::Err_Report_Gone);
    record.ParseFromString(row.get<std::string>(0));
    request.reply(record);
}

void share(Request& request, const tutorial::PVEBattleRecordPB& wish)
{
    tutorial::PVEBattleRecordPB answer;
    if (alliances::of(request.db(), request.player) == 0)
        request.refuse(answer, ErrDefine::Err_No_Alliance);
    if (!isKept(request, wish.battlekey()))
        request.refuse(answer, ErrDefine::Err_Report_Gone);
    if (chat::isSilenced(request, ChatType::UNION_CHAT)) {
        answer.set_err(ErrDefine::Err_Too_Early);
        return request.reply(answer);  // a refusal would forget that he is silent
    }
    request.reply(answer);
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::UNION_CHAT);
    line.set_messageid(ChatCate::Chat_ShareBattleRecord);
    line.set_battlekey(wish.battlekey());
    chat::say(request, line);
}

// AUTOINCREMENT never hands out a number twice, so a higher number is a later entry; askLog and
// note both order by it.
const Feature arenaRecordFeature{
    R"(
    CREATE TABLE IF NOT EXISTS arena_log (
        number INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        entry BLOB NOT NULL);
    CREATE INDEX IF NOT EXISTS arena_log_player ON arena_log(player, number);
    CREATE TABLE IF NOT EXISTS arena_record (
        key TEXT PRIMARY KEY,
        time INTEGER NOT NULL,
        record BLOB NOT NULL) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS arena_record_time ON arena_record(time);
)",
    {{{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_BATTLE_RECORDLIST}, handle<tutorial::ArenaBattleResultListPB>(askLog)},
     {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_REQUEST_BATTLE_SINGLE}, handle(showRecord)},
     {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_WATCH_SHARE_BATTLE_RECORD}, handle(showRecord)},
     {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_SHARE_BATTLE_RECORD}, handle(share)}}};

} // namespace

// Nobody can guess the key.
void arenaRecords::keep(const Request& request, tutorial::PVEBattleRecordPB& record)
{
    std::string key;
    // Three numbers of eight hex digits each make a key of 24 characters; 255 becomes 000000ff.
    for (int i = 0; i < 3; ++i)
        key += fmt::format("{:08x}", chance::between(0, 2147483647));
    // Set before the record is serialized, so that the stored copy carries its key too.
    record.set_battlekey(key);
    request.db().run("INSERT INTO arena_record (key, time, record) VALUES (?, ?, ?)", key, request.now.count(), record.SerializeAsString());
    // Old records go when a new one is kept. Until then one older than 14 days can still be
    // watched, as isKept asks for the row and not for its time.
    request.db().run("DELETE FROM arena_record WHERE time < ?", HostTime{request.now - recordsAreKept}.count());
}

void arenaRecords::note(const Request& owner, const tutorial::PVEBattleRecordPB& record, int side, int change)
{
    tutorial::ArenaLogEntry entry;
    entry.set_battlekey(record.battlekey());
    entry.set_battletime(due::info(owner.now, owner.now, owner.now).endtime());
    entry.set_atkid(record.atkdata().playerid());
    entry.set_defid(record.defdata().playerid());
    entry.set_armycate(side);
    entry.set_wincate(record.resultcate());
    entry.set_changerank(change);
    owner.db().run("INSERT INTO arena_log (player, entry) VALUES (?, ?)", owner.player, entry.SerializeAsString());
    // Skips the newest 20 and deletes from the next one down. With 21 entries the subquery finds
    // the oldest, and just that one goes; with 20 or fewer it finds nothing, and a comparison with
    // NULL deletes nothing.
    owner.db().run("DELETE FROM arena_log WHERE player = ?1 AND number <= (SELECT number FROM arena_log WHERE player = ?1 "
                   "ORDER BY number DESC LIMIT 1 OFFSET ?2)",
                   owner.player, logLength);
}
