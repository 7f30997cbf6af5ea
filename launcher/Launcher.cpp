/*
 * Reads the launcher's lists and settings, compares versions and runs delayed calls. The settings
 * are read from their file once, at the first use, and then live in one map that setSetting
 * changes without writing it back. File lists are checked name by name before anything is handed
 * out. Alerts go on to whichever NativeAlert is in use.
 */
#include "launcher/Launcher.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "native/NativeAlert.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <map>
#include <sstream>

namespace {

// Holds the listener of each waiting call under its own number until its time has come.
std::map<int, engine::Listener> delayed;
int lastDelayed = 0;

// Compares whole parts of the path: "a..b/c" passes, while "a/../b" is refused even though it
// would end inside the folder.
bool staysInFolder(const std::filesystem::path& name)
{
    return !name.empty() && name.is_relative() && std::find(name.begin(), name.end(), "..") == name.end();
}

using Settings = std::map<std::string, std::string>;

Settings readSettings()
{
    Settings settings;
    std::ifstream file(engine::writableFolder() / "settings.txt");
    for (std::string line; std::getline(file, line);)
        if (const auto equals = line.find('='); equals != std::string::npos && line[0] != '#')
            settings[line.substr(0, equals)] = line.substr(equals + 1);
    return settings;
}

Settings& settings()
{
    static Settings all = readSettings();
    return all;
}

} // namespace

std::filesystem::path Launcher::writablePath()
{
    return engine::writableFolder();
}

Launcher::FileList Launcher::doFile(std::string_view name)
{
    FileList list;
    const auto file = engine::projectFile("data/" + std::string{name} + ".txt");
    if (!std::filesystem::exists(file))
        return list;
    std::istringstream lines(engine::readFile(file));
    for (std::string line; std::getline(lines, line);) {
        FileInfo entry;
        // What a line leaves out keeps its default: size 0 and no hash. Words end at white space,
        // so a name can't contain any.
        std::istringstream{line} >> entry.name >> entry.size >> entry.sha256;
        // This has to come first, because it also refuses an empty name, on which back() must not
        // be called. A blank line therefore ends up in the log.
        if (!staysInFolder(entry.name))
            engine::logWarning("{} names a file outside its folder: {}", name, line);
        else if (entry.name.back() == '/')
            list.dirPaths.push_back(entry.name);
        else
            list.fileInfoList.push_back(entry);
    }
    return list;
}

void Launcher::mkDir(const std::filesystem::path& folder)
{
    std::filesystem::create_directories(folder);
}

int Launcher::getAppVersionCode()
{
    return newBaseVersion;
}

bool Launcher::compareVersion(std::string_view installed, std::string_view server)
{
    // Compares number by number, so 1.9 is older than 1.10. Zeros at the end are dropped, so 1.2
    // and 1.2.0 are equal and nothing needs replacing.
    return versionNumbers(installed) < versionNumbers(server);
}

void Launcher::performWithDelayGlobal(std::function<void()> call, double seconds)
{
    const auto delay = std::chrono::duration_cast<engine::Duration>(std::chrono::duration<double>(seconds));
    const int number = ++lastDelayed;
    delayed[number] = engine::scheduler().after(delay, [number, call = std::move(call)] {
        delayed.erase(number);
        call();
    });
}

void Launcher::showAlert(const std::string& title, const std::string& text, const std::vector<std::string>& buttons, std::function<void()> closed)
{
    nativeAlert().show(title, text, buttons, std::move(closed));
}

std::string Launcher::setting(const std::string& name, const std::string& otherwise)
{
    const auto found = settings().find(name);
    // `otherwise` stands in only for a name that isn't set at all; "NAME=" gives an empty value.
    return found == settings().end() ? otherwise : found->second;
}

void Launcher::setSetting(const std::string& name, const std::string& value)
{
    settings()[name] = value;
}
