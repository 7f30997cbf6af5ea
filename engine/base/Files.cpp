/*
 * Finds the folders for the game's files and the player's, reads and replaces whole files, and
 * holds a lock file. Both folder searches ask the environment first. projectFile() searches once
 * and keeps the result, whereas writableFolder() looks again, and creates the folder if need be,
 * at each call.
 */
#include "engine/base/Files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <system_error>

namespace engine {

namespace fs = std::filesystem;

namespace {

fs::path findHome()
{
    if (const char* given = std::getenv("REALM_HOME"))
        return given;
    // Climbs from the program's own folder: /opt/realm/bin/realm tries /opt/realm/bin, then
    // /opt/realm. The root itself isn't tried.
    for (fs::path folder = fs::read_symlink("/proc/self/exe").parent_path(); folder != folder.root_path(); folder = folder.parent_path())
        if (fs::exists(folder / "data" / "table") || fs::exists(folder / "res" / "layout"))
            return folder;
    return fs::current_path();
}

// Who starts the game by a service or another user's shell may have no HOME.
fs::path userFolder()
{
    if (const char* given = std::getenv("HOME"); given && *given)
        return given;
    const passwd* const user = ::getpwuid(::getuid());
    return user ? user->pw_dir : ".";
}

fs::path findWritable()
{
    if (const char* given = std::getenv("REALM_DATA"))
        return given;
    if (const char* given = std::getenv("XDG_DATA_HOME"); given && *given)
        return fs::path{given} / "realm";
    return userFolder() / ".local" / "share" / "realm";
}

} // namespace

fs::path projectFile(std::string_view name)
{
    static const fs::path home = findHome();
    return home / name;
}

fs::path writableFolder()
{
    const fs::path folder = findWritable();
    std::error_code error;
    fs::create_directories(folder, error);
    if (error)
        throw std::runtime_error("nothing can be kept in " + folder.string() + " (" + error.message() + "): name another folder in REALM_DATA");
    return folder;
}

std::string readFile(const fs::path& file)
{
    std::ifstream in{file, std::ios::binary};
    if (!in)
        throw std::runtime_error("can't read " + file.string());
    std::ostringstream content;
    content << in.rdbuf();
    return std::move(content).str();
}

FileLock::FileLock(const fs::path& file) : handle_(::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600))
{
    if (handle_ < 0)
        throw std::runtime_error("can't write " + file.string() + " (" + std::generic_category().message(errno) + ")");
    // Fails at once instead of waiting for another holder. The throw below leaves the constructor,
    // so no destructor will run and the handle is closed by hand.
    if (::flock(handle_, LOCK_EX | LOCK_NB) == 0)
        return;
    ::close(handle_);
    throw FileInUse("another program uses " + file.string());
}

FileLock::~FileLock()
{
    ::close(handle_);
}

void writeFile(const fs::path& file, std::string_view content)
{
    fs::path draft = file;
    // The draft lies beside the target, so that the rename stays within one file system and
    // replaces the old file in one step.
    draft += ".new";
    const int handle = ::open(draft.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    bool written = handle >= 0;
    while (written && !content.empty()) {
        // This may take less than it was given: if 4 of 10 bytes are written, the loop goes on
        // with the other 6.
        const ssize_t part = ::write(handle, content.data(), content.size());
        written = part > 0;
        if (written)
            content.remove_prefix(static_cast<std::size_t>(part));
    }
    // This comes before the rename, else a power failure could leave the file's name on content
    // that never reached the disk.
    written = written && ::fsync(handle) == 0;
    if (handle >= 0)
        ::close(handle);
    if (!written) {
        std::error_code ignored;
        fs::remove(draft, ignored);  // a full disk needs the room
        throw std::runtime_error("can't write " + file.string());
    }
    fs::rename(draft, file);
}

} // namespace engine
