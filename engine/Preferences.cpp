/*
 * Keeps small settings as rows of one SQLite table, a key beside its value, and answers with the
 * caller's fallback where a key has no row. Most reads go through read(), writes through change(),
 * which turns a DiskError into a warning. preferences() opens the file at its first call and hands
 * out the same object until usePreferences() puts another in its place.
 */
#include "engine/Preferences.h"

#include "engine/base/DamagedFile.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

std::unique_ptr<Preferences>& current()
{
    static std::unique_ptr<Preferences> instance;
    return instance;
}

template <class Value>
Value read(Database& database, std::string_view key, Value otherwise)
{
    return database.value<Value>("SELECT value FROM preference WHERE key = ?", key).value_or(otherwise);
}

// Settings are no reason to keep anybody from playing.
std::unique_ptr<Preferences> loadOrMake(const std::filesystem::path& file)
{
    // Only damage leads to a new beginning. Another DiskError, such as a lock that isn't let go,
    // passes on to the caller.
    try {
        return std::make_unique<Preferences>(file);
    } catch (const DamagedFile& error) {
        logWarning("the preferences begin anew, and the old ones are kept beside them: {}", error.what());
    }
    // The failed constructor has closed the database by now. The log has to move along, since
    // SQLite would look for it beside the new file: preferences.db-wal becomes
    // preferences.db.damaged-wal, the name that belongs to preferences.db.damaged.
    for (const char* const ending : {"", "-wal", "-shm"})
        if (const std::string part = file.string() + ending; std::filesystem::exists(part))
            std::filesystem::rename(part, file.string() + ".damaged" + ending);
    return std::make_unique<Preferences>(file);
}

} // namespace

Preferences::Preferences(const std::filesystem::path& file) : database_(file)
{
    database_.script("CREATE TABLE IF NOT EXISTS preference (key TEXT PRIMARY KEY, value) WITHOUT ROWID");
    // A sound file gives the single row "ok", a damaged one a description of what is wrong.
    if (auto state = database_.query("PRAGMA quick_check"); state.step() && state.get<std::string>(0) != "ok")
        throw DamagedFile{file.string() + ": " + state.get<std::string>(0)};
}

std::string Preferences::text(std::string_view key, std::string_view otherwise) const
{
    return read(database_, key, std::string{otherwise});
}

std::int64_t Preferences::integer(std::string_view key, std::int64_t otherwise) const
{
    return read(database_, key, otherwise);
}

double Preferences::number(std::string_view key, double otherwise) const
{
    return read(database_, key, otherwise);
}

bool Preferences::boolean(std::string_view key, bool otherwise) const
{
    return integer(key, otherwise) != 0;
}

bool Preferences::has(std::string_view key) const
{
    return database_.query("SELECT 1 FROM preference WHERE key = ?", key).step();
}

template <class... Values>
void Preferences::change(std::string_view statement, const Values&... values)
{
    try {
        database_.run(statement, values...);
    } catch (const DiskError& error) {
        logWarning("a preference isn't kept: {}", error.what());
    }
}

void Preferences::set(std::string_view key, std::string_view value)
{
    change("INSERT OR REPLACE INTO preference VALUES (?, ?)", key, value);
}

void Preferences::set(std::string_view key, std::int64_t value)
{
    change("INSERT OR REPLACE INTO preference VALUES (?, ?)", key, value);
}

void Preferences::set(std::string_view key, double value)
{
    change("INSERT OR REPLACE INTO preference VALUES (?, ?)", key, value);
}

void Preferences::remove(std::string_view key)
{
    change("DELETE FROM preference WHERE key = ?", key);
}

void Preferences::together(const std::function<void()>& changes)
{
    try {
        Transaction all{database_};
        changes();
        // change() swallows the DiskError, so changes() returns normally even then. A COMMIT
        // without a transaction would throw a plain runtime_error, which the catch below lets
        // through.
        if (database_.isInTransaction())  // a full disk has taken it back already
            all.commit();
    } catch (const DiskError& error) {
        logWarning("preferences aren't kept: {}", error.what());
    }
}

Preferences& preferences()
{
    if (!current())
        current() = loadOrMake(writableFolder() / "preferences.db");
    return *current();
}

void usePreferences(std::unique_ptr<Preferences> replacement)
{
    // Null is allowed: the next preferences() then opens the file again. References to the old
    // object end here.
    current() = std::move(replacement);
}

} // namespace engine
