/*
 * Lets clients and hosts talk over loopback sockets within one process. The loops of the tests do
 * the carrying: they pass the listener's new lines to the NetServer, update it and ask the client
 * for its state, round after round. Some tests use the real LNetCenter, others write frames to
 * bare sockets, which lets them choose the address they call from. Keys and certificates lie in a
 * temporary folder of each test, so no test knows a host from another one.
 */
#include "engine/base/Scheduler.h"
#include "net/AccountKey.h"
#include "net/Challenge.h"
#include "net/CuttablePipe.h"
#include "net/LNetCenter.h"
#include "net/NetServer.h"
#include "net/Tcp.h"
#include "tests/TemporaryFolder.h"

#include <doctest/doctest.h>

#include <fstream>

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

// Returns the first state that is not SOCKETUNDEFINED, whether the client got through or was
// turned away. There is no time limit: the loop relies on the client to decide. The host is
// updated even in rounds that bring no new line, because a greeting takes several exchanges.
SocketState meet(LNetCenter& client, TcpListener& listener, NetServer& host, const engine::Scheduler& time)
{
    client.connectHost("127.0.0.1", listener.port(), false);
    while (client.getState() == SOCKETUNDEFINED) {
        for (auto& line : listener.accept())
            host.accept(std::move(line));
        host.update(time.now());
        listener.wait(1ms);
    }
    return client.getState();
}

// Greets as a new guest. Whoever calls from 127.0.0.1 is the player himself.
int call(const TcpListener& listener, const char* from)
{
    // Built once, since each caller sends the same bytes.
    static const std::string hello = FrameWriter{}.block("").number(0).take(FrameKind::Hello);
    const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    ::inet_pton(AF_INET, from, &place.sin_addr);
    // Binding before connecting sets the address that the host sees. The port is still 0 here, so
    // the system picks a free one. Afterwards the same structure is filled again with the
    // listener's address and port.
    REQUIRE(::bind(socket, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0);
    ::inet_pton(AF_INET, "127.0.0.1", &place.sin_addr);
    place.sin_port = htons(static_cast<std::uint16_t>(listener.port()));
    REQUIRE(::connect(socket, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0);
    // Small frames leave at once instead of waiting until earlier ones are acknowledged.
    const int yes = 1;
    ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    // A frame sent in part would leave the host waiting for its rest, so anything less than the
    // whole ends the test. The caller has to close the socket.
    REQUIRE(::send(socket, hello.data(), hello.size(), 0) == static_cast<ssize_t>(hello.size()));
    return socket;
}

} // namespace

TEST_CASE("a client talks to a host over TCP, plainly or in secret")
{
    const TemporaryFolder folder;
    engine::Scheduler time;
    for (const Secrecy secrecy : {Secrecy::OutsideThisMachine, Secrecy::Always}) {
        TcpListener listener{"127.0.0.1", 0, folder.path / "host"};
        NetServer host;
        host.limits = NetServer::Limits::none();
        const PipeOpener open = tcpOpener(folder.path / "known-hosts", secrecy);
        // Declared before the client, so it outlives the pipes that the client holds.
        const bool isCut = false;
        LNetCenter client{[&](const std::string& address, int port) { return std::make_unique<CuttablePipe>(open(address, port), isCut); }, time};
        REQUIRE(meet(client, listener, host, time) == SOCKETCONNECTED);

        CommandMessage large{1, 2};
        large.WriteString(std::string(900'000, 'x'));
        client.sendCmdP(large);
        // The loop ends with the first text that is heard. As its full length is checked
        // afterwards, a text that came in parts would fail.
        std::size_t heard = 0;
        while (heard == 0) {
            // Called for its effect, not for the answer: the client has to get its turn while the
            // large message is under way.
            client.getState();
            listener.wait(0ms);
            host.update(time.now());
            while (auto event = host.next())
                if (event->kind == NetServer::Event::Kind::Said)
                    heard += event->message.ReadString().size();
        }
        CHECK(heard == 900'000);
    }
}

TEST_CASE("a host that shows another key is not talked to, but a lost certificate comes back with its key")
{
    const TemporaryFolder folder;
    engine::Scheduler time;
    // The first visit lets the system choose a port, and later ones take the same again. To the
    // client the hosts then differ in nothing but what they show. Each listener is gone at the end
    // of its visit, which frees the port for the next.
    int port = 0;
    const auto visit = [&](const char* hostFolder) {
        TcpListener listener{"127.0.0.1", port, folder.path / hostFolder};
        port = listener.port();
        NetServer host;
        LNetCenter client{tcpOpener(folder.path / "known-hosts", Secrecy::Always), time};
        bool isAnother = false;
        // Once seen it stays true, whatever events follow.
        const auto listening = client.events.connect([&](LNetCenterEvent event) { isAnother |= event == LNetCenterEvent::HostIsAnother; });
        // Exactly one of the two must hold: connected, or told that the host is another. A failure
        // for some other reason would leave both false and be noticed here.
        CHECK((meet(client, listener, host, time) == SOCKETCONNECTED) != isAnother);
        return !isAnother;
    };
    // The first visit makes the key known, and the second folder has a key of its own. Then only
    // the certificate of the first is removed; its key stays, and that must be enough to be known
    // again.
    CHECK(visit("first"));
    CHECK_FALSE(visit("second"));
    std::filesystem::remove(folder.path / "first" / "host-certificate.pem");
    CHECK(visit("first"));
}

TEST_CASE("on a plain line nobody signs what names a host")
{
    const auto [line, other] = memoryPipe();
    CHECK(isOwnChallenge(makeChallenge(*line), *line));
    // The front part is a proper challenge, so it is the added bytes alone that must make it fail.
    CHECK_FALSE(isOwnChallenge(makeChallenge(*line) + "another host's certificate", *line));
}

TEST_CASE("a host that passes on what another one asks is not answered")
{
    const TemporaryFolder folder;
    engine::Scheduler time;
    // The client calls the one between, which has its own line to the rightful host and hands over
    // unchanged what either side says.
    TcpListener rightful{"127.0.0.1", 0, folder.path / "rightful"};
    TcpListener between{"127.0.0.1", 0, folder.path / "between"};
    NetServer host;
    LNetCenter client{tcpOpener(folder.path / "known-hosts", Secrecy::Always), time};
    // Shows first that client and host get along, so the refusal below is due to the one between.
    REQUIRE(meet(client, rightful, host, time) == SOCKETCONNECTED);

    // It keeps its own list of known hosts, apart from the client's.
    const auto onwards = tcpOpener(folder.path / "known-between", Secrecy::Always)("127.0.0.1", rightful.port());
    std::unique_ptr<Pipe> visitor;
    client.connectHost("127.0.0.1", between.port(), false);
    while (client.getState() == SOCKETUNDEFINED) {
        for (auto& line : between.accept())
            visitor = std::move(line);
        // Nothing is passed on before both lines are open.
        if (visitor && visitor->state() == Pipe::State::Open && onwards->state() == Pipe::State::Open) {
            onwards->send(visitor->receive());
            visitor->send(onwards->receive());
        }
        for (auto& line : rightful.accept())
            host.accept(std::move(line));
        host.update(time.now());
        rightful.wait(1ms);
        between.wait(1ms);
    }
    CHECK(client.getState() == SOCKETDISCONNECTED);
    CHECK(client.challenge().empty());
    CHECK(host.guestCount() == 2);  // it has come as far as the challenge
}

TEST_CASE("a proof holds for one account and one challenge")
{
    const TemporaryFolder folder;
    const AccountKey key = AccountKey::loadOrMake(folder.path / "account-key");
    const std::string proof = key.prove("anna", "challenge");
    const auto owner = checkProof("anna", "challenge", proof);
    REQUIRE(owner);

    // The same key gives the same owner, whatever the challenge.
    CHECK(checkProof("anna", "another", key.prove("anna", "another")) == owner);
    // A proof by another key is valid too, but names another owner. Whoever calls checkProof must
    // therefore compare the owner, not just look whether there is one.
    CHECK(checkProof("anna", "challenge", AccountKey::make().prove("anna", "challenge")) != owner);
    CHECK_FALSE(checkProof("anna", "another", proof));
    CHECK_FALSE(checkProof("bert", "challenge", proof));
    // Put together, both pairs read "annachallenge". The proof must also cover where the account
    // ends and the challenge begins.
    CHECK_FALSE(checkProof("annac", "hallenge", proof));
    CHECK_FALSE(checkProof("anna", "challenge", proof.substr(1)));
    CHECK_FALSE(checkProof("anna", "challenge", ""));
    // Equal proofs show two things: the key was read back from its file, and signing the same
    // words twice gives the same bytes.
    CHECK(AccountKey::loadOrMake(folder.path / "account-key").prove("anna", "x") == key.prove("anna", "x"));
    // Compared as a whole, so a single right for group or others fails too.
    const auto rights = std::filesystem::status(folder.path / "account-key").permissions();
    CHECK(rights == (std::filesystem::perms::owner_read | std::filesystem::perms::owner_write));
}

TEST_CASE("lines of one address that belong to no player are counted")
{
    const TemporaryFolder folder;
    engine::Scheduler time;
    TcpListener listener{"127.0.0.1", 0, folder.path / "host"};
    NetServer host;
    host.limits.strangersOfAddress = 5;

    std::vector<int> lines;
    // Hides the function of the same name, hence the :: inside. It keeps the sockets, so all lines
    // stay up while they are counted.
    const auto call = [&](const char* from) { lines.push_back(::call(listener, from)); };
    std::vector<NetServer::Guest> arrived;
    // Returns all that have arrived since the test began, not just the new ones. The numbers
    // checked below are therefore sums.
    const auto take = [&] {
        for (int i = 0; i < 10; ++i) {
            listener.wait(1ms);
            for (auto& line : listener.accept())
                host.accept(std::move(line));
            host.update(time.now());
            while (const auto event = host.next())
                if (event->kind == NetServer::Event::Kind::Arrived)
                    arrived.push_back(event->guest);
        }
        return arrived.size();
    };
    for (int i = 0; i < 10; ++i)
        call("127.0.0.2");
    // Ten call, and the limit of five lets half of them in.
    CHECK(take() == 5);
    const auto again = [&] {
        for (int i = 0; i < 10; ++i)
            call("127.0.0.2");
        return take();
    };
    for (const NetServer::Guest guest : arrived)
        host.entered(guest);
    CHECK(again() == 5);  // each has an account, but nobody plays
    // Players no longer count as strangers. Their five places are free again, so five of the next
    // ten get in: 5 + 5 = 10.
    for (const NetServer::Guest guest : arrived)
        host.plays(guest, static_cast<std::int64_t>(guest));
    CHECK(again() == 10);
    for (int i = 0; i < 10; ++i)
        call("127.0.0.1");
    // All ten get in, 10 + 10 = 20. Were the limit of five kept for this address, it would be 15.
    CHECK(take() == 20);

    // Greetings cost much, whatever becomes of the lines.
    host.limits.strangersOfAddress = 1000;
    for (int i = 0; i < 150; ++i)
        call("127.0.0.3");
    // The limit on strangers is now far above 150, so what holds the crowd back is the other one,
    // linesAtOnce. That many must still get through, but not everybody, even after the ten further
    // rounds of the second check.
    CHECK(take() >= 20 + host.limits.linesAtOnce);
    CHECK(take() < 20 + 150);
    for (const int socket : lines)
        ::close(socket);
}

TEST_CASE("many players of one address hold up nobody elsewhere")
{
    const TemporaryFolder folder;
    TcpListener listener{"127.0.0.1", 0, folder.path / "host"};
    NetServer host;
    std::vector<int> heard;
    const auto listen = [&] {
        for (int i = 0; i < 10; ++i) {
            listener.wait(1ms);
            for (auto& line : listener.accept())
                host.accept(std::move(line));
        }
        // The host is told the same time in each round, so the outcome does not depend on how fast
        // the test runs.
        host.update(1s);
        while (auto event = host.next()) {
            if (event->kind == NetServer::Event::Kind::Arrived)
                host.plays(event->guest, static_cast<std::int64_t>(event->guest));
            if (event->kind != NetServer::Event::Kind::Said)
                continue;
            heard.push_back(event->message.ReadInt());
            // Each message is charged at 5 ms to whoever sent it. These sums decide who is heard
            // first later on.
            host.spent(event->guest, 5ms);
        }
    };
    const auto say = [](int line, int number) {
        CommandMessage message{1, 2};
        message.WriteInt(number);
        const std::string frame = encodeMessage(message);
        REQUIRE(::send(line, frame.data(), frame.size(), 0) == static_cast<ssize_t>(frame.size()));
    };
    const int player = call(listener, "127.0.0.2");
    std::vector<int> crowd;
    for (int i = 0; i < 20; ++i)
        crowd.push_back(call(listener, "127.0.0.3"));
    // Goes on until the player and all twenty of the crowd are guests, 21 in all.
    while (host.guestCount() <= crowd.size())
        listen();
    // Ten messages cost the player 50 ms. Each of the crowd says one for 5 ms, which makes 100 ms
    // for their common address.
    for (int i = 0; i < 10; ++i)
        say(player, 0);
    for (const int line : crowd)
        say(line, 1);
    listen();
    // Only the order of the next round matters.
    heard.clear();
    // The crowd speaks first and the player last, so being heard first cannot come from the order
    // of sending.
    for (const int line : crowd)
        say(line, 1);
    say(player, 2);
    listen();
    REQUIRE(heard.size() == 21);
    CHECK(heard.front() == 2);  // he has used more than each of them, and less than all
    crowd.push_back(player);
    for (const int line : crowd)
        ::close(line);
}

TEST_CASE("what a power cut left empty or half done is made anew")
{
    const TemporaryFolder folder;
    // An ofstream makes no folders; without this the cut files would not come about.
    std::filesystem::create_directories(folder.path);
    // Opening for writing empties the file or makes an empty one, and the stream closes it at
    // once.
    const auto cut = [&](const char* file) { std::ofstream{folder.path / file}; };
    cut("account-key");
    const AccountKey key = AccountKey::loadOrMake(folder.path / "account-key");
    // The new key must also have been written down, or the second reading would give another.
    CHECK(AccountKey::loadOrMake(folder.path / "account-key").prove("anna", "x") == key.prove("anna", "x"));
    std::ofstream{folder.path / "account-key"} << "half";
    CHECK_NOTHROW(AccountKey::loadOrMake(folder.path / "account-key"));
    for (const char* file : {"host-certificate.pem", "host-key.pem"}) {
        // Puts both files in order before one is emptied, so each turn has one good file next to
        // an empty one.
        hostTls(folder.path);
        cut(file);
        CHECK_NOTHROW(hostTls(folder.path));
    }
}
