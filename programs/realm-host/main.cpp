/*
 * Hosts a world for players, or changes, copies or restores one and stops. read turns the command
 * line into Options, in which each change waits as a function that takes a Host. serve then goes
 * one of three ways: it restores a copy, carries out the waiting orders, or locks the world and
 * calls play. play passes what the listener accepts to the host, turn by turn, until a signal sets
 * `stopped`. Bad arguments, unknown servers and players included, end with code 2 and other
 * failures with 1.
 */
#include "app/config/TableRow.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "host/core/Host.h"
#include "host/core/LastHour.h"
#include "host/core/Restore.h"
#include "host/login/Accounts.h"
#include "host/login/Zones.h"
#include "host/player/Players.h"
#include "launcher/Version.h"
#include "net/Tcp.h"
#include "programs/realm-host/Tables.h"

#include <algorithm>
#include <charconv>
#include <csignal>
#include <iostream>

using namespace std::chrono_literals;

namespace {

// Written by the signal handlers and read by the loop in play. This type is one that a handler may
// write to, and volatile makes the loop look again each turn.
volatile std::sig_atomic_t stopped = 0;

constexpr const char* usage = R"(realm-host [OPTION]...
  --world FILE       the world to play in (default: host.db among the player's own files)
  --address ADDRESS  where to listen (default 127.0.0.1; 0.0.0.0 lets others in, and needs --name)
  --name NAME        what clients call this machine (default: the address)
  --port PORT        for the game (default 18081)
  --grown-city       new players have a city that has seen some years
  --play-money       players help themselves to gold

These change the world and stop, also while another realm-host plays in it:
  --maintain ZONE    close a server (1 to 6) for a while; --open ZONE opens it again
  --let-in ACCOUNT   this account gets in all the same
  --block PLAYER     shut a player out; --unblock PLAYER lets him in again
  --add-role PLAYER  give his account one more role on the same server
  --need VERSION     ask older games to update, as 1.1.0; no later one than that of this program

This only reads it, and stops:
  --copy FILE        make a whole copy of the world, also while a realm-host plays in it; copied by other means it may lack the last hours

This puts a copy in the place of a world that nobody plays in, and stops:
  --restore FILE     what was there before stays beside it, with ".replaced" behind its name

  --help, --version
)";

// Whoever has mistyped an option wants to see them all; for other mistakes a line says more.
class UnknownOption : public std::invalid_argument {
    using std::invalid_argument::invalid_argument;
};

// Starts out as a plain game on this machine. A copy or any order turns the run into one that does
// its work and stops.
struct Options {
    std::filesystem::path world = engine::writableFolder() / "host.db";
    std::string address = "127.0.0.1";
    std::string name;
    int port = 18081;
    FirstCity firstCity = FirstCity::New;
    bool playMoney = false;
    std::string copy;  // to be put in the place of the world
    std::vector<std::function<void(Host&)>> orders;
};

template <class Number = int>
Number numberIn(const std::string& text)
{
    Number number{};
    const char* const end = text.data() + text.size();
    // The whole text must be the number: `80x` stops before the end and is refused, as are an
    // empty text and a value too large for the type.
    if (const auto [stop, error] = std::from_chars(text.data(), end, number); error != std::errc{} || stop != end)
        throw std::invalid_argument{"no number: " + text};
    return number;
}

int portIn(const std::string& text)
{
    const int port = numberIn(text);
    // 0 is allowed. With TCP sockets it usually asks the system for a free port, and play takes
    // the port from the listener, not from the options.
    if (port < 0 || port > 65535)
        throw std::invalid_argument{"no port: " + text};
    return port;
}

// Refuses a server that isn't in the world before anything is changed. --maintain and --open both
// come here and differ in isClosed.
void setClosed(Host& host, int zone, bool isClosed)
{
    const auto all = zones::all(host.db());
    if (std::none_of(all.begin(), all.end(), [&](const Zone& known) { return known.id == zone; }))
        throw std::invalid_argument{"there is no server " + std::to_string(zone)};
    zones::setClosed(host.db(), zone, isClosed);
}

// Called when an order runs and not while options are read, since it takes an open world to know
// its players.
void checkPlayer(Host& host, PlayerId player)
{
    if (!players::exists(host.db(), player))
        throw std::invalid_argument{"there is no player " + std::to_string(player)};
}

void addRole(Host& host, PlayerId player)
{
    checkPlayer(host, player);
    PlayerId role = 0;
    // The number of the role is set inside the request, so it is printed only after perform has
    // said that the request was carried out.
    const bool done = host.perform(0, [&](Request& request) {
        role = accounts::addRole(request, accounts::accountOf(host.db(), player), accounts::zoneOf(host.db(), player));
    });
    if (!done)
        throw std::runtime_error{"the new role can't be kept"};
    std::cout << role << '\n';
}

// Games of any channel that has no version of its own go by this one.
void needVersion(Host& host, const std::string& version)
{
    // Digits and dots only, and at least one of them.
    if (version.empty() || version.find_first_not_of("0123456789.") != version.npos)
        throw std::invalid_argument{"no version: " + version};
    // Compared by versionNumbers and not as text, in which 1.10 would come before 1.9. Asking for
    // more than this program's own version is refused.
    if (Launcher::versionNumbers(Launcher::builtVersion) < Launcher::versionNumbers(version))
        throw std::invalid_argument{fmt::format("nobody has {} yet: this is {}", version, Launcher::builtVersion)};
    zones::setVersion(host.db(), zones::anyChannel, 1, version);
}

// An older game would show nothing where a newer one has a lord's answer or a letter, see builtVersion.
void needOwnVersion(Host& host)
{
    // Drops the last part, so 1.1.0 becomes 1.1; without a dot the whole version stays.
    const std::string_view own = Launcher::builtVersion.substr(0, Launcher::builtVersion.rfind('.'));
    // Only ever raises the version asked for. A higher one set earlier with --need stays as it is.
    if (Launcher::versionNumbers(zones::versionOf(host.db(), zones::anyChannel)) < Launcher::versionNumbers(own))
        needVersion(host, std::string{own});
}

// Goes through the words once. Of a repeated setting the last one counts, while orders pile up and
// run in the order in which they were given.
Options read(int count, char** words)
{
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const auto value = [&]() -> std::string {
            if (i + 1 == count)
                throw std::invalid_argument{std::string{word} + " needs a value"};
            // Moves the loop's own index, so the value isn't taken for an option afterwards. It
            // must therefore be called exactly once for an option that has a value.
            return words[++i];
        };
        // Copies the arguments into the function, because it runs in serve, long after the texts
        // read here are gone. Numbers are already converted by then, so a bad one stops the
        // program before any world is opened.
        const auto order = [&](auto change, auto... more) { options.orders.push_back([=](Host& host) { change(host, more...); }); };
        if (word == "--world")
            options.world = value();
        else if (word == "--address")
            options.address = value();
        else if (word == "--name")
            options.name = value();
        else if (word == "--port")
            options.port = portIn(value());
        else if (word == "--web" || word == "--cipher-key")  // as without them: nothing is asked over HTTP any more
            value();
        else if (word == "--first-city")
            options.firstCity = FirstCity::New;
        else if (word == "--grown-city")
            options.firstCity = FirstCity::Grown;
        else if (word == "--play-money")
            options.playMoney = true;
        else if (word == "--maintain" || word == "--open")
            order(setClosed, numberIn(value()), word == "--maintain");
        else if (word == "--let-in")
            order([](Host& host, const std::string& account) { zones::letInAnyway(host.db(), account); }, value());
        else if (word == "--block" || word == "--unblock")
            order(
                [](Host& host, PlayerId player, bool isBlocked) {
                    checkPlayer(host, player);
                    accounts::setBlocked(host.db(), player, isBlocked);
                },
                numberIn<PlayerId>(value()), word == "--block");
        else if (word == "--add-role")
            order(addRole, numberIn<PlayerId>(value()));
        else if (word == "--copy")
            order([](Host& host, const std::string& file) { host.db().copyTo(file); }, value());
        else if (word == "--restore")
            options.copy = value();
        else if (word == "--need")
            order(needVersion, value());
        else
            throw UnknownOption{"unknown: " + std::string{word}};
    }
    // The list of servers would send each client to its own machine.
    if (options.name.empty() && (options.address == "0.0.0.0" || options.address == "::"))
        throw std::invalid_argument{"--address " + options.address + " needs --name: what do others call this machine?"};
    // Comes after the check above, which needs to see that no name was given.
    if (options.name.empty())
        options.name = options.address;
    return options;
}

// Runs until a signal arrives. The version that clients need is settled before the listener is
// made, so the first of them already meets it.
void play(Host& host, const Options& options, const std::filesystem::path& folder)
{
    keepTables(tablesOfThisBuild);
    lastHour::check(host.db(), host.now());
    needOwnVersion(host);
    TcpListener listener{options.address, options.port, folder};
    host.firstCity = options.firstCity;
    host.teaches = options.firstCity == FirstCity::New;
    host.isShared = true;
    host.lordsSpeak = true;
    host.lordsAttack = true;
    host.sellsForPlayMoney = options.playMoney;
    // Clients are told the name, while the listener uses the address; the two differ when the
    // machine is known to others by another name.
    host.address = options.name;
    host.port = listener.port();
    engine::logInfo("the world in {} waits on {}:{}", options.world.string(), options.address, host.port);
    for (bool hasMore = false; !stopped;) {
        // If the host has work left the listener is only looked at; otherwise it may wait up to 20
        // ms, which keeps an idle server from spinning and still lets it notice a signal soon.
        listener.wait(hasMore ? 0ms : 20ms);
        for (auto& line : listener.accept())
            host.accept(std::move(line));
        hasMore = host.update();
    }
}

void serve(const Options& options)
{
    // Done before a Host opens the world, since the file itself is replaced.
    if (!options.copy.empty()) {
        restoreWorld(options.world, options.copy);
        std::cout << options.world.string() << " is as it was in " << options.copy << '\n';
        return;
    }
    // Declared before the host that uses it, so it is destroyed after it.
    const engine::Scheduler time;
    if (!options.orders.empty() && !std::filesystem::exists(options.world))
        throw std::runtime_error{"there is no world in " + options.world.string()};  // a copy of a new one would be no copy
    // Made absolute first, because a bare `host.db` has an empty parent path, which can't be
    // created as a folder.
    const std::filesystem::path folder = std::filesystem::absolute(options.world).parent_path();
    std::filesystem::create_directories(folder);
    // Only a game takes the lock, so orders can work on a world while another realm-host plays in
    // it. It is declared before the host and is therefore let go after the host has closed.
    const auto lock = options.orders.empty() ? lockWorld(options.world) : nullptr;
    Host host{options.world, time};
    // An order that throws keeps the later ones from running.
    for (const auto& order : options.orders)
        order(host);
    if (options.orders.empty())
        play(host, options, folder);
}

} // namespace

int main(int count, char** words)
{
    std::signal(SIGTERM, [](int) { stopped = 1; });
    std::signal(SIGINT, [](int) { stopped = 1; });
    // Looks through the whole line before read does, so --help and --version work even beside a
    // mistyped option.
    const auto has = [&](std::string_view word) { return std::find(words, words + count, word) != words + count; };
    if (has("--help")) {
        std::cout << usage;
        return 0;
    }
    if (has("--version")) {
        std::cout << "realm-host " << Launcher::builtVersion << '\n';
        return 0;
    }
    try {
        serve(read(count, words));
    } catch (const UnknownOption& error) {
        // This handler has to stand before the one for std::invalid_argument, from which
        // UnknownOption derives, or the usage would never be shown.
        std::cerr << usage << '\n' << error.what() << '\n';
        return 2;
    } catch (const std::invalid_argument& error) {
        std::cerr << error.what() << '\n';
        return 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
