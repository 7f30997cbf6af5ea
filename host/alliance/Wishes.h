#pragma once

#include "host/core/Request.h"
#include "proto/AllianceBasePB.pb.h"

// Players who want to join, and alliances that want them.
namespace wishes {

enum Kind { Application, Invitation };

bool has(const Request& request, PlayerId player, std::int64_t aid, Kind kind);
void add(const Request& request, PlayerId player, std::int64_t aid, Kind kind);
bool remove(const Request& request, PlayerId player, std::int64_t aid, Kind kind);  // false: there was none
void tell(const Request& request, Kind kind, tutorial::AllianceBasePB& answer);  // all of this player's

// Whether the other side hears that somebody wants, or no longer. Who knocks and takes it back all day is heard once a minute;
// what he wishes stands in their lists all the same.
bool isHeard(const Request& request, PlayerId player, std::int64_t aid);

}
