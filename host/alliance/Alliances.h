#pragma once

#include "host/core/Registry.h"
#include "host/core/Request.h"

#include <cstdint>
#include <vector>

// Who belongs together.
namespace alliances {

std::int64_t of(engine::Database& db, PlayerId player);  // 0 for none
int post(engine::Database& db, PlayerId player);
PlayerId leaderOf(engine::Database& db, std::int64_t aid);
std::vector<PlayerId> members(engine::Database& db, std::int64_t aid);
int research(engine::Database& db, std::int64_t aid, int technology);  // its level

void present(Request& request, std::int64_t aid, int object);  // a gift for each member

}

// Told after a membership has ended.
class AllianceLeft : Registry<AllianceLeft> {
public:
    explicit AllianceLeft(void (*tell)(Request&, PlayerId, std::int64_t aid)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, PlayerId, std::int64_t aid);
};
