/*
 * Turns tab-separated text into typed values, one row at a time. parseTable cuts the header and
 * each line into views of the text and hands one reused TableRow to the callback, which pulls
 * cells out by column name. Nothing is copied on the way, so a row and its views are good only
 * during that call, while the text lives. Whatever does not fit ends in refuse or in a TableError
 * from parseTable, which stops the whole read. Tables that keepTables has stored are served from
 * memory, others from disk.
 */
#include "app/config/TableRow.h"

#include <charconv>
#include <map>

#include <fmt/format.h>

#include "engine/base/Files.h"

namespace {

// Takes the part up to the next separator off the front of `text`.
std::string_view take(std::string_view& text, char separator)
{
    // Without a separator the whole text is the part and nothing remains, which is what ends the
    // loops that call this.
    const std::size_t end = text.find(separator);
    const std::string_view part = text.substr(0, end);
    text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
    return part;
}

void split(std::string_view line, std::vector<std::string_view>& cells)
{
    cells.clear();
    for (std::size_t begin = 0;;) {
        const std::size_t end = line.find('\t', begin);
        // In the last cell end is npos, and substr cuts the oversized length down to what is left.
        // An empty line still gives one empty cell, so a header never has zero columns.
        cells.push_back(line.substr(begin, end - begin));
        if (end == std::string_view::npos)
            return;
        begin = end + 1;
    }
}

std::string contentOf(std::string_view name)
{
    return engine::readFile(engine::projectFile(fmt::format("data/table/{}.tsv", name)));
}

// Texts by table name, filled by keepTables. std::less<> lets a string_view be looked up without
// building a string.
std::map<std::string, std::string, std::less<>> kept;

} // namespace

void readTable(std::string_view name, const std::function<void(const TableRow&)>& each)
{
    const auto known = kept.find(name);
    parseTable(name, known == kept.end() ? contentOf(name) : known->second, each);
}

void keepTables(const std::vector<std::string>& names)
{
    // The right side of the assignment runs first, so a read that throws leaves no new entry
    // behind. The empty callback checks only that each line has as many cells as the header; the
    // types are checked when a reader asks for them.
    for (const std::string& name : names)
        parseTable(name, kept[name] = contentOf(name), [](const TableRow&) {});
}

void parseTable(std::string_view name, std::string_view rest, const std::function<void(const TableRow&)>& each)
{
    TableRow row;
    row.table_ = name;
    split(take(rest, '\n'), row.columns_);
    while (!rest.empty()) {
        ++row.line_;
        row.next_ = 0;
        split(take(rest, '\n'), row.cells_);
        if (row.cells_.size() != row.columns_.size())
            throw TableError(fmt::format("{}, line {}: {} cells for {} columns", name, row.line_, row.cells_.size(), row.columns_.size()));
        each(row);
    }
}

void TableRow::refuse(std::string_view column, std::string_view reason) const
{
    throw TableError(fmt::format("{}, line {}, column {}: {}", table_, line_, column, reason));
}

std::optional<std::size_t> TableRow::indexOf(std::string_view column) const
{
    for (std::size_t i = 0; i < columns_.size(); ++i) {
        // The search starts behind the column found last and wraps round. With columns A, B, C and
        // B just read, next_ is 2: C is hit at once, while A is found at (2 + 1) % 3 = 0.
        const std::size_t index = (next_ + i) % columns_.size();
        if (columns_[index] == column) {
            next_ = index + 1;
            return index;
        }
    }
    return std::nullopt;
}

std::string_view TableRow::cell(std::string_view column) const
{
    const auto index = indexOf(column);
    // refuse does not return, so the index below is always set.
    if (!index)
        refuse(column, "the table has no such column");
    return cells_[*index];
}

std::string_view TableRow::filledCell(std::string_view column) const
{
    const std::string_view text = cell(column);
    if (text.empty())
        refuse(column, "is empty");
    return text;
}

bool TableRow::has(std::string_view column) const
{
    // An absent column and an empty cell both give false, and neither is refused.
    const auto index = indexOf(column);
    return index && !cells_[*index].empty();
}

template <class Number>
Number TableRow::parse(std::string_view column, std::string_view text) const
{
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The number must fill the whole text: 12x, a leading space or 1.5 for an integer are refused,
    // and so is a value out of the type's range.
    if (error != std::errc{} || end != text.data() + text.size())
        refuse(column, fmt::format("'{}' is not {}", text, std::is_integral_v<Number> ? "a whole number" : "a number"));
    return number;
}

int TableRow::integer(std::string_view column) const
{
    return parse<int>(column, filledCell(column));
}

std::int64_t TableRow::longInteger(std::string_view column) const
{
    return parse<std::int64_t>(column, filledCell(column));
}

double TableRow::number(std::string_view column) const
{
    return parse<double>(column, filledCell(column));
}

std::chrono::seconds TableRow::seconds(std::string_view column) const
{
    return std::chrono::seconds{longInteger(column)};
}

std::string TableRow::text(std::string_view column) const
{
    return std::string(filledCell(column));
}

std::vector<int> TableRow::integers(std::string_view column) const
{
    // Called only for its refusal of an empty cell. The second lookup wraps all the way round to
    // the same column, which holds as long as a column name stands once in the table. The three
    // methods below work alike.
    filledCell(column);
    return integersOrNone(column);
}

std::vector<double> TableRow::numbers(std::string_view column) const
{
    filledCell(column);
    return numbersOrNone(column);
}

PairList TableRow::pairs(std::string_view column) const
{
    filledCell(column);
    return pairsOrNone(column);
}

ResultList TableRow::results(std::string_view column) const
{
    filledCell(column);
    return resultsOrNone(column);
}

std::optional<int> TableRow::integerOrNone(std::string_view column) const
{
    // Only the empty cell is forgiven here; a column that does not exist is still refused by cell.
    const std::string_view text = cell(column);
    return text.empty() ? std::nullopt : std::optional(parse<int>(column, text));
}

std::optional<double> TableRow::numberOrNone(std::string_view column) const
{
    const std::string_view text = cell(column);
    return text.empty() ? std::nullopt : std::optional(parse<double>(column, text));
}

std::string TableRow::textOrNone(std::string_view column) const
{
    return std::string(cell(column));
}

std::vector<int> TableRow::integersOrNone(std::string_view column) const
{
    std::vector<int> list;
    // Two spaces in a row make an empty part, which parse refuses.
    for (std::string_view rest = cell(column); !rest.empty();)
        list.push_back(parse<int>(column, take(rest, ' ')));
    return list;
}

std::vector<double> TableRow::numbersOrNone(std::string_view column) const
{
    std::vector<double> list;
    // Groups are flattened into one list: 401:0.02 402:0.03 gives four numbers, and the caller has
    // to know the size of a group.
    for (std::string_view rest = cell(column); !rest.empty();)
        for (std::string_view group = take(rest, ' '); !group.empty();)
            list.push_back(parse<double>(column, take(group, ':')));
    return list;
}

PairList TableRow::pairsOrNone(std::string_view column) const
{
    PairList list;
    for (std::string_view rest = cell(column); !rest.empty();) {
        std::string_view pair = take(rest, ' ');
        // From 357:180 this takes 357 and leaves 180 in pair. Without a colon pair is left empty
        // and refused as a number. A key that comes twice keeps its later value.
        const int key = parse<int>(column, take(pair, ':'));
        list.set(key, parse<double>(column, pair));
    }
    return list;
}

ResultList TableRow::resultsOrNone(std::string_view column) const
{
    ResultList list;
    for (std::string_view rest = cell(column); !rest.empty();) {
        std::string_view triple = take(rest, ' ');
        const int key = parse<int>(column, take(triple, ':'));
        const double value = parse<double>(column, take(triple, ':'));
        // What is left after two colons must be one number, so a fourth part is refused. Unlike
        // pairs, results with the same key all stay, in their order.
        list.push_back({key, value, parse<double>(column, triple)});
    }
    return list;
}
