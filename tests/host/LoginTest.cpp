/*
 * Logs test clients in to a host of their own and pins down who is let in, who is refused and who
 * is sent away again. Every case builds a fresh TestHost, so accounts and server states don't
 * carry over from one case to the next. A TestPlayer is the client side: it holds a key, proves it
 * at login and gathers what it hears. The cases also change the host's database directly through
 * accounts and zones, and then let the host take turns before they check who was sent away.
 */
#include "TestHost.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineSystem.h"
#include "engine/base/VirtualDay.h"
#include "host/login/Accounts.h"
#include "host/login/Zones.h"
#include "host/web/WebPage.h"
#include "proto/PlayInfoPB.pb.h"
#include "proto/ServerListPB.pb.h"
#include "proto/SingleDataPB.pb.h"

#include <doctest/doctest.h>

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <deque>

using namespace std::chrono_literals;

TEST_CASE("only the owner of an account gets in")
{
    TestHost host;
    TestPlayer anna{host, "anna"};
    REQUIRE(anna.login() == 0);

    TestPlayer thief{host, "anna"};
    CHECK(thief.login() == LoginError::PROOF_REFUSED);

    // The proof is made with the right key, but over the challenge of another connection. Sent on
    // the thief's own connection it has to fail, which shows that a proof can't be replayed.
    std::string overheard;
    {
        TestPlayer again{host, "anna"};
        again.key = anna.key;
        REQUIRE(again.login() == 0);
        overheard = again.key.prove("anna", again.net().challenge());
    }
    thief.proof = overheard;
    CHECK(thief.login() == LoginError::PROOF_REFUSED);

    TestPlayer guesser{host, "bert"};
    guesser.wrongKey = 1;
    CHECK(guesser.login() == -1);
    tutorial::PlayInfoPB nothing;
    // What came during the login must not count. The question goes out with send, as no answer is
    // expected, and the two turns give the host time to answer wrongly.
    guesser.heard.clear();
    guesser.send(CMD_GAME_INIT, CTS_PLAYER_PROPERTY, nothing);
    host.turn(1s);
    host.turn(1s);
    guesser.listen();
    CHECK(guesser.heard.empty());
}

TEST_CASE("a message full of names that are no text doesn't fill the log")
{
    TestHost host;
    TestPlayer stranger{host, "stranger"};
    REQUIRE(stranger.login() == 0);
    NCLogin::LoginPB odd;
    // The byte 0xFF occurs in no valid UTF-8 text, so each of the 10,000 names could cause a
    // complaint of its own.
    for (int i = 0; i < 10'000; ++i)
        odd.add_rsprolelist()->set_svrzonename("\xFF");
    // The redirection works on the descriptor, so it also catches what a library writes to the
    // error output by itself. This copy is needed to put the real output back afterwards.
    const int screen = ::dup(STDERR_FILENO);
    std::FILE* const log = std::tmpfile();
    ::dup2(::fileno(log), STDERR_FILENO);
    stranger.ask<NCLogin::LoginPB>(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, odd);
    ::dup2(screen, STDERR_FILENO);
    ::close(screen);
    // Seeking to the end yields the size in bytes. Less than 100,000 for 10,000 names is under ten
    // bytes a name, too little for a line about each.
    CHECK(::lseek(::fileno(log), 0, SEEK_END) < 100'000);
    std::fclose(log);
}

TEST_CASE("servers refuse by their state")
{
    TestHost host;
    zones::letInAnyway(host.host->db(), "warden");
    struct Case {
        int status;
        const char* account;
        int answer;
    };
    // He joins server 3 before its state is changed, so that the table below can tell a player it
    // already has from a newcomer: when full it refuses "n3" but takes "old".
    TestPlayer old{host, "old", 3};
    REQUIRE(old.login() == 0);
    for (const Case& c :
         {Case{svStatus::normal, "n1", 0}, Case{svStatus::limit, "n2", 0}, Case{svStatus::full, "n3", LoginError::Login_Full},
          Case{svStatus::full, "old", 0}, Case{svStatus::maintain, "old", LoginError::MAINTENANCE}, Case{svStatus::maintain, "warden", 0}}) {
        CAPTURE(c.status);
        CAPTURE(c.account);
        zones::setStatus(host.host->db(), 3, c.status);
        TestPlayer player{host, c.account, 3};
        // This account exists already and is bound to the key of its first login, while a new
        // TestPlayer brings another. The std::string makes this a comparison of text instead of
        // pointers.
        if (c.account == std::string{"old"})
            player.key = old.key;
        CHECK(player.login() == c.answer);
    }
    // Whoever is let in reads that his server is open: else his own game would stop him.
    zones::letInAnyway(host.host->db(), "steward");
    TestPlayer steward{host, "steward"};
    TestPlayer other{host, "other"};
    // The last row of the table has left server 3 in maintenance. Both players log in elsewhere
    // and are told of all servers, where list(2), counted from 0, is server 3.
    for (TestPlayer* player : {&steward, &other}) {
        REQUIRE(player->login() == 0);
        player->ask<tutorial::PlayInfoPB>(CMD_GAME_INIT, CTS_PLAYER_PROPERTY, tutorial::PlayInfoPB{});
        host.turn(1s);
        player->listen();
        const auto told = player->all<tutorial::ServerMessagePB>(STC_SEND_SERVER_MESSAGE);
        REQUIRE(told.size() == 1);
        // Two truths are compared: for the steward both sides must be false, for the other player
        // both true.
        CHECK((told[0].list(2).status() == svStatus::maintain) == (player == &other));
    }
    const WebReply list = answerWeb(*host.host, "/ServerList?cmd=0x1001&action=0x01&openID=old");
    CHECK(list.body.find(R"("ID":3,"LoginHistory":2)") != std::string::npos);
}

TEST_CASE("a second login sends the first device away, also one that has lost its line")
{
    TestHost host;
    TestPlayer first{host, "anna"};
    REQUIRE(first.login() == 0);
    TestPlayer second{host, "anna"};
    second.key = first.key;
    REQUIRE(second.login() == 0);
    CHECK(second.id == first.id);
    CommandMessage notice = first.waitFor(STC_CLIENT_KICKEDOFF);
    CHECK(notice.Cmd() == CMD_MANAGER_NOTIFY_CLIENT_KICKEDOFF);
    CHECK(notice.ReadUShort() == 0);
    // Being online belongs to the player's id, not to a connection, so the id stays online through
    // the second device.
    CHECK(host.host->isOnline(second.id));
}

TEST_CASE("whose server closes, or who is blocked, is sent away")
{
    TestHost host;
    TestPlayer anna{host, "anna", 3};
    TestPlayer bert{host, "bert", 2};
    REQUIRE(anna.login() == 0);
    REQUIRE(bert.login() == 0);
    // The list is indexed from 0 and servers count from 1. It is read afresh at each call, so a
    // change in the database shows at once.
    const auto statusOf = [&](int zone) { return zones::all(host.host->db()).at(static_cast<std::size_t>(zone - 1)).status; };
    // Opening the server again must bring back the state it had before, whatever that was.
    const int before = statusOf(3);
    zones::setClosed(host.host->db(), 3, true);
    CHECK(statusOf(3) == svStatus::maintain);
    host.turn(2s);
    CHECK(anna.waitFor(STC_CLIENT_KICKEDOFF).ReadUShort() == KickState::Kick_Network);
    // Bert plays on server 2 and serves as the control: closing server 3 must not touch him.
    CHECK(host.host->isOnline(bert.id));
    CHECK_FALSE(host.host->isOnline(anna.id));
    zones::setClosed(host.host->db(), 3, false);
    CHECK(statusOf(3) == before);

    accounts::setBlocked(host.host->db(), bert.id, true);
    host.turn(2s);
    bert.waitFor(STC_CLIENT_KICKEDOFF);
    CHECK_FALSE(host.host->isOnline(bert.id));
}

TEST_CASE("an account may have several roles, and who is shut out finds none of them open, nor a new one elsewhere")
{
    TestHost host;
    TestPlayer anna{host, "anna"};
    REQUIRE(anna.login() == 0);
    const PlayerId other = host.ask(0, [](Request& request) { return accounts::addRole(request, "anna", 1); });
    // The argument picks the role, counted from 0, so 1 is the role just added.
    REQUIRE(anna.login(1) == 0);
    CHECK(anna.roles == 2);
    CHECK(anna.id == other);
    // Just one of the two roles is blocked, yet both logins fail, and so does a first login on
    // server 2 with the right key.
    accounts::setBlocked(host.host->db(), other, true);
    CHECK(anna.login(0) == -1);
    CHECK(anna.login(1) == -1);
    TestPlayer nextDoor{host, "anna", 2};
    nextDoor.key = anna.key;
    CHECK(nextDoor.login() == -1);
    accounts::setBlocked(host.host->db(), other, false);
    // Once the block is lifted the same logins succeed, so it was the block that stopped them, not
    // the key.
    CHECK(anna.login(0) == 0);
    CHECK(nextDoor.login() == 0);
}

TEST_CASE("strangers fill no server: one newcomer a conversation, and only so many of an address")
{
    TestHost host;
    TestPlayer anna{host, "anna"};
    REQUIRE(anna.login() == 0);
    NCLogin::LoginPB wish;
    wish.set_accountid("another");
    wish.set_thissvrzoneid(1);
    // The proof is right for the new account and for this connection. The refusal can therefore
    // only come from the connection having brought in its newcomer already.
    wish.set_proof(anna.key.prove("another", anna.net().challenge()));
    CHECK(anna.ask<NCLogin::LoginPB>(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, wish).errorcode() == LoginError::Login_Full);

    int joined = 0;
    for (int i = 0; i < 60; ++i) {
        TestPlayer stranger{host, "stranger" + std::to_string(i)};
        stranger.address = "203.0.113.7";
        // Adds 1 for a login that succeeds and 0 for one that doesn't: of 60 tries from the same
        // address 50 get in and 10 are refused.
        joined += stranger.login() == 0;
    }
    CHECK(joined == 50);
    host.turn(1h);
    TestPlayer later{host, "later"};
    later.address = "203.0.113.7";
    CHECK(later.login() == 0);
}

TEST_CASE("a world of one's own takes a new key, and no other does")
{
    TestHost host;
    TestPlayer anna{host, "anna"};
    REQUIRE(anna.login() == 0);
    anna.key = AccountKey::make();
    CHECK(anna.login() == LoginError::PROOF_REFUSED);
    // With this set, a login with an unknown key is accepted for an account that exists; the same
    // login was refused just before.
    host.host->takesNewKeys = true;
    CHECK(anna.login() == 0);

    // Put back on another device, it is still hers.
    CHECK(accounts::onlyAccount(host.host->db()) == "anna");
    // With a second account there is no only one any more, and onlyAccount comes back empty.
    TestPlayer bert{host, "bert"};
    REQUIRE(bert.login() == 0);
    CHECK_FALSE(accounts::onlyAccount(host.host->db()));
}

TEST_CASE("a login that fails by a fault is answered, too")
{
    TestHost host;
    // Without this table the login runs into a database error halfway. The client must still get
    // an answer, and the fault must be reported exactly once.
    host.host->db().run("DROP TABLE gift");
    int faults = 0;
    engine::setErrorHandler([&](const std::string&) { ++faults; });
    TestPlayer anna{host, "anna"};
    CHECK(anna.login() == LoginError::Login_Failed);
    CHECK(faults == 1);
}

TEST_CASE("a new day begins once for everybody who is there, but not for a crowd at once")
{
    // Starts the clock one minute before the day ends. It is declared before the host, so it is
    // there when the host is built and is destroyed after it.
    const engine::VirtualDay evening{24h - 1min};
    TestHost host;
    // A deque builds its players in place and doesn't move them as it grows.
    std::deque<TestPlayer> crowd;
    for (int i = 0; i < 15; ++i)
        REQUIRE(crowd.emplace_back(host, "player " + std::to_string(i)).login() == 0);
    const auto whoHasHeard = [&] {
        return std::ranges::count_if(crowd, [](TestPlayer& player) { return !player.all<tutorial::SingleDataPB>(STC_LOGIN_DAYS).empty(); });
    };
    host.pass(50s);
    CHECK(whoHasHeard() == 0);
    // Goes on second by second to catch the moment when the first players have heard. If all 15
    // had by then, the host would have served them at once.
    while (whoHasHeard() == 0)
        host.pass(1s);
    CHECK(whoHasHeard() < 15);
    host.pass(10s);
    for (TestPlayer& player : crowd) {
        const auto days = player.all<tutorial::SingleDataPB>(STC_LOGIN_DAYS);
        // Exactly one message each: nobody is left out by the spreading, and nobody is served
        // twice. The value 2 is the second day of logging in.
        REQUIRE(days.size() == 1);
        CHECK(days.front().value() == 2);
    }
}
