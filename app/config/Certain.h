#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

// A number that no table knows, or no longer. The host refuses whoever brought it, and goes on.
class UnknownNumber : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

[[noreturn]] inline void refuseNumber(const char* file, int line)
{
    throw UnknownNumber{std::string{"a number that nobody knows at "} + file + ":" + std::to_string(line)};
}

// A row that has to be there, from getters that may answer nothing. Whenever a number comes from a request or from a world, it
// is asked for this way: tables change, and clients lie.
//
//     const ChestInfoRow& row = certain(ChestsLT::GetChest(chest));
template <class Row>
const Row& certain(const Row* row, const char* file = __builtin_FILE(), int line = __builtin_LINE())
{
    if (!row)
        refuseNumber(file, line);
    return *row;
}

// The row of a list whose field has this value.
template <class Rows, class Row, class Value>
const Row& certainOf(const Rows& rows, Value Row::* field, const std::type_identity_t<Value>& value, const char* file = __builtin_FILE(),
                     int line = __builtin_LINE())
{
    for (const Row& row : rows)
        if (row.*field == value)
            return row;
    refuseNumber(file, line);
}

template <class Value>
Value certain(std::optional<Value> value, const char* file = __builtin_FILE(), int line = __builtin_LINE())
{
    if (!value)
        refuseNumber(file, line);
    return *std::move(value);
}
