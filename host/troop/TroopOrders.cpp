/*
 * Remembers which soldiers belong to a running countdown, in troop_job rows that share its timeID.
 * An order starts with begin, can be read with of while it runs, and ends with take, which also
 * deletes the rows. None of these moves soldiers between places; that is left to the caller.
 */
#include "host/troop/TroopOrders.h"

#include "host/core/Feature.h"
#include "host/core/Rows.h"

namespace {

// The key has no player in it, so two players' orders for the same troop can't share a timeID.
const Feature troopOrderFeature{R"(
    CREATE TABLE IF NOT EXISTS troop_job (
        player INTEGER NOT NULL,
        timeID INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (timeID, troop)) WITHOUT ROWID;
)",
                                {}};

} // namespace

void troopOrders::begin(Request& request, QueueType kind, HostTime length, const Soldiers& soldiers)
{
    // The countdown comes first because its timeID is what the rows hang on.
    const std::int64_t timeID = due::begin(request, kind, length);
    for (const auto& [troop, count] : soldiers)
        request.db().run("INSERT INTO troop_job (player, timeID, troop, count) VALUES (?, ?, ?, ?)", request.player, timeID, troop, count);
}

Soldiers troopOrders::of(const Request& request, std::int64_t timeID)
{
    Soldiers soldiers;
    for (const auto& [troop, count] :
         rows<int, std::int64_t>(request, "SELECT troop, count FROM troop_job WHERE player = ? AND timeID = ?", request.player, timeID))
        soldiers[troop] = count;
    return soldiers;
}

Soldiers troopOrders::take(Request& request, std::int64_t timeID)
{
    Soldiers soldiers = of(request, timeID);
    request.db().run("DELETE FROM troop_job WHERE player = ? AND timeID = ?", request.player, timeID);
    return soldiers;
}

// Without a running countdown of this kind the order is empty.
TroopOrder HostTroops::order(QueueType kind) const
{
    const auto running = due::findKind(request_, kind);
    if (!running)
        return {};
    return {troopOrders::of(request_, running->timeID), running->info(request_.now).remaining()};
}
