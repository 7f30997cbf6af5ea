// Many players without a window at one host that has a core of its own: how long they wait for answers, and what the host
// needs meanwhile. Others do harm if asked to.
//
//     bench-crowd [PLAYERS] [SECONDS OF PLAY] [HARM]...
//     bench-crowd PLAYERS costs       what each question of an entry costs the host, the dearest first; nobody plays
//
//     flood           two ask without end and never listen, one of them as a player
//     idle=LINES      so many lines say nothing
//     drip=LINES      so many begin a message and never end it
//     nonsense        one talks nonsense
//     greedy=PLAYERS  so many more ask for maps, rankings and the longest lists as often as they may
//     midnight        ten players a second ask for everything anew, as the host lets them
//     restart         the host is killed at the end and starts again: until when are all in, and how long do those wait?

#include "app/logic/player/People.h"
#include "bench/crowd/Harm.h"
#include "bench/crowd/Player.h"
#include "bench/crowd/Process.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "host/core/Host.h"
#include "host/login/Accounts.h"
#include "net/AccountKey.h"
#include "net/Tcp.h"

#include <sched.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <fmt/core.h>
#include <fstream>
#include <iostream>
#include <map>

using namespace std::chrono_literals;
using namespace std::string_view_literals;

namespace {

constexpr int processes = 4;
constexpr auto longestEntry = 120s;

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

void runHost(const std::filesystem::path& folder, int players, const AccountKey& key, int port, int line)
{
    takeCores(true);
    const engine::Scheduler time;
    Host host{folder / "host.db", time};
    if (port == 0)
        settle(host, players, key);
    TcpListener listener{"127.0.0.1", port, folder};
    port = listener.port();
    send(line, &port, sizeof port);
    for (bool hasMore = false;;) {
        listener.wait(hasMore ? 0ms : 20ms);
        for (auto& guest : listener.accept())
            host.accept(std::move(guest));
        hasMore = host.update();
    }
}

void tellCosts(const std::filesystem::path& folder, int players, const AccountKey& key)
{
    const engine::Scheduler time;
    Host host{folder / "host.db", time};
    settle(host, players, key);
    const auto costOf = [&](const std::function<CommandMessage(PlayerId)>& question) {
        constexpr int askers = 100;
        const auto askAll = [&] {
            for (int i = 0; i < askers; ++i)
                host.perform(people::playersOfServer + i * players / 4 / askers, [&](Request& request) {
                    CommandMessage message = question(request.player);
                    const Handler* const handler = host.handlerOf(message);
                    Request asked{request.turn(), request.player, &handler->form};
                    handler->answer(asked, message);
                });
        };
        askAll();  // some things are made when somebody first asks for them
        const int before = host.db().changes();
        const std::clock_t begin = std::clock();
        askAll();
        const double cost = 1000.0 * static_cast<double>(std::clock() - begin) / CLOCKS_PER_SEC / askers;
        return std::pair{cost, host.db().changes() - before >= askers ? " writes" : ""};
    };
    std::multimap<double, std::string, std::greater<>> costs;
    double sum = 0;
    for (const EntryQuestion& question : entryQuestions) {
        const auto [cost, writes] = costOf([&](PlayerId player) { return messageOf(question, player); });
        sum += cost;
        costs.emplace(cost, fmt::format("({}, {}){}", question.group, question.action, writes));
    }
    std::cout << sum << " ms in all\n";
    int shown = 0;
    for (const auto& [cost, question] : costs)
        if (++shown <= 25)
            std::cout << cost << " ms " << question << '\n';
    std::cout << "then\n";
    const std::pair<const char*, CommandMessage> orders[]{
        {"the map", lookAt(175, 70)}, {"a ranking", openRanking(50)}, {"a library", openLibrary(2)},
        {"a purchase", buy()},        {"a line", say("Hello!")},      {"a building", upgradeFarm(1)},
    };
    for (const auto& [name, order] : orders) {
        const auto [cost, writes] = costOf([&same = order](PlayerId) { return same; });
        std::cout << cost << " ms " << name << writes << '\n';
    }
}

struct Result {
    int count = 0;  // of waits, which follow
    int lost = 0;
};

void tellWaits(const std::vector<std::unique_ptr<Player>>& crowd, int line)
{
    std::vector<float> waits;
    Result result;
    for (const auto& player : crowd) {
        waits.insert(waits.end(), player->waits.begin(), player->waits.end());
        result.lost += player->isLost();
        player->waits.clear();
    }
    result.count = static_cast<int>(waits.size());
    send(line, &result, sizeof result);
    send(line, waits.data(), waits.size() * sizeof(float));
}

// Says when all are in, plays when told to, and tells how long each answer took; then the same after a restart.
void runPlayers(int first, int count, const AccountKey& key, int port, const std::filesystem::path& folder, int line, std::chrono::seconds play)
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
    const auto letIn = [&, latest = time.now() + longestEntry] {
        turn(false);
        if (time.now() > latest) {
            engine::logError("Not everybody was in after {} s", longestEntry.count());
            ::_exit(1);
        }
    };
    constexpr int together = 50;  // as many as come in at once
    for (int i = 0; i < count; ++i) {
        crowd.push_back(std::make_unique<Player>(first + i, key, port, opener, time));
        const auto isLate = [&] { return std::count_if(crowd.begin(), crowd.end(), [](const auto& p) { return !p->isIn(); }) >= together; };
        while ((i + 1) % together == 0 && isLate())
            letIn();
    }
    while (!std::all_of(crowd.begin(), crowd.end(), [](const auto& player) { return player->isIn(); }))
        letIn();
    char signal = 0;
    const auto isCalled = [&] { return ::recv(line, &signal, 1, MSG_DONTWAIT) == 1; };
    send(line, &signal, 1);
    while (!isCalled())
        turn(false);

    for (const auto end = time.now() + play; time.now() < end;)
        turn(true);
    tellWaits(crowd, line);

    while (!isCalled())
        turn(true);
    for (const auto& player : crowd)
        player->comesBack = true;
    const auto isDone = [&] { return std::ranges::all_of(crowd, [](const auto& player) { return player->isIn() && !player->isLost(); }); };
    for (const auto begin = time.now(); time.now() - begin < 1s || (!isDone() && time.now() - begin < longestEntry);)
        turn(true);
    tellWaits(crowd, line);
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

// Lets the crowd play, or come back, and tells how long it waited. False: somebody was lost, or nobody was answered.
bool watch(const char* what, pid_t host, const std::vector<int>& lines)
{
    const engine::Scheduler time;
    const double used = secondsOfCore(host);
    const engine::Duration begin = time.now();
    const auto passed = [&] { return std::chrono::duration<double>(time.now() - begin).count(); };
    const char signal = 0;
    for (const int line : lines)
        send(line, &signal, 1);
    std::vector<float> waits;
    int lost = 0;
    double load = 0, took = 0;
    for (const int line : lines) {
        Result result;
        if (!receive(line, &result, sizeof result))
            ::exit(1);
        if (load == 0)
            load = (secondsOfCore(host) - used) / passed();
        took = passed();
        const std::size_t before = waits.size();
        waits.resize(before + static_cast<std::size_t>(result.count));
        receive(line, waits.data() + before, static_cast<std::size_t>(result.count) * sizeof(float));
        lost += result.lost;
    }
    std::sort(waits.begin(), waits.end());
    const auto within = [&](double share) {
        return waits.empty() ? 0 : waits[static_cast<std::size_t>(share * static_cast<double>(waits.size() - 1))];
    };
    std::cout << what << waits.size() << " answers in " << took << " s: half within " << within(0.5) << " ms, 99 of 100 within " << within(0.99)
              << " ms, all within " << within(1) << " ms; " << lost << " players lost; the host used " << static_cast<int>(100 * load)
              << " % of a core\n";
    return lost == 0 && !waits.empty();
}

} // namespace

int main(int count, char** words)
{
    const int players = count > 1 ? std::atoi(words[1]) : 200;
    const std::chrono::seconds play{count > 2 ? std::atoi(words[2]) : 10};
    const auto folder = std::filesystem::temp_directory_path() / ("realm-crowd-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    const AccountKey key = AccountKey::make();
    if (count > 2 && words[2] == "costs"sv) {
        tellCosts(folder, players, key);
        std::filesystem::remove_all(folder);
        return 0;
    }
    int port = 0;
    const auto startHost = [&] {
        const auto [id, line] = start([&](int itsLine) { runHost(folder, players + HarmedHost::accounts, key, port, itsLine); });
        if (!receive(line, &port, sizeof port))
            ::exit(1);
        return id;
    };
    pid_t host = startHost();

    const engine::Scheduler time;
    const engine::Duration begin = time.now();
    std::vector<pid_t> others;
    std::vector<int> lines;  // to the players
    for (int i = 0; i < processes; ++i) {
        const int first = players * i / processes;
        const int share = players * (i + 1) / processes - first;
        const auto [id, line] = start([&](int itsLine) { runPlayers(first, share, key, port, folder, itsLine, play); });
        others.push_back(id);
        lines.push_back(line);
    }
    char signal = 0;
    for (const int line : lines)
        if (!receive(line, &signal, 1))
            return 1;
    std::cout << players << " players in after " << std::chrono::duration<double>(time.now() - begin).count() << " s\n";

    bool restarts = false;
    for (int i = 3; i < count; ++i) {
        restarts |= words[i] == "restart"sv;
        for (const auto& work : harmOf(words[i], {key, port, folder, players}))
            others.push_back(start([&](int) { work(); }).id);
    }

    const auto endHost = [&] {
        ::kill(host, SIGKILL);
        rusage usage{};
        ::wait4(host, nullptr, 0, &usage);
        std::cout << "it had " << usage.ru_maxrss / 1024 << " MB\n";
    };
    bool isFine = watch("", host, lines);
    if (restarts) {
        endHost();
        host = startHost();
        isFine &= watch("until all are in again: ", host, lines);
    }
    for (const pid_t process : others)
        ::kill(process, SIGKILL);
    endHost();
    while (::wait(nullptr) > 0) {
    }
    std::filesystem::remove_all(folder);
    return isFine ? 0 : 1;
}
