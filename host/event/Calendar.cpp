/*
 * Works out from the rows of a table which times of a season are open, coming or past at a given
 * moment. A row repeats at a fixed interval, and an occasion's number is made of the row's ID and
 * the count of repeats, so find can compute begin and end back from the number alone. The one
 * thing kept in memory is the map of seasons opened by hand: openNow makes an entry, the next call
 * of open for that season gives it a begin, and find looks there before it turns to the rows.
 */
#include "host/event/Calendar.h"

#include "app/config/Table.h"
#include "host/core/Due.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace {

// Room for the repeats of one row within an occasion's number: repeat 12 of row 3 is 300012. The
// last place, 399999 for that row, goes to a season opened by hand.
constexpr std::int64_t timesOfARow = 100'000;

struct CalendarRow {
    int ID;
    Season season;
    std::chrono::days first;  // since 1970
    std::chrono::days every;
    std::chrono::seconds begin;  // of the day
    std::chrono::seconds length;
    int Content;

    static CalendarRow read(const TableRow& row)
    {
        return {row.integer("ID"),
                static_cast<Season>(row.integer("Season")),
                std::chrono::days{row.integer("First")},
                std::chrono::days{row.integer("Every")},
                std::chrono::seconds{row.integer("Begin")},
                std::chrono::seconds{row.integer("Length")},
                row.integer("Content")};
    }

    HostTime beginOf(std::int64_t time) const { return first + every * time + begin; }
    Occasion occasion(std::int64_t time) const { return {ID * timesOfARow + time, season, Content, beginOf(time), beginOf(time) + length}; }
    // The last one that has begun; below 0 before the first.
    std::int64_t lastBegun(HostTime now) const
    {
        const HostTime since = now - beginOf(0);
        // Division cuts towards zero, so an hour before the first begin would also give 0; hence
        // the separate -1. With a week between begins, 15 days after the first give 2. The
        // interval must not be zero.
        return since < HostTime{} ? -1 : since / HostTime{every};
    }
};

const Table<CalendarRow>& rows()
{
    static const Table<CalendarRow> table{"L_Calendar", &CalendarRow::ID};
    return table;
}

// Seasons that were opened by hand, each at the time when it was first asked for.
struct Extra {
    HostTime length;  // 0: that of the season
    std::optional<Occasion> occasion;
};
std::map<Season, Extra>& extras()
{
    static std::map<Season, Extra> all;
    return all;
}

std::optional<Occasion> extraOf(Season season, HostTime now)
{
    const auto extra = extras().find(season);
    if (extra == extras().end())
        return std::nullopt;
    auto& [length, occasion] = extra->second;
    // The begin is set once and kept, so later questions see the same end. An entry that is over
    // stays in the map, where find still meets it.
    if (!occasion) {
        const CalendarRow& row = *std::ranges::find(rows().rows(), season, &CalendarRow::season);
        const HostTime end = now + (length > HostTime{} ? length : HostTime{row.length});
        occasion = Occasion{row.ID * timesOfARow + timesOfARow - 1, season, row.Content, now, end};
    }
    return occasion->end > now ? occasion : std::nullopt;
}

}

tutorial::TimeInfoPB Occasion::info(HostTime now) const
{
    return due::info(now, begin, end, id);
}

double Occasion::passed(HostTime now) const
{
    return std::clamp(std::chrono::duration<double>(now - begin) / std::chrono::duration<double>(end - begin), 0.0, 1.0);
}

namespace calendar {

std::vector<Occasion> open(Season season, HostTime now)
{
    std::vector<Occasion> found;
    // Only the latest repeat of a row is looked at, so one row yields at most one occasion.
    for (const CalendarRow& row : rows().rows())
        if (const std::int64_t time = row.lastBegun(now); row.season == season && time >= 0 && row.occasion(time).end > now)
            found.push_back(row.occasion(time));
    if (const auto extra = extraOf(season, now))
        found.push_back(*extra);
    std::ranges::stable_sort(found, {}, &Occasion::end);
    return found;
}

std::vector<Occasion> ofToday(Season season, HostTime now)
{
    std::vector<Occasion> found = open(season, now);
    // At most one is added, the earliest to come, and it stands last whatever its end.
    if (const auto coming = next(season, now); coming && dayOf(coming->begin) == dayOf(now))
        found.push_back(*coming);
    return found;
}

std::optional<Occasion> current(Season season, HostTime now)
{
    const std::vector<Occasion> found = open(season, now);
    return found.empty() ? std::nullopt : std::optional{found.front()};
}

std::optional<Occasion> next(Season season, HostTime now)
{
    std::optional<Occasion> first;
    for (const CalendarRow& row : rows().rows())
        if (row.season == season)
            if (const Occasion coming = row.occasion(row.lastBegun(now) + 1); !first || coming.begin < first->begin)
                first = coming;
    return first;
}

bool isKnown(std::int64_t id)
{
    // The row's part is compared before the cast, since a large number wouldn't fit an int. This
    // relies on the last row having the highest ID.
    return id > 0 && id / timesOfARow <= rows().rows().back().ID && rows().find(static_cast<int>(id / timesOfARow));
}

Occasion find(std::int64_t id)
{
    // These go first: the rows would read 399999 as repeat 99999 of row 3 and give it a begin far
    // ahead.
    for (const auto& [season, extra] : extras())
        if (extra.occasion && extra.occasion->id == id)
            return *extra.occasion;
    const CalendarRow* const row = rows().find(static_cast<int>(id / timesOfARow));
    if (!row)
        throw std::invalid_argument{"no occasion has this number"};
    return row->occasion(id % timesOfARow);
}

void openNow(Season season, HostTime length)
{
    extras()[season] = {.length = length, .occasion = {}};
}

}
