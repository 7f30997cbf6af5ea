#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/logic/mail/MailRules.h"
#include "host/chat/Chat.h"
#include "host/core/Feature.h"
#include "host/mail/BattleRecords.h"
#include "host/mail/Letters.h"
#include "host/player/Players.h"

#include <charconv>
#include <fmt/format.h>

// Battles that players tell others of. A copy of the report is kept as long as the battle can be watched, so the letter
// itself may be thrown away.
namespace {

std::optional<tutorial::Mail> ownReport(const Request& request, std::int64_t id)
{
    auto letter = letters::find(request, id);
    if (!letter)
        letter = letters::findKept(request, id);
    return letter && letter->messagetype() == MessageType::MAIL_BATTLE_RESULT ? letter : std::nullopt;
}

// The client only names one of its letters. What the line says of the battle stands in the report.
bool tellBattle(Request& request, tutorial::ChatDataPB& line)
{
    std::int64_t id = 0;
    std::from_chars(line.content().data(), line.content().data() + line.content().size(), id);
    const auto letter = ownReport(request, id);
    if (!letter)
        return false;
    const auto& battle = letter->battleresult();
    const auto& enemy = battle.armycate() == MailRules::attackers ? battle.definfo() : battle.atkinfo();
    line.set_content(fmt::format("{},{},{},{}", id, int{battle.win()}, battle.armycate(), enemy.id()));
    line.set_otherplayername(enemy.name());
    if (players::exists(request.db(), enemy.id()))
        line.set_otheralliancename(players::record(request.about(enemy.id())).alliancetay());
    request.db().run("DELETE FROM mail_shared WHERE time < ?", HostTime{request.now - battleRecords::lifetime}.count());
    request.db().run("INSERT OR REPLACE INTO mail_shared (player, id, time, letter) VALUES (?, ?, ?, ?)", request.player, id, request.now.count(),
                     letter->SerializeAsString());
    return true;
}
const ChatKind battle{ChatCate::Chat_SharePVPBattleRecord, tellBattle};

void readShared(Request& request, const tutorial::Mail& wish)
{
    tutorial::Mail letter;
    letter.set_mailid(wish.mailid());
    auto row = request.db().query(
        "SELECT letter FROM mail_shared WHERE player = ? AND id = ?", wish.receiver_size() > 0 ? wish.receiver(0) : 0, wish.mailid());
    if (!row.step())
        request.refuse(letter, ErrDefine::Err_Report_Gone);
    letter.ParseFromString(row.get<std::string>(0));
    const tutorial::Mail* const shown = &letter;
    letters::introduceNamed(request, {&shown, 1});
    request.reply(letter);
}

// Only what its player has told others of.
void showShared(Request& request, const tutorial::AllBattleRecordListPB& wish)
{
    auto rows = request.db().query("SELECT letter FROM mail_shared WHERE player = ?", wish.receiverlist_size() > 0 ? wish.receiverlist(0) : 0);
    tutorial::Mail letter;
    while (rows.step())
        if (letter.ParseFromString(rows.get<std::string>(0)) && letter.battleresult().battlerecordid() == wish.recordkey())
            return request.reply(battleRecords::find(request, wish.recordkey()));
    tutorial::AllBattleRecordListPB gone;
    gone.set_recordkey(wish.recordkey());
    request.refuse(gone, ErrDefine::Err_Report_Gone);
}

const Feature sharedBattles{
    R"(
    CREATE TABLE IF NOT EXISTS mail_shared (
        player INTEGER NOT NULL,
        id INTEGER NOT NULL,
        time INTEGER NOT NULL,
        letter TEXT NOT NULL,
        PRIMARY KEY (player, id)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS mail_shared_time ON mail_shared(time);
)",
    {{{CMD_GAME_MAIL, CTS_READ_SHARE_BATTLE_MAIL}, handle(readShared)}, {{CMD_GAME_MAIL, CTS_WATCH_SHARE_BATTLE_RECORD}, handle(showShared)}}};

}
