#pragma once

#include "host/city/HostCity.h"

enum class FirstCity;

namespace city {

// A newcomer's city with all that stands in it.
void found(Request& request, FirstCity first);
// Goods that no enemy carries away and no cart: GivenGoods.
PairList untouchable(const Request& request);

// A building of this level stands at once: for gifts, tests and the first city.
std::int64_t place(const Request& request, int kind, int lv, int tag);

// Damage that an enemy leaves behind: a building is out of order for a while, or works worse.
void ruin(Request& request, ObjectId building, HostTime length);
void slow(Request& request, ObjectId building, double share, HostTime length);
// Luck chooses which. Its kind; 0 when there was nothing left to damage.
int ruinOne(Request& request, HostTime length);
int slowOne(Request& request, double share, HostTime length);

}
