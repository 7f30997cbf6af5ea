/*
 * Remembers in a single row the hour that keep() was last given, and has check() hold the
 * machine's clock against it. Both read the row through keptHour(), which gives nothing while the
 * table is empty. In that case check() falls back on a fixed earliest date.
 */
#include "host/core/LastHour.h"

#include "engine/base/Log.h"
#include "host/core/Feature.h"

#include <fmt/chrono.h>

using namespace std::chrono_literals;

namespace {

const Feature lastHourFeature{"CREATE TABLE IF NOT EXISTS last_hour (hour INTEGER NOT NULL);", {}};

// No world is older. A machine without a battery begins in 1970 until it has asked for the time.
constexpr HostTime firstWorld = std::chrono::sys_days{std::chrono::year{2026} / 1 / 1}.time_since_epoch();

std::string dateOf(HostTime time)
{
    return fmt::format("{:%Y-%m-%d %H:%M}", fmt::gmtime(std::chrono::floor<std::chrono::seconds>(time).count()));
}

std::optional<HostTime> keptHour(engine::Database& db)
{
    auto row = db.query("SELECT hour FROM last_hour");
    return row.step() ? std::optional{HostTime{std::chrono::hours{row.get<std::int64_t>(0)}}} : std::nullopt;
}

}

void lastHour::keep(engine::Database& db, HostTime now)
{
    // 14:05 and 14:50 both become 14:00, so the row is written only when the hour differs from the
    // kept one, be it later or earlier.
    const auto hour = std::chrono::floor<std::chrono::hours>(now);
    if (keptHour(db) == hour)
        return;
    // The table has no key that a new row could replace, so deleting first is what keeps it to
    // one.
    db.run("DELETE FROM last_hour");
    db.run("INSERT INTO last_hour (hour) VALUES (?)", hour.count());
}

void lastHour::check(engine::Database& db, HostTime now)
{
    const auto kept = keptHour(db);
    const HostTime last = kept.value_or(firstWorld);
    // An hour behind is let through: with 14:00 kept, 13:00 still passes and 12:59 throws.
    if (now + 1h < last)
        throw std::runtime_error{fmt::format("by this machine's clock it is {} (UTC), but this world was open {} {} already. Set the clock first.",
                                             dateOf(now), kept ? "at" : "after", dateOf(last))};
    if (kept && now - last > std::chrono::days{7})
        engine::logWarning("this world was last open at {} (UTC), and now it is {}. If that is wrong, stop, set the clock, and go back to a copy.",
                           dateOf(last), dateOf(now));
}
