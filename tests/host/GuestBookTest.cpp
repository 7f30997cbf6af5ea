#include "TestHost.h"

#include "app/constant/ErrDefine.h"
#include "host/player/Writing.h"
#include "proto/AllianceMessageBoardPB.pb.h"

#include <chrono>

using namespace std::chrono_literals;
using Board = tutorial::AllianceMessageBoardPB;

TEST_CASE("players write into each other's guest books, not into their own")
{
    TestHost host;
    TestPlayer anna{host, "anna"}, ben{host, "ben"};
    REQUIRE(anna.login() == 0);
    REQUIRE(ben.login() == 0);
    const auto write = [](TestPlayer& writer, PlayerId owner, const std::string& text) {
        Board wish;
        wish.set_playerid(owner);
        wish.set_content(text);
        return writer.ask<Board>(CMD_COMMENTS_MODULE, CTS_COMMENT, wish).err();
    };
    CHECK(write(ben, anna.id, "A fine wall!") == 0);
    CHECK(write(ben, anna.id, "And a fine gate.") == 0);
    CHECK(write(ben, anna.id, "  ") == ErrDefine::Err_Text_Length);
    CHECK(write(ben, anna.id, std::string(161, 'a')) == ErrDefine::Err_Text_Length);
    CHECK(write(anna, anna.id, "I agree") == ErrDefine::Err_Not_Found_Player);
    CHECK(write(anna, 4711, "Anybody there?") == ErrDefine::Err_Not_Found_Player);

    Board wish;
    wish.set_size(20);
    const Board book = anna.ask<Board>(CMD_COMMENTS_MODULE, CTS_LOAD_COMMENTS, wish);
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
    for (std::int64_t id = 51; id <= 450; ++id)
        book.push_back({id, 2 + id % 4});
    const auto gone = writing::surplus(book, 300);
    CHECK(gone.size() == 150);
    CHECK(std::ranges::min(gone) == 51);
    CHECK(std::ranges::max(gone) <= 201);
    CHECK(writing::surplus(book, 450).empty());
}
