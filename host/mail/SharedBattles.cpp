/*
 * Lets players share a battle report in chat and lets those who were told open it. The chat calls
 * tellBattle for a line of this kind, which finds the sender's report, rewrites the line from it
 * and stores a copy together with the audience. Later requests for the letter or its recording go
 * through toldBy, which matches the asker against the stored audiences. Copies and audiences
 * expire by the lifetime of battle recordings.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/logic/mail/MailRules.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/core/Feature.h"
#include "host/login/Accounts.h"
#include "host/mail/BattleRecords.h"
#include "host/mail/Letters.h"
#include "host/player/Players.h"

#include <charconv>
#include <fmt/format.h>

// Battles that players tell others of. A copy of the report is kept as long as the battle can be watched, so the letter
// itself may be thrown away.
namespace {

// Looks in the mailbox first and then among the kept copies, so a report that was collected can be
// shared after its original is gone. Letters of other kinds give nothing.
std::optional<tutorial::Mail> ownReport(const Request& request, std::int64_t id)
{
    auto letter = letters::find(request, id);
    if (!letter)
        letter = letters::findKept(request, id);
    return letter && letter->messagetype() == MessageType::MAIL_BATTLE_RESULT ? letter : std::nullopt;
}

// For whom a line is meant: a kingdom, an alliance or one person, by its channel.
std::int64_t audienceOf(const Request& request, const tutorial::ChatDataPB& line)
{
    // The number has a meaning just together with the channel, as an alliance and a player may
    // have the same one. toldBy asks for the same pairs, so a new channel has to be added in both
    // places.
    switch (line.chattype()) {
    case ChatType::UNION_CHAT: return alliances::of(request.db(), request.player);
    case ChatType::PERSONAL_CHAT: return line.receiver();
    default: return accounts::zoneOf(request.db(), request.player);
    }
}

void keepFor(const Request& request, const tutorial::ChatDataPB& line, std::int64_t id, const tutorial::Mail& letter)
{
    const std::int64_t tooOld = HostTime{request.now - battleRecords::lifetime}.count();
    // Expired rows are cleared whenever somebody shares, in both tables by the same limit, so no
    // audience outlives its report for long.
    request.db().run("DELETE FROM mail_shared WHERE time < ?", tooOld);
    request.db().run("DELETE FROM mail_told WHERE time < ?", tooOld);
    request.db().run("INSERT OR REPLACE INTO mail_shared (player, id, time, letter) VALUES (?, ?, ?, ?)", request.player, id, request.now.count(),
                     letter.SerializeAsString());
    // A report shared with the kingdom and then with the alliance has one row in mail_shared and
    // two here. Sharing it again in the same place replaces the row and so renews its time.
    request.db().run("INSERT OR REPLACE INTO mail_told (player, id, channel, audience, time) VALUES (?, ?, ?, ?, ?)", request.player, id,
                     line.chattype(), audienceOf(request, line), request.now.count());
}

// The client only names one of its letters. What the line says of the battle stands in the report.
bool tellBattle(Request& request, tutorial::ChatDataPB& line)
{
    // Stays 0 when the content doesn't begin with a number or the number is too large. Letter
    // numbers start at 1, so ownReport then finds nothing and the line is turned down.
    std::int64_t id = 0;
    std::from_chars(line.content().data(), line.content().data() + line.content().size(), id);
    const auto letter = ownReport(request, id);
    if (!letter)
        return false;
    const auto& battle = letter->battleresult();
    // armycate is the side of the letter's reader, so the enemy is the other one.
    const auto& enemy = battle.armycate() == MailRules::attackers ? battle.definfo() : battle.atkinfo();
    // What the client sent is replaced by number, win, side and enemy: a won battle in letter 812
    // against player 4711 becomes 812,1, then the side, then 4711.
    line.set_content(fmt::format("{},{},{},{}", id, int{battle.win()}, battle.armycate(), enemy.id()));
    line.set_otherplayername(enemy.name());
    if (players::exists(request.db(), enemy.id()))
        line.set_otheralliancename(players::record(request.about(enemy.id())).alliancetay());
    keepFor(request, line, id, *letter);
    return true;
}
const ChatKind battle{ChatCate::Chat_SharePVPBattleRecord, tellBattle};

// What `player` has told this request's player, or others who hear the same. Letters are numbered in a row, so whoever asks for one
// may never have heard of it.
engine::Statement toldBy(const Request& request, PlayerId player)
{
    // Zone and alliance are those of the asker now, not when the line was written: somebody who
    // joins the alliance later can read the report, and somebody who has left it can't. The teller
    // himself finds his own reports whatever the audience.
    return request.db().query("SELECT id, letter FROM mail_shared WHERE player = ? AND (player = ? OR id IN (SELECT id FROM mail_told WHERE "
                              "player = mail_shared.player AND (channel, audience) IN (VALUES (?, ?), (?, ?), (?, ?))))",
                              player, request.player, int{ChatType::COUNTRY_CHAT}, accounts::zoneOf(request.db(), request.player),
                              int{ChatType::UNION_CHAT}, alliances::of(request.db(), request.player), int{ChatType::PERSONAL_CHAT}, request.player);
}

void readShared(Request& request, const tutorial::Mail& wish)
{
    tutorial::Mail letter;
    letter.set_mailid(wish.mailid());
    // The first receiver in the request names the player who shared the report. Without one, 0 is
    // searched for.
    for (auto row = toldBy(request, wish.receiver_size() > 0 ? wish.receiver(0) : 0); row.step();)
        if (row.get<std::int64_t>(0) == wish.mailid()) {
            letter.ParseFromString(row.get<std::string>(1));
            const tutorial::Mail* const shown = &letter;
            letters::introduceNamed(request, {&shown, 1});
            return request.reply(letter);
        }
    request.refuse(letter, ErrDefine::Err_Report_Gone);
}

void showShared(Request& request, const tutorial::AllBattleRecordListPB& wish)
{
    auto rows = toldBy(request, wish.receiverlist_size() > 0 ? wish.receiverlist(0) : 0);
    tutorial::Mail letter;
    // The key alone isn't enough on this path: it must stand in a report that the asker has been
    // told of. Copies that can't be parsed are passed over.
    while (rows.step())
        if (letter.ParseFromString(rows.get<std::string>(1)) && letter.battleresult().battlerecordid() == wish.recordkey())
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
    CREATE TABLE IF NOT EXISTS mail_told (
        player INTEGER NOT NULL,
        id INTEGER NOT NULL,
        channel INTEGER NOT NULL,
        audience INTEGER NOT NULL,
        time INTEGER NOT NULL,
        PRIMARY KEY (player, id, channel, audience)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS mail_told_time ON mail_told(time);
)",
    {{{CMD_GAME_MAIL, CTS_READ_SHARE_BATTLE_MAIL}, handle(readShared)}, {{CMD_GAME_MAIL, CTS_WATCH_SHARE_BATTLE_RECORD}, handle(showShared)}}};

// Nobody had noted for whom the older ones were meant.
const WorldChange audiences{"2027-01-03 shared reports are told to somebody", fmt::format(R"(
    INSERT OR IGNORE INTO mail_told (player, id, channel, audience, time)
        SELECT mail_shared.player, mail_shared.id, {}, player.zone, time FROM mail_shared JOIN player ON player.id = mail_shared.player;
)",
                                                                                          int{ChatType::COUNTRY_CHAT})};

}
