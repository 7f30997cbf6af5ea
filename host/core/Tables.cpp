/*
 * Brings a world's database up to the schemas that the features declare, in one transaction.
 * Missing columns come first, with an in-memory model showing how the tables look now. Then the
 * schemas run, then a world that records an unknown change is refused, then unrecorded changes
 * run, and last the columns that would block inserts are dropped. The names in world_change are
 * the memory between runs: a recorded change is not run again, and one of those names decides how
 * strict the dropping is.
 */
#include "host/core/Tables.h"

#include "host/core/Feature.h"

#include <algorithm>
#include <fmt/core.h>
#include <vector>

namespace {

const Feature changesMade{"CREATE TABLE IF NOT EXISTS world_change (name TEXT PRIMARY KEY) WITHOUT ROWID;", {}};

constexpr auto ofNewerRealm = "this world was last open in a newer Realm. Update this one to go on in it.";

// Before, any column that a program didn't know was taken for an old one.
constexpr auto columnsAreNamed = "lost columns are named";
const WorldChange namedColumns{columnsAreNamed, ""};

std::vector<std::string> tablesOf(engine::Database& db)
{
    std::vector<std::string> names;
    // SQLite keeps tables of its own under names that begin with sqlite_, and ALTER TABLE must not
    // touch them.
    for (auto row = db.query("SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'"); row.step();)
        names.push_back(row.get<std::string>(0));
    return names;
}

struct Column {
    std::string name, type, byDefault;
    bool isRequired;
};
std::vector<Column> columnsOf(engine::Database& db, const std::string& table)
{
    std::vector<Column> columns;
    // A table that the database doesn't have gives no rows and so an empty list. prepare relies on
    // that for tables that no schema knows.
    auto row = db.query("SELECT name, type, ifnull(dflt_value, ''), \"notnull\" FROM pragma_table_info(?)", table);
    while (row.step())
        columns.push_back({.name = row.get<std::string>(0),
                           .type = row.get<std::string>(1),
                           .byDefault = row.get<std::string>(2),
                           .isRequired = row.get<int>(3) != 0});
    return columns;
}

bool contains(const std::vector<Column>& columns, const std::string& name)
{
    return std::any_of(columns.begin(), columns.end(), [&](const Column& column) { return column.name == name; });
}

void addColumn(engine::Database& db, const std::string& table, const Column& column)
{
    std::string value = column.byDefault;
    // SQLite refuses to add a NOT NULL column without a default, since the old rows need a value.
    // So data BLOB NOT NULL is added with DEFAULT '', and an INTEGER one with DEFAULT 0.
    if (value.empty() && column.isRequired)
        value = column.type == "TEXT" || column.type == "BLOB" ? "''" : "0";
    db.script(fmt::format("ALTER TABLE \"{}\" ADD COLUMN \"{}\" {}{}{}", table, column.name, column.type, column.isRequired ? " NOT NULL" : "",
                          value.empty() ? "" : " DEFAULT " + value));
}

// A column that no schema has any more, but that each new row would have to fill.
bool isInTheWay(const std::vector<Column>& now, const Column& column)
{
    return !contains(now, column.name) && column.isRequired && column.byDefault.empty();
}

bool isLost(const std::string& table, const std::string& column)
{
    return std::ranges::any_of(LostColumn::all(), [&](const LostColumn* lost) { return lost->table == table && lost->name == column; });
}

bool isMade(engine::Database& db, const std::string& change)
{
    return db.query("SELECT 1 FROM world_change WHERE name = ?", change).step();
}

// An older program would do without what a newer one has written, and spoil it.
void checkAge(engine::Database& db)
{
    for (auto row = db.query("SELECT name FROM world_change"); row.step();)
        if (std::ranges::count(WorldChange::all(), row.get<std::string>(0), &WorldChange::name) == 0)
            throw std::runtime_error{ofNewerRealm};
}

} // namespace

// Gives the word after the first CREATE TABLE IF NOT EXISTS, up to a space or a bracket: "forge
// (id INTEGER" gives forge. A schema without that phrase throws.
std::string Feature::firstTable() const
{
    constexpr std::string_view begin = "CREATE TABLE IF NOT EXISTS ";
    const std::size_t found = schema.find(begin);
    if (found == std::string::npos)
        throw std::logic_error{"a feature without a table has a Gift with a name of its own"};
    const std::size_t name = found + begin.size();
    return schema.substr(name, schema.find_first_of(" (", name) - name);
}

void tables::prepare(engine::Database& db)
{
    const std::vector<std::string> before = tablesOf(db);
    // What each table looks like now is asked of a world that has nothing but the schemas.
    std::optional<engine::Database> model;
    // The model stays unset for a new world. The loops that dereference it run over the same list,
    // so they have nothing to do then.
    if (!before.empty()) {
        model.emplace(":memory:");
        for (const Feature* feature : Feature::all())
            model->script(feature->schema);
    }
    engine::Transaction transaction{db};
    // CREATE TABLE IF NOT EXISTS leaves an existing table as it is, so new columns must be added
    // one by one.
    for (const std::string& table : before) {
        const auto columns = columnsOf(db, table);
        for (const Column& column : columnsOf(*model, table))
            if (!contains(columns, column.name))
                addColumn(db, table, column);
    }
    for (const Feature* feature : Feature::all())
        db.script(feature->schema);
    // The schemas must have run by now, since a world may not have had world_change before.
    checkAge(db);
    // Asked before the changes below record that name, so the run that first records it still
    // counts as unnamed.
    const bool namesColumns = isMade(db, columnsAreNamed);

    std::vector<const WorldChange*> changes = WorldChange::all();
    std::sort(changes.begin(), changes.end(), [](const auto* a, const auto* b) { return a->name < b->name; });
    for (const WorldChange* change : changes) {
        if (isMade(db, change->name))
            continue;
        db.script(change->sql);
        db.run("INSERT INTO world_change (name) VALUES (?)", change->name);
    }

    // Dropping waits until the changes have run, so that their SQL can still read the old columns.
    for (const std::string& table : before) {
        const auto now = columnsOf(*model, table);
        for (const Column& column : columnsOf(db, table))
            if (!now.empty() && isInTheWay(now, column)) {
                // Once the name is recorded, a blocking column that isn't listed as lost is taken
                // for a newer program's, and the world is refused rather than cut.
                if (namesColumns && !isLost(table, column.name))
                    throw std::runtime_error{ofNewerRealm};
                db.script(fmt::format("ALTER TABLE \"{}\" DROP COLUMN \"{}\"", table, column.name));
            }
    }
    transaction.commit();
}
