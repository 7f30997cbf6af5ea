#pragma once

#include <algorithm>
#include <deque>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "app/config/TableRow.h"

// A whole table in memory. Rows are found by one number, or by two, as a level of a kind:
//
//     const Table<BuildModelRow> models{"L_BuildModel", &BuildModelRow::BuildID, &BuildModelRow::Lv};
//     const BuildModelRow* row = models.find(kind, lv);
//
// Of rows with the same key the last one counts. Rows stay where they are, and looking one up allocates nothing.
template <class Row>
class Table {
public:
    using Key = int Row::*;

    explicit Table(Key key = nullptr, Key level = nullptr) : key_(key), level_(level) {}
    explicit Table(std::string_view name, Key key = nullptr, Key level = nullptr) : Table(key, level) { add(name); }
    Table(const Table&) = delete;

    // More rows of the same form from other files, as every kind of building has its own.
    void add(std::string_view name) { add(std::vector{std::string(name)}); }
    void add(const std::vector<std::string>& names)
    {
        for (const std::string& name : names)
            readTable(name, [this](const TableRow& row) { rows_.push_back(Row::read(row)); });
        buildIndex();
    }

    // Rows that stand in no file, as a test writes them.
    void addText(std::string_view name, std::string_view content)
    {
        parseTable(name, content, [this](const TableRow& row) { rows_.push_back(Row::read(row)); });
        buildIndex();
    }

    const std::deque<Row>& rows() const { return rows_; }  // in the order of the file

    const Row* find(int key, int level = 0) const
    {
        const auto found = std::lower_bound(index_.begin(), index_.end(), std::pair{key, level}, [this](const Row* row, auto wanted) {
            return order(*row) < wanted;
        });
        return found != index_.end() && order(**found) == std::pair{key, level} ? *found : nullptr;
    }

    // All rows of one kind by rising level.
    std::span<const Row* const> levels(int key) const
    {
        const auto first = std::partition_point(index_.begin(), index_.end(), [&](const Row* row) { return row->*key_ < key; });
        const auto last = std::partition_point(first, index_.end(), [&](const Row* row) { return row->*key_ == key; });
        return {first, last};
    }

    int highestLevel(int key) const
    {
        const auto all = levels(key);
        return all.empty() ? 0 : all.back()->*level_;
    }

private:
    std::pair<int, int> order(const Row& row) const { return {row.*key_, level_ ? row.*level_ : 0}; }

    void buildIndex()
    {
        if (!key_)
            return;
        index_.clear();
        for (const Row& row : rows_)
            index_.push_back(&row);
        std::stable_sort(index_.begin(), index_.end(), [this](const Row* a, const Row* b) { return order(*a) < order(*b); });
        // From behind, so that the last of equal rows is the one that stays.
        const auto kept = std::unique(index_.rbegin(), index_.rend(), [this](const Row* a, const Row* b) { return order(*a) == order(*b); });
        index_.erase(index_.begin(), kept.base());
    }

    Key key_;
    Key level_;
    std::deque<Row> rows_;
    std::vector<const Row*> index_;
};
