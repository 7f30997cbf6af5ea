#include "app/constant/globalcmd.h"
#include "engine/base/Scheduler.h"
#include "host/core/Host.h"
#include "net/AccountKey.h"
#include "net/LNetCenter.h"
#include "net/Tcp.h"
#include "proto/LoginPB.pb.h"
#include "proto/PushDataPB.pb.h"

#include <doctest/doctest.h>

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <random>

using namespace std::chrono_literals;

namespace {

// A host in a process of its own, which can be killed like any other.
class Victim {
public:
    explicit Victim(const std::filesystem::path& folder) : folder_(folder) {}
    ~Victim() { kill(); }

    int start()
    {
        int portOf[2];
        REQUIRE(::pipe(portOf) == 0);
        process_ = ::fork();
        if (process_ == 0) {
            run(portOf[1]);
            ::_exit(0);
        }
        int port = 0;
        REQUIRE(::read(portOf[0], &port, sizeof port) == sizeof port);
        ::close(portOf[0]);
        ::close(portOf[1]);
        return port;
    }

    void kill()
    {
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
        while (true) {
            listener.wait(5ms);
            for (auto& line : listener.accept())
                host.accept(std::move(line));
            host.update();
        }
    }

    std::filesystem::path folder_;
    pid_t process_ = 0;
};

struct TemporaryFolder {
    std::filesystem::path path = std::filesystem::temp_directory_path() / ("realm-kill-" + std::to_string(::getpid()));
    TemporaryFolder() { std::filesystem::create_directories(path); }
    ~TemporaryFolder() { std::filesystem::remove_all(path); }
};

class Client {
public:
    Client(const std::filesystem::path& folder, int port) : net_(tcpOpener(folder / "known-hosts"), time_)
    {
        net_.connectHost("127.0.0.1", port, false);
        while (net_.getState() == SOCKETUNDEFINED)
            ::usleep(500);
        REQUIRE(net_.getState() == SOCKETCONNECTED);
    }

    void login(const AccountKey& key)
    {
        NCLogin::LoginPB wish;
        wish.set_accountid("anna");
        wish.set_thissvrzoneid(1);
        wish.set_proof(key.prove("anna", net_.challenge()));
        send(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, wish);
        NCLogin::LoginPB answer;
        waitFor(STC_ACTION_LOGIN_BACK)->ReadPb(answer);
        REQUIRE(answer.errorcode() == 0);
        CommandMessage check{CMD_LOW_GAME_PLAYER_CHECK, CTS_ACTION_PLAYER_CHECK_REQUEST};
        check.WriteInt(static_cast<int>(answer.rsprolelist(0).roleid()));
        check.WriteInt(answer.rsprolelist(0).validatekey());
        net_.sendCmdP(check);
        REQUIRE_FALSE(waitFor(STC_ACTION_PLAYER_CHECK_BACK)->AtEnd());
    }

    template <class Pb>
    void send(int group, int action, const Pb& record)
    {
        CommandMessage message{group, action};
        message.WritePb(record);
        net_.sendCmdP(message);
    }

    // Nothing when the host is gone.
    std::optional<CommandMessage> waitFor(int action)
    {
        while (true) {
            if (net_.getAvailableCmdCount() == 0 && net_.getState() != SOCKETCONNECTED)
                return std::nullopt;
            while (auto message = net_.getCmdForLua())
                if (message->Action() == action)
                    return message;
            ::usleep(200);
        }
    }

    std::optional<CommandMessage> next() { return net_.getAvailableCmdCount() ? net_.getCmdForLua() : std::nullopt; }

private:
    engine::Scheduler time_;
    LNetCenter net_;
};

} // namespace

TEST_CASE("a host that is killed has kept everything it confirmed, and has done nothing twice")
{
    const TemporaryFolder folder;
    const AccountKey key = AccountKey::make();
    std::mt19937 random{5};
    int confirmed = 0;
    int sent = 0;
    for (int round = 0; round < 12; ++round) {
        Victim host{folder.path};
        Client client{folder.path, host.start()};
        client.login(key);

        // Each setting is a row of its own: what the host knows afterwards is what it has done.
        tutorial::PushDataList settings;
        client.send(CMD_NOTITY_MODULE, CTS_GET_PUSHDATA, settings);
        client.waitFor(STC_GET_PUSHDATA_BACK)->ReadPb(settings);
        REQUIRE(settings.pushdatalist_size() >= confirmed);
        REQUIRE(settings.pushdatalist_size() <= sent);
        sent = confirmed = settings.pushdatalist_size();

        for (int i = 0; i < 100; ++i) {
            tutorial::PushDataPB setting;
            setting.set_pushtype(++sent);
            client.send(CMD_NOTITY_MODULE, CTS_SET_PUSHDATA, setting);
        }
        const int enough = confirmed + static_cast<int>(random() % 90);
        while (confirmed < enough)
            if (const auto message = client.next())
                confirmed += message->Action() == STC_SET_PUSHDATA_BACK;
        host.kill();
    }
}
