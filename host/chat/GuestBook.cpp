/*
 * Keeps guest books and block lists in two tables and answers the client's comment commands, which
 * the Feature at the end binds to their handlers. Both ways of reading a book go through page, and
 * each answer about blocked players through blocked, which sends the whole list. The handlers rely
 * on refuse not returning, since the steps after it take the checks as passed. An owner hears of a
 * new entry when it is written, and on arrival of those he missed.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/chat/ChatRules.h"
#include "host/chat/Chat.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/player/Players.h"
#include "host/player/Writing.h"
#include "proto/AllianceMessageBoardPB.pb.h"

#include <algorithm>

// What players write into each other's guest books, and whom they don't want to hear. The client leaves out what blocked
// players say; the host delivers it all the same, so nobody learns that he is blocked.
namespace {

using Board = tutorial::AllianceMessageBoardPB;

constexpr int mostInPage = 100;
constexpr int mostBlocked = 200;
constexpr std::size_t mostInBook = 500;

// `begin` counts from the newest entry. A size of 0 becomes 1 and one of 5000 becomes 100; a begin
// of -5 becomes 0, and the answer carries the value used.
void page(Request& request, const Board& wish, PlayerId owner)
{
    Board answer;
    answer.set_playerid(owner);
    answer.set_begin(std::max(wish.begin(), 0));
    for (const auto& [id, writer, text] :
         rows<std::int64_t, PlayerId, std::string>(request, "SELECT id, writer, text FROM comment WHERE player = ? ORDER BY id DESC LIMIT ? OFFSET ?",
                                                   owner, std::clamp(wish.size(), 1, mostInPage), answer.begin())) {
        auto& comment = *answer.add_messagelist();
        comment.set_messageid(id);
        comment.set_playerid(writer);
        comment.set_playername(players::name(request.about(writer)));
        comment.set_content(text);
    }
    request.reply(answer);
}

void ownPage(Request& request, const Board& wish)
{
    page(request, wish, request.player);
}

void pageOf(Request& request, const Board& wish)
{
    page(request, wish, wish.playerid());
}

// The limit is measured on the raw content, but what is paid for and stored is what heard leaves
// of it; if that is nothing, the entry is refused. Payment comes after the checks, so a refused
// entry isn't charged.
void writeInBook(Request& request, const Board& wish)
{
    Board answer;
    answer.set_playerid(wish.playerid());
    const std::string text = ChatRules::heard(wish.content());
    if (text.empty() || wish.content().size() > ChatRules::longestText)
        request.refuse(answer, ErrDefine::Err_Text_Length);
    if (wish.playerid() == request.player || !players::exists(request.db(), wish.playerid()))
        request.refuse(answer, ErrDefine::Err_Not_Found_Player);
    writing::pay(request, text.size());
    request.db().run("INSERT INTO comment (player, writer, time, text) VALUES (?, ?, ?, ?)", wish.playerid(), request.player, request.now.count(),
                     text);
    // The new entry is already in, so a book of 500 hands over 501, oldest first, and surplus
    // picks which go.
    std::vector<writing::Entry> book;
    for (const auto& [id, writer] :
         rows<std::int64_t, PlayerId>(request, "SELECT id, writer FROM comment WHERE player = ? ORDER BY id", wish.playerid()))
        book.push_back({id, writer});
    for (const std::int64_t id : writing::surplus(book, mostInBook))
        request.db().run("DELETE FROM comment WHERE id = ?", id);
    request.tell(wish.playerid(), CMD_COMMENTS_MODULE, STC_NOTIFY_NEW_COMMENT, Board{});
    request.reply(answer);
}

// The owner of the book may take out an entry, its writer may not. Only the first of the list is
// looked at; ids start at 1, so the 0 of an empty list finds nothing.
void takeOut(Request& request, const Board& wish)
{
    const std::int64_t comment = wish.messagelist_size() > 0 ? wish.messagelist(0).messageid() : 0;
    if (!request.db().query("SELECT 1 FROM comment WHERE id = ? AND player = ?", comment, request.player).step())
        request.refuse(Board{}, ErrDefine::Err_Not_Found_Player);
    request.db().run("DELETE FROM comment WHERE id = ?", comment);
    request.reply(Board{});
}

Board blocked(const Request& request, PlayerId changed)
{
    Board answer;
    answer.set_playerid(changed);
    for (auto row = request.db().query("SELECT other FROM blocked WHERE player = ?", request.player); row.step();)
        answer.add_blacklist(row.get<std::int64_t>(0));
    return answer;
}

Board ownList(const Request& request)
{
    return blocked(request, 0);
}

void blockGuest(Request& request, const Board& wish)
{
    if (wish.playerid() == request.player || !players::exists(request.db(), wish.playerid()))
        request.refuse(ownList(request), ErrDefine::Err_Not_Found_Player);
    // Counted before the insert: with 199 names one more fits, with 200 none does.
    if (ownList(request).blacklist_size() >= mostBlocked)
        request.refuse(ownList(request), ErrDefine::Err_List_Full);
    request.db().run("INSERT OR IGNORE INTO blocked (player, other) VALUES (?, ?)", request.player, wish.playerid());
    request.reply(blocked(request, wish.playerid()));
}

// Takes several names at once, but the answer names only the first as changed, or 0 if none came.
void unblock(Request& request, const Board& wish)
{
    for (const PlayerId other : wish.blacklist())
        request.db().run("DELETE FROM blocked WHERE player = ? AND other = ?", request.player, other);
    request.reply(blocked(request, wish.blacklist_size() > 0 ? wish.blacklist(0) : 0));
}

// How much was written while he was away.
const PlayerCame bookOwner{[](Request& request) {
    Board news;
    // `second` counts seconds and `time` milliseconds: whoever left in second 100 is told of
    // entries from 100000 on. Without a row in chat_left the count is 0 and nothing is pushed.
    news.set_size(
        request.db()
            .value<int>("SELECT count(*) FROM comment JOIN chat_left USING (player) WHERE player = ? AND time >= second * 1000", request.player)
            .value_or(0));
    if (news.size() > 0)
        request.push(CMD_COMMENTS_MODULE, STC_NOTIFY_NEW_COMMENT, news);
}};

// AUTOINCREMENT never gives an id twice, so order by id is order of writing, and a late deletion
// can't hit a newer entry.
const Feature guestBook{
    R"(
    CREATE TABLE IF NOT EXISTS comment (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        writer INTEGER NOT NULL,
        time INTEGER NOT NULL,
        text TEXT NOT NULL);
    CREATE INDEX IF NOT EXISTS comment_player ON comment(player, id);
    CREATE TABLE IF NOT EXISTS blocked (
        player INTEGER NOT NULL,
        other INTEGER NOT NULL,
        PRIMARY KEY (player, other)) WITHOUT ROWID;
)",
    {{{CMD_COMMENTS_MODULE, CTS_LOAD_COMMENTS}, handle(ownPage)},
     {{CMD_COMMENTS_MODULE, CTS_REQUEST_OTHER_COMMENTS}, handle(pageOf)},
     {{CMD_COMMENTS_MODULE, CTS_COMMENT}, handle(writeInBook)},
     {{CMD_COMMENTS_MODULE, CTS_DEL_COMMENT}, handle(takeOut)},
     {{CMD_COMMENTS_MODULE, CTS_REQUEST_COMMENTS_BLACKLIST}, handle(ownList)},
     {{CMD_COMMENTS_MODULE, CTS_ADD_COMMENTS_BLACKLIST}, handle(blockGuest)},
     {{CMD_COMMENTS_MODULE, CTS_REMOVE_COMMENTS_BLACKLIST}, handle(unblock)}}};

}

bool chat::isBlocked(const Request& reader, PlayerId writer)
{
    return reader.db().query("SELECT 1 FROM blocked WHERE player = ? AND other = ?", reader.player, writer).step();
}
