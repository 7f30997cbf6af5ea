/*
 * Drives the game from lines of text. Each line is read, its first word is looked up in a table,
 * and the handler found there takes its own arguments from the rest of the line. Handlers share
 * one Control and report failure by throwing, which becomes an "error" answer while the loop goes
 * on. After a handler succeeds, a little game time passes before "ok" is printed, so whatever a
 * handler prints stands before its answer.
 */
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

#include <algorithm>
#include <cstdio>
#include <iostream>
#include <sstream>
#include <string_view>
#include <thread>
#include <vector>

#include <fmt/format.h>
#include <poll.h>
#include <unistd.h>

namespace {

using namespace std::chrono_literals;

// With a host of its own the game's time stands still between the commands. A host elsewhere has the time of its own clock.
void wait(double seconds)
{
    engine::Scheduler& scheduler = engine::scheduler();
    const auto span = std::chrono::duration_cast<engine::Duration>(std::chrono::duration<double>(seconds));
    if (scheduler.clock().isVirtual()) {
        scheduler.advance(span);
    } else {
        // The end is fixed before the first pass, so slow updates don't add up to a longer wait.
        // The sleep keeps the loop from filling a processor core.
        for (const engine::Duration end = scheduler.now() + span; scheduler.now() < end; std::this_thread::sleep_for(5ms))
            scheduler.update();
    }
    engine::screen().endFrame();
}

// The next command. A host elsewhere gives up whoever stays silent, so that game goes on while its player thinks.
bool readCommand(std::string& line)
{
    pollfd input{STDIN_FILENO, POLLIN, 0};
    // A poll result of 0 means 5 ms of silence, and the game gets an update. Input, its end or an
    // error all leave the loop, and getline then decides: at the end of input it fails, which ends
    // the play.
    while (!engine::scheduler().clock().isVirtual() && poll(&input, 1, 5) == 0)
        engine::scheduler().update();
    return static_cast<bool>(std::getline(std::cin, line));
}

// A missing word and one that doesn't fit T end in the same exception, which obey turns into an
// "error" line.
template <class T>
T read(std::istream& words)
{
    T value;
    if (!(words >> value))
        throw std::invalid_argument("something is missing; help lists the commands");
    return value;
}

// Leading blanks go, inner ones stay, so a text or file name may hold spaces. With nothing left
// the result is empty, which open takes as a wish for the list.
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

// The game in the hands of whoever gives the commands.
struct Control {
    engine::App& app;
    Session& session;
    engine::Play play{engine::screen()};
    bool isOver = false;
    bool isHidden = false;     // behind another program
    engine::Listener mending;  // of the line that was cut
};

engine::Vec2 readPlace(std::istream& words)
{
    const auto x = read<float>(words);
    return {x, read<float>(words)};
}

// Returns at once; the line is mended when the scheduler reaches the time. On a virtual clock only
// later commands bring that nearer: after "cut 10" and its own 0.05 s, another 9.95 s must be
// played.
void cutLine(Control& control, double seconds)
{
    control.session.cutLine(true);
    const auto time = std::chrono::duration_cast<engine::Duration>(std::chrono::duration<double>(seconds));
    control.mending = engine::scheduler().after(time, [&control] { control.session.cutLine(false); });
}

void stayInBackground(Control& control, double seconds)
{
    // Set before the callbacks and kept through the wait, because the DesktopPush made in
    // playByCommands asks this flag whether the game is hidden.
    control.isHidden = true;
    sdkmodule::initPushData();
    sdkmodule::enterBackgroundCallBack();
    engine::speaker().pause(true);
    wait(seconds);
    engine::speaker().pause(false);
    control.isHidden = false;
    sdkmodule::enterForegroundCallBack();
}

void openSeason(std::istream& words)
{
    const auto season = static_cast<Season>(read<int>(words));
    // SECONDS may be left out: the failed read isn't checked, and 0 is passed on.
    double seconds = 0;
    words >> seconds;
    calendar::openNow(season, std::chrono::duration_cast<HostTime>(std::chrono::duration<double>(seconds)));
}

// Declared ahead because the table calls it, while its body needs the finished table.
void help();

// The text in takes is only shown by help; run does its own parsing. As run is a plain function
// pointer, handlers can't capture and get all their state through Control.
struct Command {
    std::string_view name, takes, does;
    void (*run)(Control&, std::istream& words);
};

const std::vector<Command> commands{
    {"help", "", "this list", [](Control&, std::istream&) { help(); }},
    {"tree", "", "everything that is shown", [](Control& control, std::istream&) { std::cout << control.play.tree(); }},
    {"tap", "NAME", "a name of the tree, outer ones first: row_41004/btn_buy",
     [](Control& control, std::istream& words) { control.play.tap(read<std::string>(words)); }},
    {"touch", "X Y", "taps a place, measured from the upper left",
     [](Control& control, std::istream& words) { control.play.tapAt(readPlace(words)); }},
    {"type", "NAME TEXT", "writes into a field",
     [](Control& control, std::istream& words) {
         // Read in a statement of its own: C++ doesn't fix the order in which call arguments are
         // evaluated, so TEXT could be taken before NAME.
         const auto name = read<std::string>(words);
         control.play.type(name, readRest(words));
     }},
    {"drag", "NAME X Y", "so far to the right and down",
     [](Control& control, std::istream& words) {
         const auto name = read<std::string>(words);
         control.play.drag(name, readPlace(words));
     }},
    {"zoom", "NAME FACTOR", "as two fingers do",
     [](Control& control, std::istream& words) {
         const auto name = read<std::string>(words);
         control.play.zoom(name, read<float>(words));
     }},
    {"back", "", "the back key", [](Control& control, std::istream&) { control.play.back(); }},
    {"open", "NAME", "a listed screen or window, from anywhere; \"open\" alone tells their names",
     [](Control&, std::istream& words) { open(readRest(words)); }},
    {"check", "", "what looks wrong on the screen: texts that are cut or overlap, missing pictures",
     [](Control&, std::istream&) {
         // Complaints are output, not failure: the command still answers "ok".
         for (const std::string& complaint : engine::inspect(engine::screen()))
             std::cout << complaint << '\n';
     }},
    {"wait", "SECONDS", "of the game's time", [](Control&, std::istream& words) { wait(read<double>(words)); }},
    {"cut", "SECONDS", "the line to the host, from now on", [](Control& control, std::istream& words) { cutLine(control, read<double>(words)); }},
    {"background", "SECONDS", "as if another program covered the game; says what the desktop would be told",
     [](Control& control, std::istream& words) { stayInBackground(control, read<double>(words)); }},
    {"restart-host", "", "", [](Control& control, std::istream&) { control.session.restartHost(); }},
    {"give", "OBJECT COUNT", "gold (342), an item... from the host of one's own",
     [](Control& control, std::istream& words) {
         const int object = read<int>(words);
         control.session.give(object, read<double>(words));
     }},
    {"season", "NUMBER [SECONDS]", "of the calendar (Season in host/event/Calendar.h), out of its time, and for how long",
     [](Control&, std::istream& words) { openSeason(words); }},
    {"shot", "FILE.png", "a picture of the screen",
     [](Control& control, std::istream& words) {
         if (!control.app.savePicture(readRest(words)))
             throw std::runtime_error("there is no picture");
     }},
    {"height", "UNITS", "of the screen, 1136 at first; it is always 640 wide",
     [](Control&, std::istream& words) { engine::screen().resize({engine::Screen::designSize.width, read<float>(words)}); }},
    {"quit", "", "", [](Control& control, std::istream&) { control.isOver = true; }},
};

void help()
{
    // The inner format joins name and arguments, the outer pads them to 24 columns. The longest,
    // "season NUMBER [SECONDS]", has 23; a longer one would push its description out of line.
    for (const Command& command : commands)
        std::cout << fmt::format("{:<24} {}\n", fmt::format("{} {}", command.name, command.takes), command.does);
}

void obey(Control& control, const std::string& line)
{
    std::istringstream words(line);
    std::string name;
    // A blank line gets no answer and lets no time pass.
    if (!(words >> name))
        return;
    try {
        const auto command = std::ranges::find(commands, name, &Command::name);
        if (command == commands.end())
            throw std::invalid_argument("no such command; help lists them");
        // If this throws, the wait below is skipped, so a failed command adds no 0.05 s.
        command->run(control, words);
        wait(0.05);  // what the command began is to be seen with the next one
        // The flush matters when output goes to a pipe: whoever waits for the answer would
        // otherwise not get it yet.
        std::cout << "ok " << line << std::endl;
    } catch (const std::exception& error) {
        std::cout << "error " << error.what() << std::endl;
    }
}

} // namespace

void playByCommands(engine::App& app, Session& session)
{
    Control control{app, session};
    // Declared after control, whose flag it reads, so it is destroyed first.
    DesktopPush push{[&control] { return control.isHidden; }, [](const std::string& text) { std::cout << "notification " << text << '\n'; }};
    useNativePush(&push);
    // It reaches std::cin too, which by default reads through stdin, and has to come before the
    // first read.
    std::setvbuf(stdin, nullptr, _IONBF, 0);  // what has been read ahead would not be seen by readCommand
    // isOver is tested first, so after "quit" has been answered no further line is waited for.
    for (std::string line; !control.isOver && readCommand(line);)
        obey(control, line);
    // The registered pointer leads to a local object, so it is withdrawn before that object goes.
    useNativePush(nullptr);
}
