// Many players without a window at one host that has a core of its own: how long they wait for answers, and what the host
// needs meanwhile. Others do harm if asked to.
//
//     bench-crowd [PLAYERS] [SECONDS OF PLAY] [flood] [idle=LINES] [nonsense]

#include "app/constant/BuildCate.h"
#include "app/constant/ObjectId.h"
#include "app/constant/globalcmd.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "host/core/Host.h"
#include "host/login/Accounts.h"
#include "net/AccountKey.h"
#include "net/LNetCenter.h"
#include "net/Tcp.h"
#include "proto/BuildPB.pb.h"
#include "proto/LoginPB.pb.h"
#include "proto/ShopPB.pb.h"
#include "proto/StoreHouse.pb.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <sched.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <iostream>
#include <random>

using namespace std::chrono_literals;

namespace {

constexpr int libraries = 12;
constexpr int processes = 4;

void takeCores(bool isHost)
{
    cpu_set_t cores;
    CPU_ZERO(&cores);
    const long count = ::sysconf(_SC_NPROCESSORS_ONLN);
    for (long core = 0; core < count; ++core)
        if ((core == 0) == isHost || count == 1)
            CPU_SET(core, &cores);
    ::sched_setaffinity(0, sizeof cores, &cores);
}

std::string accountOf(int player)
{
    return "player" + std::to_string(player);
}

int zoneOf(int player)
{
    constexpr int openZones = 4;
    return 1 + player % openZones;
}

// Their cities stand already: it is a day like any other, not the first one.
void settle(Host& host, int players, const AccountKey& key)
{
    constexpr int together = 100;
    const std::string owner = *checkProof("", "", key.prove("", ""));
    for (int first = 0; first < players; first += together)
        host.perform(0, [&](Request& request) {
            for (int i = first; i < std::min(first + together, players); ++i) {
                request.db().run("INSERT INTO account (name, key) VALUES (?, ?)", accountOf(i), owner);
                accounts::addRole(request, accountOf(i), zoneOf(i));
            }
        });
}

void runHost(const std::filesystem::path& folder, int players, const AccountKey& key, int tell)
{
    takeCores(true);
    const engine::Scheduler time;
    Host host{folder / "host.db", time};
    settle(host, players, key);
    TcpListener listener{"127.0.0.1", 0, folder};
    const int port = listener.port();
    if (::write(tell, &port, sizeof port) != sizeof port)
        return;
    for (bool hasMore = false; ::getppid() != 1;) {
        listener.wait(hasMore ? 0ms : 20ms);
        for (auto& line : listener.accept())
            host.accept(std::move(line));
        hasMore = host.update();
    }
}

// One player: logs in, loads everything that is owned, then builds, buys or reads every three seconds.
class Player {
public:
    Player(int number, const AccountKey& key, int port, const PipeOpener& opener, const engine::Scheduler& time)
        : number_(number), key_(key), port_(port), time_(time), net_(opener, time), random_(static_cast<unsigned>(number))
    {
        connect();
    }

    bool isIn() const { return loaded_ == libraries; }
    bool isLost() { return net_.getState() != SOCKETCONNECTED; }

    void update(bool plays)
    {
        // Who waits for nothing needs no look, or the players would measure themselves.
        if (plays && awaited_ == 0 && time_.now() < nextOrder_)
            return;
        const SocketState state = net_.getState();
        if (!asked_ && state == SOCKETCONNECTED)
            askIn();
        if (!isIn() && state != SOCKETCONNECTED && state != SOCKETUNDEFINED)
            connect();
        for (int n = net_.getAvailableCmdCount(); n > 0; --n)
            hear(*net_.getCmdForLua());
        if (!plays || time_.now() < nextOrder_)
            return;
        const bool isFirst = nextOrder_ == engine::Duration{};
        nextOrder_ = time_.now() + std::chrono::milliseconds{(isFirst ? 0 : 1000) + random_() % 4000};
        if (!isFirst)
            order();
    }

    void flood() { read(0); }

    std::vector<float> waits;  // ms

private:
    template <class Pb>
    void send(int group, int action, const Pb& record)
    {
        CommandMessage message{group, action};
        message.WritePb(record);
        net_.sendCmdP(message);
    }

    void connect()
    {
        net_.connectHost("127.0.0.1", port_, false);
        asked_ = false;
        loaded_ = 0;
    }

    void askIn()
    {
        asked_ = true;
        NCLogin::LoginPB wish;
        wish.set_accountid(accountOf(number_));
        wish.set_thissvrzoneid(zoneOf(number_));
        wish.set_proof(key_.prove(accountOf(number_), net_.challenge()));
        send(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, wish);
    }

    void hear(CommandMessage message)
    {
        if (message.Action() == awaited_) {
            waits.push_back(std::chrono::duration<float, std::milli>(time_.now() - askedAt_).count());
            awaited_ = 0;
        }
        if (message.Action() == answerOf(CTS_ACTION_LOGIN)) {
            NCLogin::LoginPB answer;
            message.ReadPb(answer);
            if (answer.errorcode() != 0) {
                engine::logError("{} is refused: {}", accountOf(number_), answer.errorcode());
                return net_.close();
            }
            CommandMessage check{CMD_LOW_GAME_PLAYER_CHECK, CTS_ACTION_PLAYER_CHECK_REQUEST};
            check.WriteInt(static_cast<int>(answer.rsprolelist(0).roleid()));
            check.WriteInt(answer.rsprolelist(0).validatekey());
            net_.sendCmdP(check);
        } else if (message.Action() == answerOf(CTS_ACTION_PLAYER_CHECK_REQUEST)) {
            for (int library = 0; library < libraries; ++library)
                read(library);
        } else if (message.Action() == answerOf(CTS_REQUEST_ITEM_STORE_HOUSE)) {
            ++loaded_;
        }
    }

    void read(int library)
    {
        tutorial::StoreHouseMsg wish;
        wish.set_cate(library);
        send(CMD_STORE_HOUSE, CTS_REQUEST_ITEM_STORE_HOUSE, wish);
    }

    void order()
    {
        if (awaited_ != 0)
            return;
        askedAt_ = time_.now();
        switch (random_() % 4) {
        case 0: {
            constexpr int cheapGood = 126600;
            tutorial::ShopPB wish;
            wish.set_shopid(cheapGood);
            wish.set_count(1);
            awaited_ = answerOf(CTS_REQUEST_SHOP_BUY);
            return send(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, wish);
        }
        case 1: {
            awaited_ = answerOf(CTS_REQUEST_ITEM_STORE_HOUSE);
            return read(static_cast<int>(random_() % libraries));
        }
        default: {
            tutorial::BuildingDataPB wish;
            setObjectId(wish.mutable_buildingid(), {Build_Cate::Build_Farm, 1 + static_cast<int>(random_() % 2)});
            awaited_ = answerOf(CTS_UPGRADE_BUILDING);
            return send(CMD_CITY_MODULE, CTS_UPGRADE_BUILDING, wish);
        }
        }
    }

    int number_;
    const AccountKey& key_;
    int port_;
    const engine::Scheduler& time_;
    LNetCenter net_;
    std::mt19937 random_;
    bool asked_ = false;
    int loaded_ = 0;
    int awaited_ = 0;
    engine::Duration askedAt_{};
    engine::Duration nextOrder_{};
};

struct Result {
    int count = 0;  // of waits, which follow
    int lost = 0;
};

void send(int pipe, const void* data, std::size_t size)
{
    for (const char* next = static_cast<const char*>(data); size > 0;) {
        const auto part = ::write(pipe, next, size);
        if (part <= 0)
            ::_exit(1);
        next += part;
        size -= static_cast<std::size_t>(part);
    }
}

bool receive(int pipe, void* data, std::size_t size)
{
    for (char* next = static_cast<char*>(data); size > 0;) {
        const auto part = ::read(pipe, next, size);
        if (part <= 0)
            return false;
        next += part;
        size -= static_cast<std::size_t>(part);
    }
    return true;
}

// Says when all are in, plays when told to, and tells how long each answer took.
void runPlayers(int first, int count, const AccountKey& key, int port, const std::filesystem::path& folder, int told, int tell,
                std::chrono::seconds play)
{
    takeCores(false);
    const engine::Scheduler time;
    const PipeOpener opener = tcpOpener(folder / "known-hosts");
    std::vector<std::unique_ptr<Player>> crowd;
    const auto turn = [&](bool plays) {
        for (const auto& player : crowd)
            player->update(plays);
        ::usleep(500);
    };
    constexpr int together = 50;  // as many as come in at once
    for (int i = 0; i < count; ++i) {
        crowd.push_back(std::make_unique<Player>(first + i, key, port, opener, time));
        const auto isLate = [&] { return std::count_if(crowd.begin(), crowd.end(), [](const auto& p) { return !p->isIn(); }) >= together; };
        while ((i + 1) % together == 0 && isLate())
            turn(false);
    }
    while (!std::all_of(crowd.begin(), crowd.end(), [](const auto& player) { return player->isIn(); }))
        turn(false);
    char signal = 0;
    send(tell, &signal, 1);
    ::fcntl(told, F_SETFL, O_NONBLOCK);
    while (::read(told, &signal, 1) != 1)
        turn(false);

    for (const auto end = time.now() + play; time.now() < end;)
        turn(true);
    std::vector<float> waits;
    Result result;
    for (const auto& player : crowd) {
        waits.insert(waits.end(), player->waits.begin(), player->waits.end());
        result.lost += player->isLost();
    }
    result.count = static_cast<int>(waits.size());
    send(tell, &result, sizeof result);
    send(tell, waits.data(), waits.size() * sizeof(float));
}

int connectFrom(const std::string& address, int port)
{
    const int line = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    ::inet_pton(AF_INET, address.c_str(), &place.sin_addr);
    ::bind(line, reinterpret_cast<const sockaddr*>(&place), sizeof place);
    ::inet_pton(AF_INET, "127.0.0.1", &place.sin_addr);
    place.sin_port = htons(static_cast<std::uint16_t>(port));
    if (::connect(line, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0)
        return line;
    ::close(line);
    return -1;
}

// Asks as fast as the line takes it, and never listens.
void flood(int port)
{
    CommandMessage message{CMD_STORE_HOUSE, CTS_REQUEST_ITEM_STORE_HOUSE};
    std::string many;
    for (int i = 0; i < 1000; ++i)
        many += encodeMessage(message);
    while (true) {
        const int line = connectFrom("127.0.0.2", port);
        const std::string hello = FrameWriter{}.block("").number(0).take(FrameKind::Hello);
        if (::send(line, hello.data(), hello.size(), MSG_NOSIGNAL) > 0)
            while (::send(line, many.data(), many.size(), MSG_NOSIGNAL) > 0) {
            }
        ::close(line);
    }
}

// A player of the game who does the same: he is in, so nobody may simply end him.
void floodAsPlayer(int number, const AccountKey& key, int port, const std::filesystem::path& folder)
{
    const engine::Scheduler time;
    const PipeOpener opener = tcpOpener(folder / "known-hosts");
    while (true) {
        Player player{number, key, port, opener, time};
        while (!player.isIn())
            player.update(false);
        for (int i = 0; !player.isLost(); ++i) {
            player.flood();
            if (i % 1000 == 0)
                ::usleep(100);
        }
    }
}

void hangOn(int port, int count)
{
    std::vector<int> lines(static_cast<std::size_t>(count), -1);
    while (true) {
        for (std::size_t i = 0; i < lines.size(); ++i) {
            char none = 0;
            if (lines[i] >= 0 && (::recv(lines[i], &none, 1, MSG_DONTWAIT) >= 0 || errno != EAGAIN)) {
                ::close(lines[i]);
                lines[i] = -1;
            }
            if (lines[i] < 0)
                lines[i] = connectFrom("127.0.1." + std::to_string(1 + i % 200), port);
        }
        ::usleep(100'000);
    }
}

void talkNonsense(int port)
{
    std::mt19937 random;
    while (true) {
        const int line = connectFrom("127.0.0.3", port);
        std::string bytes(1 + random() % 5000, '\0');
        for (char& letter : bytes)
            letter = static_cast<char>(random());
        if (random() % 2)
            bytes = FrameWriter{}.block("").number(0).take(FrameKind::Hello) + encodeFrame(FrameKind::Message, bytes);
        ::send(line, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        ::close(line);
    }
}

double secondsOfCore(pid_t process)
{
    std::ifstream in{"/proc/" + std::to_string(process) + "/stat"};
    std::string word;
    double ticks = 0;
    for (int i = 1; i <= 15 && in >> word; ++i)
        if (i >= 14)
            ticks += std::stod(word);
    return ticks / static_cast<double>(::sysconf(_SC_CLK_TCK));
}

template <class Work>
pid_t start(Work&& work)
{
    const pid_t process = ::fork();
    if (process == 0) {
        engine::setLogLevel(engine::LogLevel::Error);
        work();
        ::_exit(0);
    }
    return process;
}

} // namespace

int main(int count, char** words)
{
    const int players = count > 1 ? std::atoi(words[1]) : 200;
    const std::chrono::seconds play{count > 2 ? std::atoi(words[2]) : 10};
    const auto folder = std::filesystem::temp_directory_path() / ("realm-crowd-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    const AccountKey key = AccountKey::make();
    int hostTells[2];
    if (::pipe(hostTells) != 0)
        return 1;
    const pid_t host = start([&] { runHost(folder, players + 1, key, hostTells[1]); });
    int port = 0;
    if (!receive(hostTells[0], &port, sizeof port))
        return 1;

    const engine::Scheduler time;
    const engine::Duration begin = time.now();
    const auto seconds = [&](engine::Duration since) { return std::chrono::duration<double>(time.now() - since).count(); };
    std::vector<pid_t> others;
    std::vector<std::pair<int, int>> lines;  // from and to the players
    for (int i = 0; i < processes; ++i) {
        int from[2];
        int to[2];
        if (::pipe(from) != 0 || ::pipe(to) != 0)
            return 1;
        const int first = players * i / processes;
        const int share = players * (i + 1) / processes - first;
        others.push_back(start([&] { runPlayers(first, share, key, port, folder, to[0], from[1], play); }));
        lines.emplace_back(from[0], to[1]);
    }
    char signal = 0;
    for (const auto& [from, to] : lines)
        if (!receive(from, &signal, 1))
            return 1;
    std::cout << players << " players in after " << seconds(begin) << " s\n";

    for (int i = 3; i < count; ++i) {
        const std::string harm = words[i];
        if (harm == "flood") {
            others.push_back(start([&] { flood(port); }));
            others.push_back(start([&] { floodAsPlayer(players, key, port, folder); }));
        } else if (harm.starts_with("idle=")) {
            others.push_back(start([&] { hangOn(port, std::atoi(harm.c_str() + 5)); }));
        } else if (harm == "nonsense") {
            others.push_back(start([&] { talkNonsense(port); }));
        }
    }
    const double used = secondsOfCore(host);
    const engine::Duration played = time.now();
    for (const auto& [from, to] : lines)
        send(to, &signal, 1);
    std::vector<float> waits;
    int lost = 0;
    double load = 0;
    for (const auto& [from, to] : lines) {
        Result result;
        if (!receive(from, &result, sizeof result))
            return 1;
        if (load == 0)
            load = (secondsOfCore(host) - used) / seconds(played);
        const std::size_t before = waits.size();
        waits.resize(before + static_cast<std::size_t>(result.count));
        receive(from, waits.data() + before, static_cast<std::size_t>(result.count) * sizeof(float));
        lost += result.lost;
    }
    for (const pid_t process : others)
        ::kill(process, SIGKILL);
    ::kill(host, SIGKILL);
    rusage usage{};
    ::wait4(host, nullptr, 0, &usage);
    while (::wait(nullptr) > 0) {
    }
    std::filesystem::remove_all(folder);

    std::sort(waits.begin(), waits.end());
    const auto within = [&](double share) { return waits.empty() ? 0 : waits[static_cast<std::size_t>(share * static_cast<double>(waits.size() - 1))]; };
    std::cout << waits.size() << " answers in " << play.count() << " s: half within " << within(0.5) << " ms, 99 of 100 within "
              << within(0.99) << " ms, all within " << within(1) << " ms; " << lost << " players lost; the host used "
              << static_cast<int>(100 * load) << " % of a core and " << usage.ru_maxrss / 1024 << " MB\n";
    return lost == 0 && !waits.empty() ? 0 : 1;
}
