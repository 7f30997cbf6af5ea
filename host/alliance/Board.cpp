/*
 * Serves the message boards of alliances: it hands out pages of notes, takes new ones and removes
 * old ones. Notes live in one table for all boards, and their rising ids give the order. A new
 * note is checked, paid for and stored, and then the board is cut back to its limit. Reading and
 * writing do not ask for membership, but players barred by an alliance cannot write on its board.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/Letters.h"
#include "app/logic/general/TextRules.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Voices.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/player/Writing.h"
#include "proto/AllianceMessageBoardPB.pb.h"

#include <algorithm>

// Every alliance has a board that all may read and write on.
namespace {

using tutorial::AllianceMessageBoardPB;

constexpr int largestPage = 10;
constexpr std::size_t mostNotes = 500;

// `isReadable` has to come first, since the result of `lettersOf` is used without asking whether
// there is one. Length counts letters and not bytes. At least one byte must lie above the space,
// so a note of blanks and line breaks is refused. As unsigned char a byte like 195 stays 195 and
// counts as visible, where a signed one would be -61.
bool isText(const std::string& text)
{
    return players::isReadable(text) && lettersOf(text)->size() <= longestPost &&
           std::ranges::any_of(text, [](unsigned char letter) { return letter > ' '; });
}

void load(Request& request, const AllianceMessageBoardPB& wish)
{
    AllianceMessageBoardPB page;
    page.set_allianceid(wish.allianceid());
    page.set_begin(wish.begin());
    {
        // Newest first, with `begin` as the number of notes to skip. A wish for 50 notes from 10
        // on gives at most the 11th to the 20th newest. A negative size gives an empty page, a
        // negative start the first one.
        auto row = request.db().query("SELECT id, player, content, time, line FROM alliance_post WHERE aid = ? ORDER BY id DESC LIMIT ? OFFSET ?",
                                      wish.allianceid(), std::clamp(wish.size(), 0, largestPage), std::max(0, wish.begin()));
        while (row.step()) {
            auto& post = *page.add_messagelist();
            post.set_messageid(row.get<std::int64_t>(0));
            post.set_playerid(row.get<PlayerId>(1));
            post.set_content(row.get<std::string>(2));
            // Sent as an age in whole seconds, rounded down, so the game need not share the host's
            // clock: 90.7 seconds become 90.
            post.set_interval(std::chrono::floor<std::chrono::seconds>(request.now - row.get<HostTime>(3)).count());
            // A line other than 0 stands for a prepared text, and the note gets its key.
            if (const int line = row.get<int>(4))
                post.mutable_words()->set_key(voices::keyOf(line));
        }
    }
    // A second pass after the block above has closed its query, so that no query is open while the
    // authors are met and their names looked up.
    for (auto& post : *page.mutable_messagelist()) {
        people::meet(request, post.playerid());
        post.set_playername(players::name(request.about(post.playerid())));
    }
    request.reply(page);
}

void writeNote(Request& request, const AllianceMessageBoardPB& wish)
{
    AllianceMessageBoardPB answer;
    answer.set_allianceid(wish.allianceid());
    // No return follows the checks below; they rely on `request.refuse` to leave the handler.
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    // An alliance without a leader has no members, which here means that it does not exist.
    if (alliances::leaderOf(request.db(), wish.allianceid()) == 0)
        refuse(ErrDefine::Err_No_Alliance);
    if (alliances::isBarred(request.db(), wish.allianceid(), request.player))
        refuse(ErrDefine::Err_Board_Barred);
    if (!isText(wish.content()))
        refuse(ErrDefine::Err_Text_Length);
    // From here on this text counts and not the one that was sent: it is paid for by its size in
    // bytes and stored.
    const std::string text = functionCommon::withFewMarks(wish.content());
    writing::pay(request, text.size());
    request.db().run("INSERT INTO alliance_post (aid, player, content, time) VALUES (?, ?, ?, ?)", wish.allianceid(), request.player, text,
                     request.now.count());
    // Read after the insert, so the new note counts towards the limit. Authors are handed over
    // along with the ids, since `surplus` chooses what has to go from both.
    std::vector<writing::Entry> notes;
    for (const auto& [id, player] :
         rows<std::int64_t, PlayerId>(request, "SELECT id, player FROM alliance_post WHERE aid = ? ORDER BY id", wish.allianceid()))
        notes.push_back({id, player});
    for (const std::int64_t id : writing::surplus(notes, mostNotes))
        request.db().run("DELETE FROM alliance_post WHERE id = ?", id);
    request.reply(answer);
}

// By who wrote it, and on the own board by whoever keeps it clean.
void removeNote(Request& request, const AllianceMessageBoardPB& wish)
{
    AllianceMessageBoardPB answer;
    for (const auto& post : wish.messagelist()) {
        std::int64_t aid = 0;
        PlayerId author = 0;
        {
            auto row = request.db().query("SELECT aid, player FROM alliance_post WHERE id = ?", post.messageid());
            // A note that is gone already is skipped without an error. The answer therefore lists
            // just the notes that this request has removed.
            if (!row.step())
                continue;
            aid = row.get<std::int64_t>(0);
            author = row.get<PlayerId>(1);
        }
        // The right to bar somebody is also the right to remove his notes, and it depends on the
        // author's rank. It holds on the asker's own board only; elsewhere he can remove just what
        // he wrote himself.
        const bool keepsBoard =
            aid == alliances::of(request.db(), request.player) && alliances::may(request, AllianceLogic::Operation::AddToBlackList, author);
        if (author != request.player && !keepsBoard)
            request.refuse(ErrDefine::Err_Alliance_Right);
        request.db().run("DELETE FROM alliance_post WHERE id = ?", post.messageid());
        answer.set_allianceid(aid);
        answer.add_messagelist()->set_messageid(post.messageid());
    }
    request.reply(answer);
}

// AUTOINCREMENT never gives an id twice, so an old id that a game still holds cannot hit a later
// note. The index on alliance and id serves both the choice of a board and its order.
const Feature board{R"(
    CREATE TABLE IF NOT EXISTS alliance_post (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        aid INTEGER NOT NULL,
        player INTEGER NOT NULL,
        content TEXT NOT NULL,
        time INTEGER NOT NULL,
        line INTEGER NOT NULL DEFAULT 0);  -- of a lord whom nobody plays, in place of content
    CREATE INDEX IF NOT EXISTS alliance_post_aid ON alliance_post(aid, id);
)",
                    {{{CMD_ALLIANCE_MODULE, CTS_LOAD_ALLIANCE_MESSAGE_BOARD}, handle(load)},
                     {{CMD_ALLIANCE_MODULE, CTS_LEAVE_A_ALLIANCE_MESSAGE}, handle(writeNote)},
                     {{CMD_ALLIANCE_MODULE, CTS_DEL_ALLIANCE_MESSAGE}, handle(removeNote)}}};

}
