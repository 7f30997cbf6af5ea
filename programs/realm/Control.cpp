#include "programs/realm/Control.h"

#include "app/controllers/base/ScreenList.h"
#include "app/models/platform/sdkmodule.h"
#include "engine/App.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Inspect.h"
#include "engine/node/Play.h"
#include "engine/sound/Speaker.h"
#include "host/event/Calendar.h"
#include "native/DesktopPush.h"
#include "programs/realm/Session.h"

#include <cstdio>
#include <functional>
#include <iostream>
#include <map>
#include <sstream>
#include <thread>

#include <poll.h>
#include <unistd.h>

namespace {

using namespace std::chrono_literals;

constexpr const char* usage = R"(tree                 everything that is shown
tap NAME             a name of the tree, outer ones first: row_41004/btn_buy
touch X Y            taps a place, measured from the upper left
type NAME TEXT
drag NAME X Y
zoom NAME FACTOR
back                 the back key
open NAME            a listed screen or window, from anywhere; "open" alone tells their names
check                what looks wrong on the screen: texts that are cut or overlap, missing pictures
wait SECONDS         of the game's time
cut SECONDS          the line to the host, from now on
background SECONDS   as if another program covered the game; says what the desktop would be told
restart-host
give OBJECT COUNT    gold (342), an item... from the host of one's own
season NUMBER [SECONDS]  of the calendar (Season in host/event/Calendar.h), out of its time, and for how long
shot FILE.png
height UNITS         of the screen, 1136 at first; it is always 640 wide
quit
)";

// With a host of its own the game's time stands still between the commands. A host elsewhere has the time of its own clock.
void wait(double seconds)
{
    engine::Scheduler& scheduler = engine::scheduler();
    const auto span = std::chrono::duration_cast<engine::Duration>(std::chrono::duration<double>(seconds));
    if (scheduler.clock().isVirtual()) {
        scheduler.advance(span);
    } else {
        for (const engine::Duration end = scheduler.now() + span; scheduler.now() < end; std::this_thread::sleep_for(5ms))
            scheduler.update();
    }
    engine::screen().endFrame();
}

// The next command. A host elsewhere gives up whoever stays silent, so that game goes on while its player thinks.
bool readCommand(std::string& line)
{
    pollfd input{STDIN_FILENO, POLLIN, 0};
    while (!engine::scheduler().clock().isVirtual() && poll(&input, 1, 5) == 0)
        engine::scheduler().update();
    return static_cast<bool>(std::getline(std::cin, line));
}

template <class T>
T read(std::istream& words)
{
    T value;
    if (!(words >> value))
        throw std::invalid_argument("something is missing; help lists the commands");
    return value;
}

std::string readRest(std::istream& words)
{
    std::string rest;
    std::getline(words >> std::ws, rest);
    return rest;
}

void open(const std::string& name)
{
    if (!name.empty() && !screenList().has(name))
        throw engine::PlayError("there is no screen " + name);
    if (!name.empty())
        return functionCommon::openListed(name);
    for (const std::string& known : screenList().names())
        std::cout << known << '\n';
}

} // namespace

void playByCommands(engine::App& app, Session& session)
{
    engine::Play play{engine::screen()};
    bool isOver = false;
    engine::Listener mending;
    bool isHidden = false;
    DesktopPush push{[&] { return isHidden; }, [](const std::string& text) { std::cout << "notification " << text << '\n'; }};
    useNativePush(&push);
    const std::map<std::string, std::function<void(std::istream&)>> commands{
        {"help", [](std::istream&) { std::cout << usage; }},
        {"tree", [&](std::istream&) { std::cout << play.tree(); }},
        {"tap", [&](std::istream& words) { play.tap(read<std::string>(words)); }},
        {"touch",
         [&](std::istream& words) {
             const auto x = read<float>(words);
             play.tapAt({x, read<float>(words)});
         }},
        {"type",
         [&](std::istream& words) {
             const auto name = read<std::string>(words);
             play.type(name, readRest(words));
         }},
        {"drag",
         [&](std::istream& words) {
             const auto name = read<std::string>(words);
             const auto x = read<float>(words);
             play.drag(name, {x, read<float>(words)});
         }},
        {"zoom",
         [&](std::istream& words) {
             const auto name = read<std::string>(words);
             play.zoom(name, read<float>(words));
         }},
        {"back", [&](std::istream&) { play.back(); }},
        {"open", [](std::istream& words) { open(readRest(words)); }},
        {"check",
         [](std::istream&) {
             for (const std::string& complaint : engine::inspect(engine::screen()))
                 std::cout << complaint << '\n';
         }},
        {"wait", [](std::istream& words) { wait(read<double>(words)); }},
        {"cut",
         [&](std::istream& words) {
             const std::chrono::duration<double> time{read<double>(words)};
             session.cutLine(true);
             mending = engine::scheduler().after(std::chrono::duration_cast<engine::Duration>(time), [&] { session.cutLine(false); });
         }},
        {"background",
         [&](std::istream& words) {
             isHidden = true;
             sdkmodule::initPushData();
             sdkmodule::enterBackgroundCallBack();
             engine::speaker().pause(true);
             wait(read<double>(words));
             engine::speaker().pause(false);
             isHidden = false;
             sdkmodule::enterForegroundCallBack();
         }},
        {"restart-host", [&](std::istream&) { session.restartHost(); }},
        {"give",
         [&](std::istream& words) {
             const int object = read<int>(words);
             session.give(object, read<double>(words));
         }},
        {"season",
         [](std::istream& words) {
             const auto season = static_cast<Season>(read<int>(words));
             double seconds = 0;
             words >> seconds;
             calendar::openNow(season, std::chrono::duration_cast<HostTime>(std::chrono::duration<double>(seconds)));
         }},
        {"shot",
         [&](std::istream& words) {
             if (!app.savePicture(readRest(words)))
                 throw std::runtime_error("there is no picture");
         }},
        {"height", [](std::istream& words) { engine::screen().resize({engine::Screen::designSize.width, read<float>(words)}); }},
        {"quit", [&](std::istream&) { isOver = true; }},
    };

    std::setvbuf(stdin, nullptr, _IONBF, 0);  // what has been read ahead would not be seen by readCommand
    for (std::string line; !isOver && readCommand(line);) {
        std::istringstream words(line);
        std::string name;
        if (!(words >> name))
            continue;
        try {
            const auto command = commands.find(name);
            if (command == commands.end())
                throw std::invalid_argument("no such command; help lists them");
            command->second(words);
            wait(0.05);  // what the command began is to be seen with the next one
            std::cout << "ok " << line << std::endl;
        } catch (const std::exception& error) {
            std::cout << "error " << error.what() << std::endl;
        }
    }
    useNativePush(nullptr);
}
