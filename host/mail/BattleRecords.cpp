/*
 * Stores battle recordings as serialized blobs under a random number and hands them out to whoever
 * names that number. keep writes a row and returns its key for a report to carry; find reads it
 * back, for the mail command registered here as well as for other features. Rows past their
 * lifetime go when the next recording is kept, so no timer is needed.
 */
#include "host/mail/BattleRecords.h"

#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"

#include <random>

namespace {

void tell(Request& request, const tutorial::AllBattleRecordListPB& wish)
{
    request.reply(battleRecords::find(request, wish.recordkey()));
}

const Feature battleRecordFeature{R"(
    CREATE TABLE IF NOT EXISTS battle_record (
        key TEXT PRIMARY KEY,
        time INTEGER NOT NULL,
        battles BLOB NOT NULL) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS battle_record_time ON battle_record(time);
)",
                                  {{{CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_BATTLERECORD}, handle(tell)}}};

} // namespace

namespace battleRecords {

tutorial::AllBattleRecordListPB find(const Request& request, const std::string& key)
{
    tutorial::AllBattleRecordListPB battles;
    auto row = request.db().query("SELECT battles FROM battle_record WHERE key = ?", key);
    if (row.step())
        battles.ParseFromString(row.get<std::string>(0));
    // Comes after the parsing, which clears the message first; the asker gets his key back even
    // when the row is gone.
    battles.set_recordkey(key);
    return battles;
}

std::string keep(const Request& request, const tutorial::AllBattleRecordListPB& battles)
{
    // A key is all that it takes to look, so nobody should guess another.
    static std::random_device random;
    const std::uint64_t number = (std::uint64_t{random()} << 32) | random();
    const std::string key = std::to_string(number);
    request.db().run("DELETE FROM battle_record WHERE time < ?", HostTime{request.now - lifetime}.count());
    request.db().run("INSERT INTO battle_record (key, time, battles) VALUES (?, ?, ?)", key, request.now.count(), battles.SerializeAsString());
    return key;
}

}
