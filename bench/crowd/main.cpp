// Many players without a window at one host: how long until all are in, and what the host needs meanwhile.
//
//     bench-crowd [PLAYERS] [SECONDS OF PLAY]

#include "app/constant/BuildCate.h"
#include "app/constant/ObjectId.h"
#include "app/constant/globalcmd.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "host/core/Host.h"
#include "net/AccountKey.h"
#include "net/LNetCenter.h"
#include "net/Tcp.h"
#include "proto/BuildPB.pb.h"
#include "proto/LoginPB.pb.h"
#include "proto/StoreHouse.pb.h"

#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <iostream>
#include <random>

using namespace std::chrono_literals;

namespace {

constexpr int libraries = 12;

void runHost(const std::filesystem::path& folder, int tell)
{
    engine::setLogLevel(engine::LogLevel::Error);
    const engine::Scheduler time;
    Host host{folder / "host.db", time};
    TcpListener listener{"127.0.0.1", 0, folder};
    const int port = listener.port();
    if (::write(tell, &port, sizeof port) != sizeof port)
        return;
    while (::getppid() != 1) {
        listener.wait(20ms);
        for (auto& line : listener.accept())
            host.accept(std::move(line));
        host.update();
    }
}

// One player: logs in, loads everything that is owned, then gives orders now and then.
class Player {
public:
    Player(int number, int port, const PipeOpener& opener, const engine::Scheduler& time)
        : account_("player" + std::to_string(number)), net_(opener, time), random_(static_cast<unsigned>(number))
    {
        net_.connectHost("127.0.0.1", port, false);
    }

    bool isIn() const { return loaded_ == libraries; }
    int answers() const { return answers_; }

    void update(engine::Duration now)
    {
        if (!asked_ && net_.getState() == SOCKETCONNECTED)
            askIn();
        for (int n = net_.getAvailableCmdCount(); n > 0; --n)
            hear(*net_.getCmdForLua());
        if (isIn() && now >= nextOrder_) {
            nextOrder_ = now + std::chrono::milliseconds{1000 + random_() % 4000};
            order();
        }
    }

private:
    template <class Pb>
    void send(int group, int action, const Pb& record)
    {
        CommandMessage message{group, action};
        message.WritePb(record);
        net_.sendCmdP(message);
    }

    void askIn()
    {
        asked_ = true;
        NCLogin::LoginPB wish;
        wish.set_accountid(account_);
        wish.set_thissvrzoneid(1);
        wish.set_proof(key_.prove(account_, net_.challenge()));
        send(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, wish);
    }

    void hear(CommandMessage message)
    {
        switch (message.Action()) {
        case STC_ACTION_LOGIN_BACK: {
            NCLogin::LoginPB answer;
            message.ReadPb(answer);
            CommandMessage check{CMD_LOW_GAME_PLAYER_CHECK, CTS_ACTION_PLAYER_CHECK_REQUEST};
            check.WriteInt(static_cast<int>(answer.rsprolelist(0).roleid()));
            check.WriteInt(answer.rsprolelist(0).validatekey());
            net_.sendCmdP(check);
            break;
        }
        case STC_ACTION_PLAYER_CHECK_BACK:
            for (int library = 0; library < libraries; ++library) {
                tutorial::StoreHouseMsg wish;
                wish.set_cate(library);
                send(CMD_STORE_HOUSE, CTS_REQUEST_ITEM_STORE_HOUSE, wish);
            }
            break;
        case STC_REQUEST_ITEM_STORE_HOUSE_BACK: ++loaded_; break;
        case STC_UPGRADE_BUILDING_BACK: ++answers_; break;
        default: break;
        }
    }

    void order()
    {
        tutorial::BuildingDataPB wish;
        setObjectId(wish.mutable_buildingid(), {Build_Cate::Build_Farm, 1 + static_cast<int>(random_() % 2)});
        send(CMD_CITY_MODULE, CTS_UPGRADE_BUILDING, wish);
    }

    std::string account_;
    AccountKey key_ = AccountKey::make();
    LNetCenter net_;
    std::mt19937 random_;
    bool asked_ = false;
    int loaded_ = 0;
    int answers_ = 0;
    engine::Duration nextOrder_{};
};

} // namespace

int main(int count, char** words)
{
    const int players = count > 1 ? std::atoi(words[1]) : 200;
    const std::chrono::seconds play{count > 2 ? std::atoi(words[2]) : 10};
    const auto folder = std::filesystem::temp_directory_path() / ("realm-crowd-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    int tell[2];
    if (::pipe(tell) != 0)
        return 1;
    const pid_t host = ::fork();
    if (host == 0) {
        runHost(folder, tell[1]);
        ::_exit(0);
    }
    int port = 0;
    if (::read(tell[0], &port, sizeof port) != sizeof port)
        return 1;

    const engine::Scheduler time;
    const PipeOpener opener = tcpOpener(folder / "known-hosts");
    std::vector<std::unique_ptr<Player>> crowd;
    const engine::Duration begin = time.now();
    for (int i = 0; i < players; ++i)
        crowd.push_back(std::make_unique<Player>(i, port, opener, time));
    const auto seconds = [&](engine::Duration since) { return std::chrono::duration<double>(time.now() - since).count(); };
    const auto allIn = [&] { return std::all_of(crowd.begin(), crowd.end(), [](const auto& player) { return player->isIn(); }); };
    const auto turn = [&] {
        for (const auto& player : crowd)
            player->update(time.now());
        ::usleep(2000);
    };
    while (!allIn() && seconds(begin) < 60)
        turn();
    std::cout << players << " players in after " << seconds(begin) << " s\n";

    const engine::Duration played = time.now();
    while (time.now() - played < play)
        turn();
    int answers = 0;
    for (const auto& player : crowd)
        answers += player->answers();
    ::kill(host, SIGKILL);
    rusage used{};
    ::wait4(host, nullptr, 0, &used);
    std::cout << answers << " orders answered in " << play.count() << " s; the host used " << used.ru_maxrss / 1024 << " MB and "
              << static_cast<double>(used.ru_utime.tv_sec + used.ru_stime.tv_sec) +
                     static_cast<double>(used.ru_utime.tv_usec + used.ru_stime.tv_usec) / 1e6
              << " s of a core\n";
    std::filesystem::remove_all(folder);
    return allIn() ? 0 : 1;
}
