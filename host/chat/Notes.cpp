/*
 * Pins notes of lords to alliance boards, as rows that hold the number of a line and no text. A
 * new board gets several dated back, later ones follow weekly; both go through pin, which passes
 * the notes still remembered to the choice of the next.
 */
#include "host/chat/Notes.h"

#include "host/alliance/Treasury.h"
#include "host/chat/Voices.h"
#include "host/chat/WallClock.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/core/Rows.h"
#include "host/login/Accounts.h"
#include "host/player/People.h"

using namespace std::chrono_literals;

namespace {

using voices::Spoken;

std::vector<Spoken> notesOn(const Request& request, std::int64_t alliance)
{
    std::vector<Spoken> notes;
    for (const auto& [line, time] :
         rows<int, HostTime>(request, "SELECT line, time FROM alliance_post WHERE aid = ? AND line <> 0 AND time > ? ORDER BY time", alliance,
                             (request.now - voices::memory).count()))
        notes.push_back({.line = line, .time = time});
    return notes;
}

void pin(const Request& request, std::int64_t alliance, HostTime time)
{
    const auto lords = alliances::lords(request.db(), alliance);
    if (const auto note = voices::speechFor(request, voices::Occasion::Board, lords, notesOn(request, alliance)))
        request.note("INSERT INTO alliance_post (aid, player, content, time, line) VALUES (?, ?, '', ?, ?)", alliance, note->lord, time.count(),
                     note->line);
}

// Who comes first finds notes on each board of lords that has none yet.
const Gift firstNotes{
    "first_notes_of_lords", [](Request& request) {
        const int kingdom = accounts::zoneOf(request.db(), request.player);
        if (!request.host().lordsSpeak || voices::hasCompany(request, kingdom))
            return;
        people::unite(request, kingdom);
        // Collected before pinning, so that the query isn't still reading alliance_post while pin
        // writes to it.
        std::vector<std::int64_t> boards;
        for (auto row = request.db().query("SELECT aid FROM alliance WHERE zone = ? AND aid % ? >= ? AND aid NOT IN (SELECT aid FROM alliance_post)",
                                           kingdom, people::playersOfServer, people::firstAlliance);
             row.step();)
            boards.push_back(row.get<std::int64_t>(0));
        constexpr int notes = 4;
        // The span is 17 days / 4 = 102 hours. The first note falls 14.75 to 19 days back, the
        // last 2 to 6.25, each within its own span.
        constexpr HostTime newest = 2 * 24h, oldest = 19 * 24h, span = (oldest - newest) / notes;
        for (const std::int64_t board : boards)
            for (int later = notes - 1; later >= 0; --later)
                pin(request, board, request.now - newest - later * span - std::chrono::minutes{chance::between(0, static_cast<int>(span / 1min))});
    }};

}

// The alliance must have a lord, as front() is taken. Calendar days count: after a note on day 100
// the next is due from day 107, at whatever hour.
void notes::pinWeekly(const Request& request, std::int64_t alliance)
{
    constexpr int week = 7;
    const auto known = notesOn(request, alliance);
    if ((known.empty() || wallClock::day(request.now) - wallClock::day(known.back().time) >= week) &&
        !voices::hasCompany(request, accounts::zoneOf(request.db(), alliances::lords(request.db(), alliance).front())))
        pin(request, alliance, request.now);
}
