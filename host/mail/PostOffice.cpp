#include "host/mail/PostOffice.h"

#include "host/core/Feature.h"
#include "host/player/Players.h"

#include <set>

namespace {

// A number that came back would show an old letter under a new one.
const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS mail (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        kind INTEGER NOT NULL,
        time INTEGER NOT NULL,
        isRead INTEGER NOT NULL DEFAULT 0,
        letter TEXT NOT NULL);
    CREATE INDEX IF NOT EXISTS mail_player ON mail(player, id);
)",
                      {}};

void addPlayers(std::set<PlayerId>& players, const google::protobuf::RepeatedPtrField<tutorial::MailArmyPB>& armies)
{
    for (const auto& army : armies)
        players.insert(army.id());
}

} // namespace

namespace mail {

std::int64_t send(Request& request, PlayerId to, int kind, tutorial::Mail letter)
{
    if (!players::exists(request.db(), to))
        return 0;
    letter.set_messagetype(kind);
    request.db().run("INSERT INTO mail (player, kind, time, letter) VALUES (?, ?, ?, ?)", to, kind, request.now.count(),
                     letter.SerializeAsString());
    auto row = request.db().query("SELECT last_insert_rowid()");
    row.step();
    return row.get<std::int64_t>(0);
}

void reportBattle(Request& request, int kind, const tutorial::MailBattleResultPB& result)
{
    std::set<PlayerId> attackers, defenders;
    addPlayers(attackers, result.atkarmylist());
    addPlayers(defenders, result.defarmylist());
    tutorial::Mail letter;
    *letter.mutable_battleresult() = result;
    for (const PlayerId player : attackers)
        send(request, player, kind, letter);
    letter.mutable_battleresult()->set_win(!result.win());
    for (const PlayerId player : defenders)
        send(request, player, kind, letter);
}

}
