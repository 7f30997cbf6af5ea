#pragma once

#include "app/config/PairList.h"
#include "host/core/Goods.h"

namespace items {

// Unpacks a package or a purchase: all that is certain, and one of the rest by its chance, `times` over. Says what came out.
PairList unpack(Goods& goods, const ResultList& contents, std::int64_t times = 1);

// Uses up items of the player's and does what they are for. An error code, or 0. Things with a time of their own differ:
// `instance` says which is meant.
int use(Request& request, int item, std::int64_t count, int instance = 0);

}
