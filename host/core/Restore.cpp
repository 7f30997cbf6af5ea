/*
 * Swaps a world's file for a copy in steps that leave the old world alone until the copy has
 * proved whole. The copy is first written beside the world as `.next` and examined there. Only
 * then is the old world renamed to `.replaced` and the new one to the world's name.
 */
#include "host/core/Restore.h"

#include "engine/base/Database.h"
#include "engine/base/Files.h"
#include "host/core/Host.h"

namespace fs = std::filesystem;

namespace {

// Changes that aren't in the file itself yet.
constexpr auto lastHours = "-wal";

fs::path beside(fs::path world, const char* ending)
{
    // += appends to the file name itself, so "a.db" becomes "a.db-wal"; /= would look inside a
    // folder.
    return world += ending;
}

void removeWorld(const fs::path& world)
{
    for (const char* const part : {"-shm", lastHours, ""})
        fs::remove(beside(world, part));
}

void moveWorld(const fs::path& from, const fs::path& to)
{
    removeWorld(to);
    // SQLite builds this index anew from the -wal file, so it needn't move along.
    fs::remove(beside(from, "-shm"));
    for (const char* const part : {lastHours, ""})
        if (fs::exists(beside(from, part)))
            fs::rename(beside(from, part), beside(to, part));
}

bool isWhole(const fs::path& world)
{
    try {
        engine::Database db{world};
        // SQLite 3.40 looks for values in the wrong place where a key has another order than its table's columns.
        for (auto found = db.query("PRAGMA quick_check"); found.step();)
            if (const auto fault = found.get<std::string>(0); fault != "ok" && !fault.starts_with("NULL value"))
                return false;
        // An empty file passes the check above as a database without tables, so a table that a
        // world must have is looked for too.
        return db.query("SELECT 1 FROM sqlite_master WHERE name = 'player'").step();
    } catch (const std::runtime_error&) {
        return false;
    }
}

} // namespace

fs::path replaced(const fs::path& world)
{
    return beside(world, ".replaced");
}

void restoreWorld(const fs::path& world, const fs::path& copy)
{
    const auto lock = lockWorld(world);
    const fs::path next = beside(world, ".next");
    removeWorld(next);
    // The copy may be replaced(world) itself: it has been read by the time moveWorld() removes
    // that file.
    engine::writeFile(next, engine::readFile(copy));
    if (fs::exists(beside(copy, lastHours)))  // as in the copy of a whole folder
        engine::writeFile(beside(next, lastHours), engine::readFile(beside(copy, lastHours)));
    if (!isWhole(next)) {
        removeWorld(next);
        throw std::runtime_error{copy.string() + " is no whole world, so everything stays as it was"};
    }
    moveWorld(world, replaced(world));
    moveWorld(next, world);
}
