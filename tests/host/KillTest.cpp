/*
 * Kills a host process again and again while a client buys from it, and checks the database
 * afterwards. The test makes one world, closes it and copies it for up to eight worker processes,
 * each of which runs killOften() on its own copy. In a round Victim forks a host, Client logs in
 * and sends purchases over TCP, the host is killed, and look() counts gold and goods directly in
 * the database. A failed check() throws, the worker ends with exit code 1, and the parent sees
 * that in waitpid.
 */
#include "TestHost.h"

#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "net/AccountKey.h"
#include "net/LNetCenter.h"
#include "net/Tcp.h"
#include "proto/LoginPB.pb.h"
#include "proto/ShopPB.pb.h"
#include "tests/TemporaryFolder.h"

#include <doctest/doctest.h>

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <random>

using namespace std::chrono_literals;

namespace {

// The shop is asked for the good, the database counts the item, and one costs 15 gold: the sums in
// killOften() need all three to belong together.
constexpr int good = 126600;
constexpr int item = 102019;
constexpr std::int64_t price = 15;

// Each attacker is a process of its own, where the test's own checks don't reach.
void check(bool isTrue, const std::string& what)
{
    if (!isTrue)
        throw std::runtime_error{what};
}

// A host in a process of its own, which can be killed like any other.
class Victim {
public:
    explicit Victim(const std::filesystem::path& folder) : folder_(folder) {}
    // Also runs when a check throws, so that no host outlives its round.
    ~Victim() { kill(); }

    int start()
    {
        int portOf[2];
        check(::pipe(portOf) == 0, "no pipe");
        process_ = ::fork();
        if (process_ == 0) {
            run(portOf[1]);
            ::_exit(0);
        }
        int port = 0;
        // Waits for the child to write its port, which it does after it has begun to listen, so a
        // client can connect as soon as start() returns.
        check(::read(portOf[0], &port, sizeof port) == sizeof port, "the host doesn't start");
        ::close(portOf[0]);
        ::close(portOf[1]);
        return port;
    }

    // Returns when the process is really gone, so that it can't write to the database any more
    // when that is looked at.
    void kill()
    {
        // 0 means that no host is running. Without this test the second call, from the destructor,
        // would signal the worker's own process group.
        if (process_ <= 0)
            return;
        ::kill(process_, SIGKILL);
        ::waitpid(process_, nullptr, 0);
        process_ = 0;
    }

private:
    void run(int tell) const
    {
        const engine::Scheduler time;
        Host host{folder_ / "host.db", time};
        TcpListener listener{"127.0.0.1", 0, folder_};
        const int port = listener.port();
        if (::write(tell, &port, sizeof port) != sizeof port)
            return;
        for (bool hasMore = false;;) {
            listener.wait(hasMore ? 0ms : 5ms);
            for (auto& line : listener.accept())
                host.accept(std::move(line));
            hasMore = host.update();
        }
    }

    std::filesystem::path folder_;
    pid_t process_ = 0;
};

// Somebody who buys and buys. The host may be gone at any moment.
class Client {
public:
    Client(const std::filesystem::path& folder, int port) : net_(tcpOpener(folder / "known-hosts"), time_)
    {
        net_.connectHost("127.0.0.1", port, false);
        while (net_.getState() == SOCKETUNDEFINED)
            ::usleep(100);
    }

    // False means that the host went away first or that the second answer was empty. A refused
    // first request throws instead.
    bool login(const AccountKey& key)
    {
        NCLogin::LoginPB wish;
        wish.set_accountid("anna");
        wish.set_thissvrzoneid(1);
        wish.set_proof(key.prove("anna", net_.challenge()));
        send(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, wish);
        auto message = waitFor(answerOf(CTS_ACTION_LOGIN));
        if (!message)
            return false;
        NCLogin::LoginPB answer;
        message->ReadPb(answer);
        check(answer.errorcode() == 0, "the login is refused");
        CommandMessage request{CMD_LOW_GAME_PLAYER_CHECK, CTS_ACTION_PLAYER_CHECK_REQUEST};
        request.WriteInt(static_cast<int>(answer.rsprolelist(0).roleid()));
        request.WriteInt(answer.rsprolelist(0).validatekey());
        net_.sendCmdP(request);
        message = waitFor(answerOf(CTS_ACTION_PLAYER_CHECK_REQUEST));
        return message && !message->AtEnd();
    }

    // Waits for no answer, so that many purchases can still be under way when the kill comes.
    void buy()
    {
        tutorial::ShopPB wish;
        wish.set_shopid(good);
        wish.set_count(1);
        send(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, wish);
    }

    int takeReceipts()
    {
        int receipts = 0;
        // Takes what has already arrived and doesn't wait for more; messages that aren't receipts
        // are dropped.
        for (int n = net_.getAvailableCmdCount(); n > 0; --n) {
            CommandMessage message = *net_.getCmdForLua();
            if (message.Action() != answerOf(CTS_REQUEST_SHOP_BUY))
                continue;
            tutorial::ShopPB answer;
            message.ReadPb(answer);
            check(answer.err() == 0, "a purchase is refused");
            ++receipts;
        }
        return receipts;
    }

private:
    template <class Pb>
    void send(int group, int action, const Pb& record)
    {
        CommandMessage message{group, action};
        message.WritePb(record);
        net_.sendCmdP(message);
    }

    std::optional<CommandMessage> waitFor(int action)
    {
        while (true) {
            // What arrived before the connection ended is still read; only then does the wait end
            // with nothing.
            if (net_.getAvailableCmdCount() == 0 && net_.getState() != SOCKETCONNECTED)
                return std::nullopt;
            while (auto message = net_.getCmdForLua())
                if (message->Action() == action)
                    return message;
            ::usleep(100);
        }
    }

    engine::Scheduler time_;
    LNetCenter net_;
};

struct Purse {
    std::int64_t gold = 0;
    std::int64_t goods = 0;
};
Purse look(engine::Database& world)
{
    const auto count = [&](int object) {
        auto row = world.query("SELECT ifnull(sum(count), 0) FROM item WHERE object = ?", object);
        row.step();
        return row.get<std::int64_t>(0);
    };
    return {count(objectCateID::GOLD), count(item)};
}

void killOften(const std::filesystem::path& folder, const AccountKey& key, int kills, unsigned seed)
{
    // Opened anew for each look and closed right after it, so that the worker holds no database
    // open while a host runs.
    const auto openWorld = [&] { return std::make_unique<engine::Database>(folder / "host.db"); };
    Purse before = look(*openWorld());

    std::mt19937 random{seed};
    for (int i = 0; i < kills; ++i) {
        Victim host{folder};
        Client client{folder, host.start()};
        int sent = 0;
        int confirmed = 0;
        // Now and then it comes before anything was bought.
        if (i % 10 != 0 && client.login(key)) {
            for (; sent < 100; ++sent)
                client.buy();
            const auto end = std::chrono::steady_clock::now() + std::chrono::microseconds{random() % 15'000};
            while (std::chrono::steady_clock::now() < end)
                confirmed += client.takeReceipts();
        }
        host.kill();
        // Receipts that had arrived but weren't read when the host died count as well: it had
        // already sent them.
        confirmed += client.takeReceipts();

        const Purse now = look(*openWorld());
        const auto bought = now.goods - before.goods;
        // Three purchases take 45 gold and add three goods worth 45, so the sum stays the same.
        // Half a purchase would change it.
        check(now.gold + price * now.goods == before.gold + price * before.goods, "gold and goods don't add up");
        // 100 sent, 40 done and 37 confirmed is fine. 41 confirmed would mean that one was lost,
        // 101 done that one was done twice.
        check(confirmed <= bought && bought <= sent, fmt::format("{} confirmed, {} done, {} sent", confirmed, bought, sent));
        before = now;
    }
}

} // namespace

TEST_CASE("a host that is killed at any moment has kept what it confirmed, and has done nothing twice")
{
    const char* const wanted = std::getenv("REALM_KILLS");
    const int kills = wanted ? std::atoi(wanted) : 40;
    // 40 kills on eight processes make five rounds each, the first of them without a login.
    const int processes = std::min(8, kills);
    // Memory is enough: a kill takes nothing away that the system has already been given.
    const TemporaryFolder folder{std::filesystem::exists("/dev/shm") ? "/dev/shm" : std::filesystem::temp_directory_path()};
    // Outlives the block below, whose end closes the host before the workers are forked and copy
    // the database.
    AccountKey key;
    {
        // Here, so that all the others find the tables read.
        TestHost host{folder.path / "host.db"};
        TestPlayer player{host, "anna"};
        REQUIRE(player.login() == 0);
        key = player.key;
        host.host->perform(player.id, [](Request& request) {
            Goods{request}.change(objectCateID::GOLD, 1e9);
            // The others live in the real time, for which everything here was due long ago.
            request.db().run("DELETE FROM due");
        });
    }
    std::vector<pid_t> workers;
    for (int i = 0; i < processes; ++i) {
        const pid_t worker = ::fork();
        if (worker == 0) {
            engine::setLogLevel(engine::LogLevel::Error);
            try {
                const auto own = folder.path / std::to_string(i);
                std::filesystem::create_directories(own);
                std::filesystem::copy_file(folder.path / "host.db", own / "host.db");
                killOften(own, key, kills / processes, static_cast<unsigned>(i));
            } catch (const std::exception& fault) {
                engine::logError("{}", fault.what());
                ::_exit(1);
            }
            ::_exit(0);
        }
        workers.push_back(worker);
    }
    for (const pid_t worker : workers) {
        int result = 0;
        ::waitpid(worker, &result, 0);
        // 0 stands only for a normal end with exit code 0, so a worker that dies by a signal shows
        // up here too.
        CHECK(result == 0);
    }
}
