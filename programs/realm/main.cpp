#include "app/component/global.h"
#include "app/models/platform/sdkmodule.h"
#include "engine/App.h"
#include "engine/Preferences.h"
#include "engine/base/Database.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "engine/graphics/Window.h"
#include "engine/sound/Speaker.h"
#include "launcher/Launcher.h"
#include "native/DesktopPush.h"
#include "native/NativeLogin.h"
#include "programs/realm/Control.h"
#include "programs/realm/Session.h"

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <optional>
#include <thread>

#include <langinfo.h>
#include <malloc.h>
#include <unistd.h>

namespace {

constexpr const char* usage = R"(realm [OPTION]...
  --control         plays without a display, by commands on standard input
  --grown-city      new players have a city that has seen some years, and nobody teaches them
  --film            with --control: the opening film isn't left out
  --sound           with --control: it is heard, or recorded; time must pass by itself, as it does with --server
  --server ADDRESS  plays at a host elsewhere, as 192.168.1.5 or 192.168.1.5:18081; without it the game has a world of its own
  --help, --version
)";

std::string readAddress(const std::string& address)
{
    const std::size_t colon = address.rfind(':');
    const bool hasPort = std::count(address.begin(), address.end(), ':') == 1;
    const std::string port = hasPort ? address.substr(colon + 1) : "18081";
    const bool isNumber = !port.empty() && port.size() <= 5 && port.find_first_not_of("0123456789") == port.npos;
    if (address.empty() || colon == 0 || !isNumber || std::stoi(port) == 0 || std::stoi(port) > 65535 || address.find('/') != address.npos)
        throw std::invalid_argument("this is no address: " + address);
    return colon == address.npos ? address + ":" + port : address;
}

// Without a language that knows all letters, a desktop passes on none but the English ones.
void takeAllLetters()
{
    if (!std::setlocale(LC_CTYPE, "") || std::string_view{nl_langinfo(CODESET)} != "UTF-8") {
        if (const char* const wanted = std::getenv("LC_ALL"); wanted && *wanted)
            setenv("LC_MESSAGES", wanted, 1);  // the game speaks it, though the system doesn't
        setenv("LC_ALL", "C.UTF-8", 1);
    }
    std::setlocale(LC_CTYPE, "C");
}

Options read(int count, char** words)
{
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        if (word == "--control")
            options.isControl = true;
        else if (word == "--first-city")  // as without it
            options.firstCity = FirstCity::New;
        else if (word == "--grown-city")
            options.firstCity = FirstCity::Grown;
        else if (word == "--film")
            options.hasFilm = true;
        else if (word == "--sound")
            options.hasSound = true;
        else if (word == "--server" && i + 1 == count)
            throw std::invalid_argument("--server needs an address");
        else if (word == "--server")
            options.server = readAddress(words[++i]);
        else
            throw std::invalid_argument("unknown: " + std::string{word});
    }
    return options;
}

// Commands play in a time of their own, which begins on the same morning in every new world. A world that has seen later
// days goes on where it was.
void useVirtualTime()
{
    auto time = std::make_unique<engine::Scheduler>(engine::Clock::Kind::Virtual);
    const auto world = engine::writableFolder() / "world.db";
    if (std::filesystem::exists(world) && std::filesystem::file_size(world) > 0) {
        engine::Database known{world};
        auto newest = known.query("SELECT max(since) FROM resource");
        if (newest.step()) {
            const std::chrono::sys_time<std::chrono::milliseconds> left{std::chrono::milliseconds{newest.get<std::int64_t>(0)}};
            time->advance(std::max<engine::Duration>(left - time->clock().wall(), engine::Duration::zero()));
        }
    }
    engine::useScheduler(std::move(time));
}

std::filesystem::path callFile(const std::string& server)
{
    return engine::writableFolder() / ("come_to_front" + server);
}

// Held by the one window that plays in the world of one's own, or at this server: it would throw a second one out.
std::filesystem::path lockFile(const std::string& server)
{
    return engine::writableFolder() / ((server.empty() ? "world.db" : server) + ".lock");
}

// When this program was built: the system still knows its file when a newer one has taken its place.
std::string ownAge()
{
    return std::to_string(std::filesystem::last_write_time("/proc/self/exe").time_since_epoch().count());
}

bool isFree(const std::string& server)
{
    try {
        const engine::FileLock free{lockFile(server)};
        return true;
    } catch (const engine::FileInUse&) {
        return false;
    } catch (const std::runtime_error&) {  // whoever locks it says why not
        return true;
    }
}

// Whoever starts the game once more wants the window that is open already. If the game has been built anew since, that
// window closes, and this one takes its place. False: nobody has come to the front.
bool callOpenWindow(const std::string& server)
{
    if (isFree(server))
        return false;
    const std::filesystem::path call = callFile(server);
    engine::writeFile(call, ownAge());
    constexpr int patience = 100;
    for (int i = 0; i < patience && !isFree(server); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds{100});
        if (!std::filesystem::exists(call))
            return true;
    }
    std::filesystem::remove(call);
    return false;
}

void answerCall(engine::App& app, const std::filesystem::path& call)
{
    if (!std::filesystem::exists(call))
        return;
    if (engine::readFile(call) != ownAge())
        return app.quit();  // the caller waits until its place is free
    std::filesystem::remove(call);
    app.window().comeToFront();
}

void playInWindow(engine::App& app, const std::filesystem::path& call)
{
    DesktopPush push{[&app] { return app.window().isHidden(); }};
    useNativePush(&push);
    app.window().whenHidden([](bool hidden) {
        if (hidden) {
            sdkmodule::initPushData();
            sdkmodule::enterBackgroundCallBack();
        } else {
            sdkmodule::enterForegroundCallBack();
        }
    });
    const auto calls = engine::scheduler().every(std::chrono::seconds{1}, [&] { answerCall(app, call); });
    app.run();
    useNativePush(nullptr);
}

void play(const Options& options)
{
    std::optional<engine::FileLock> seat;  // in the world of one's own the host takes it
    if (!options.isControl) {
        if (callOpenWindow(options.server))
            return;
        if (!options.server.empty())
            seat.emplace(lockFile(options.server));
    } else {
        engine::setLogLevel(engine::LogLevel::Warning);
        if (options.server.empty())
            useVirtualTime();
    }
    engine::App app{options.isControl ? engine::App::Display::None : engine::App::Display::Window, "Realm", "keep_human"};
    global.mayLoginByItself = !options.isControl;
    nativeLogin().whenExiting([&app] { app.quit(); });
    if (options.isControl && !options.hasFilm)
        engine::preferences().set("hasPlayMovie", "true");
    if (options.hasSound)
        engine::speaker().enable();
    Session session{options};
    if (options.isControl)
        return playByCommands(app, session);
    playInWindow(app, callFile(options.server));
}

} // namespace

int main(int count, char** words)
{
    // Pictures that go would leave holes between small things; blocks of their size go back to the system at once.
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
    const auto has = [&](std::string_view word) { return std::find(words, words + count, word) != words + count; };
    if (has("--help") || has("-h")) {
        std::cout << usage;
        return 0;
    }
    if (has("--version")) {
        std::cout << "realm " << Launcher::gameVersion << '\n';
        return 0;
    }
    takeAllLetters();
    try {
        play(read(count, words));
        return 0;
    } catch (const std::invalid_argument& error) {
        std::cerr << error.what() << '\n' << usage;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        if (!has("--control") && !::isatty(STDERR_FILENO))  // started from a menu: nobody would read it there
            engine::showFault("Realm", error.what());
    }
    return 1;
}
