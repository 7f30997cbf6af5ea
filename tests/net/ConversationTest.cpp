/*
 * Tests the conversation between LNetCenter and NetServer over pipes in memory and on a virtual
 * clock. Line holds both ends: say() sends a number, turn() moves the clock and lets the host
 * answer with the double, and the client notices what has changed when a test calls getState(). On
 * top of this the cases cut lines, silence them, send broken frames and flood the host, and then
 * compare what was heard, what was answered and which guests are left.
 */
#include "app/constant/globalcmd.h"
#include "engine/base/Scheduler.h"
#include "net/LNetCenter.h"
#include "net/NetServer.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <random>

using namespace std::chrono_literals;

namespace {

// A client and a host that answers every number with its double, on lines that a test can cut.
struct Line {
    engine::Scheduler time{engine::Clock::Kind::Virtual};
    NetServer host;
    bool reachable = true;
    bool deaf = false;  // the line stands, but nothing gets through
    engine::Duration costOfAnswer{};
    std::vector<int> heard;
    std::vector<NetServer::Event> others;

    struct Cuttable final : Pipe {
        // A cut line reads as closed, while a deaf one keeps the state of the inner pipe. In both
        // cases sent bytes are dropped without an error and nothing is received.
        Cuttable(std::unique_ptr<Pipe> inner, Line& line) : inner(std::move(inner)), line(line) {}
        State state() override { return line.reachable ? inner->state() : State::Closed; }
        void send(std::string_view bytes) override
        {
            if (line.reachable && !line.deaf)
                inner->send(bytes);
        }
        std::string receive() override { return line.reachable && !line.deaf ? inner->receive() : std::string{}; }
        std::string fingerprint() const override { return inner->fingerprint(); }
        std::unique_ptr<Pipe> inner;
        Line& line;
    };

    // Stands last, so that it is built after the scheduler and the host and destroyed before them.
    // It captures this, so a Line must stay where it is. When the host can't be reached, the far
    // end is simply dropped and the client gets a pipe that reads as closed.
    LNetCenter client{[this](const std::string&, int) -> std::unique_ptr<Pipe> {
                          auto [near, far] = memoryPipe();
                          if (reachable)
                              host.accept(std::move(far));
                          return std::make_unique<Cuttable>(std::move(near), *this);
                      },
                      time};

    // One round of the host: the clock first, then every waiting event, then the confirmation. The
    // client's own side doesn't move here, except through the scheduler.
    void turn(engine::Duration span = 33ms)
    {
        time.advance(span);
        host.update(time.now());
        while (auto event = host.next()) {
            // A newcomer is made a player with the same number as the guest. There is no continue,
            // so the arrival also lands in others.
            if (event->kind == NetServer::Event::Kind::Arrived)
                host.plays(event->guest, static_cast<std::int64_t>(event->guest));
            if (event->kind != NetServer::Event::Kind::Said) {
                others.push_back(*std::move(event));
                continue;
            }
            const int number = event->message.ReadInt();
            heard.push_back(number);
            CommandMessage answer{CMD_GAME_INIT, answerOf(CTS_PLAYER_PROPERTY)};
            answer.WriteInt(2 * number);
            host.send(event->guest, answer);
            // Charges the guest for the time his answer is meant to have taken, without the
            // virtual clock moving.
            host.spent(event->guest, costOfAnswer);
        }
        host.confirm();
    }

    void say(int number)
    {
        CommandMessage message{CMD_GAME_INIT, CTS_PLAYER_PROPERTY};
        message.WriteInt(number);
        client.sendCmdP(message);
    }

    SocketState connect(bool restoring)
    {
        client.connectHost("host", 1, restoring);
        // Waits at most 300 turns of 33ms, about ten virtual seconds; if nothing is decided by
        // then, the state comes back as undefined.
        for (int i = 0; i < 300 && client.getState() == SOCKETUNDEFINED; ++i)
            turn();
        return client.getState();
    }
};

} // namespace

TEST_CASE("a thousand cuts lose no message and repeat none")
{
    Line line;
    // The seed is fixed, so each run goes through the same cuts.
    std::mt19937 random{7};
    REQUIRE(line.connect(false) == SOCKETCONNECTED);

    int said = 0;
    std::vector<int> answers;
    const auto listen = [&] {
        while (auto message = line.client.getCmdForLua())
            answers.push_back(message->ReadInt());
    };
    for (int cut = 0; cut < 1000; ++cut) {
        for (unsigned turns = random() % 5; turns > 0; --turns) {
            for (unsigned i = random() % 4; i > 0; --i)
                line.say(++said);
            if (random() % 2)
                line.turn();
            line.client.getState();
            listen();
        }
        line.reachable = false;
        // The client has to look while the line is cut. Once reachable is true again, the old pipe
        // would show its inner state, as if nothing had happened.
        line.client.getState();
        // Said while there is no line, so the client has to keep it until the connection is
        // restored.
        line.say(++said);
        line.turn();
        line.reachable = true;
        REQUIRE(line.connect(true) == SOCKETCONNECTED);
    }
    // He has said more than a guest may in that time: the rest is heard bit by bit.
    CHECK(line.heard.size() < static_cast<std::size_t>(said));
    // Gives the host's allowance time to refill, so that the held back messages get through.
    for (int i = 0; i < 200; ++i) {
        line.turn(1s);
        line.client.getState();
    }
    listen();

    REQUIRE(line.heard.size() == said);
    REQUIRE(answers.size() == said);
    for (int i = 0; i < said; ++i) {
        // Equal sizes and a rising count together rule out loss, repetition and a changed order.
        REQUIRE(line.heard[i] == i + 1);
        REQUIRE(answers[i] == 2 * (i + 1));
    }
}

TEST_CASE("a line that falls silent is noticed, and after a minute the host gives up")
{
    Line line;
    std::vector<LNetCenterEvent> notices;
    const auto listener = line.client.events.connect([&](LNetCenterEvent event) { notices.push_back(event); });
    REQUIRE(line.connect(false) == SOCKETCONNECTED);
    // Forgets the arrival, so that an empty list below means that nobody has come or gone since.
    line.others.clear();
    const auto pass = [&](std::chrono::seconds span) {
        for (auto i = span; i > 0s; i -= 1s) {
            // Goes second by second, since silence has to be seen to grow; the subcase about sleep
            // makes one leap of eight hours instead.
            line.turn(1s);
            line.client.getState();
        }
    };

    SUBCASE("an idle line that works stays")
    {
        pass(600s);
        CHECK(line.client.getState() == SOCKETCONNECTED);
        CHECK(notices.empty());
        CHECK(line.others.empty());
    }
    SUBCASE("a program that was stopped or slept finds it as it was")
    {
        line.say(1);
        // A leap in a single turn must not be taken for eight hours of silence, even with a
        // message still under way.
        line.turn(8h);
        CHECK(line.client.getState() == SOCKETCONNECTED);
        pass(3s);
        CHECK(line.client.getState() == SOCKETCONNECTED);
        CHECK(notices.empty());
        CHECK(line.others.empty());
    }
    SUBCASE("a deaf one goes")
    {
        line.deaf = true;
        line.say(1);
        // The client puts up with nine seconds of silence and has given up after eleven.
        pass(9s);
        CHECK(line.client.getState() == SOCKETCONNECTED);
        pass(2s);
        CHECK(line.client.getState() == SOCKETDISCONNECTED);
        CHECK(notices == std::vector{LNetCenterEvent::LNETCENTER_FC_ACT_TIMEOUT_EVENT, LNetCenterEvent::LNETCENTER_FC_ACT_TIMEOUT_EVENT_MORE});
        // That makes 66 seconds of deafness, with the guest still kept; ten seconds later he has
        // left.
        pass(55s);
        CHECK(line.others.empty());
        pass(10s);
        REQUIRE(line.others.size() == 1);
        CHECK(line.others[0].kind == NetServer::Event::Kind::Left);

        line.deaf = false;
        // The host no longer knows the guest, so restoring fails for good and a fresh connection
        // is needed.
        CHECK(line.connect(true) == SOCKETDIE);
        CHECK(notices.back() == LNetCenterEvent::LNETCENTER_FC_ACT_RESET_EVENT);
        CHECK(line.connect(false) == SOCKETCONNECTED);
    }
    SUBCASE("a guest who says goodbye has left at once")
    {
        line.client.close();
        CHECK(line.client.getState() == SOCKETDISCONNECTED);
        line.turn();
        REQUIRE(line.others.size() == 1);
        CHECK(line.others[0].kind == NetServer::Event::Kind::Left);
    }
    SUBCASE("a dismissed guest without a line still gets the last word")
    {
        line.reachable = false;
        line.client.getState();
        // There is no line to carry this, so it waits with the guest, and the dismissal mustn't
        // throw it away. He comes back after some 20 seconds and goes once he has received it.
        line.host.send(1, CommandMessage{CMD_MANAGER_NOTIFY_CLIENT_KICKEDOFF, STC_CLIENT_KICKEDOFF});
        line.host.dismiss(1);
        pass(20s);
        line.reachable = true;
        REQUIRE(line.connect(true) == SOCKETCONNECTED);
        REQUIRE(line.client.getAvailableCmdCount() == 1);
        CHECK(line.client.getCmdForLua()->Cmd() == CMD_MANAGER_NOTIFY_CLIENT_KICKEDOFF);
        pass(1s);
        CHECK(line.host.guestCount() == 0);
    }
}

TEST_CASE("nonsense on a line closes that line and nothing else")
{
    Line line;
    REQUIRE(line.connect(false) == SOCKETCONNECTED);
    // A valid greeting, put in front of those cases that are to fail at a later frame.
    const std::string hello = FrameWriter{}.block("").number(0).take(FrameKind::Hello);
    // Some fail before any greeting and some after one, such as a second greeting or a
    // confirmation of 99 when nothing has been sent. The string that begins with zeros needs its
    // length, or it would be empty.
    const std::string nonsense[] = {
        std::string(200, '\xff'),
        std::string("\0\0\0\0\x09", 5),
        encodeFrame(FrameKind::Message, "early"),
        encodeFrame(FrameKind::Hello, "short"),
        FrameWriter{}.number(1ull << 60).take(FrameKind::Hello),
        hello + encodeFrame(FrameKind::Message, "short"),
        hello + FrameWriter{}.number(99).take(FrameKind::Confirm),
        hello + hello,
    };
    for (const std::string& bytes : nonsense) {
        auto [near, far] = memoryPipe();
        near->send(bytes);
        line.host.accept(std::move(far));
        line.turn();
        line.turn();
        near->receive();
        CHECK(near->state() == Pipe::State::Closed);
    }
    // The first guest has been there all along and must still be served.
    line.say(1);
    line.turn();
    CHECK(line.heard == std::vector{1});
}

TEST_CASE("whoever says too much waits, and holds up nobody else")
{
    Line line;
    REQUIRE(line.connect(false) == SOCKETCONNECTED);
    // A second client at the same host, over plain pipes that can't be cut.
    LNetCenter other{[&](const std::string&, int) -> std::unique_ptr<Pipe> {
                         auto [near, far] = memoryPipe();
                         line.host.accept(std::move(far));
                         return std::move(near);
                     },
                     line.time};
    other.connectHost("host", 1, false);
    while (other.getState() == SOCKETUNDEFINED)
        line.turn();

    constexpr int flood = 5000;
    for (int i = 0; i < flood; ++i)
        line.say(i);
    // What a guest may say at once, and how much more each second. Answers of 9ms bring both down
    // to a tenth, as his time then runs out before his count does.
    int most = 300, perSecond = 20;
    int inARow = 5;
    SUBCASE("with many questions") {}
    SUBCASE("with some that take long")
    {
        line.costOfAnswer = 9ms;
        most /= 10;
        perSecond /= 10;
        inARow = 1;
    }
    CommandMessage question{CMD_GAME_INIT, CTS_PLAYER_PROPERTY};
    question.WriteInt(-1);
    other.sendCmdP(question);
    line.turn();
    // At most inARow words of the flood may come before the question. If it wasn't heard at all,
    // find gives the end, and the distance is too long as well.
    CHECK(std::find(line.heard.begin(), line.heard.end(), -1) - line.heard.begin() <= inARow);
    // The flood gets its 300 and the other guest his one, so 301, or 31 with slow answers.
    CHECK(int(line.heard.size()) == most + 1);
    for (int i = 0; i < 60; ++i) {
        line.turn(1s);
        line.client.getState();
        other.getState();
    }
    // Sixty seconds at 20 add 1200, which makes 1501; with slow answers it is 31 + 120 = 151.
    CHECK(int(line.heard.size()) == most + 1 + 60 * perSecond);
    CHECK(line.client.getState() == SOCKETCONNECTED);
}

TEST_CASE("one answer that took long keeps nobody from his next word")
{
    Line line;
    REQUIRE(line.connect(false) == SOCKETCONNECTED);
    // Far more than the 33ms between the two words, yet the second one is heard at once.
    line.costOfAnswer = 2s;
    for (int i = 1; i <= 2; ++i) {
        line.say(i);
        line.turn();
    }
    CHECK(line.heard == std::vector{1, 2});
}

TEST_CASE("who comes in anew brings along what he has used of his time")
{
    Line line;
    for (int visit = 0; visit < 2; ++visit) {
        REQUIRE(line.connect(false) == SOCKETCONNECTED);
        // Both visits are given the same player, in place of the one turn() named after the guest.
        // The allowance goes with the player, so the second visit can't have 300 words again.
        line.host.plays(line.others.back().guest, 7);
        for (int i = 0; i < 1000; ++i)
            line.say(i);
        // No time passes here, so nothing is refilled; the few words above 300 allow for the turns
        // spent connecting.
        line.turn(0s);
    }
    CHECK(line.heard.size() < 310);
}

TEST_CASE("who doesn't read, or doesn't say who he is, has to go")
{
    Line line;
    line.host.limits.bytesWaiting = 10'000;
    auto [near, far] = memoryPipe();
    // A bare pipe instead of a client: it greets, but what the host sends is neither read nor
    // confirmed.
    near->send(FrameWriter{}.block("").number(0).take(FrameKind::Hello));
    line.host.accept(std::move(far));
    SUBCASE("a player to whom too much has been said")
    {
        line.turn();
        for (int i = 0; i < 1000; ++i)
            line.host.send(1, CommandMessage{1, 2});
        line.turn();
    }
    SUBCASE("one who asks for ever and never listens")
    {
        for (int i = 0; i < 1000; ++i) {
            near->send(encodeFrame(FrameKind::Ask));
            line.turn(0s);
        }
    }
    SUBCASE("a stranger, after a minute")
    {
        for (int i = 0; i <= 61; ++i) {
            // Asking every second keeps the line from seeming silent, so the guest has to go for
            // another reason. The host is driven by hand, because turn() would make him a player.
            near->send(encodeFrame(FrameKind::Ask));
            line.host.update(line.time.now());
            while (line.host.next()) {
            }
            line.time.advance(1s);
        }
    }
    SUBCASE("the owner of an account who never plays, after ten")
    {
        line.host.update(line.time.now());
        line.host.entered(1);
        for (int i = 0; i <= 601; ++i) {
            near->send(encodeFrame(FrameKind::Ask));
            line.host.update(line.time.now());
            while (line.host.next()) {
            }
            line.time.advance(1s);
            // The clock stands at i seconds here, so he is still there at 599 and gone at 600.
            CHECK(line.host.guestCount() == (i < 600));
        }
    }
    SUBCASE("one who was sent away and doesn't confirm it, after a minute")
    {
        line.turn();
        line.host.send(1, CommandMessage{1, 2});
        line.host.dismiss(1);
        for (int i = 0; i <= 61; ++i) {
            // He keeps asking but doesn't confirm the last message, so the dismissal can't be
            // completed and the minute decides.
            near->send(encodeFrame(FrameKind::Ask));
            line.turn(1s);
        }
    }
    line.turn(1s);
    CHECK(line.host.guestCount() == 0);
}

TEST_CASE("many who don't read take no more than a part of the memory, and those who read stay")
{
    Line line;
    line.host.limits.bytesWaitingForAll = 100'000;
    line.host.limits.bytesWaitingForStranger = 1000;
    REQUIRE(line.connect(false) == SOCKETCONNECTED);
    // Holding the near ends keeps these lines open, though nobody reads from them.
    std::vector<std::unique_ptr<Pipe>> deaf;
    for (int i = 0; i < 20; ++i) {
        auto [near, far] = memoryPipe();
        near->send(FrameWriter{}.block("").number(0).take(FrameKind::Hello));
        line.host.accept(std::move(far));
        deaf.push_back(std::move(near));
    }
    line.turn();
    REQUIRE(line.host.guestCount() == 21);
    CommandMessage answer{1, 2};
    answer.WriteString(std::string(1000, 'x'));
    for (int i = 0; i < 10; ++i) {
        // Guest 1 is the client that reads, the other twenty are deaf. Ten rounds of 1000 bytes
        // would leave over 200,000 waiting, twice what is allowed for all.
        for (NetServer::Guest guest = 1; guest <= 21; ++guest)
            line.host.send(guest, answer);
        line.turn();
        // Between the two turns the client reads, so the second lets the host see it and free what
        // was waiting for him.
        line.client.getState();
        line.turn();
    }
    CHECK(line.host.guestCount() > 1);
    // In whole numbers 100 / 19 is 5, so the reader and at most five of the deaf may be left.
    CHECK(line.host.guestCount() <= 1 + 100 / 19);  // each of them leaves 10,000 unread, twice
    line.say(1);
    line.turn();
    CHECK(line.heard == std::vector{1});
}
