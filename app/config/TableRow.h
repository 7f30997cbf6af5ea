#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "app/config/PairList.h"

class TableError : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

// One line of data/table/NAME.tsv while it is read. Every cell is asked for by its column and as the type it must have;
// whatever does not fit is refused here, with the table, the line and the column.
// An empty cell is refused too, except by the `...OrNone` forms.
class TableRow {
public:
    int integer(std::string_view column) const;
    std::int64_t longInteger(std::string_view column) const;
    double number(std::string_view column) const;
    std::chrono::seconds seconds(std::string_view column) const;
    std::string text(std::string_view column) const;
    std::vector<int> integers(std::string_view column) const;  // 3 4 5
    PairList pairs(std::string_view column) const;             // 357:180 358:240
    ResultList results(std::string_view column) const;         // 80000:1:50 80001:1:50
    std::vector<double> numbers(std::string_view column) const;  // 0.5 0.7, or in groups 401:0.02:0:0

    std::optional<int> integerOrNone(std::string_view column) const;
    std::optional<double> numberOrNone(std::string_view column) const;
    std::string textOrNone(std::string_view column) const;
    std::vector<int> integersOrNone(std::string_view column) const;
    PairList pairsOrNone(std::string_view column) const;
    ResultList resultsOrNone(std::string_view column) const;
    std::vector<double> numbersOrNone(std::string_view column) const;

    // For a column that only some tables of one kind have, as the tavern's among the buildings.
    bool has(std::string_view column) const;

    [[noreturn]] void refuse(std::string_view column, std::string_view reason) const;

private:
    friend void parseTable(std::string_view, std::string_view, const std::function<void(const TableRow&)>&);

    std::string_view cell(std::string_view column) const;
    std::string_view filledCell(std::string_view column) const;
    std::optional<std::size_t> indexOf(std::string_view column) const;
    template <class Number>
    Number parse(std::string_view column, std::string_view text) const;

    std::string_view table_;
    int line_ = 1;
    std::vector<std::string_view> columns_;
    std::vector<std::string_view> cells_;
    mutable std::size_t next_ = 0;  // columns are nearly always asked for in their order
};

// Calls `each` for every row of data/table/NAME.tsv, in order; or for every row of a text of the same form.
void readTable(std::string_view name, const std::function<void(const TableRow&)>& each);
void parseTable(std::string_view name, std::string_view content, const std::function<void(const TableRow&)>& each);

// Reads these tables into memory, where they stay as they are: a program that runs for months outlives the files that it was
// made with. Throws when one is missing or broken.
void keepTables(const std::vector<std::string>& names);

// The same as a list, for a table that is only walked. Table.h has the one for looking rows up.
template <class Row>
std::vector<Row> readRows(std::string_view name)
{
    std::vector<Row> rows;
    readTable(name, [&rows](const TableRow& row) { rows.push_back(Row::read(row)); });
    return rows;
}
