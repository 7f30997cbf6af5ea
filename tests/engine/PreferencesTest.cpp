/*
 * Checks that values written by one Preferences object are read by the next one on the same file,
 * and that a damaged file or a full disk costs values but doesn't stop the program. Two cases open
 * a file in a folder of their own. The damage case goes through the shared object behind
 * preferences(), which has to be dropped with usePreferences(nullptr) before the spoilt file is
 * read.
 */
#include "engine/Preferences.h"

#include "engine/base/Files.h"
#include "tests/TemporaryFolder.h"

#include <csignal>

#include <sys/resource.h>

using namespace engine;

TEST_CASE("preferences keep each kind of value between two starts")
{
    const TemporaryFolder folder;
    const auto file = folder.path / "preferences.db";
    {
        Preferences before{file};
        before.set("name", "Anna");
        before.set("zoom", 0.906);
        before.set("time", std::int64_t{1} << 40);
        before.set("music", false);
    }
    const Preferences after{file};
    CHECK(after.text("name") == "Anna");
    CHECK(after.number("zoom") == 0.906);
    CHECK(after.integer("time") == std::int64_t{1} << 40);
    // The fallback is true, so only a stored false can pass.
    CHECK_FALSE(after.boolean("music", true));
}

TEST_CASE("damaged preferences are laid aside, and nobody is kept from playing")
{
    const auto file = writableFolder() / "preferences.db";
    // The long value makes the file reach well past 4096 bytes, so that the second variant can
    // leave its beginning whole.
    Preferences{file}.set("name", std::string(100'000, 'a'));
    SUBCASE("from the first letter on")
    {
        writeFile(file, "nonsense, and no end of it");
    }
    SUBCASE("in the middle")
    {
        std::string content = readFile(file);
        std::fill(content.begin() + 4096, content.end(), 'x');
        writeFile(file, content);
    }
    usePreferences(nullptr);
    CHECK(preferences().text("name", "nobody") == "nobody");
    preferences().set("name", "Anna");
    CHECK(preferences().text("name") == "Anna");
    CHECK(std::filesystem::exists(file.string() + ".damaged"));
    usePreferences(nullptr);
}

TEST_CASE("on a full disk a preference is forgotten, and the program goes on")
{
    const TemporaryFolder folder;
    Preferences preferences{folder.path / "preferences.db"};
    preferences.set("zoom", 1);
    // By default this signal ends the process; ignored, it leaves the write to fail with an error.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    ::getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit drops to 0. The hard one stays, or the old limit couldn't be restored.
    const rlimit full{0, before.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &full);
    preferences.set("zoom", 2);
    preferences.remove("zoom");
    ::setrlimit(RLIMIT_FSIZE, &before);
    CHECK(preferences.integer("zoom") == 1);
    preferences.set("zoom", 3);
    CHECK(preferences.integer("zoom") == 3);
}
