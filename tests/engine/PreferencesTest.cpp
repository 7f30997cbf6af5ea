#include "engine/Preferences.h"

#include <filesystem>

using namespace engine;

TEST_CASE("preferences keep each kind of value between two starts")
{
    const auto file = std::filesystem::temp_directory_path() / "realm-preferences-test.db";
    std::filesystem::remove(file);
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
    CHECK_FALSE(after.boolean("music", true));
    std::filesystem::remove(file);
}
