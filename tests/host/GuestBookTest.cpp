/*
 * Tries what players write to one another: entries in guest books, the news of them, the black
 * list, the clearing of full books and the room that one tireless writer takes up. Apart from the
 * test of writing::surplus, which works on a plain list, players log in to a TestHost and send
 * requests, and the tests move its time on with pass(). Board serves as question, answer and
 * notice alike, so which of its fields count depends on the command.
 */
#include "TestHost.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/logic/player/People.h"
#include "host/player/Writing.h"
#include "proto/AllianceMessageBoardPB.pb.h"
#include "proto/ChatDataPB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/PushDataPB.pb.h"

#include <chrono>

using namespace std::chrono_literals;
using Board = tutorial::AllianceMessageBoardPB;

TEST_CASE("players write into each other's guest books, not into their own")
{
    TestHost host;
    TestPlayer anna{host, "anna"}, ben{host, "ben"};
    REQUIRE(anna.login() == 0);
    REQUIRE(ben.login() == 0);
    // Gives back the error of the answer, 0 if the entry was accepted.
    const auto write = [](TestPlayer& writer, PlayerId owner, const std::string& text) {
        Board wish;
        wish.set_playerid(owner);
        wish.set_content(text);
        return writer.ask<Board>(CMD_COMMENTS_MODULE, CTS_COMMENT, wish).err();
    };
    CHECK(write(ben, anna.id, "A fine wall!") == 0);
    CHECK(write(ben, anna.id, "And a fine gate.") == 0);
    // Blanks alone are refused with the same error as a text of 161 characters.
    CHECK(write(ben, anna.id, "  ") == ErrDefine::Err_Text_Length);
    CHECK(write(ben, anna.id, std::string(161, 'a')) == ErrDefine::Err_Text_Length);
    // One's own book gives the same error as a player who does not exist.
    CHECK(write(anna, anna.id, "I agree") == ErrDefine::Err_Not_Found_Player);
    CHECK(write(anna, 4711, "Anybody there?") == ErrDefine::Err_Not_Found_Player);

    Board wish;
    wish.set_size(20);
    const Board book = anna.ask<Board>(CMD_COMMENTS_MODULE, CTS_LOAD_COMMENTS, wish);
    // The four refused entries have left nothing behind, and the newest of the two others comes
    // first.
    REQUIRE(book.messagelist_size() == 2);
    CHECK(book.messagelist(0).content() == "And a fine gate.");
    CHECK(book.messagelist(0).playerid() == ben.id);
    CHECK(anna.all<Board>(STC_NOTIFY_NEW_COMMENT).size() == 2);
}

TEST_CASE("whoever comes back hears how much was written into his book meanwhile")
{
    TestHost host;
    TestPlayer anna{host, "anna"}, ben{host, "ben"};
    REQUIRE(anna.login() == 0);
    REQUIRE(ben.login() == 0);
    const auto write = [&] {
        Board wish;
        wish.set_playerid(anna.id);
        wish.set_content("Nobody at home?");
        return ben.ask<Board>(CMD_COMMENTS_MODULE, CTS_COMMENT, wish).err();
    };
    // Closing needs a moment to pass before the host can take note of it. What was heard is
    // cleared before the new login, so only notices sent since then are returned.
    const auto comeBack = [&] {
        anna.net().close();
        host.pass(1s);
        anna.heard.clear();
        REQUIRE(anna.login() == 0);
        anna.send(CMD_GAME_INIT, CTS_PLAYER_PROPERTY, Board{});
        host.pass(1s);
        anna.listen();
        return anna.all<Board>(STC_NOTIFY_NEW_COMMENT);
    };
    REQUIRE(write() == 0);
    CHECK(comeBack().empty());  // she was there
    anna.net().close();
    host.pass(1s);
    REQUIRE(write() == 0);
    REQUIRE(write() == 0);
    const auto news = comeBack();
    // Three entries are in the book by now, but the single notice counts just the two written
    // during her absence.
    REQUIRE(news.size() == 1);
    CHECK(news[0].size() == 2);
}

TEST_CASE("the black list holds who was blocked until he is freed")
{
    TestHost host;
    TestPlayer anna{host, "anna"}, ben{host, "ben"};
    REQUIRE(anna.login() == 0);
    REQUIRE(ben.login() == 0);
    Board wish;
    wish.set_playerid(ben.id);
    // Blocking somebody twice keeps him on the list once.
    CHECK(anna.ask<Board>(CMD_COMMENTS_MODULE, CTS_ADD_COMMENTS_BLACKLIST, wish).blacklist(0) == ben.id);
    CHECK(anna.ask<Board>(CMD_COMMENTS_MODULE, CTS_ADD_COMMENTS_BLACKLIST, wish).blacklist_size() == 1);
    CHECK(anna.ask<Board>(CMD_COMMENTS_MODULE, CTS_REQUEST_COMMENTS_BLACKLIST, Board{}).blacklist_size() == 1);
    wish.add_blacklist(ben.id);
    CHECK(anna.ask<Board>(CMD_COMMENTS_MODULE, CTS_REMOVE_COMMENTS_BLACKLIST, wish).blacklist_size() == 0);
}

TEST_CASE("who writes most makes room in a full book with what he wrote himself")
{
    std::vector<writing::Entry> book;
    for (std::int64_t id = 1; id <= 50; ++id)
        book.push_back({id, 1});  // a friend, long ago
    // Writers 2 to 5 have 100 entries each, writer 1 only 50.
    for (std::int64_t id = 51; id <= 450; ++id)
        book.push_back({id, 2 + id % 4});
    // 450 entries less 300 make 150 to go. Taken evenly from the four busy writers that is 37 or
    // 38 each, and their oldest have ids from 51 to about 200. The friend's 50 stay, though they
    // are the oldest of all.
    const auto gone = writing::surplus(book, 300);
    CHECK(gone.size() == 150);
    CHECK(std::ranges::min(gone) == 51);
    CHECK(std::ranges::max(gone) <= 201);
    CHECK(writing::surplus(book, 450).empty());
}

TEST_CASE("whoever writes wherever he can adds at most 5 MB to the world in an hour")
{
    TestHost host;
    TestPlayer anna{host, "anna"}, ben{host, "ben"};
    REQUIRE(anna.login() == 0);
    REQUIRE(ben.login() == 0);
    const auto size = [&] {
        std::int64_t pages = 0;
        // Free pages are subtracted, since deleted entries leave room that is used again: 1000
        // pages with 200 free count as 800 times 4096, or 3,276,800 bytes.
        for (const auto& [sql, sign] : {std::pair{"PRAGMA page_count", 1}, std::pair{"PRAGMA freelist_count", -1}}) {
            auto row = host.host->db().query(sql);
            row.step();
            pages += sign * row.get<std::int64_t>(0);
        }
        return pages * 4096;
    };
    const auto before = size();
    Board note;
    note.set_playerid(anna.id);
    note.set_allianceid(people::playersOfServer + people::firstAlliance + 1);
    note.set_content(std::string(160, 'a'));
    tutorial::Mail letter;
    letter.add_receiver(anna.id);
    letter.set_title("Hello");
    // The character takes three bytes in UTF-8, so the letter weighs 1500 bytes.
    for (int i = 0; i < 500; ++i)
        letter.mutable_content()->append("字");
    tutorial::ChatDataPB line;
    line.set_receiver(anna.id);
    line.set_content(std::string(160, 'a'));
    int setting = 0;
    // The hour is one of the host's clock, not of the real one: a round every 3 seconds makes
    // about 1200 rounds. Answers are not looked at, as refusals are part of the game here.
    for (auto begin = host.time.now(); host.time.now() - begin < 1h; host.pass(3s)) {
        ben.send(CMD_COMMENTS_MODULE, CTS_COMMENT, note);
        ben.send(CMD_ALLIANCE_MODULE, CTS_LEAVE_A_ALLIANCE_MESSAGE, note);
        ben.send(CMD_GAME_MAIL, CTS_MAIL_SEND_MAIL, letter);
        tutorial::PushDataPB push;
        // A new type in each round, so that settings would pile up if the host kept whatever it is
        // sent.
        push.set_pushtype(++setting);
        ben.send(CMD_NOTITY_MODULE, CTS_SET_PUSHDATA, push);
        CommandMessage talk{CMD_GAME_CHAT, CTS_USER_CHAT_PB};
        // The channel goes before the line and changes from round to round.
        talk.WriteByte(setting % 2 ? ChatType::PERSONAL_CHAT : ChatType::COUNTRY_CHAT);
        talk.WritePb(line);
        ben.net().sendCmdP(talk);
    }
    MESSAGE("one writer adds ", (size() - before) / 1024, " kB in an hour");
    // The shift binds tighter than the comparison: the limit is 5,242,880 bytes.
    CHECK(size() - before < 5 << 20);
}
