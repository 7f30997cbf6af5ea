/*
 * Times two passes over the files in data/table: one reads their bytes, the other takes them
 * through readTable and reads the cells under the names of the header line. The second pass reads
 * each file once more for those names, and that counts as loading.
 */
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <functional>

#include "app/config/TableRow.h"
#include "app/config/Text.h"
#include "engine/base/Files.h"

// How long all tables take to load, each cell into the type that it has, against merely reading their bytes.

namespace {

double millisecondsOf(const std::function<void()>& work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

std::vector<std::string> columnsOf(const std::string& table)
{
    // Begins with one empty name, so a line with two tabs gives three columns. Without a line
    // break find() returns npos, and the whole text is the header.
    std::vector<std::string> columns{""};
    for (char letter : table.substr(0, table.find('\n'))) {
        if (letter == '\t')
            columns.emplace_back();
        else
            columns.back() += letter;
    }
    return columns;
}

std::size_t readCell(const TableRow& row, const std::string& column)
{
    const std::string text = row.textOrNone(column);
    // "3:10" goes to numbersOrNone, "-5" counts as text because of its minus. An empty cell has no
    // other letter either, so it passes as numeric.
    const bool isNumeric = text.find_first_not_of("0123456789.: ") == std::string::npos;
    return isNumeric ? row.numbersOrNone(column).size() : text.size();
}

} // namespace

int main()
{
    std::vector<std::filesystem::path> tables;
    for (const auto& file : std::filesystem::directory_iterator(engine::projectFile("data/table")))
        tables.push_back(file.path());

    std::size_t bytes = 0;
    std::size_t values = 0;
    const double reading = millisecondsOf([&] {
        for (const auto& file : tables)
            bytes += engine::readFile(file).size();
    });
    const double loading = millisecondsOf([&] {
        for (const auto& file : tables) {
            const auto columns = columnsOf(engine::readFile(file));
            readTable(file.stem().string(), [&](const TableRow& row) {
                for (const std::string& column : columns)
                    values += row.has(column) ? readCell(row, column) : 0;
            });
        }
    });
    const double texts = millisecondsOf([] { hasText("close"); });

    std::printf("%zu tables, %zu kB, %zu values: read in %.1f ms, loaded in %.1f ms; English texts %.1f ms\n", tables.size(), bytes / 1024, values,
                reading, loading, texts);
}
