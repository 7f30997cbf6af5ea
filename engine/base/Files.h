#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

// A file that comes with the game: "data/table/L_Build.tsv", "res/layout/login/login.json". The folder is found from the
// program's own place, or given by REALM_HOME.
std::filesystem::path projectFile(std::string_view name);

// Where the player's own files live: preferences, the local world, downloads. REALM_DATA moves it.
std::filesystem::path writableFolder();

std::string readFile(const std::filesystem::path& file);  // throws when it can't be read
// Whole or not at all, also when the power fails halfway.
void writeFile(const std::filesystem::path& file, std::string_view content);

class FileInUse : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Held by one program at a time, as long as it lives. The system lets go when the program ends, however it does.
class FileLock {
public:
    explicit FileLock(const std::filesystem::path& file);  // throws FileInUse when another has it
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

private:
    int handle_;
};

} // namespace engine
