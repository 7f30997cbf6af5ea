/*
 * Keeps the countdowns of all players in one table and calls what their kinds have registered.
 * begin() adds a row, next() tells when the nearest one ends, and firstUntil() hands out those
 * that have ended, one at a time. From there finish() removes the row and runs the kind's own
 * function, which may begin the next countdown. Players can cancel their own if the kind allows
 * it.
 */
#include "host/core/Due.h"

#include "app/config/Certain.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"

#include <ctime>
#include <fmt/core.h>
#include <stdexcept>

namespace {

// Dates travel in UTC: an hour of autumn happens twice anywhere else.
std::string timeText(HostTime time)
{
    const std::time_t seconds = std::chrono::floor<std::chrono::seconds>(time).count();
    std::tm date{};
    ::gmtime_r(&seconds, &date);
    // tm counts years from 1900 and months from 0.
    return fmt::format("{:04}-{:02}-{:02} {:02}:{:02}:{:02}", date.tm_year + 1900, date.tm_mon + 1, date.tm_mday, date.tm_hour, date.tm_min,
                       date.tm_sec);
}

// Columns are read by position, so each SELECT that ends up here has to name these six in this
// order.
Due read(const engine::Statement& row)
{
    return {.timeID = row.get<std::int64_t>(0),
            .player = row.get<PlayerId>(1),
            .kind = row.get<int>(2),
            .begin = row.get<HostTime>(3),
            .end = row.get<HostTime>(4),
            .subject = row.get<std::int64_t>(5)};
}

void cancel(Request& request, const tutorial::TimeInfoPB& wish)
{
    tutorial::TimeInfoPB answer;
    answer.set_timeid(wish.timeid());
    // Looks only among the player's own countdowns: the number of somebody else's is refused as
    // not found.
    const auto found = due::find(request, wish.timeid());
    if (!found)
        request.refuse(answer, ErrDefine::Err_Not_Found_TimeID);
    const DueKind& kind = DueKind::of(found->kind);
    if (!kind.cancelled)
        request.refuse(answer, ErrDefine::Err_Not_Cancel_Time);
    // The row goes first, so the kind's function no longer meets it when it searches or begins
    // anew. What it gets is a copy.
    due::drop(request, found->timeID);
    kind.cancelled(request, *found);
    request.reply(answer);
}

// AUTOINCREMENT never gives a number twice, so an old timeID that a game still holds can't mean a
// later countdown. The index on the end serves next() and firstUntil().
const Feature dueFeature{R"(
    CREATE TABLE IF NOT EXISTS due (
        timeID INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        kind INTEGER NOT NULL,
        begin INTEGER NOT NULL,
        end INTEGER NOT NULL,
        subject INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS due_end ON due(end, timeID);
    CREATE INDEX IF NOT EXISTS due_player ON due(player);
)",
                         {{{CMD_TIMEUPDATE_MODULE, CTS_TIME_CANCEL}, handle(cancel)}}};

} // namespace

tutorial::TimeInfoPB Due::info(HostTime now) const
{
    return due::info(now, begin, end, timeID, kind);
}

const DueKind* DueKind::find(int kind)
{
    for (const DueKind* entry : all())
        if (entry->kind == kind)
            return entry;
    return nullptr;
}

// For kinds that must exist: where find() returns null, this throws.
const DueKind& DueKind::of(int kind)
{
    if (const DueKind* const entry = find(kind))
        return *entry;
    throw UnknownNumber{"a countdown of the unknown kind " + std::to_string(kind)};
}

namespace due {

tutorial::TimeInfoPB info(HostTime now, HostTime begin, HostTime end, std::int64_t timeID, int queueCate)
{
    tutorial::TimeInfoPB info;
    info.set_timeid(timeID);
    // Rounded up, so that 1.2 seconds show as 2 and 0 appears only when the time is over. A past
    // end gives 0 too, not a negative number.
    info.set_remaining(std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(end - now).count()));
    info.set_interval(std::chrono::ceil<std::chrono::seconds>(end - begin).count());
    info.set_queuecate(queueCate);
    info.set_begintime(timeText(begin));
    info.set_endtime(timeText(end));
    return info;
}

// Counts from the time of the request and returns the new number. It doesn't look for others of
// the same kind; who wants only one asks findKind() first, as the return of prosperity does.
std::int64_t begin(const Request& request, int kind, HostTime length, std::int64_t subject)
{
    return request.db()
        .value<std::int64_t>("INSERT INTO due (player, kind, begin, end, subject) VALUES (?, ?, ?, ?, ?) RETURNING timeID", request.player, kind,
                             request.now.count(), (request.now + length).count(), subject)
        .value();
}

std::optional<Due> find(const Request& request, std::int64_t timeID)
{
    auto row =
        request.db().query("SELECT timeID, player, kind, begin, end, subject FROM due WHERE timeID = ? AND player = ?", timeID, request.player);
    if (!row.step())
        return std::nullopt;
    return read(row);
}

std::optional<Due> findKind(const Request& request, int kind)
{
    auto row = request.db().query("SELECT timeID, player, kind, begin, end, subject FROM due WHERE player = ? AND kind = ? "
                                  "ORDER BY end LIMIT 1",
                                  request.player, kind);
    if (!row.step())
        return std::nullopt;
    return read(row);
}

// The number alone decides here, not the player, so it should come from a countdown that was found
// for him.
void drop(const Request& request, std::int64_t timeID)
{
    request.db().run("DELETE FROM due WHERE timeID = ?", timeID);
}

void dropAll(const Request& request, int kind)
{
    request.db().run("DELETE FROM due WHERE player = ? AND kind = ?", request.player, kind);
}

void finish(Request& request, const Due& due)
{
    // Dropped before its function runs. When a point of prosperity has come back, recover() asks
    // findKind() whether a countdown is running; with the old row still there it would begin no
    // new one.
    drop(request, due.timeID);
    DueKind::of(due.kind).finished(request, due);
}

// Takes the countdown by value, since it puts the new end into its copy before showing it to the
// kind's function.
void moveEnd(Request& request, Due due, HostTime end)
{
    if (end <= request.now)
        return finish(request, due);
    request.db().run("UPDATE due SET end = ? WHERE timeID = ?", end.count(), due.timeID);
    due.end = end;
    if (const auto changed = DueKind::of(due.kind).changed)
        changed(request, due);
}

std::optional<HostTime> next(engine::Database& db)
{
    // min() yields a row even for an empty table, with NULL in it, hence both checks.
    auto row = db.query("SELECT min(end) FROM due");
    if (!row.step() || row.isNull(0))
        return std::nullopt;
    return row.get<HostTime>(0);
}

std::optional<Due> firstUntil(engine::Database& db, HostTime now)
{
    // Equal ends come in the order of their numbers. Only one is fetched, as finishing it may add
    // rows or delete others that were due as well.
    auto row = db.query("SELECT timeID, player, kind, begin, end, subject FROM due WHERE end <= ? ORDER BY end, timeID LIMIT 1", now.count());
    if (!row.step())
        return std::nullopt;
    return read(row);
}

}
