#pragma once

#include "engine/base/Database.h"
#include "host/core/Request.h"

// When a world was last open. What has happened there can't be taken back, so a host that begins earlier has a wrong clock.
namespace lastHour {

void keep(engine::Database& db, HostTime now);
// For a program that nobody watches: throws when the clock is behind the world, and logs a long absence, which may be none.
void check(engine::Database& db, HostTime now);

}
