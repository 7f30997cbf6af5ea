/*
 * Starts hosts on worlds stored as SQL text and checks what becomes of data that outlives a build,
 * a clock or a process. A test may edit the SQL first; it is then run into a fresh database file,
 * a host opens that file and adapts it, and the checks read the tables or log a player in. Several
 * tests open a second connection to the file while the host runs. Where two hosts use one file,
 * the first has to be gone before the second starts, because a world admits one host at a time.
 */
#include "TestHost.h"

#include "app/constant/objectCateID.h"
#include "engine/base/Files.h"
#include "engine/base/VirtualDay.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/LastHour.h"
#include "host/core/Restore.h"
#include "host/hero/Heroes.h"
#include "host/world/Kingdom.h"
#include "host/world/World.h"
#include "tests/TemporaryFolder.h"

#include <doctest/doctest.h>
#include <set>

namespace {

// Global because the gift's callback receives nothing but the request. The test that reads it sets
// it to 0 for each world before the first login.
int presents = 0;
// No test hands this object to a host, so constructing it has to be enough for logins to find it.
const Gift present{"a test's present", [](Request&) { ++presents; }};

// A file with a world that an older build left behind.
struct OldWorld {
    // The change works on the text before a table exists, so it can alter column definitions as
    // well as rows.
    OldWorld(const std::string& name, const std::function<void(std::string&)>& change = {})
    {
        std::string sql = engine::readFile(engine::projectFile("tests/host/worlds/" + name));
        // The default is an empty std::function, and calling that would throw
        // std::bad_function_call.
        if (change)
            change(sql);
        // The connection is a temporary and ends with this statement, before a test starts its
        // host on the file.
        engine::Database{file}.script(sql);
    }

    // Puts the player's fresh key in place of the stored one, so that the login is accepted. The
    // update has no WHERE and changes all accounts of the file, which suits tests where anna alone
    // logs in.
    void give(const AccountKey& key) const
    {
        engine::Database{file}.run("UPDATE account SET key = ?", *checkProof("anna", "", key.prove("anna", "")));
    }

    // Has to stay above file, whose initialiser reads folder.path; members are initialised in the
    // order of their declaration.
    TemporaryFolder folder;
    std::filesystem::path file = folder.path / "world.db";
};

} // namespace

TEST_CASE("a world of an older build opens, and its players get what newcomers get, once")
{
    // The buildings and the gold are those that the SQL files hold, so a change to these files has
    // to be repeated here.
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
        // The number stands in the SQL already. Another one would mean that the login had added a
        // new role.
        CHECK(player.id == 1'000'000);
        CHECK(presents == 1);
        host.host->perform(player.id, [&](Request& request) {
            CHECK(HostCity{request}.buildings().size() == old.buildings);
            CHECK(Goods{request}.ownedCount(objectCateID::GOLD) == old.gold);
            // What it gave before anybody kept count isn't given again.
            CHECK(Goods{request}.ownedCount(objectCateID::ICON) == 1);
        });
        // The counter lives on in the test's process while the host starts anew, so it would reach
        // 2 if the gift were remembered in the host's memory instead of in the world.
        host.restart();
        REQUIRE(player.login() == 0);
        CHECK(presents == 1);
    }
}

TEST_CASE("heroes of an older world keep all that they have learnt")
{
    const OldWorld world("grown.sql", [](std::string& sql) {
        const std::string recruit = "(1000000,10000,1,1,0,0,0,1,0,310,1,0,0)";
        // Without a match the replacement below would throw; this names the cause when the SQL
        // file has changed.
        REQUIRE(sql.find(recruit) != std::string::npos);
        // The values that the checks expect all differ, so mixed up columns would show: 30 becomes
        // lv, 4000 exp, 12 the skill points, 25 pvelv, 700 pveexp, 312 pvelayer and 4 pvestar.
        sql.replace(sql.find(recruit), recruit.size(), "(1000000,10000,1,30,4000,12,0,25,700,312,4,0,0)");
    });
    TestHost host{world.file};
    host.host->perform(1'000'000, [](Request& request) {
        const auto hero = heroes::find(request, {10000, 1});
        REQUIRE(hero);
        const auto& learnt = hero->data.baseproperty();
        CHECK(learnt.lv() == 30);
        CHECK(learnt.exp() == 4000);
        CHECK(hero->data.skilllist().skillpoint() == 12);
        CHECK(learnt.pvelv() == 25);
        CHECK(learnt.pveexp() == 700);
        CHECK(learnt.pvelayer() == 312);
        CHECK(learnt.pvestar() == 4);
    });
}

TEST_CASE("a table of an older world gets the columns that it lacks, and loses those that would be in the way")
{
    const OldWorld world("new.sql", [](std::string& sql) {
        const std::string now = "masonsReady INTEGER NOT NULL";
        REQUIRE(sql.find(now) != std::string::npos);
        // The column is renamed in its place, so the table lacks masonsReady and has a masons that
        // may not be null.
        sql.replace(sql.find(now), now.size(), "masons INTEGER NOT NULL");
        // Without column names the values go by position: loss gets 2 and masons gets 4. After the
        // upgrade loss is still 2, while masonsReady begins at 0 and doesn't inherit the 4.
        sql += "INSERT INTO fire VALUES (1000000, 1, 2, 3, 4);";
    });
    TestHost host{world.file};
    host.host->perform(1'000'000, [](Request& request) {
        auto row = request.db().query("SELECT loss, masonsReady FROM fire WHERE player = ?", request.player);
        REQUIRE(row.step());
        CHECK(row.get<int>(0) == 2);
        CHECK(row.get<int>(1) == 0);
    });
    // This insert doesn't name masons. Had that column stayed, NOT NULL without a default would
    // make the statement fail.
    host.host->perform(1, [](Request& request) {
        request.db().run("INSERT INTO fire (player, strength, loss, end, masonsReady) VALUES (1, 1, 1, 1, 1)");
        CHECK(request.db().query("SELECT 1 FROM fire WHERE player = 1").step());
    });
}

TEST_CASE("cities that fighters of the arena had in older worlds are gone, and their neighbours keep theirs")
{
    const OldWorld world{"new.sql"};
    // The condition is pasted into the SQL as it is, so it has to be fixed text from this test.
    const auto count = [](TestHost& host, const char* which) {
        return host.host->db().value<int>(std::string{"SELECT count(*) FROM ground WHERE "} + which).value_or(0);
    };
    int around = 0, cities = 0;
    {
        TestHost host{world.file};
        host.host->perform(1'000'000, [](Request& request) { world::cityOf(request); });
        around = count(host, "isLocal");
        cities = count(host, "player != 0");
        // Rebuilds the old state by settling twenty fighters, 1900001 to 1900020. The check after
        // it makes sure that this added local ground, or there would be nothing to clear away.
        for (PlayerId fighter = 1'900'001; fighter <= 1'900'020; ++fighter)
            host.host->perform(fighter, [](Request& request) { kingdom::settleNewcomer(request, 1); });
        CHECK(count(host, "isLocal") > around);
        // Forgetting that the change was made lets the next host make it again, this time with
        // cities to remove.
        host.host->db().run("DELETE FROM world_change WHERE name LIKE '%fighters of the arena%'");
    }
    TestHost host{world.file};
    CHECK(count(host, "player != 0") == cities);
    // Cities have to match exactly, local ground may differ by up to 39 in either direction.
    CHECK(std::abs(count(host, "isLocal") - around) < 40);
}

TEST_CASE("lords of an older world differ in power, also from one kingdom to the next")
{
    const OldWorld world("new.sql", [](std::string& sql) {
        // All three start with the same 100000. The third has the number of the first, but a
        // million higher, in another kingdom.
        sql += "INSERT INTO item (player, object, private, count) VALUES (1910001, 345, 0, 100000), (1910002, 345, 0, 100000), (2910001, 345, 0, "
               "100000);";
    });
    TestHost host{world.file};
    std::set<double> powers;
    // The step in the condition moves the row on, so the loop needs no third part. The bound
    // leaves out players such as 1000000.
    for (auto row = host.host->db().query("SELECT count FROM item WHERE object = 345 AND player > 1900000"); row.step();)
        powers.insert(row.get<double>(0));
    // Equal counts would fall together in the set: 3 means that no two of these lords are alike,
    // and that no further lord brings a fourth value.
    CHECK(powers.size() == 3);
}

TEST_CASE("a world of a newer program is left as it is")
{
    const OldWorld world{"new.sql"};
    // This host brings the world up to date and is gone at once, so the refusal below can come
    // from nothing but the change made in between.
    CHECK_NOTHROW(TestHost{world.file});
    const char* change = "";
    // doctest runs the whole test again for each subcase, so each change meets a fresh world.
    SUBCASE("with something that was changed")
    {
        change = "INSERT INTO world_change VALUES ('tomorrow')";
    }
    SUBCASE("with a column that it needs")
    {
        // The unknown column may not be null and has no default, so inserts that don't know of it
        // would fail.
        change = "DROP TABLE guide; CREATE TABLE guide (player INTEGER PRIMARY KEY, tomorrow INTEGER NOT NULL)";
    }
    engine::Database{world.file}.script(change);
    CHECK_THROWS_AS(TestHost{world.file}, std::runtime_error);
}

TEST_CASE("a copy made beside a running host holds all that was confirmed, and opens")
{
    const OldWorld world{"new.sql"};
    const std::filesystem::path copy = world.folder.path / "copy.db";
    TestHost host{world.file};
    TestPlayer player{host, "newcomer"};
    REQUIRE(player.login() == 0);
    engine::Database{world.file}.copyTo(copy);
    {
        TestHost again{copy};
        TestPlayer same{again, "newcomer"};
        // The copied account is bound to the first player's key, and a new TestPlayer has its own.
        same.key = player.key;
        CHECK(same.login() == 0);
        CHECK(same.id == player.id);
    }
    // The target exists by now, and a copy doesn't overwrite it.
    CHECK_THROWS(engine::Database{world.file}.copyTo(copy));
    std::filesystem::resize_file(copy, std::filesystem::file_size(copy) / 2);
    try {
        TestHost broken{copy};
        // FAIL leaves by an exception that isn't a std::exception, so the handler below doesn't
        // swallow it.
        FAIL("a broken world opens");
    } catch (const std::exception& error) {
        CHECK(std::string{error.what()}.find(copy.string()) != std::string::npos);
    }
}

TEST_CASE("a date that jumps by days is not followed until it is right again")
{
    using std::chrono::days, std::chrono::hours;
    SoundDate date;
    const HostTime first = days{20'000};
    // Takes the time that really passed and the error of the date, and gives the answer relative
    // to the first date.
    const auto at = [&](HostTime passed, HostTime off) { return date.at(first + passed + off, passed) - first; };
    CHECK(at(hours{0}, hours{0}) == hours{0});
    // A jump of 3 hours is followed: 1 + 3 = 4. One of 400 days isn't, so the next answers add
    // what passed to the last one, 4 + 1 = 5 and 5 + 1 = 6. When the date is right again it counts
    // at once, even though that means going back to 4.
    CHECK(at(hours{1}, hours{3}) == hours{4});
    CHECK(at(hours{2}, days{400}) == hours{5});
    CHECK(at(hours{3}, days{400}) == hours{6});
    CHECK(at(hours{4}, hours{0}) == hours{4});
    // Date and passed time both move by 90 days, so this is no jump.
    CHECK(at(hours{4} + days{90}, hours{0}) == hours{4} + days{90});  // a long sleep

    SoundDate ofOneGame;  // whose countdowns follow no clock
    constexpr std::chrono::minutes most{1};
    ofOneGame.at(first, hours{0}, most);
    // The date moved by 3 hours while 1 passed. The difference of 2 hours is above the limit of
    // one minute, so only the hour that passed is added.
    CHECK(ofOneGame.at(first + hours{3}, hours{1}, most) == first + hours{1});
}

TEST_CASE("whoever plays while the host's clock is set logs in again, since his countdowns would stay wrong")
{
    TestHost world;
    TestPlayer player{world, "anna"};
    REQUIRE(player.login() == 0);
    world.pass(std::chrono::seconds{2});
    CHECK(world.host->isOnline(player.id));
    // Lives until the end of the test, so the second login happens under the changed clock and has
    // to last there.
    const engine::VirtualDay noon{std::chrono::hours{12}};
    world.pass(std::chrono::seconds{2});
    CHECK_FALSE(world.host->isOnline(player.id));
    CHECK(player.net().getState() == SOCKETDIE);
    REQUIRE(player.login() == 0);
    world.pass(std::chrono::seconds{2});
    CHECK(world.host->isOnline(player.id));
}

TEST_CASE("a host doesn't begin before the last hour of its world")
{
    using std::chrono::days, std::chrono::hours;
    const HostTime last = days{21'000} + std::chrono::minutes{90};
    TestHost world;
    engine::Database& db = world.host->db();
    // Removes what the running host kept itself, so that the checks start without a last hour.
    db.run("DELETE FROM last_hour");
    CHECK_THROWS(lastHour::check(db, hours{1}));  // 1970, in a world that is new
    CHECK_NOTHROW(lastHour::check(db, last));
    lastHour::keep(db, last);
    CHECK_NOTHROW(lastHour::check(db, last - std::chrono::minutes{40}));  // a clock that was put right
    CHECK_NOTHROW(lastHour::check(db, last + days{400}));
    CHECK_THROWS(lastHour::check(db, last - days{1}));
}

TEST_CASE("a world has one host at a time")
{
    const OldWorld world{"new.sql"};
    {
        const auto lock = lockWorld(world.file);
        CHECK_THROWS_AS(lockWorld(world.file), std::runtime_error);
    }
    CHECK(lockWorld(world.file));
    // A world in memory has no file to lock. The result is then empty, and nothing is thrown.
    CHECK_FALSE(lockWorld(":memory:"));
}

TEST_CASE("a killed host's world is as in its copy again, and the copy keeps nothing of what came later")
{
    const OldWorld world{"new.sql"};
    const std::filesystem::path copy = world.folder.path / "copy.db";
    const auto count = [](const std::filesystem::path& file) {
        engine::Database db{file};
        return db.value<int>("SELECT count(*) FROM player").value_or(0);
    };
    const auto died = world.folder.path / "died.db";
    int before = 0;
    {
        TestHost host{world.file};
        // Taken before the five logins, so they are what tells the copy from the world that died.
        engine::Database{world.file}.copyTo(copy);
        before = count(copy);
        for (int i = 0; i < 5; ++i)
            REQUIRE(TestPlayer{host, "later" + std::to_string(i)}.login() == 0);
        // As the files lie after kill -9.
        for (const std::string part : {"", "-wal"})
            std::filesystem::copy_file(world.file.string() + part, died.string() + part);
    }
    // The later players have to be in the write-ahead log, which is why the files are copied while
    // the host still runs: SQLite usually empties the log into the database when the last
    // connection closes.
    REQUIRE(std::filesystem::file_size(died.string() + "-wal") > 0);
    restoreWorld(died, copy);
    // A log left beside the restored file could bring the five players back. They are still found
    // in the world that was put aside.
    CHECK(count(died) == before);
    CHECK(count(replaced(died)) == before + 5);
    {
        TestHost host{died};
        CHECK(TestPlayer{host, "newcomer"}.login() == 0);
    }

    std::filesystem::resize_file(copy, std::filesystem::file_size(copy) / 2);
    CHECK_THROWS_AS(restoreWorld(died, copy), std::runtime_error);
    // A restore that fails leaves the world as it was, with the newcomer who has just joined.
    CHECK(count(died) == before + 1);
    const auto lock = lockWorld(died);
    // The source is whole this time, unlike the halved copy, so the refusal is due to the lock.
    CHECK_THROWS_AS(restoreWorld(died, replaced(died)), std::runtime_error);
}
