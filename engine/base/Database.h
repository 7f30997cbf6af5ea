#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

namespace engine {

// The file can't be read or written now: a full disk, a failing one, a lock that isn't let go. SQLite may have ended the
// transaction already, so nobody goes on with it.
class DiskError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// One statement on its way: bind the places, step through the rows, read the columns by number.
class Statement {
public:
    explicit Statement(sqlite3_stmt* prepared) : prepared_(prepared) {}
    Statement(Statement&& other) noexcept : prepared_(std::exchange(other.prepared_, nullptr)) {}
    Statement& operator=(Statement&&) = delete;
    ~Statement();

    bool step();  // false after the last row; throws on an error

    template <class T>
    T get(int column) const
    {
        if constexpr (std::is_same_v<T, std::string>)
            return text(column);
        else if constexpr (std::is_floating_point_v<T>)
            return static_cast<T>(real(column));
        else
            return static_cast<T>(integer(column));
    }
    bool isNull(int column) const;

    template <class T>
    void bind(int place, const T& value)
    {
        if constexpr (std::is_convertible_v<const T&, std::string_view>)
            bindText(place, value);
        else if constexpr (std::is_floating_point_v<T>)
            bindReal(place, value);
        else
            bindInteger(place, static_cast<std::int64_t>(value));
    }

private:
    std::int64_t integer(int column) const;
    double real(int column) const;
    std::string text(int column) const;
    void bindInteger(int place, std::int64_t value);
    void bindReal(int place, double value);
    void bindText(int place, std::string_view value);

    sqlite3_stmt* prepared_;
};

// A file of tables. Values go in through places ("?") only, never as part of the SQL.
//
//     for (auto row = db.query("SELECT level FROM building WHERE city = ?", city); row.step();)
//         levels.push_back(row.get<int>(0));
class Database {
public:
    explicit Database(const std::filesystem::path& file);  // ":memory:" for one that nobody keeps
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    template <class... Values>
    Statement query(std::string_view sql, const Values&... values)
    {
        Statement statement = prepare(sql);
        int place = 0;
        (statement.bind(++place, values), ...);
        return statement;
    }

    // The first value of the first row, if there is one:
    //
    //     return db.value<int>("SELECT level FROM building WHERE city = ?", city).value_or(1);
    template <class T, class... Values>
    std::optional<T> value(std::string_view sql, const Values&... values)
    {
        Statement row = query(sql, values...);
        return row.step() ? std::optional<T>{row.template get<T>(0)} : std::nullopt;
    }

    template <class... Values>
    void run(std::string_view sql, const Values&... values)
    {
        Statement statement = query(sql, values...);
        while (statement.step()) {
        }
    }

    void script(const std::string& sql);  // several statements without places, such as a schema
    bool isInTransaction() const;
    int changes() const;  // of rows, since it was opened

    // A whole copy as of this moment, also while others write. The file must not be there yet.
    void copyTo(const std::filesystem::path& file);

private:
    Database() = default;
    Statement prepare(std::string_view sql);

    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    sqlite3* handle_ = nullptr;
    std::unordered_map<std::string, sqlite3_stmt*, Hash, std::equal_to<>> prepared_;
};

// All or nothing: what happened since its beginning is taken back unless commit() was reached.
class Transaction {
public:
    explicit Transaction(Database& database) : database_(&database) { database.run("BEGIN IMMEDIATE"); }
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;
    ~Transaction();

    void commit();

private:
    Database* database_;
};

// A part of a transaction that can be taken back by itself. It is, unless keep() was reached.
class Savepoint {
public:
    explicit Savepoint(Database& database) : database_(&database) { database.run("SAVEPOINT part"); }
    Savepoint(const Savepoint&) = delete;
    Savepoint& operator=(const Savepoint&) = delete;
    ~Savepoint();

    void keep();
    void takeBack();

private:
    Database* database_;
};

} // namespace engine
