#pragma once

#include "app/config/PairList.h"
#include "app/constant/ObjectId.h"
#include "host/core/Request.h"

// What raises a player's additions for a while: items, gifts, titles, protection.
namespace buffs {

// Begins a buff. The same one goes on for as much longer; another of its type with the same first addition ends.
void add(Request& request, int buffType, const PairList& additions, HostTime length, ObjectId belongsTo = {});
void remove(Request& request, int addid);

bool has(const Request& request, int addid);
HostTime remaining(const Request& request, int addid);

}
