#include "engine/base/Database.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sqlite3.h>
#include <unistd.h>

#include <cerrno>
#include <stdexcept>
#include <system_error>

#include "engine/base/DamagedFile.h"
#include "engine/base/Errors.h"

namespace engine {

namespace {

[[noreturn]] void failOnDisk(const std::string& file, sqlite3* handle)
{
    throw DiskError{
        fmt::format("{} can't be written ({}). Is the disk full, or does the file belong to another user?", file, sqlite3_errmsg(handle))};
}

[[noreturn]] void fail(sqlite3* handle)
{
    const char* const file = sqlite3_db_filename(handle, "main");
    switch (sqlite3_errcode(handle) & 0xFF) {
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
        throw DamagedFile{
            fmt::format("{0} is damaged ({1}). With a copy, go back: realm-host --world {0} --restore COPY. Without one, move it away to begin anew.",
                        file ? file : "a table", sqlite3_errmsg(handle))};
    case SQLITE_FULL:
    case SQLITE_IOERR:
    case SQLITE_READONLY:
    case SQLITE_CANTOPEN:
    case SQLITE_BUSY:
    case SQLITE_NOMEM: failOnDisk(file ? file : "a table", handle);
    default: throw std::runtime_error{"database: " + std::string{sqlite3_errmsg(handle)}};
    }
}

void check(int result, sqlite3_stmt* statement)
{
    if (result != SQLITE_OK)
        fail(sqlite3_db_handle(statement));
}

// SQLite would take a lock each time to count its memory, which nobody asks for. It hears that only before its first use.
const int countsNoMemory = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);

} // namespace

Statement::~Statement()
{
    if (prepared_) {
        sqlite3_reset(prepared_);
        sqlite3_clear_bindings(prepared_);
    }
}

bool Statement::step()
{
    const int result = sqlite3_step(prepared_);
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        fail(sqlite3_db_handle(prepared_));
    return result == SQLITE_ROW;
}

bool Statement::isNull(int column) const
{
    return sqlite3_column_type(prepared_, column) == SQLITE_NULL;
}

std::int64_t Statement::integer(int column) const
{
    return sqlite3_column_int64(prepared_, column);
}

double Statement::real(int column) const
{
    return sqlite3_column_double(prepared_, column);
}

std::string Statement::text(int column) const
{
    const void* data = sqlite3_column_blob(prepared_, column);
    return data ? std::string(static_cast<const char*>(data), static_cast<std::size_t>(sqlite3_column_bytes(prepared_, column))) : std::string{};
}

void Statement::bindInteger(int place, std::int64_t value)
{
    check(sqlite3_bind_int64(prepared_, place, value), prepared_);
}

void Statement::bindReal(int place, double value)
{
    check(sqlite3_bind_double(prepared_, place, value), prepared_);
}

void Statement::bindText(int place, std::string_view value)
{
    // As text, since a blob never equals a text; the length is given, so bytes of a message pass unharmed.
    check(sqlite3_bind_text64(prepared_, place, value.data() ? value.data() : "", value.size(), SQLITE_TRANSIENT, SQLITE_UTF8), prepared_);
}

// The constructor without arguments runs first. From then on there is an object, whose destructor closes the handle if this one throws.
Database::Database(const std::filesystem::path& file) : Database()
{
    // One thread at a time uses it, so it needs no locks.
    if (sqlite3_open_v2(file.c_str(), &handle_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr) != SQLITE_OK)
        failOnDisk(file.string(), handle_);
    // Letters and receipts are nobody else's business. The files beside it follow.
    std::error_code ignored;
    std::filesystem::permissions(file, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write, ignored);
    sqlite3_busy_timeout(handle_, 5000);
    // Else each call of a query that may use a partial index plans it anew, since it could depend on the values.
    sqlite3_db_config(handle_, SQLITE_DBCONFIG_ENABLE_QPSG, 1, nullptr);
    // With the log in write-ahead mode and full synchronisation a commit survives a lost process and a lost machine.
    script("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON;");
    // A full world has 50 MB, and what isn't held is read anew each time. Memory is taken only as it is needed.
    script("PRAGMA cache_size = -64000;");
}

Database::~Database()
{
    for (const auto& [sql, statement] : prepared_)
        sqlite3_finalize(statement);
    sqlite3_close(handle_);
}

Statement Database::prepare(std::string_view sql)
{
    const auto known = prepared_.find(sql);
    if (known != prepared_.end() && !sqlite3_stmt_busy(known->second))
        return Statement{known->second};
    if (known != prepared_.end())
        throw std::logic_error("a statement is asked again while its rows are still read: " + std::string{sql});
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v3(handle_, sql.data(), static_cast<int>(sql.size()), SQLITE_PREPARE_PERSISTENT, &statement, nullptr) != SQLITE_OK)
        fail(handle_);
    prepared_.emplace(sql, statement);
    return Statement{statement};
}

void Database::script(const std::string& sql)
{
    if (sqlite3_exec(handle_, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
        fail(handle_);
}

void Database::copyTo(const std::filesystem::path& file)
{
    // Nobody else may read in it while it grows.
    const int handle = ::open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (handle < 0)
        throw std::runtime_error("can't write " + file.string() + " (" + std::generic_category().message(errno) + ")");
    ::close(handle);
    try {
        run("VACUUM INTO ?", file.string());
    } catch (...) {
        std::error_code ignored;
        std::filesystem::remove(file, ignored);
        throw;
    }
}

bool Database::isInTransaction() const
{
    return sqlite3_get_autocommit(handle_) == 0;
}

int Database::changes() const
{
    return sqlite3_total_changes(handle_);
}

Transaction::~Transaction()
{
    if (database_ && database_->isInTransaction())
        guarded([this] { database_->run("ROLLBACK"); });
}

void Transaction::commit()
{
    database_->run("COMMIT");
    database_ = nullptr;
}

Savepoint::~Savepoint()
{
    if (database_)
        guarded([this] { takeBack(); });
}

void Savepoint::keep()
{
    std::exchange(database_, nullptr)->run("RELEASE part");
}

void Savepoint::takeBack()
{
    Database& database = *std::exchange(database_, nullptr);
    if (!database.isInTransaction())
        return;
    database.run("ROLLBACK TO part");
    database.run("RELEASE part");
}

} // namespace engine
