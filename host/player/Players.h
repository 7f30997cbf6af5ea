#pragma once

#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/NotityDataPB.pb.h"

// What players know of each other. Alliances, rankings and others add their parts.
class PlayerPart : Registry<PlayerPart> {
public:
    explicit PlayerPart(void (*fill)(const Request&, tutorial::NotityPlayerPB&)) : Registry(this), fill(fill) {}
    using Registry::all;

    void (*const fill)(const Request&, tutorial::NotityPlayerPB&);
};

namespace players {

void entered(const Request& request);  // notes the visit, and how many days in a row it was
bool exists(engine::Database& db, PlayerId player);
std::string name(const Request& request);

// Tells `request`'s player all about another one and its city, as is due whenever a message names them.
void introduce(Request& request, PlayerId other);

std::int64_t dayOf(HostTime time);  // counts up at midnight

}
