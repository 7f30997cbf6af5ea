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

#include "app/constant/BuildCate.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/globalcmd.h"
#include "app/logic/player/People.h"
#include "bench/crowd/Entry.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/login/Accounts.h"
#include "net/AccountKey.h"
#include "net/LNetCenter.h"
#include "net/Tcp.h"
#include "proto/BuildPB.pb.h"
#include "proto/ChatDataPB.pb.h"
#include "proto/LoginPB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/RankingListPB.pb.h"
#include "proto/ShopPB.pb.h"
#include "proto/StoreHouse.pb.h"
#include "proto/WorldMapPB.pb.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <sched.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>
#include <fmt/core.h>
#include <fstream>
#include <google/protobuf/text_format.h>
#include <iostream>
#include <map>
#include <random>

using namespace std::chrono_literals;
using namespace std::string_view_literals;

namespace {

constexpr int libraries = 12;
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

void runHost(const std::filesystem::path& folder, int players, const AccountKey& key, int port, int tell)
{
    takeCores(true);
    const engine::Scheduler time;
    Host host{folder / "host.db", time};
    if (port == 0)
        settle(host, players, key);
    TcpListener listener{"127.0.0.1", port, folder};
    port = listener.port();
    if (::write(tell, &port, sizeof port) != sizeof port)
        return;
    for (bool hasMore = false; ::getppid() != 1;) {
        listener.wait(hasMore ? 0ms : 20ms);
        for (auto& line : listener.accept())
            host.accept(std::move(line));
        hasMore = host.update();
    }
}

std::unique_ptr<google::protobuf::Message> recordOf(const EntryQuestion& question)
{
    for (const Feature* feature : Feature::all())
        if (const auto handler = feature->answers.find({question.group, question.action}); handler != feature->answers.end())
            return std::unique_ptr<google::protobuf::Message>{
                google::protobuf::MessageFactory::generated_factory()->GetPrototype(handler->second.record)->New()};
    throw std::runtime_error{"nobody answers " + std::to_string(question.action)};
}

CommandMessage messageOf(const EntryQuestion& question, PlayerId player)
{
    CommandMessage message{question.group, question.action, player};
    if (question.record.empty())
        return message;
    std::string text;
    for (const char letter : question.record)
        text += letter == '@' ? std::to_string(player) : std::string{letter};
    const auto record = recordOf(question);
    google::protobuf::TextFormat::ParseFromString(text, record.get());
    message.WritePb(*record);
    return message;
}

template <class Pb>
CommandMessage messageOf(int group, int action, const Pb& record)
{
    CommandMessage message{group, action};
    message.WritePb(record);
    return message;
}

CommandMessage lookAt(int x, int y)
{
    tutorial::MapDataPB wish;
    wish.mutable_point()->set_x(x);
    wish.mutable_point()->set_y(y);
    return messageOf(CMD_WORLD_MAP_MODULE, CTS_REQUEST_MAPDATA, wish);
}

CommandMessage openRanking(int rows)
{
    tutorial::RankingListPB wish;
    wish.set_rankingtype(38);
    wish.set_stop(rows - 1);
    return messageOf(CMD_RANK_MODULE, CTS_REQUEST_RANKING_LIST, wish);
}

CommandMessage openLibrary(int library)
{
    tutorial::StoreHouseMsg wish;
    wish.set_cate(library);
    return messageOf(CMD_STORE_HOUSE, CTS_REQUEST_ITEM_STORE_HOUSE, wish);
}

CommandMessage buy()
{
    constexpr int cheapGood = 126600;
    tutorial::ShopPB wish;
    wish.set_shopid(cheapGood);
    wish.set_count(1);
    return messageOf(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, wish);
}

CommandMessage upgradeFarm(int number)
{
    tutorial::BuildingDataPB wish;
    setObjectId(wish.mutable_buildingid(), {Build_Cate::Build_Farm, number});
    return messageOf(CMD_CITY_MODULE, CTS_UPGRADE_BUILDING, wish);
}

CommandMessage say(const std::string& words)
{
    CommandMessage line{CMD_GAME_CHAT, CTS_USER_CHAT_PB};
    line.WriteByte(ChatType::COUNTRY_CHAT);
    tutorial::ChatDataPB text;
    text.set_messageid(ChatCate::Chat_Text);
    text.set_content(words);
    line.WritePb(text);
    return line;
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

// One player: logs in, asks for what a game asks, then builds, buys or reads every three seconds. Sometimes he looks at the map,
// says something or opens a ranking.
class Player {
public:
    Player(int number, const AccountKey& key, int port, const PipeOpener& opener, const engine::Scheduler& time)
        : number_(number), key_(key), port_(port), time_(time), net_(opener, time), random_(static_cast<unsigned>(number))
    {
        connect();
    }

    bool isIn() const { return isIn_; }
    bool isLost() { return net_.getState() != SOCKETCONNECTED; }

    void update(bool plays)
    {
        // Who waits for nothing needs no look, or the players would measure themselves.
        if (plays && isIn_ && awaited_ == 0 && time_.now() < nextOrder_)
            return;
        const SocketState state = net_.getState();
        if (!asked_ && state == SOCKETCONNECTED)
            askIn();
        if (state != SOCKETCONNECTED && state != SOCKETUNDEFINED && (!isIn_ || comesBack))
            connect();
        for (int n = net_.getAvailableCmdCount(); n > 0; --n)
            hear(*net_.getCmdForLua());
        if (!plays || !isIn_ || time_.now() < nextOrder_)
            return;
        const bool isFirst = nextOrder_ == engine::Duration{};
        nextOrder_ = time_.now() + std::chrono::milliseconds{(isFirst ? 0 : 1000) + random_() % 4000};
        if (!isFirst)
            order();
    }

    void askForAll()
    {
        for (const EntryQuestion& question : entryQuestions)
            net_.sendCmdP(messageOf(question, id_));
    }

    void flood() { net_.sendCmdP(openLibrary(0)); }

    // As much as he can get, and he listens to it.
    void press()
    {
        constexpr int most = 20;
        update(false);
        for (; isIn_ && unanswered_ < most; ++unanswered_) {
            const auto kind = number_ % 3;
            net_.sendCmdP(kind == 0 ? lookAround() : kind == 1 ? openRanking(150) : markRead(5000));
        }
    }

    std::vector<float> waits;  // ms
    bool comesBack = false;    // when he is thrown out of the game

private:
    void connect()
    {
        net_.connectHost("127.0.0.1", port_, false);
        asked_ = false;
        isIn_ = false;
        awaited_ = 0;
        unanswered_ = 0;
    }

    void askIn()
    {
        asked_ = true;
        NCLogin::LoginPB wish;
        wish.set_accountid(accountOf(number_));
        wish.set_thissvrzoneid(zoneOf(number_));
        wish.set_proof(key_.prove(accountOf(number_), net_.challenge()));
        net_.sendCmdP(messageOf(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, wish));
    }

    void hear(CommandMessage message)
    {
        unanswered_ -= unanswered_ > 0;
        const bool isOthersLine = message.Action() == answerOf(CTS_USER_CHAT_PB) && message.body().find(accountOf(number_)) == std::string::npos;
        if (message.Action() == awaited_ && !isOthersLine) {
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
            id_ = answer.rsprolelist(0).roleid();
            CommandMessage check{CMD_LOW_GAME_PLAYER_CHECK, CTS_ACTION_PLAYER_CHECK_REQUEST};
            check.WriteInt(static_cast<int>(id_));
            check.WriteInt(answer.rsprolelist(0).validatekey());
            net_.sendCmdP(check);
        } else if (message.Action() == answerOf(CTS_ACTION_PLAYER_CHECK_REQUEST)) {
            askForAll();
        } else if (message.Action() == answerOf(std::end(entryQuestions)[-1].action)) {
            isIn_ = true;
        }
    }

    // Where people live.
    CommandMessage lookAround() { return lookAt(150 + static_cast<int>(random_() % 51), 45 + static_cast<int>(random_() % 51)); }

    static CommandMessage markRead(int letters)
    {
        tutorial::MailList wish;
        while (wish.mail_size() < letters)
            wish.add_mail()->set_mailid(1);
        return messageOf(CMD_GAME_MAIL, CTS_MAIL_MAKE_MAIL_AS_READ, wish);
    }

    CommandMessage nextOrder()
    {
        const auto chance = random_() % 100;
        if (chance < 5)
            return lookAround();
        if (chance == 5)
            return say("I am " + accountOf(number_) + ", hello!");
        if (chance == 6)
            return openRanking(50);
        switch (random_() % 4) {
        case 0: return buy();
        case 1: return openLibrary(static_cast<int>(random_() % libraries));
        default: return upgradeFarm(1 + static_cast<int>(random_() % 2));
        }
    }

    void order()
    {
        if (awaited_ != 0)
            return;
        askedAt_ = time_.now();
        const CommandMessage wish = nextOrder();
        awaited_ = answerOf(wish.Action());
        net_.sendCmdP(wish);
    }

    int number_;
    const AccountKey& key_;
    int port_;
    const engine::Scheduler& time_;
    LNetCenter net_;
    std::mt19937 random_;
    PlayerId id_ = 0;
    bool asked_ = false;
    bool isIn_ = false;
    int awaited_ = 0;
    int unanswered_ = 0;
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

void tellWaits(const std::vector<std::unique_ptr<Player>>& crowd, int tell)
{
    std::vector<float> waits;
    Result result;
    for (const auto& player : crowd) {
        waits.insert(waits.end(), player->waits.begin(), player->waits.end());
        result.lost += player->isLost();
        player->waits.clear();
    }
    result.count = static_cast<int>(waits.size());
    send(tell, &result, sizeof result);
    send(tell, waits.data(), waits.size() * sizeof(float));
}

// Says when all are in, plays when told to, and tells how long each answer took; then the same after a restart.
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
    tellWaits(crowd, tell);

    while (::read(told, &signal, 1) != 1)
        turn(true);
    for (const auto& player : crowd)
        player->comesBack = true;
    const auto isDone = [&] { return std::ranges::all_of(crowd, [](const auto& player) { return player->isIn() && !player->isLost(); }); };
    for (const auto begin = time.now(); time.now() - begin < 1s || (!isDone() && time.now() - begin < longestEntry);)
        turn(true);
    tellWaits(crowd, tell);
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

void pressAsPlayers(int first, int count, const AccountKey& key, int port, const std::filesystem::path& folder)
{
    const engine::Scheduler time;
    const PipeOpener opener = tcpOpener(folder / "known-hosts");
    std::vector<std::unique_ptr<Player>> greedy;
    for (int i = 0; i < count; ++i)
        greedy.push_back(std::make_unique<Player>(first + i, key, port, opener, time));
    for (;; ::usleep(500))
        for (const auto& player : greedy)
            player->press();
}

void askAnewInTurn(int first, int count, const AccountKey& key, int port, const std::filesystem::path& folder)
{
    const engine::Scheduler time;
    const PipeOpener opener = tcpOpener(folder / "known-hosts");
    std::vector<std::unique_ptr<Player>> awake;
    engine::Duration next{};
    for (std::size_t who = 0;; ::usleep(500)) {
        for (const auto& player : awake)
            player->update(false);
        if (time.now() < next)
            continue;
        next = time.now() + 100ms;
        if (awake.size() < static_cast<std::size_t>(count))  // whoever comes asks for everything, too
            awake.push_back(std::make_unique<Player>(first + static_cast<int>(awake.size()), key, port, opener, time));
        else
            awake[who++ % awake.size()]->askForAll();
    }
}

// With a beginning, if there is one, they look like players who are about to say something.
void hangOn(int port, int count, const std::string& beginning = {})
{
    std::vector<int> lines(static_cast<std::size_t>(count), -1);
    while (true) {
        for (std::size_t i = 0; i < lines.size(); ++i) {
            char none = 0;
            if (lines[i] >= 0 && (::recv(lines[i], &none, 1, MSG_DONTWAIT) >= 0 || errno != EAGAIN)) {
                ::close(lines[i]);
                lines[i] = -1;
            }
            if (lines[i] >= 0)
                continue;
            lines[i] = connectFrom("127.0.1." + std::to_string(1 + i % 200), port);
            if (!beginning.empty())
                ::send(lines[i], beginning.data(), beginning.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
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
    constexpr int ofMidnight = 100, mostGreedy = 200;
    const int flooder = players, firstOfMidnight = flooder + 1, firstGreedy = firstOfMidnight + ofMidnight;
    const auto folder = std::filesystem::temp_directory_path() / ("realm-crowd-" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    const AccountKey key = AccountKey::make();
    if (count > 2 && words[2] == "costs"sv) {
        tellCosts(folder, players, key);
        std::filesystem::remove_all(folder);
        return 0;
    }
    int hostTells[2];
    if (::pipe(hostTells) != 0)
        return 1;
    int port = 0;
    const auto startHost = [&] { return start([&] { runHost(folder, firstGreedy + mostGreedy, key, port, hostTells[1]); }); };
    pid_t host = startHost();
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

    bool restarts = false;
    for (int i = 3; i < count; ++i) {
        const std::string harm = words[i];
        const int number = std::atoi(harm.c_str() + std::min(harm.size(), harm.find('=') + 1));
        if (harm == "flood") {
            others.push_back(start([&] { flood(port); }));
            others.push_back(start([&] { floodAsPlayer(flooder, key, port, folder); }));
        } else if (harm.starts_with("idle=")) {
            others.push_back(start([&] { hangOn(port, number); }));
        } else if (harm.starts_with("drip=")) {
            const std::string message = encodeFrame(FrameKind::Message, std::string(4000, 'x'));
            const std::string hello = FrameWriter{}.block("").number(0).take(FrameKind::Hello);
            others.push_back(start([&] { hangOn(port, number, hello + message.substr(0, message.size() - 1)); }));
        } else if (harm == "nonsense") {
            others.push_back(start([&] { talkNonsense(port); }));
        } else if (harm.starts_with("greedy=")) {
            others.push_back(start([&] { pressAsPlayers(firstGreedy, std::min(number, mostGreedy), key, port, folder); }));
        } else if (harm == "midnight") {
            others.push_back(start([&] { askAnewInTurn(firstOfMidnight, ofMidnight, key, port, folder); }));
        } else if (harm == "restart") {
            restarts = true;
        }
    }

    bool isFine = true;
    const auto watch = [&](const char* what) {
        const double used = secondsOfCore(host);
        const engine::Duration played = time.now();
        for (const auto& [from, to] : lines)
            send(to, &signal, 1);
        std::vector<float> waits;
        int lost = 0;
        double load = 0, took = 0;
        for (const auto& [from, to] : lines) {
            Result result;
            if (!receive(from, &result, sizeof result))
                ::exit(1);
            if (load == 0)
                load = (secondsOfCore(host) - used) / seconds(played);
            took = seconds(played);
            const std::size_t before = waits.size();
            waits.resize(before + static_cast<std::size_t>(result.count));
            receive(from, waits.data() + before, static_cast<std::size_t>(result.count) * sizeof(float));
            lost += result.lost;
        }
        std::sort(waits.begin(), waits.end());
        const auto within = [&](double share) {
            return waits.empty() ? 0 : waits[static_cast<std::size_t>(share * static_cast<double>(waits.size() - 1))];
        };
        std::cout << what << waits.size() << " answers in " << took << " s: half within " << within(0.5) << " ms, 99 of 100 within " << within(0.99)
                  << " ms, all within " << within(1) << " ms; " << lost << " players lost; the host used " << static_cast<int>(100 * load)
                  << " % of a core\n";
        isFine &= lost == 0 && !waits.empty();
    };
    const auto endHost = [&] {
        ::kill(host, SIGKILL);
        rusage usage{};
        ::wait4(host, nullptr, 0, &usage);
        std::cout << "it had " << usage.ru_maxrss / 1024 << " MB\n";
    };
    watch("");
    if (restarts) {
        endHost();
        host = startHost();
        if (!receive(hostTells[0], &port, sizeof port))
            return 1;
        watch("until all are in again: ");
    }
    for (const pid_t process : others)
        ::kill(process, SIGKILL);
    endHost();
    while (::wait(nullptr) > 0) {
    }
    std::filesystem::remove_all(folder);
    return isFine ? 0 : 1;
}
