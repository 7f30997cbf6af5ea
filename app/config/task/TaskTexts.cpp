/*
 * Turns the task tables' short texts into targets and prizes: entries splits and checks the text,
 * so that both public functions can index the fields of an entry without checking again.
 */
#include "app/config/task/TaskTexts.h"

#include <charconv>

namespace {

// Entries separated by commas, each of `fields` whole numbers joined by equal signs.
std::vector<std::vector<std::int64_t>> entries(const TableRow& row, std::string_view column, std::size_t fields)
{
    std::vector<std::vector<std::int64_t>> list{{}};
    const std::string text = row.text(column);
    const char* const end = text.data() + text.size();
    for (const char* at = text.data();;) {
        std::int64_t number = 0;
        const auto [after, error] = std::from_chars(at, end, number);
        // An empty text and a trailing comma end up here too, since no digits are left to read.
        // refuse has to leave the function, or a 0 would be stored.
        if (error != std::errc{})
            row.refuse(column, "must hold numbers like 3=0=20000=5");
        list.back().push_back(number);
        if (after == end || *after == ',') {
            if (list.back().size() != fields)
                row.refuse(column, "has an entry of the wrong length");
            if (after == end)
                return list;
            list.emplace_back();
        } else if (*after != '=') {
            row.refuse(column, "must hold numbers like 3=0=20000=5");
        }
        at = after + 1;
    }
}

} // namespace

std::vector<TaskTarget> taskTargets(const TableRow& row, std::string_view column)
{
    std::vector<TaskTarget> targets;
    // "3=0=20000=5" gives class 3, goods 0, object 20000 and targetNum 5; targetFinishNum and
    // targetID keep their defaults, 0 and 1.
    for (const auto& entry : entries(row, column, 4))
        targets.push_back({
            .targetClass = static_cast<int>(entry[0]),
            .goods = static_cast<int>(entry[1]),
            .object = static_cast<int>(entry[2]),
            .targetNum = entry[3],
        });
    return targets;
}

std::vector<Pair> taskPrizes(const TableRow& row, std::string_view column)
{
    std::vector<Pair> prizes;
    // The middle number must be there but is dropped: "342=0=10" becomes the pair 342 and 10.
    for (const auto& entry : entries(row, column, 3))
        prizes.push_back({static_cast<int>(entry[0]), static_cast<double>(entry[2])});
    return prizes;
}
