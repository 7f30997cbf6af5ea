/*
 * Keeps the players' mailboxes and serves the client's mail commands. Letters enter through
 * mail::send, which stamps them, stores them as blobs and pushes them to a receiver who is online;
 * the commands then page, mark, empty, copy or delete them. Read state and writer are repeated in
 * columns beside the blob, so both must be written together. Enclosures guard a letter against
 * deletion until they are taken. Kept copies live in a table of their own under the number of the
 * original, and battle reports are cut to each reader's view before they are sent.
 */
#include "host/mail/PostOffice.h"

#include "app/config/player/PlayerLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/Letters.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/mail/MailRules.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Rows.h"
#include "host/mail/Letters.h"
#include "host/player/Players.h"
#include "host/player/Writing.h"
#include "host/world/World.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

using namespace std::chrono_literals;

namespace {

constexpr int mostInPage = 200;
constexpr int mostKept = 50;
// Quotas of one mailbox, counted apart: letters that players caused, and the host's reports.
constexpr std::size_t mostOfPlayers = 3000, mostReports = 5000;
// Counted by letter number over all mailboxes, not per player: see send.
constexpr int tidiesEvery = 100;  // letters
constexpr auto lifetime = std::chrono::days{30};
constexpr std::size_t longestSubject = 50, longestText = 500;  // letters of any script

// send marks a letter as UNPROCESSOR when it has enclosures and take turns that to PROCESSOR, so
// this one mark decides both whether goods can still be taken and whether the letter may be
// deleted.
bool isHolding(const tutorial::Mail& letter)
{
    return letter.attachmentstatus() == AttachmentStatus::UNPROCESSOR;
}

// Expects the id in column 0 and the blob in column 1. The number is set after parsing because
// send serializes the letter before the database has given it one, so the column is the source to
// go by.
tutorial::Mail read(const engine::Statement& row)
{
    tutorial::Mail letter;
    letter.ParseFromString(row.get<std::string>(1));
    letter.set_mailid(row.get<std::int64_t>(0));
    return letter;
}

// Reads the whole mailbox into memory, newest first, so that callers can update or delete rows
// while they loop without a statement still open on the table.
std::vector<tutorial::Mail> all(const Request& request)
{
    std::vector<tutorial::Mail> letters;
    for (auto row = request.db().query("SELECT id, letter FROM mail WHERE player = ? ORDER BY id DESC", request.player); row.step();)
        letters.push_back(read(row));
    return letters;
}

// The blob and the isRead column change in one statement. The unread count looks at the column
// alone, so a letter saved without it would go on being counted as new.
void store(const Request& request, const tutorial::Mail& letter)
{
    request.db().run("UPDATE mail SET letter = ?, isRead = ? WHERE player = ? AND id = ?", letter.SerializeAsString(),
                     int{letter.mailstatus() == MailStatus::READ_MAIL}, request.player, letter.mailid());
}

tutorial::MailList unread(const Request& request)
{
    tutorial::MailList count;
    count.set_size(request.db().value<int>("SELECT count(*) FROM mail WHERE player = ? AND isRead = 0", request.player).value_or(0));
    return count;
}

// Old letters go, and those beyond what anybody reads, but never one that still holds something. What players write waits until
// it is read, and doesn't push out the host's reports.
void tidyUp(const Request& request)
{
    // Times are stored as plain counts of HostTime, so the limit is turned into the same unit
    // before it is compared.
    const std::int64_t oldest = (request.now - lifetime).count();
    std::vector<std::int64_t> gone;
    std::vector<writing::Entry> reports, ofPlayers;
    for (const auto& [id, time, writer, isRead] : rows<std::int64_t, std::int64_t, PlayerId, int>(
             request, "SELECT id, time, writer, isRead FROM mail WHERE player = ? ORDER BY id", request.player)) {
        const writing::Entry letter{id, writer};
        // An unread letter of a player is spared by the age limit but still counts towards the
        // quota. At 31 days, a host's report goes and so does a player's letter that was read,
        // while an unread one moves on to ofPlayers.
        const bool isAwaited = letter.writer != 0 && isRead == 0;
        if (time < oldest && !isAwaited)
            gone.push_back(letter.id);
        else
            (letter.writer ? ofPlayers : reports).push_back(letter);
    }
    // Letters that already go for their age are in neither list, so they use up nothing of a
    // quota. Both lists are in order of id, oldest first.
    std::ranges::copy(writing::surplus(reports, mostReports), std::back_inserter(gone));
    std::ranges::copy(writing::surplus(ofPlayers, mostOfPlayers), std::back_inserter(gone));
    // Whether a letter still holds something stands in its blob and not in a column, so each
    // candidate is loaded before it is deleted. One that holds something stays, even beyond its
    // age or the quota.
    for (const std::int64_t id : gone)
        if (const auto letter = letters::find(request, id); letter && !isHolding(*letter))
            request.db().run("DELETE FROM mail WHERE id = ?", id);
}

// Whose deed it is to fill the mailbox: a player, or nobody.
PlayerId writerOf(const tutorial::Mail& letter)
{
    // The result goes into the writer column, on which tidyUp bases its quotas and hasWritten its
    // search. A new kind of letter that a player can cause needs a case here; with the default it
    // counts as a report of the host and hasWritten doesn't find it.
    switch (letter.messagetype()) {
    case MessageType::MAIL_CHAT: return letter.sender();
    case MessageType::MAIL_ALLIANCE_DECLARE:
    case MessageType::MAIL_CANCEL_ALLIANCE_DECLARE: return letter.alliancedec().atkplayerid();
    case MessageType::MAIL_ALLIANCE_HELP:
    case MessageType::MAIL_CANCEL_ALLIANCE_HELP:
    case MessageType::MAIL_RECALL_ALLIANCE_HELP: return letter.earlywarn().playerid();
    case MessageType::MAIL_INVESTIGATE_EARLYWAPEN: return letter.investigate().playerid();
    default: return 0;
    }
}

// Collects ids from every block without asking for the kind of letter. Blocks that aren't set read
// as 0, which the set holds just once, and introduceNamed sorts out ids that belong to no player.
std::set<PlayerId> named(const tutorial::Mail& letter)
{
    std::set<PlayerId> players{
        letter.sender(),
        letter.earlywarn().playerid(),
        letter.earlywarn().armydata().playerid(),
        letter.investigate().playerid(),
        letter.investigate().invplayerid(),
        letter.herorelease().playerid(),
        letter.herorelease().beplayerid(),
        letter.alliancemessage().playerid(),
        letter.alliancemessage().playeridt(),
        letter.alliancedec().atkplayerid(),
        letter.alliancedec().defplayerid(),
        letter.ransom().playerid(),
        letter.thronetax().otherid(),
        letter.changename().playerid(),
        letter.battleresult().atkinfo().id(),
        letter.battleresult().definfo().id()};
    for (const auto& army : letter.investigate().armydata())
        players.insert(army.playerid());
    for (const auto& other : letter.rankinfo().otherplayer())
        players.insert(other.key());
    return players;
}

void page(Request& request, const tutorial::MailList& wish)
{
    // Tidying waits for the first page, so that turning to the later ones doesn't itself delete
    // rows and shift their offsets.
    if (wish.start() <= 1)
        tidyUp(request);
    tutorial::MailList answer;
    // The client counts from 1 and the database from 0: a start of 201 skips 200 letters, and a
    // start of 0 or below is read as the beginning.
    const int from = std::max(wish.start(), 1) - 1;
    for (auto row =
             request.db().query("SELECT id, letter FROM mail WHERE player = ? ORDER BY id DESC LIMIT ? OFFSET ?", request.player, mostInPage, from);
         row.step();)
        *answer.add_mail() = read(row);
    answer.set_size(answer.mail_size());
    answer.set_start(wish.start());
    // Goes out before the answer, so the client knows the players when it shows their letters.
    letters::introduceNamed(request, std::vector<const tutorial::Mail*>{answer.mail().pointer_begin(), answer.mail().pointer_end()});
    request.reply(answer);
}

// Pages like the mailbox, but over the copies, which tidyUp doesn't touch. As keepCopy stops at
// mostKept, they fit into one page.
void keptPage(Request& request, const tutorial::MailList& wish)
{
    tutorial::MailList answer;
    for (auto row = request.db().query("SELECT id, letter FROM mail_kept WHERE player = ? ORDER BY id DESC LIMIT ? OFFSET ?", request.player,
                                       mostInPage, std::max(wish.start(), 1) - 1);
         row.step();)
        *answer.add_mail() = read(row);
    answer.set_size(answer.mail_size());
    request.reply(answer);
}

// Length is measured in what lettersOf yields, not in bytes, so scripts with long encodings have
// the same room. Text for which it yields nothing is refused, and so is text made up of blanks and
// line breaks, the empty one included.
bool isText(const std::string& text, std::size_t longest)
{
    const auto letters = lettersOf(text);
    return letters && letters->size() <= longest && text.find_first_not_of(" \n") != std::string::npos;
}

void write(Request& request, const tutorial::Mail& wish)
{
    tutorial::Mail letter;
    // Cleaned and masked before the check, so length and blankness are judged on the text that
    // will be stored. A title that is blank after the cleaning is refused.
    letter.set_title(PlayerLT::CheckLeachKeyWord(functionCommon::KillSign(wish.title())).masked);
    letter.set_content(PlayerLT::CheckLeachKeyWord(functionCommon::KillSign(wish.content())).masked);
    letter.set_sender(request.player);
    if (!isText(letter.title(), longestSubject) || !isText(letter.content(), longestText))
        request.refuse(ErrDefine::Err_Text_Length);
    // The set drops repeated names: somebody listed twice is paid for once and gets one letter.
    const std::set<PlayerId> receivers{wish.receiver().begin(), wish.receiver().end()};
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    // Having no alliance is 0, and two players without one are not friends for that.
    const auto isFriend = [&](PlayerId player) { return alliance != 0 && alliances::of(request.db(), player) == alliance; };
    const auto isKnown = [&](PlayerId player) { return players::exists(request.db(), player); };
    // One receiver may be any known player. Two or more must all share the writer's alliance, so a
    // single outsider among them refuses the whole letter before anything is paid or sent.
    if (receivers.empty() || !std::ranges::all_of(receivers, isKnown) || (receivers.size() > 1 && !std::ranges::all_of(receivers, isFriend)))
        request.refuse(ErrDefine::Err_Not_Found_Player);
    // Paid for the full number of receivers, before blocked ones are passed over; a lower price
    // would tell the writer that somebody has blocked him.
    writing::pay(request, letter.title().size() + letter.content().size(), receivers.size());
    for (const PlayerId receiver : receivers)
        if (!chat::isBlocked(request.about(receiver), request.player))  // who writes doesn't learn of it
            mail::send(request, receiver, MessageType::MAIL_CHAT, letter);
    request.reply(tutorial::Mail{});
}

// What still holds something stays: the answer names only what went.
void remove(Request& request, const std::vector<tutorial::Mail>& letters, tutorial::MailList& answer)
{
    for (const tutorial::Mail& letter : letters) {
        if (isHolding(letter))
            continue;
        request.db().run("DELETE FROM mail WHERE player = ? AND id = ?", request.player, letter.mailid());
        answer.add_mail()->set_mailid(letter.mailid());
    }
}

// The copy has the number of its original, so the mark on the original can be cleared if that is
// still in the mailbox. The answer names the id in either case, and the client can drop it from
// its list.
void removeKept(Request& request, std::int64_t id, tutorial::MailList& answer)
{
    request.db().run("DELETE FROM mail_kept WHERE player = ? AND id = ?", request.player, id);
    if (auto original = letters::find(request, id)) {
        original->set_iscollected(false);
        store(request, *original);
    }
    answer.add_mail()->set_mailid(id);
}

void removeSome(Request& request, const tutorial::MailList& wish)
{
    tutorial::MailList answer;
    answer.set_type(wish.type());
    std::vector<tutorial::Mail> letters;
    for (const auto& entry : wish.mail()) {
        // Numbers of the collection mean rows in mail_kept, all others rows in mail. With
        // COLLECT_MAIL nothing is gathered in letters, and the remove below has nothing to do.
        if (wish.type() == MailType::COLLECT_MAIL)
            removeKept(request, entry.mailid(), answer);
        else if (auto letter = letters::find(request, entry.mailid()))
            letters.push_back(std::move(*letter));
        else
            answer.add_mail()->set_mailid(entry.mailid());  // it is too old, and gone already
    }
    remove(request, letters, answer);
    request.reply(answer);
}

void removeBox(Request& request, const tutorial::MailList& wish)
{
    tutorial::MailList answer;
    answer.set_type(wish.type());
    if (wish.type() == MailType::COLLECT_MAIL) {
        std::vector<std::int64_t> kept;
        // The ids are gathered first because removeKept deletes from the very table that this
        // statement reads.
        for (auto row = request.db().query("SELECT id FROM mail_kept WHERE player = ?", request.player); row.step();)
            kept.push_back(row.get<std::int64_t>(0));
        for (const std::int64_t id : kept)
            removeKept(request, id, answer);
    } else {
        std::vector<tutorial::Mail> letters = all(request);
        // The box is worked out from the kind of letter, the same rule by which send fills in the
        // mailtype.
        std::erase_if(letters, [&](const tutorial::Mail& letter) { return MailRules::boxOf(letter.messagetype()) != wish.type(); });
        remove(request, letters, answer);
    }
    request.reply(answer);
}

void markRead(Request& request, const tutorial::MailList& wish)
{
    tutorial::MailList answer;
    answer.set_playerid(request.player);
    // Numbers that aren't in this player's mailbox are passed over in silence; the answer lists
    // those that were marked.
    for (const auto& entry : wish.mail())
        if (auto letter = letters::find(request, entry.mailid())) {
            letter->set_mailstatus(MailStatus::READ_MAIL);
            store(request, *letter);
            answer.add_mail()->set_mailid(letter->mailid());
        }
    request.reply(answer);
}

void countUnread(Request& request, const tutorial::MailList&)
{
    request.reply(unread(request));
}

// Pays out the enclosures and marks the letter as emptied and read. The two belong together:
// without the store the letter would still count as holding something, and the next request would
// pay again. Callers check isHolding first, as nothing here does.
void take(Request& request, tutorial::Mail letter)
{
    Goods goods{request, SystemCate::MailGetAttachment};
    for (const auto& entry : MailRules::enclosures(letter))
        goods.change(entry.key(), static_cast<double>(entry.value()));
    letter.set_attachmentstatus(AttachmentStatus::PROCESSOR);
    letter.set_mailstatus(MailStatus::READ_MAIL);
    store(request, letter);
}

// Who asks twice, because the first answer was lost, is told that all is well and gets nothing more.
void takeOne(Request& request, const tutorial::Mail& wish)
{
    tutorial::Mail answer;
    answer.set_mailid(wish.mailid());
    const auto letter = letters::find(request, wish.mailid());
    // A letter that is gone or had nothing in it is refused. One whose enclosures were taken
    // before passes this test and skips take below. The code after refuse counts on it not
    // returning, since it uses the letter at once.
    if (!letter || MailRules::enclosures(*letter).empty())
        request.refuse(answer, ErrDefine::Err_CanNot_Receive);
    if (isHolding(*letter))
        take(request, *letter);
    request.reply(answer);
}

void takeAll(Request& request, const tutorial::MailList&)
{
    tutorial::MailList answer;
    // Covers the notice box alone; enclosures in other boxes are fetched one letter at a time
    // through takeOne. The loop runs over a list in memory, so take can store each letter as it
    // goes.
    for (const tutorial::Mail& letter : all(request))
        if (isHolding(letter) && MailRules::boxOf(letter.messagetype()) == MailType::NOTICE_MAIL) {
            take(request, letter);
            answer.add_mail()->set_mailid(letter.mailid());
        }
    request.reply(answer);
}

void keepCopy(Request& request, const tutorial::Mail& wish)
{
    auto letter = letters::find(request, wish.mailid());
    auto row = request.db().query("SELECT count(*) FROM mail_kept WHERE player = ?", request.player);
    // The copies are counted before the insert: with 49 there is room for one more, with 50 the
    // request is refused.
    if (row.step() && row.get<int>(0) >= mostKept)
        request.refuse(ErrDefine::Err_List_Full);
    if (!letter)
        request.refuse(ErrDefine::Err_CanNot_Receive);
    // The original is saved with its mark first. The same object is then changed into the copy,
    // and those changes must not be stored in mail: they would mark enclosures as taken that
    // nobody has received.
    letter->set_iscollected(true);
    store(request, *letter);
    letter->set_mailtype(MailType::COLLECT_MAIL);
    letter->set_mailstatus(MailStatus::READ_MAIL);
    // The copy holds nothing. Enclosures stay with the original, so keeping a letter can't double
    // them.
    letter->set_attachmentstatus(AttachmentStatus::PROCESSOR);
    request.db().run("INSERT OR REPLACE INTO mail_kept (player, id, letter) VALUES (?, ?, ?)", request.player, letter->mailid(),
                     letter->SerializeAsString());
    tutorial::MailList answer;
    *answer.add_mail() = *letter;
    request.reply(answer);
}

// A number that came back would show an old letter under a new one.
const Feature postOffice{
    R"(
    CREATE TABLE IF NOT EXISTS mail (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        kind INTEGER NOT NULL,
        time INTEGER NOT NULL,
        writer INTEGER NOT NULL DEFAULT 0,
        isRead INTEGER NOT NULL DEFAULT 0,
        letter TEXT NOT NULL);
    CREATE INDEX IF NOT EXISTS mail_player ON mail(player, id);
    CREATE INDEX IF NOT EXISTS mail_unread ON mail(player) WHERE isRead = 0;
    CREATE TABLE IF NOT EXISTS mail_kept (
        player INTEGER NOT NULL,
        id INTEGER NOT NULL,
        letter TEXT NOT NULL,
        PRIMARY KEY (player, id)) WITHOUT ROWID;
)",
    {{{CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_LIST}, handle(page)},
     {{CMD_GAME_MAIL, CTS_MAIL_GET_COLLECT_MAIL_LIST}, handle(keptPage)},
     {{CMD_GAME_MAIL, CTS_MAIL_SEND_MAIL}, handle(write)},
     {{CMD_GAME_MAIL, CTS_MAIL_DEL_MAIL}, handle(removeSome)},
     {{CMD_GAME_MAIL, CTS_MAIL_DEL_ALL_MAIL}, handle(removeBox)},
     {{CMD_GAME_MAIL, CTS_MAIL_MAKE_MAIL_AS_READ}, handle(markRead)},
     {{CMD_GAME_MAIL, CTS_MAIL_GET_NEW_MAIL_SIZE}, handle(countUnread)},
     {{CMD_GAME_MAIL, CTS_MAIL_GET_ITEM_MAIL}, handle(takeOne)},
     {{CMD_GAME_MAIL, CTS_MAIL_GETITEM_ALL_MAIL}, handle(takeAll)},
     {{CMD_GAME_MAIL, CTS_MAIL_COLLECT_MAIL}, handle<tutorial::MailList>(keepCopy)}}};

// Narrows the armies down to known players and names each once, even if he has several armies in
// the battle. An empty set means that no player stood on that side, which reportBattle tells the
// other side as a fight against an NPC.
std::set<PlayerId> playersOf(const Request& request, const google::protobuf::RepeatedPtrField<tutorial::MailArmyPB>& armies)
{
    std::set<PlayerId> players;
    for (const auto& army : armies)
        if (players::exists(request.db(), army.id()))
            players.insert(army.id());
    return players;
}

// What one attacker brings home, or what all of them have taken.
void tellLoot(tutorial::MailBattleResultPB& battle, PlayerId attacker)
{
    // Sums up per object. If two attackers found 100 and 50 of the same object, the first one's id
    // gives an entry of 100, and 0 as the attacker gives one of 150.
    std::map<int, std::int64_t> loot;
    for (const auto& army : battle.atkarmylist())
        if (attacker == 0 || army.id() == attacker)
            for (const auto& found : army.foundlist())
                loot[found.key()] += found.value();
    for (const auto& [object, count] : loot) {
        auto* const entry = battle.add_resourcelist();
        entry->set_key(object);
        entry->set_value(count);
    }
}

// Takes the place of the city at the time of reporting. A side that is no player keeps what the
// result had.
void sayWhere(const Request& request, tutorial::MailBattleSidePB& side)
{
    if (players::exists(request.db(), side.id()))
        *side.mutable_pos() = world::cityOf(request.about(side.id())).point();
}

} // namespace

namespace letters {

// Letter numbers run through all mailboxes, so the player is part of the condition: the number of
// somebody else's letter finds nothing.
std::optional<tutorial::Mail> find(const Request& request, std::int64_t id)
{
    auto row = request.db().query("SELECT id, letter FROM mail WHERE player = ? AND id = ?", request.player, id);
    return row.step() ? std::optional{read(row)} : std::nullopt;
}

// The id is that of the original letter, and the copy is found by it even after the original was
// deleted.
std::optional<tutorial::Mail> findKept(const Request& request, std::int64_t id)
{
    auto row = request.db().query("SELECT id, letter FROM mail_kept WHERE player = ? AND id = ?", request.player, id);
    return row.step() ? std::optional{read(row)} : std::nullopt;
}

// Gathers the names of all the letters first, so a player who occurs in many is introduced once.
// The reader himself is left out, and so are ids without a player, such as the zeros of unset
// blocks.
void introduceNamed(Request& reader, std::span<const tutorial::Mail* const> letters)
{
    std::set<PlayerId> players;
    for (const tutorial::Mail* const letter : letters)
        players.merge(named(*letter));
    players.erase(reader.player);
    std::erase_if(players, [&](PlayerId player) { return !players::exists(reader.db(), player); });
    if (!players.empty())
        players::introduce(reader, std::vector<PlayerId>{players.begin(), players.end()});
}

}

namespace mail {

tutorial::WordsPB words(std::string_view key, const std::string& name, const std::vector<std::pair<std::string, std::string>>& more)
{
    tutorial::WordsPB words;
    words.set_key(std::string{key});
    const auto add = [&words](const std::string& called, const std::string& text) {
        auto* const place = words.add_places();
        place->set_name(called);
        place->set_text(text);
    };
    // The name comes first among the places; the others follow in the caller's order.
    add("name", name);
    for (const auto& [called, text] : more)
        add(called, text);
    return words;
}

// Searches by the writer column, so it works for kinds where writerOf names the player who acts. A
// letter that the receiver has deleted no longer counts.
bool hasWritten(const Request& request, PlayerId to, int kind, HostTime within)
{
    return request.db()
        .query("SELECT 1 FROM mail WHERE player = ? AND kind = ? AND writer = ? AND time > ?", to, kind, request.player,
               HostTime{request.now - within}.count())
        .step();
}

std::int64_t send(Request& request, PlayerId to, int kind, tutorial::Mail letter)
{
    // Nothing is stored for such a receiver, and 0 takes the place of a letter number; real
    // numbers start at 1.
    if (!players::exists(request.db(), to) || people::isMadeUp(to))
        return 0;
    letter.set_messagetype(kind);
    letter.set_mailtype(MailRules::boxOf(kind));
    const bool isOwn = letter.sender() == to;  // a copy of what he has written to all is no news
    letter.set_mailstatus(isOwn ? MailStatus::READ_MAIL : MailStatus::UNREAD_MAIL);
    letter.set_sendtime(due::info(request.now, request.now, request.now).begintime());
    // Worked out from the enclosures as the caller has filled them in, so anything to be given
    // away must be in the letter before it gets here.
    letter.set_attachmentstatus(MailRules::enclosures(letter).empty() ? AttachmentStatus::PROCESSOR : AttachmentStatus::UNPROCESSOR);
    request.db().run("INSERT INTO mail (player, kind, time, writer, letter, isRead) VALUES (?, ?, ?, ?, ?, ?)", to, kind, request.now.count(),
                     writerOf(letter), letter.SerializeAsString(), int{isOwn});
    // Must follow the insert directly, since any other insert on this connection would change the
    // answer. The stored blob lacks the number, which read puts back from the id column.
    letter.set_mailid(request.db().value<std::int64_t>("SELECT last_insert_rowid()").value());

    Request reader = request.about(to);
    // Letters 100, 200 and so on tidy the mailbox they land in. This happens before the online
    // check, so boxes of players who stay away are reached too.
    if (letter.mailid() % tidiesEvery == 0)
        tidyUp(reader);
    if (!request.host().isOnline(to))
        return letter.mailid();
    const tutorial::Mail* const written = &letter;
    // The client has to know the players named in the letter before the letter itself is pushed.
    letters::introduceNamed(reader, {&written, 1});
    tutorial::MailList news;
    *news.add_mail() = letter;
    reader.push(CMD_GAME_MAIL, STC_NOTICE_NEW_MAIL, news);
    // Sent as if the client had asked for its count, so its usual handling of that answer brings
    // the number up to date.
    reader.push(CMD_GAME_MAIL, answerOf(CTS_MAIL_GET_NEW_MAIL_SIZE), unread(reader));
    return letter.mailid();
}

void reportBattle(Request& request, int kind, const tutorial::MailBattleResultPB& result)
{
    const std::set<PlayerId> attackers = playersOf(request, result.atkarmylist());
    const std::set<PlayerId> defenders = playersOf(request, result.defarmylist());
    // Writes to one side. The readers get the letter, the enemies decide whether it was a fight
    // against an NPC, first is the side's main player, and side is 0 for attackers and 1 for
    // defenders.
    const auto tell = [&](const std::set<PlayerId>& readers, const std::set<PlayerId>& enemies, PlayerId first, int side) {
        tutorial::Mail letter;
        auto& battle = *letter.mutable_battleresult() = result;
        sayWhere(request, *battle.mutable_atkinfo());
        sayWhere(request, *battle.mutable_definfo());
        // A target without a city of its own, such as one that belongs to no player, gets the
        // place of the battle.
        if (!battle.definfo().has_pos())
            *battle.mutable_definfo()->mutable_pos() = result.pos();
        battle.set_armycate(side);
        // The result is told from the attackers' view and turned round for the others. With a win
        // of true, side 0 reads true and side 1 reads false; with false, side 1 reads true.
        battle.set_win(result.win() == (side == 0));
        battle.set_isnpc(enemies.empty());
        for (const PlayerId reader : readers) {
            tutorial::Mail own = letter;
            // Each attacker sees what his own armies found. Among the defenders the main one sees
            // the sum of what all attackers took, and his guests get no such list.
            if (side == 0 || reader == first)
                tellLoot(*own.mutable_battleresult(), side == 0 ? reader : 0);
            if (reader != first && side == 1) {  // what a city loses is its lord's loss, not that of his guests
                own.mutable_battleresult()->clear_buildlist();
                own.mutable_battleresult()->clear_slowlist();
                own.mutable_battleresult()->clear_techlist();
            }
            send(request, reader, kind, std::move(own));
        }
    };
    tell(attackers, defenders, result.atkinfo().id(), 0);
    tell(defenders, attackers, result.definfo().id(), 1);
}

}
