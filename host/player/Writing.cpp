/*
 * Limits how much a player may write, and picks what must go from a book that is too full. pay
 * keeps a sum of bytes for each player that runs down with time. surplus only names entries and
 * leaves their removal to the caller.
 */
#include "host/player/Writing.h"

#include "app/constant/ErrDefine.h"
#include "host/core/Feature.h"

#include <algorithm>
#include <deque>
#include <map>

using namespace std::chrono_literals;

namespace {

constexpr double bytesAtOnce = 1 << 20, bytesInAnHour = 1 << 20;
constexpr std::size_t bytesBeside = 1000;  // for the row, and for whoever has to read it

const Feature written{R"(
    CREATE TABLE IF NOT EXISTS written (
        player INTEGER PRIMARY KEY,
        bytes REAL NOT NULL,
        time INTEGER NOT NULL);
)",
                      {}};

} // namespace

void writing::pay(Request& request, std::size_t bytes, std::size_t readers)
{
    double sum = static_cast<double>((bytes + bytesBeside) * readers);
    if (auto row = request.db().query("SELECT bytes, time FROM written WHERE player = ?", request.player); row.step()) {
        const double hours = std::chrono::duration<double, std::ratio<3600>>(request.now - row.get<HostTime>(1)).count();
        // After half an hour 524288 bytes are forgiven: of 600000 there remain 75712, and never
        // less than 0.
        sum += std::max(0.0, row.get<double>(0) - hours * bytesInAnHour);
    }
    // Refused before the row is written, so a refused text costs nothing.
    if (sum > bytesAtOnce)
        request.refuse(ErrDefine::Err_Much_Written);
    request.db().run("INSERT OR REPLACE INTO written (player, bytes, time) VALUES (?, ?, ?)", request.player, sum, request.now.count());
}

std::vector<std::int64_t> writing::surplus(std::span<const Entry> book, std::size_t most)
{
    std::map<PlayerId, std::deque<std::int64_t>> writers;
    for (const Entry& entry : book)
        writers[entry.writer].push_back(entry.id);
    std::vector<std::int64_t> gone;
    // The book itself doesn't shrink, so `gone` is counted in. With writers of 5 and 2 entries and
    // room for 5, the first loses his two foremost.
    while (book.size() > most + gone.size()) {
        auto& longest = std::ranges::max_element(writers, {}, [](const auto& writer) { return writer.second.size(); })->second;
        gone.push_back(longest.front());
        longest.pop_front();
    }
    return gone;
}
