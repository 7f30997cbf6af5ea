#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

// A folder with a name that nobody else has, gone with all that was put into it when the test ends.
struct TemporaryFolder {
    explicit TemporaryFolder(const std::filesystem::path& place = std::filesystem::temp_directory_path())
    {
        std::string name = place / "realm-test-XXXXXX";
        if (!::mkdtemp(name.data()))
            throw std::runtime_error("no folder can be made in " + place.string());
        path = name;
    }
    ~TemporaryFolder()
    {
        std::error_code none;
        std::filesystem::remove_all(path, none);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::filesystem::path path;
};
