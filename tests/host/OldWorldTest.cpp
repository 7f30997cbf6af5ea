#include "TestHost.h"

#include "app/constant/objectCateID.h"
#include "engine/base/Files.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"

#include <doctest/doctest.h>

#include <unistd.h>

namespace {

int presents = 0;
const Gift present{"a test's present", [](Request&) { ++presents; }};

// A file with a world that an older build left behind.
struct OldWorld {
    OldWorld(const std::string& name, const std::function<void(std::string&)>& change = {})
    {
        std::string sql = engine::readFile(engine::projectFile("tests/host/worlds/" + name));
        if (change)
            change(sql);
        std::filesystem::remove(file);
        engine::Database{file}.script(sql);
    }
    ~OldWorld()
    {
        for (const char* ending : {"", "-wal", "-shm", ".lock"})
            std::filesystem::remove(file.string() + ending);
    }

    void give(const AccountKey& key) const
    {
        engine::Database{file}.run("UPDATE account SET key = ?", *checkProof("anna", "", key.prove("anna", "")));
    }

    std::filesystem::path file = std::filesystem::temp_directory_path() / ("realm-old-" + std::to_string(::getpid()) + ".db");
};

} // namespace

TEST_CASE("a world of an older build opens, and its players get what newcomers get, once")
{
    struct {
        const char* name;
        std::size_t buildings;
        double gold;
    } const worlds[]{{"new.sql", 9, 200}, {"grown.sql", 28, 12480}};
    for (const auto& old : worlds) {
        CAPTURE(old.name);
        const OldWorld world{old.name};
        TestHost host{world.file};
        TestPlayer player{host, "anna"};
        world.give(player.key);
        presents = 0;
        REQUIRE(player.login() == 0);
        CHECK(player.id == 1'000'000);
        CHECK(presents == 1);
        host.host->perform(player.id, [&](Request& request) {
            CHECK(HostCity{request}.buildings().size() == old.buildings);
            CHECK(Goods{request}.ownedCount(objectCateID::GOLD) == old.gold);
            // What it gave before anybody kept count isn't given again.
            CHECK(Goods{request}.ownedCount(objectCateID::ICON) == 1);
        });
        host.restart();
        REQUIRE(player.login() == 0);
        CHECK(presents == 1);
    }
}

TEST_CASE("a table of an older world gets the columns that it lacks, and loses those that would be in the way")
{
    const OldWorld world{"new.sql", [](std::string& sql) {
        const std::string now = "masonsReady INTEGER NOT NULL";
        REQUIRE(sql.find(now) != std::string::npos);
        sql.replace(sql.find(now), now.size(), "masons INTEGER NOT NULL");
        sql += "INSERT INTO fire VALUES (1000000, 1, 2, 3, 4);";
    }};
    TestHost host{world.file};
    host.host->perform(1'000'000, [](Request& request) {
        auto row = request.db().query("SELECT loss, masonsReady FROM fire WHERE player = ?", request.player);
        REQUIRE(row.step());
        CHECK(row.get<int>(0) == 2);
        CHECK(row.get<int>(1) == 0);
    });
    host.host->perform(1, [](Request& request) {
        request.db().run("INSERT INTO fire (player, strength, loss, end, masonsReady) VALUES (1, 1, 1, 1, 1)");
        CHECK(request.db().query("SELECT 1 FROM fire WHERE player = 1").step());
    });
}

TEST_CASE("a world has one host at a time")
{
    const OldWorld world{"new.sql"};
    {
        const auto lock = lockWorld(world.file);
        CHECK_THROWS_AS(lockWorld(world.file), std::runtime_error);
    }
    CHECK(lockWorld(world.file));
    CHECK_FALSE(lockWorld(":memory:"));
}
