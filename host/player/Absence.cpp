/*
 * Measures how long a player has been away and from that decides whether he has given up; made-up
 * lords and players online count as present.
 */
#include "host/player/Absence.h"

#include "app/logic/player/People.h"
#include "host/city/HostCity.h"
#include "host/core/Host.h"

using namespace std::chrono_literals;

namespace absence {

HostTime length(const Request& player)
{
    if (people::isMadeUp(player.player) || player.host().isOnline(player.player))
        return {};
    // The later of the two times counts, so someone founded after his last login isn't absent
    // since long ago.
    auto row = player.db().query("SELECT max(lastLogin, founded) FROM player WHERE id = ?", player.player);
    return row.step() ? player.now - row.get<HostTime>(0) : HostTime{};
}

bool hasGivenUp(const Request& player)
{
    constexpr HostTime patience = 14 * 24h;
    constexpr int settledCastle = 6;
    return length(player) > patience && HostCity{player}.castleLevel() < settledCastle;
}

}
