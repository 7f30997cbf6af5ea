#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

// The text form in which battles are dumped and read back: numbers, truth values, texts, and tables of them.
//
//     {
//     [1]=7,
//     ["name"]="x",
//     }
namespace Utils {

class Value {
public:
    using Key = std::variant<std::int64_t, std::string>;
    using Table = std::vector<std::pair<Key, Value>>;  // positions 1 to n first, in order

    Value() = default;
    Value(double number) : data_(number) {}
    Value(bool truth) : data_(truth) {}
    Value(std::string text) : data_(std::move(text)) {}
    Value(Table table) : data_(std::move(table)) {}

    const double* number() const { return std::get_if<double>(&data_); }
    const bool* truth() const { return std::get_if<bool>(&data_); }
    const std::string* text() const { return std::get_if<std::string>(&data_); }
    const Table* table() const { return std::get_if<Table>(&data_); }
    const Value* find(std::string_view key) const;
    const Value* at(std::int64_t position) const;

    bool operator==(const Value&) const = default;

private:
    std::variant<double, bool, std::string, Table> data_;
};

std::string serialize(const Value& value);

// Nothing for a text that is no such value. Reading only builds the value: a text can't make anything happen.
std::optional<Value> unserialize(std::string_view text);

void appendText(std::string& to, std::string_view text);  // in quotes

}
